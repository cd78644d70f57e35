/*
 * Drives the product register through its forms and follows the result to where it matters: the
 * till's price, the stock history, the PAF product file and the XML of the sale. Products come in
 * either by typing or from a supplier's invoice. Handlers for nested forms are armed from the
 * outside in, each before the key that opens its form, so a script reads in the order of the
 * screens and runs when the menu is finally called.
 */
#include "app/support/TesteNoBalcao.h"
#include "core/Configuracao.h"
#include "core/forms/FormPedeTexto.h"
#include "fiscal_devices/paf/ArquivosDeProdutos.h"
#include "fiscal_devices/paf/Ead.h"
#include "labels/forms/FormEtiq_Avulso.h"
#include "movements/forms/FormEstBalanco.h"
#include "movements/forms/FormProducaoIndustrial.h"
#include "platform/Arquivos.h"
#include "pos/forms/caixa/FormsDeCaixa.h"
#include "products/forms/cadastro/FormRegEstoque.h"
#include "products/forms/cadastro/FormRegEstoqueCodbar.h"
#include "products/forms/consultas/FormEstHistorico.h"
#include "products/forms/precos/FormsDePromocao.h"
#include "purchasing/forms/FormCompraPrecificacao.h"
#include "purchasing/forms/recebimento/FormCompraRecebimento.h"
#include "purchasing/forms/xml/FormCompraRecebimentoXML.h"
#include "purchasing/support/NotaDeFornecedor.h"
#include "sales_list/forms/FormVndVenda.h"

#include <QFileDialog>

using testing::ElementsAre;

namespace {

class ProdutoNovo : public TesteNoBalcao {
protected:
    // Answers the next TFormPedeTexto with a bare Enter, which leaves the barcode empty. The
    // answer serves one opening, so it is armed again before each key that asks.
    static void semCodBarras()
    {
        tela::aoAbrir<TFormPedeTexto>([](auto&) { tela::digita("\n"); });
    }

    // Registers a product at cost 2 and margin 75%, which gives 2 * 1,75 = 3,50, and a pack of
    // three with its own barcode. The pack is typed at 10, but 10 / 3 rounds to 3,33 a unit, so it
    // becomes 3 * 3,33 = 9,99. Its discount is kept against the unit price: 3,33 / 3,50 - 1 =
    // -4,8571%.
    void cadastraComPacoteDeTres()
    {
        semCodBarras();
        tela::tecla(Qt::Key_F5);
        tela::digita("PACOCA ROLHA");
        tela::preenche("edtCusto", "2\n");
        tela::preenche("edtLucro", "75\n3,5\n");
        tela::preenche("edtCodNcm", "17049090\n");
        tela::preenche("edtPisCof", "1\n");
        tela::preenche("edtSimilar", "1\n");
        tela::aoAbrir<TFormRegEstoqueCodbar>([](auto&) {
            tela::digita("7891000000007\nPACOTE\n\n");
            confirmara<TFormRegEstoqueCodbar_Embalagem>("PC\n3\n\n10\n");
            tela::tecla(Qt::CTRL | Qt::Key_E);
            // The first code contains 201, the product number that the history is asked for later.
            EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("3000201000004"), Contem("|PC|3|9,99|-4,8571%|")));
            tela::tecla(Qt::Key_Escape);
        });
        semCodBarras();
        tela::tecla(Qt::Key_F7);
        tela::tecla(Qt::Key_F6);
    }

    // Raises the unit price to 4 and expects the pack to follow by its stored discount: 4 * (1 -
    // 0,048571) = 3,8057, rounded to 3,81 a unit, times 3 = 11,43. Rounding the whole pack instead
    // would give 11,42. Answering yes carries the new price to the 3 similar products.
    void passaA4Reais()
    {
        tela::tecla(Qt::Key_F4);
        tela::preenche("edtVenda", "4");
        tela::aoAbrir<TFormRegEstoqueCodbar>([this](auto&) {
            EXPECT_THAT(tela::linhas("grid").last(), Contem("|11,43|"));
            balconista.responde("3 produtos similares", true);
            tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::Key_F7);
    }

    // Runs roteiro inside the register and leaves with Esc. The handler holds roteiro by
    // reference, so it relies on the menu call running the form before this method returns.
    void noCadastro(const Passo& roteiro)
    {
        tela::aoAbrir<TFormRegEstoque>([&](auto&) {
            roteiro();
            tela::tecla(Qt::Key_Escape);
        });
        menu("mCadastroProdutos");
    }
};

TEST_F(ProdutoNovo, IsSoldByItsPackageAndNotMarkedAsTamperedWith)
{
    instalaComNFCe(1, Operadora::Discado);
    GravaConfig({{"EstNoBalanca", "TRUE"}, {"Est_GeraEanAuto", "TRUE"}, {"EstEmbalagemPorItem", "TRUE"}});
    // Closes the price table form each time it opens, unlike the handlers that serve a single
    // opening.
    tela::aoAbrir<TFormRegEstoqueTabpreco>([](auto&) { tela::tecla(Qt::Key_Escape); }, tela::Vezes::Todas);
    liga(1);
    noCadastro([this] { cadastraComPacoteDeTres(); });
    viu({"será ajustado para R$9,99."});

    // The till is published to and started again before it is asked to sell the new product.
    admin({"publish"});
    liga(1);
    confirmara<TFormAbertura>("100");
    menu("mAbertura");
    tela::digita("7891000000007\n");
    EXPECT_EQ(tela::texto("edtTot1"), "9,99");
    // The pack is already on the sale, so no item is typed here and the call just takes the
    // payment.
    vendeEmDinheiro("");
    menu("mExportar");
    viu({"exportação concluído"});

    tela::aoAbrir<TFormEstHistorico>([](auto&) {
        tela::digita("201\n");
        tela::tecla(Qt::CTRL | Qt::Key_F);
        // One pack leaves the stock as 3 units at 3,33, adding up to the 9,99 charged.
        EXPECT_THAT(tela::linhas("dbGrid"), ElementsAre(Contem("|-3|-3|3,33|-9,99|")));
        tela::aoAbrir<TFormVndVenda>([](auto&) { tela::tecla(Qt::Key_Escape); });
        tela::tecla(Qt::Key_F6);
        tela::tecla(Qt::Key_Escape);
    });
    menu("mHistoricoItem");

    noCadastro([this] { passaA4Reais(); });
    // The signing key has to exist before the file is generated.
    GaranteChaveEAD();
    ASSERT_TRUE(GeraArquivoTabProd(banco));
    const QStringList registros =
        LeLinhas(pastaDo(1) + "tabprod.txt").filter(QRegularExpression("PACOCA|ARROZ BRANCO"));
    // Four records, the new product and its 3 similar ones, all at 4,00, written in cents as
    // 000000000400. A "?" in a record would be the mark of tampering.
    EXPECT_THAT(registros,
                testing::AllOf(testing::SizeIs(4),
                               testing::Each(testing::AllOf(Contem("000000000400"), testing::Not(Contem("?"))))));
}

/// A medicine under substitution, and cheese by the kilo with its case's code. Nobody types a tax code, unit or cost.
TEST_F(ProdutoNovo, FromAnInvoiceIsSoldAsItCame)
{
    banco.ExecutaSQL("UPDATE filiais SET enquadfisco = 1");
    blocos = {"loja"};
    instalaComNFCe(1, Operadora::Discado);
    const ItemDeFornecedor dipirona{.cEan = "7891000000014",
                                    .xProd = "Dipirona 500mg",
                                    .cfop = "5405",
                                    .quant = 10,
                                    .unitario = "4.00",
                                    .vProd = 40,
                                    .icms = "ICMS60 orig=0 CST=60",
                                    .ncm = "30049099",
                                    .cest = "1300402"};
    // The figures agree as on a real note: 25.3 * 32.90 = 832.37, and 18% of that is 149.83.
    const ItemDeFornecedor queijo{.cProd = "QJ",
                                  .cEan = "97891000000017",
                                  .xProd = "Queijo minas",
                                  .quant = 25.3_rs,
                                  .unitario = "32.90",
                                  .vProd = 832.37_rs,
                                  .icms = "ICMS00 orig=0 CST=00 modBC=3 vBC=832.37 pICMS=18.00 vICMS=149.83",
                                  .ncm = "04061010",
                                  .uCom = "KG",
                                  .uTrib = "KG"};
    const QString xml = NotaDeFornecedor{.itens = {dipirona, queijo}}.grava(pasta + "nota.xml");
    liga(1);
    tela::aoAbrir<TFormCompraRecebimento>([&](auto&) {
        tela::aoAbrir<TFormCompraRecebimentoXML>([&](auto&) {
            tela::aoAbrir<QFileDialog>([&](auto&) { tela::digita(xml + '\n'); });
            tela::tecla(Qt::Key_F2);
            // One sale price for each item, in the order of the invoice: 9,90 for the medicine and
            // 49,90 for the cheese. Nothing else is filled in, so the rest of the record has to
            // come from the XML.
            for (const char* venda : {"9,90", "49,90"}) {
                balconista.escolhera("Opções:", OpcaoEscolhida{0, {}});
                tela::aoAbrir<TFormRegEstoque>([venda](auto&) {
                    tela::preenche("edtVenda", venda);
                    tela::tecla(Qt::Key_F7);
                });
                tela::tecla(Qt::Key_F6);
            }
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F11);
        tela::tecla(Qt::Key_Return);
        confirmara<TFormCompraPrecificacao>();
        tela::tecla(Qt::Key_F7);
        tela::tecla(Qt::Key_Escape);
    });
    menu("mRecebimentoCompras");
    // Products above 200 are the ones created here. Adding qtl and qtd makes the check independent
    // of which of the two columns received the goods.
    EXPECT_THAT(linhas("SELECT un, balanca, custo, icms_sai, qtl + qtd FROM estoque JOIN estqt ON codprod = codigo "
                       "WHERE codigo > 200 ORDER BY codigo"),
                ElementsAre("UN|0|4|F|10", "KG|1|32.9|T|25.3"));

    confirmara<TFormAbertura>("100");
    menu("mAbertura");
    vendeEmDinheiro(dipirona.cEan + '\n');
    // Must stop the test when there is no note, since front() on an empty list is undefined.
    ASSERT_EQ(sefaz.notas().size(), 1);
    // Bought with CST 60, the medicine is sold with CSOSN 500, the matching code for tax already
    // collected by substitution under Simples Nacional, and keeps CFOP 5405.
    EXPECT_THAT(QString(sefaz.notas().front().xml),
                testing::AllOf(Contem("<CFOP>5405</CFOP>"), Contem("<CSOSN>500</CSOSN>")));
}

using FerramentasDoCadastro = ProdutoNovo;

// Each tool has to open on the product then shown, so the label and the count are tried on the
// first product and the composition on another one.
TEST_F(FerramentasDoCadastro, OpenTheLabelTheCountAndTheCompositionOfTheProductShown)
{
    instalaComNFCe(1, Operadora::Discado);
    GravaConfig({{"EST_LOTE", "FALSE"}, {"Est_GradeCor", "FALSE"}});
    liga(1);
    noCadastro([this] {
        tela::tecla(Qt::Key_Home);
        tela::aoAbrir<TFormEtiq_Avulso>([](auto&) {
            EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("CAFE TORRADO")));
            tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::Key_F8);

        confirmara<TFormEstBalanco>("7");
        tela::tecla(Qt::CTRL | Qt::Key_B);
        EXPECT_EQ(tela::texto("edtQtl"), "7,000");

        // Thirteen presses, for 1 to 13, go from the first product to the fourteenth.
        for (int produto = 1; produto < 14; ++produto)
            tela::tecla(Qt::Key_PageDown);
        tela::aoAbrir<TFormProducaoIndustrial>([](auto& composicao) {
            EXPECT_THAT(tela::texto("edtNomeProd"), Contem("PAO FRANCES"));
            composicao.done(QDialog::Rejected);
        });
        tela::tecla(Qt::CTRL | Qt::Key_O);
    });
    viu({"Balanço realizado!"});
}

} // namespace
