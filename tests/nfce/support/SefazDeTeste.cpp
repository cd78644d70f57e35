/*
 * Runs the `pdv-tax-authority` program as a child process and points a till's settings at it. The
 * two sides share a temporary folder: the tests write the file "modo" to steer the program, and
 * read its ledger and stored notes to see what it did. The constructor learns the address from the
 * first line that the program prints, and the configuration methods then hand it to the till.
 */
#include "nfce/support/SefazDeTeste.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "nfce/Instalacao.h"
#include "nfce/document/PastaDeCertificados.h"
#include "schema/Demonstracao.h"
#include "support/Teste.h"

#include <csignal>
#include <sys/prctl.h>

SefazDeTeste::SefazDeTeste()
{
    // Linux kills the child when its parent dies, so a test that crashes leaves no simulator
    // running.
    m_processo.setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGKILL); });
    m_processo.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    m_processo.start(ProgramaNosso("pdv-tax-authority"), {"--production", m_pasta.path()});
    if (!m_processo.waitForReadyRead(120'000))
        throw Erro("pdv-tax-authority did not start: " + m_processo.errorString());
    m_endereco = m_processo.readLine().trimmed();
}

SefazDeTeste::~SefazDeTeste()
{
    // Waiting after the kill makes sure that the process has ended before the members, and with
    // them its folder, are destroyed.
    m_processo.kill();
    m_processo.waitForFinished();
}

void SefazDeTeste::configuraCaixa(Banco& banco, int serie)
{
    const int filial = tConfig::IdEstabelecimento();
    InstalaCertificadoDaLoja(banco, filial, LeArquivo(arquivo("loja.pfx")), linhaDe("loja.senha"));
    GravaCodigoDeSeguranca(banco, filial, 1, linhaDe("csc"));
    CarregaFilialAtual(banco);
    configuraPasta(serie);
}

void SefazDeTeste::configuraCaixa(BaseOffLine& base, int serie)
{
    const Certificado certificado =
        PastaDeCertificados().instala(LeArquivo(arquivo("loja.pfx")), linhaDe("loja.senha"));
    // The store is deleted before it is added, so a second call does not leave it there twice.
    base.filiais.apagaOnde(&FilialDbf::codigo, LojaDemonstracao::filial);
    base.filiais.inclui({.codigo = LojaDemonstracao::filial,
                         .nome = "MERCADO BOA COMPRA LTDA",
                         .fantasia = "MERCADO BOA COMPRA",
                         .cnpj = "11.222.333/0001-81",
                         .inscest = "110042490114",
                         .endereco = "RUA DAS PALMEIRAS",
                         .numero = 100,
                         .bairro = "CENTRO",
                         .ibge = 3550308,
                         .municipio = "SÃO PAULO",
                         .uf = "SP",
                         .cep = "01.226-010",
                         .fone = "1130001000",
                         .cert_nfce = certificado.titular(),
                         .cert_tipo = "A1",
                         .token_nfce = linhaDe("csc"),
                         .idtoken = "000001"});
    GravaConfig("IdEstabelecimento", QString::number(LojaDemonstracao::filial));
    configuraPasta(serie);
}

void SefazDeTeste::configuraPasta(int serie)
{
    NfceIni().grava({{"Ambiente", "Homologacao"}, {"Serie", QString::number(serie)}, {"COO", "1"}});
    GravaConfig(
        {{"EcfTipoEmissaoFiscal", "4"}, {"NFCeSimulador", m_endereco}, {"NFCeArquivoCA", arquivo("autoridade.pem")}});
    internet(true);
}

void SefazDeTeste::modo(const QString& nome)
{
    GravaArquivo(arquivo("modo"), nome.toLatin1());
}

void SefazDeTeste::internet(bool ligada)
{
    // Offline, the till is given port 1 of the local machine, where a connection is normally
    // refused at once. The simulator itself goes on running.
    GravaConfig("InternetServidores", ligada ? QUrl(m_endereco).authority() : "127.0.0.1:1");
}

QString SefazDeTeste::linhaDe(const QString& nome) const
{
    return LeLinhas(arquivo(nome)).value(0);
}

QList<QStringList> SefazDeTeste::assentos(const QString& tipo) const
{
    QList<QStringList> lidos;
    // The ledger may not exist yet, which counts as no entries.
    for (const QString& linha :
         QFileInfo::exists(arquivo("livro.tsv")) ? LeLinhas(arquivo("livro.tsv")) : QStringList()) {
        if (linha.startsWith(tipo))
            lidos << linha.split(u'\t');
    }
    return lidos;
}

QList<NotaNaSefaz> SefazDeTeste::notas() const
{
    QList<NotaNaSefaz> notas;
    for (const QStringList& assento : assentos("authorised")) {
        // Key, protocol and number are columns 1, 2 and 6. The series comes from the key, after 22
        // digits of state, month, CNPJ and model: "001" gives 1.
        const QString& chave = assento[1];
        notas << NotaNaSefaz{.chave = chave,
                             .serie = chave.mid(22, 3).toInt(),
                             .numero = assento[6].toInt(),
                             .protocolo = assento[2],
                             .cancelada = QFileInfo::exists(arquivo("notas/" + chave + "-cancelled.xml")),
                             .xml = LeArquivo(arquivo("notas/" + chave + "-authorised.xml"))};
    }
    return notas;
}

QList<int> SefazDeTeste::numerosInutilizados() const
{
    QList<int> numeros;
    for (const QStringList& assento : assentos("voided")) {
        // Both ends belong to the voided range: 5 to 7 gives 5, 6 and 7.
        for (int numero = assento[6].toInt(); numero <= assento[7].toInt(); ++numero)
            numeros << numero;
    }
    return numeros;
}
