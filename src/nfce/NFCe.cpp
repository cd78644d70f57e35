// Setting the issuer up, and finding and printing its notes.

#include "nfce/NFCe.h"

#include "core/Configuracao.h"
#include "core/Impressao.h"
#include "core/Internet.h"
#include "core/Operador.h"
#include "nfce/ArquivosNFCe.h"
#include "nfce/componente/TDfeNFCe.h"
#include "nfce/document/TDfeNFCeDataSets.h"
#include "platform/Formatos.h"
#include "platform/Juncao.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "till_state/ConfiguracaoCaixa.h"

namespace {

constexpr int esperaPadraoMs = 10'000;
constexpr int diasDeAvisoDoVencimento = 30;

/// The shop's own copy of a template, when it has one.
QString daLojaOuEmbutido(const QString& embutido)
{
    // Keeps the part from "Templates/" on, so the shop's copy must have the same relative path and
    // file name below the NFC-e folder.
    const QString daLoja = PastaNFCe() + embutido.mid(embutido.indexOf("Templates/"));
    return QFileInfo::exists(daLoja) ? daLoja : embutido;
}

/// The till's receipt printer as the system names it; empty for the default one.
QString impressoraDanfce()
{
    const QString configurada = LeGravaIniPDV("PRINTNAOFISCO").trimmed();
    // Compares without regard to case or outer spaces, but returns the system's own spelling. With
    // nothing configured the printers aren't listed at all, and a configured printer that isn't
    // installed also falls back to the default.
    for (const QString& nome : configurada.isEmpty() ? QStringList() : ImpressorasInstaladas()) {
        if (nome.trimmed().compare(configurada, Qt::CaseInsensitive) == 0)
            return nome;
    }
    return {};
}

/// The company's number in "NAME:11222333000181". None for a simulated certificate, which never stands for a real one.
QString cnpjDoTitular(const QString& certificado)
{
    const QString nome = QString(certificado).remove('"').trimmed().toUpper();
    const QString cnpj = nome.contains(u':') ? nome.section(u':', -1) : QString();
    // Only 14 digits after the last colon count, so a holder identified by a CPF gives an empty
    // number.
    return nome.startsWith("SIMULADO ") || cnpj.size() != 14 || !SoTemDigitos(cnpj) ? QString() : cnpj;
}

bool daMesmaEmpresa(const QString& certificado, const QString& outro)
{
    // The first test is needed because two names without a company number would otherwise both
    // give an empty string and pass as equal.
    return !cnpjDoTitular(outro).isEmpty() && cnpjDoTitular(certificado) == cnpjDoTitular(outro);
}

void configuraPastas(TDfeNFCe& componente)
{
    // The names below are appended directly, so this path has to end with a separator.
    const QString pasta = PastaNFCe();
    componente.ArquivoServidoresHom = pasta + "nfceServidoresHom.ini";
    componente.ArquivoServidoresProd = pasta + "nfceServidoresProd.ini";
    componente.DiretorioEsquemas = pasta + "Esquemas";
    componente.DiretorioLog = pasta + "Log";
    componente.SetDiretorioLogErro(pasta + "LogErro");
    componente.DiretorioTemplates = pasta + "Templates";
    componente.DiretorioXmlDestinatario = PastaXmlDestinatario();
}

void configuraConexao(TDfeNFCe& componente)
{
    const int espera = ConfigInteira("NFCeTimeOut");
    componente.Ambiente = tNFCe::EmProducao() ? akProducao : akHomologacao;
    // A timeout that is zero or negative falls back to ten seconds.
    componente.TimeOut = espera > 0 ? espera : esperaPadraoMs;
    componente.ArquivoCA = LerConfig("NFCeArquivoCA");
    componente.EnderecoAtualizacao = LerConfig("NFCeUrlServidores");
    componente.ServidorSimulado = EnderecoSefazSimulada();
}

void configuraDanfce(TDanfceSettings& danfce)
{
    danfce.ExibirDetalhamento = true;
    danfce.FraseContingencia = "Danfce em contingência - Impresso em decorrência de problemas técnicos.";
    danfce.FraseHomologacao = "HOMOLOGACAO - SEM VALOR FISCAL";
    danfce.ModeloDanfce = daLojaOuEmbutido(ModeloDanfceEmbutido);
}

} // namespace

// Constructor and destructor are defined here because the smart pointers need the complete
// component types, which this file includes, to destroy them.
tNFCe::tNFCe() = default;
tNFCe::~tNFCe() = default;

void tNFCe::Inicializa()
{
    if (TpAmbConfigurado().isEmpty())
        AbortaComMsg("Ambiente de NFC-e não configurado.");
    // Once the components exist, only the connection settings are read again, so a changed
    // environment, timeout or server address takes effect without rebuilding them.
    if (m_componente)
        return configuraConexao(*m_componente);

    bool temCertificado = false;
    try {
        criaComponentes();
        // Must follow criaComponentes: the certificate search goes through Componente(), which
        // would call Inicializa again if there were no component yet.
        temCertificado = configuraEmitente(filialEmissora());
    } catch (const Erro& erro) {
        // Drops the half-built pair; otherwise the next call would find m_componente set and skip
        // the setup that failed.
        LiberaComponentes();
        // A lost connection is passed on with its own type, so that callers can still tell it from
        // the plain Erro thrown below.
        if (dynamic_cast<const ConexaoPerdida*>(&erro))
            throw;
        throw Erro(erro.mensagem() + u'\n' + nomeDaClasse() + ".Create");
    }
    // Only a notice: the components stay, so the next call takes the short way above without
    // repeating it. Operations that need the certificate go through exigeCertificado, which
    // throws.
    if (!temCertificado) {
        Alo("Certificado para emissão NFC-e não configurado ou inválido.\nNão será possível utilizar funções para NFC-e.\n"
            "INSTALE O CERTIFICADO E ATUALIZE OS DADOS DA LOJA (PDV-ADMIN CERTIFICATE)\nOU ENTRE EM CONTATO COM O SUPORTE.");
    }
}

void tNFCe::criaComponentes()
{
    PreparaPastaNFCe();
    m_dataSets = std::make_unique<TDfeNFCeDataSets>();
    m_dataSets->SetVersaoEsquema(pl_009);
    m_dataSets->SetXMLDicionario(daLojaOuEmbutido(DicionarioEmbutido));

    m_componente = std::make_unique<TDfeNFCe>();
    m_componente->SetVersaoManual(vm60);
    configuraPastas(*m_componente);
    configuraConexao(*m_componente);
    configuraDanfce(m_componente->DanfceSettings);
    // Has to come after configuraPastas, which sets the folder copied here.
    m_dataSets->DiretorioLogErro = m_componente->DiretorioLogErro();
    // Shows a message instead of throwing, since the authority has already answered by then and
    // the operation shouldn't look as if it had failed.
    m_componente->OnFalhaAoGuardar = [](const Erro& erro) {
        MsgAtencao("A SEFAZ respondeu, mas um arquivo da NFC-e não pôde ser gravado.\n" + erro.mensagem());
    };
}

bool tNFCe::configuraEmitente(const tMdlFilial& filial)
{
    TDfeNFCe& componente = *m_componente;
    componente.DanfceSettings.TokenNFCe = filial.tokenNFCe.trimmed();
    componente.DanfceSettings.IdTokenNFCe = filial.idTokenNFCe.trimmed();
    // Cleared before the search, so that when no certificate is found, the data of an earlier one
    // doesn't remain.
    m_dadosCertificado = {};
    const QString nome = NomeCertificadoInstalado(filial.certNFCe);
    if (nome.isEmpty())
        return false;

    componente.CNPJ = soNumero(filial.cnpj);
    componente.SetUF(filial.cidade.uf.trimmed());
    // Anything but "A3" is treated as a certificate kept in a file.
    componente.TipoCertificado = filial.certTipo.trimmed() == "A3" ? ckSmartCard : ckFile;
    componente.NomeCertificado.SetText(nome);
    // Filled in after the certificate's name is set, because the component is asked here for the
    // expiry of the one selected.
    m_dadosCertificado = {.RazaoSocial = filial.nome.trimmed(),
                          .Tipo = filial.certTipo.trimmed(),
                          .Certificado = filial.certNFCe.trimmed(),
                          .Vencimento = componente.GetVencimentoCertificado()};
    return true;
}

void tNFCe::exigeCertificado()
{
    Inicializa();
    // Read again for each operation: a new package may have brought another certificate or security code.
    if (!configuraEmitente(filialEmissora()))
        throw Erro("Certificado para emissão da NFC-e não configurado ou inválido.");
}

void tNFCe::LiberaComponentes()
{
    m_dataSets.reset();
    m_componente.reset();
    m_dadosCertificado = {};
}

TDfeNFCe& tNFCe::Componente()
{
    // Created at first use. The reference returned is no longer valid after LiberaComponentes.
    if (!m_componente)
        Inicializa();
    return *m_componente;
}

QString tNFCe::VersaoComponente()
{
    return TDfeNFCe::Versao();
}

tDadosCertificado tNFCe::GetDadosCertificado()
{
    Inicializa();
    // Called again because Inicializa only refreshes the connection when the components already
    // exist. The result is ignored: without a certificate the caller gets empty data.
    configuraEmitente(filialEmissora());
    return m_dadosCertificado;
}

void tNFCe::avisaDoVencimento()
{
    const QDateTime vencimento = GetDadosCertificado().Vencimento;
    // Warns at most once a day for this object. An expired certificate gives a negative count of
    // days and so passes the same test: 12 days ahead reads "vence", yesterday "venceu".
    if (m_avisoDoVencimento != Hoje() && vencimento.isValid()
        && Agora().daysTo(vencimento) <= diasDeAvisoDoVencimento) {
        m_avisoDoVencimento = Hoje();
        MsgAtencao(
            QString("O certificado digital da NFC-e %1 em %2.\nSem um certificado válido não é possível emitir NFC-e.\n"
                    "Avise o responsável pela loja: cada caixa precisa do certificado novo.")
                .arg(vencimento < Agora() ? "venceu" : "vence", FormataDataHora(vencimento)));
    }
}

QStringList tNFCe::ListaCertificados()
{
    return Componente().ListarCertificados();
}

QString tNFCe::NomeCertificadoInstalado(const QString& nome)
{
    const QStringList listados = ListaCertificados();
    // The whole list is searched for the same certificate before any other of the same company is
    // accepted. A replacement under another name is thus found, but never preferred to the one
    // configured.
    for (const auto serve : {&MesmoCertificado, &daMesmaEmpresa}) {
        for (const QString& listado : listados) {
            if (serve(listado, nome))
                return listado;
        }
    }
    return {};
}

bool tNFCe::ExisteXmlContingencia(const QString& chave)
{
    return !ArquivoDeContingencia(chave).isEmpty();
}

bool tNFCe::TransfereXmls(bool todos)
{
    return TransfereXmlsDoCaixa(todos);
}

QString tNFCe::localizaXml(const QString& chave)
{
    // An absolute path to an existing file is taken as it is, so callers may pass a file instead
    // of a key.
    if (QFileInfo(chave).isAbsolute() && QFileInfo(chave).isFile())
        return chave;
    if (chave.size() != 44 || !SoTemDigitos(chave))
        return {};
    const QString nome = chave + "-nfce.xml";
    // The recipient's copy, filed under the month in the key, comes before the contingency file.
    for (const QString& arquivo : {ArquivoDoDestinatario(nome, MesDaChave(chave)), ArquivoDeContingencia(chave)}) {
        if (!arquivo.isEmpty())
            return arquivo;
    }
    // The last resort depends on a backup folder and on the internet. It searches by month of
    // authorisation, which can differ from the key's: a note issued on 31 January may be
    // authorised in February.
    if (PastaBackup().isEmpty() || !TemInternet())
        return {};
    return ArquivoDoDestinatario(nome, DataAutorizacao(chave).toString("yyyy-MM"));
}

void tNFCe::DanfceNFCe(const QString& chave, bool imprimir, int copias)
{
    const QString arquivo = localizaXml(chave.trimmed());
    if (arquivo.isEmpty())
        return Alo(JuntaPreenchidos({"XML declarado para emissão do DANFE não encontrado.", chave,
                                     "A nota não foi autorizada, ou o seu arquivo está em outro computador."},
                                    "\n"));

    QString xml = IDfeUtilitarios::ReadTextFile(arquivo);
    // Taken from the XML because the argument may have been a path, and the lookups below need the
    // key.
    const QString daNota = GetChaveDoId(xml);
    // The cancellation is appended only to a note that already carries its authorisation, so that
    // the printed document can show both.
    if (const QString cancelamento = ArquivoDoDestinatario(daNota + "-caneve.xml", MesDaChave(daNota));
        !cancelamento.isEmpty() && xml.contains("<nfeProc"))
        xml += IDfeUtilitarios::ReadTextFile(cancelamento);

    TDanfceSettings& danfce = Componente().DanfceSettings;
    // The settings belong to the shared component. The guard puts them back even when printing
    // throws, so the next note doesn't inherit these copies or amounts.
    const auto restaura = qScopeGuard([&] {
        danfce.QtdeCopias = 1;
        danfce.ParamsAvancados.clear();
    });
    danfce.QtdeCopias = std::max(copias, 1);
    // Amount received and change are known only for the note held in m_recebimento; any other note
    // is printed without them.
    if (daNota == m_recebimento.chave && m_recebimento.troco > 0) {
        danfce.ParamsAvancados =
            "ValorTroco= " + CurrToStr2(m_recebimento.troco) + ";ValorRecebido= " + CurrToStr2(m_recebimento.recebido);
    }
    if (imprimir)
        Componente().ImprimirDanfce(xml, {}, impressoraDanfce());
    else
        Componente().VisualizarDanfce(xml);
}
