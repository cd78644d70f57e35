/*
 * Gives a test's till a virtual fiscal printer and short ways to sell on it, and checks file
 * signatures with openssl instead of the program's own code. LigaEcfVirtual installs and registers
 * the printer before it starts it. vendeNoEcf and fechaNoEcf then act on the till's current sale,
 * which closing clears.
 */
#include "fiscal_devices/support/TesteComEcf.h"

#include "core/Dados.h"
#include "core/Sessao.h"
#include "fiscal_devices/ecf/Cupom.h"
#include "offline/Pacote.h"
#include "offline/Publicacao.h"
#include "platform/Arquivos.h"

EcfVirtual& LigaEcfVirtual(Caixa& caixa)
{
    const CadastroEcf cadastro = EcfVirtual::instala(serieDoEcfDeTeste, caixa.config.NCAIXA);
    VinculaEcf(cadastro);
    if (EstaOnLine()) {
        // The printer is registered before the off-line package is published, so that the package
        // can include it.
        CadastraEcf(caixa.banco, cadastro);
        caixa.dmECF.GravaTabelasDbf();
        PublicaPacoteOffLine(caixa.banco, CodFilialAtual());
    } else {
        LerGravarOffLib2("ECF_" + serieDoEcfDeTeste, "1");
        if (DadosEmpresa().uf.isEmpty())
            SessaoAtual().filial.cidade.uf = "PR";
    }
    const auto impressora = std::make_shared<EcfVirtual>();
    UsaImpressoraFiscal(caixa, impressora);
    caixa.ecf.EcfDesligado = false;
    EXPECT_TRUE(InicializaEcf(caixa));
    return *impressora;
}

testing::AssertionResult EadConfere(const QString& arquivo)
{
    const QByteArray conteudo = LeArquivo(arquivo);
    // Start of the EAD line, or 1 when there is none. From the first EAD there must be exactly 3
    // letters, 256 hex digits and a line break, which also rules out a second EAD line or text
    // after it.
    const qsizetype inicio = conteudo.indexOf("\r\nEAD") + 2;
    if (inicio < 2 || conteudo.size() - inicio != 3 + 256 + 2)
        return testing::AssertionFailure() << "It does not end in one EAD line.";
    const QString assinatura = PastaTemp() + "ead.bin";
    GravaArquivo(assinatura, QByteArray::fromHex(conteudo.mid(inicio + 3, 256)));
    const Execucao openssl =
        Executa("openssl", {"dgst", "-md5", "-verify", PastaSistema() + "ead.pub.pem", "-signature", assinatura},
                conteudo.left(inicio));
    // On failure the assertion shows what openssl said.
    return testing::AssertionResult(openssl.codigo == 0) << (openssl.saida + openssl.erros).toStdString();
}

EcfDeTeste::EcfDeTeste(Caixa& caixa)
    : ecf(LigaEcfVirtual(caixa))
    , m_caixa(caixa)
{
}

bool EcfDeTeste::vendeNoEcf(tItemEcf item)
{
    const auto ou = [](QString& campo, const char* padrao) { campo = campo.isEmpty() ? padrao : campo; };
    ou(item.codigo, "1");
    ou(item.nome, "ARROZ");
    ou(item.un, "UN");
    ou(item.cst, "T");
    if (item.cst == "T" && item.aliquota == 0)
        item.aliquota = 18;
    m_caixa.venda.ItemEcf = item;
    return OperacaoCupomEcf(m_caixa, OperacaoEcf::RegistraItem);
}

int EcfDeTeste::fechaNoEcf(Currency descAcres)
{
    // Read before closing, while the coupon is still the current document.
    const int coo = m_caixa.ecf.CooDocumentoAtual;
    m_caixa.venda.total = m_caixa.venda.subtotal + descAcres;
    // Cash is filled in only when the test gave no payment, and with the discount already in the
    // total.
    if (TotalEspeciesPagto(m_caixa.pagamento) == 0)
        m_caixa.pagamento.ValorDN = m_caixa.venda.total;
    EXPECT_TRUE(OperacaoCupomEcf(m_caixa, OperacaoEcf::FechaCupom));
    m_caixa.limpaVenda();
    return coo;
}
