/*
 * Checks how a product's tax fields are corrected from a provider's answer. The fixture runs the
 * provider as a separate process and exchanges files with it in one folder: token, address,
 * answers and the failure to play. A test sets an answer, asks with Ctrl+F in the product form or
 * calls the code directly, then compares the message and the stored row. One test has another
 * program answer through a request file instead.
 */
#include "products/support/TesteDoCadastro.h"

#include "core/Sessao.h"
#include "platform/Arquivos.h"
#include "products/forms/cadastro/FormsDeTributos.h"
#include "products/tributacao/AjusteTributario.h"

#include <QProcess>
#include <QTimer>

#include <csignal>
#include <sys/prctl.h>

using namespace std::chrono_literals;
using testing::ElementsAre;

namespace {

class Tributacao : public TesteDoCadastro {
protected:
    // The token must be there before the provider starts, and the settings wait for the address it
    // publishes. The configured token differs from the file's in letter case alone, and the
    // answers must still arrive.
    Tributacao()
    {
        // Characters that mean something in an address.
        GravaArquivo(provedor + "token", "s3gredo&+ %");
        // The kernel kills the provider when its parent dies, so a crashed test leaves no process
        // behind. It has to be set before start, as it runs in the new child.
        processo.setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGKILL); });
        processo.start(ProgramaNosso("pdv-tax-classification"), {provedor});
        tela::espera([this] { return QFile::exists(provedor + "endereco"); });
        GravaConfig({{"TipoIntegracaoFiscal", "1"},
                     {"figfiscalUrlWebservice", QString(LeArquivo(provedor + "endereco")).trimmed()},
                     {"figfiscalcodcliente", "1"},
                     {"figfiscaltoken", "S3GREDO&+ %"}});
    }
    ~Tributacao() override
    {
        processo.kill();
        processo.waitForFinished();
    }

    /// All that the provider knows: olive oil's barcode, with this rate, CST, CEST, PIS/COFINS and nature.
    void classifica(const QString& tributacao)
    {
        GravaLinhas(provedor + "tributacoes.csv",
                    {"ean;ncm;icmsSaida;icmsCstSaida;codCest;piscofinsCstEntrada;piscofinsCstSaida;piscofinsNatRec",
                     "7899900000028;2203.00.00;" + tributacao});
    }

    QString fiscal(int produto)
    {
        return linhas("SELECT codncm, icms_sai, aliquota, piscof, natrecpiscof, codcest FROM" + SqlTabelaEstoqueFilial()
                      + Sql("e WHERE codigo = $1", {produto}))
            .first();
    }

    static void consulta() { tela::tecla(Qt::CTRL | Qt::Key_F); }

    const QString provedor = pasta + "provedor/";
    QProcess processo;
};

TEST_F(Tributacao, TheAnswerCorrectsTheProductOnce)
{
    liga({"CompraCustoPorFilial"});
    banco.ExecutaSQL("INSERT INTO estoque_aux (codigo, codfil, icms_sai, aliquota) VALUES (2, 1, 'T', 1)");
    classifica("12.00;060;0302100;70;04;");
    abre(2);
    consulta();
    EXPECT_THAT(
        operador.mensagens,
        ElementsAre("O(s) campo(s) abaixo serão corrigidos:\n- NCM\n- Tributação ICMS\n- Tributação PIS/COFINS\n"
                    "- Alíquota ICMS\n- Código CEST\n",
                    Contem("realizadas com sucesso")));
    // The NCM loses its dots, 12.00 becomes rate code 2, and an empty nature is stored as 999.
    EXPECT_EQ(fiscal(2), "22030000|F|2|4|999|0302100");
    EXPECT_EQ(tela::texto("edtTribSai"), "Subst. Tributária");
    EXPECT_TRUE(integro(2));
    consulta();
    EXPECT_THAT(aviso(), Contem("Parabéns"));

    // A new nature alone is stored, as 423 without its letters, but isn't announced as a
    // correction.
    classifica("12.00;060;0302100;70;04;abc423");
    consulta();
    EXPECT_THAT(aviso(), Contem("Parabéns"));
    EXPECT_EQ(fiscal(2), "22030000|F|2|4|423|0302100");
}

TEST_F(Tributacao, TheRateIsTheProductsOwnElseTheLowestElseNineteenForSubstitution)
{
    banco.ExecutaSQL("UPDATE estoque SET aliquota = 35 WHERE codigo = 2");
    abre(2);
    // The cases build on each other: 18.00 keeps code 35, 20.50 moves to 26, and the next 18.00
    // gives 1, since 35 is no longer the product's own. 13.00 isn't a registered rate, but under
    // 060 it falls back to 7.
    for (const auto& [resposta, gravado] :
         {std::pair{"18.00;000", "|T|35|"}, {"20.50;T", "|T|26|"}, {"18.00;102", "|T|1|"}, {"13.00;060", "|F|7|"}}) {
        classifica(resposta + QString(";0;50;01;"));
        consulta();
        EXPECT_THAT(fiscal(2), Contem(gravado));
    }
}

TEST_F(Tributacao, AnAnswerWithoutAnNcmLeavesTheProductsOwn)
{
    ajustarTributoAlertaFiscal(
        banco, 11, {.IcmsSaida = 1200, .IcmsCstSaida = "000", .PisCofinsCstEntrada = "50", .PisCofinsCstSaida = "01"});
    EXPECT_EQ(fiscal(11), "18063210|T|2|1|999|");
}

TEST_F(Tributacao, AnUnknownBarcodeOffersTheProfilesOfTheNcm)
{
    abre(11);
    em<TFormRegEstoque_TributacaoSelect>(Qt::CTRL | Qt::Key_F, [] { tela::tecla(Qt::Key_Escape); });
    EXPECT_EQ(fiscal(11), "18063210|T|35|1|0|");
    em<TFormRegEstoque_TributacaoSelect>(Qt::CTRL | Qt::Key_F, [] {
        EXPECT_EQ(tela::texto("lblUn2"), "Alíquota: 18,00 CEST: 1700300");
        tela::tecla(Qt::Key_Down);
        tela::digita("\n");
    });
    // Code 35 stays because the chosen profile is at 18,00 too.
    EXPECT_EQ(fiscal(11), "18063210|F|35|1|999|1700300");

    banco.ExecutaSQL("UPDATE estoque SET codncm = '' WHERE codigo = 6");
    form->localiza(6);
    consulta();
    EXPECT_THAT(aviso(), Contem("Não existem parâmetros"));
}

TEST_F(Tributacao, ABadAnswerGetsAMessageAndChangesNothing)
{
    const struct {
        const char* falha;
        const char* tributacao;
        const char* mensagem;
    } casos[] = {
        {"500", "", "HTTP 500"},
        {"lixo", "", "não pôde ser lida"},
        {"silencio", "", "Não foi possível consultar"},
        {"", "13.00;000;;70;04;423", "Aliquota de 13,00% não cadastrada."},
        {"", "18.00;X;;70;04;423", "ICMS inválido!"},
        {"", "18.00;;;70;04;423", "ICMS inválido!"},
        {"", "18.00;000;;50;04;423", "entrada: 50 e de saída: 04 não estão cadastrados"},
    };
    const QString antes = fiscal(2);
    for (const auto& caso : casos) {
        GravaArquivo(provedor + "falha", caso.falha);
        classifica(caso.tributacao);
        // The silent provider gets 300 ms so that the test needn't wait long; the others get 30 s
        // so that a slow machine isn't taken for a timeout.
        tCtrlFiguraFiscal cliente({.limiteTotal = QString(caso.falha) == "silencio" ? 300ms : 30s});
        EXPECT_THAT(falhaDe([&] { ConsultaTributacaoDoProduto(banco, cliente, 2, {}); }), Contem(caso.mensagem));
    }
    // The last case cleared the failure, so this refusal comes from the token alone.
    GravaConfig("figfiscaltoken", "errado");
    abre(2);
    consulta();
    EXPECT_EQ(aviso(), "Acesso negado ao cliente 1 com a chave ***.");
    EXPECT_EQ(fiscal(2), antes);
}

TEST_F(Tributacao, AnotherProgramAnswersThroughAFile)
{
    GravaConfig("TipoIntegracaoFiscal", "3");
    const QString pedidos = pasta + "getTributacao/";
    abre(6);
    consulta();
    EXPECT_EQ(aviso(), "Produto em análise, logo será atualizado!");

    // With an interval of 0 it fires on each pass of the event loop, and so answers while the form
    // is waiting.
    QTimer programa;
    QObject::connect(&programa, &QTimer::timeout, [&] {
        for (const QString& pedido : ListaArquivos(pedidos, "*.txt"))
            GravaLinhas(pedido, {"Recebido:", QFileInfo(pedido).baseName()});
    });
    programa.start();
    banco.ExecutaSQL("UPDATE estoque SET codigotribut = CASE codigo WHEN 2 THEN 'T-9' ELSE '../config' END "
                     "WHERE codigo IN (2, 3)");
    // The request file is named by codigotribut where there is one, as in T-9; product 1 goes by
    // its barcode and 6 by its code. '../config' would lead out of the folder and is refused.
    for (const auto& [produto, mensagem] : {std::pair{6, "Recebido:\n6"},
                                            {1, "Recebido:\n7899900000011"},
                                            {2, "Recebido:\nT-9"},
                                            {3, "não serve de nome de arquivo"}}) {
        form->localiza(produto);
        consulta();
        EXPECT_THAT(aviso(), Contem(mensagem));
    }
    EXPECT_TRUE(ListaArquivos(pasta, "*.txt", Subpastas::Sim).isEmpty());
}

} // namespace
