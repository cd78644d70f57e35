/*
 * Drives the stock document screens by keyboard, as an operator would, and checks what each one
 * leaves in the balances (estqt), the ledger (razaloja), the grid and the print. The fixture
 * registers the screens and offers shortcuts for posting stock, reading it back and racing two
 * connections; the tests cover counts, recipes, production orders, consignments and transfers. A
 * dialog or question comes up while a key is being handled, so its script or answer has to be
 * queued before that key is pressed. Settings are likewise changed before the form that depends on
 * them is built. The last test plays random movements against a model of the shelf.
 */
#include "core/Configuracao.h"
#include "core/forms/FormConsulta.h"
#include "core/forms/OperadorGrafico.h"
#include "movements/Balanco.h"
#include "movements/OrdemDeProducao.h"
#include "movements/forms/FormAt_Consig.h"
#include "movements/forms/FormEstBalanco.h"
#include "movements/forms/FormEstTransferenciaReg.h"
#include "movements/forms/FormProducaoIndustrial.h"
#include "movements/forms/FormProducaoReg.h"
#include "movements/forms/RegistroDeTelas.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "products/forms/consultas/FormEstHistorico.h"
#include "products/support/TesteDoCadastro.h"
#include "sales/forms/RegistroDeTelas.h"
#include "stock/CodbarGradeCor.h"
#include "stock/Lancamento.h"
#include "stock/Precos.h"
#include "stock/forms/FormArquivoDeTexto.h"
#include "stock/forms/FormEstInformaGradeCor.h"
#include "stock/forms/FormEstInformaLote.h"
#include "stock/forms/FormEstInformaLoteReg.h"
#include "stock/forms/FormFuncoesEstPesquisa.h"
#include "stock/forms/FormRegEstoqueSaldoDep.h"
#include "stock/forms/RegistroDeTelas.h"
#include "support/ProdutosDaLoja.h"
#include "support/SoTeclaEnter.h"

#include <QFileDialog>

#include <future>
#include <random>

using namespace ProdutosDaLoja;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

namespace {

// Shared by the tests of counts, production orders, consignments and transfers, some of them
// through an alias that only gives the suite its name. A change here therefore reaches all of
// them.
class DocumentosDeEstoque : public TesteDoCadastro {
protected:
    DocumentosDeEstoque()
    {
        // Without this setting there would be no separate deposit, and the tests that post to "D"
        // or read qtd rest on that second place.
        liga({"EST_ESTOQUEDEPOSITO"});
        RegistraTelasDeEstoque();
        RegistraTelasDeVendas();
        RegistraTelasDeMovimentacao();
    }

    // Adds numbered locations to the shop and the deposit. Code 10 is inserted twice with a
    // different last column, so a lookup by code alone could find ZONA ALHEIA where the tests
    // expect 10.GALPAO.
    void comLocais()
    {
        liga({"EST_QUANTLOC"});
        banco.ExecutaSQL(
            "INSERT INTO estloc VALUES (10, 'GALPAO', 1), (100, 'CAMARA FRIA', 1), (10, 'ZONA ALHEIA', 2)");
    }

    // Adds to what the place already holds, it doesn't set the balance. The place is "D" for the
    // deposit or the number of a location, such as "100", which needs comLocais() first.
    void guarda(int produto, Currency quant, const QString& lugar)
    {
        est_LancaEstoque(banco, {.codigo = produto, .movto = "MI", .quant = quant, .tipo = lugar});
    }

    /// A name that reads like a surcharge on product 4 at the till.
    void viraPapelA4(int produto)
    {
        GravaConfig({{"PdvDescMaxVnd", "10"}, {"PdvDescMaxItem", "10"}});
        banco.ExecutaSQL("UPDATE estoque SET nome = 'A4 500F PAPEL' WHERE codigo = $1", {produto});
    }

    /// "store|deposit" of each.
    QStringList saldos(const QList<int>& produtos)
    {
        // The lines come in the order of the product codes, whatever the order of the list passed
        // in, and a product kept by size or lot gives one line for each of its rows.
        return linhas({"SELECT qtl, qtd FROM estqt WHERE codprod = ANY($1) ORDER BY codprod", {produtos}});
    }

    // Lists the ledger entries of one kind of movement as "product|place|quantity", oldest first.
    // The opening entries are left out, so an empty list means that the test itself has posted
    // nothing of that kind.
    QStringList lancados(const QString& movto)
    {
        return linhas({"SELECT codigo, tipo, quant FROM razaloja WHERE movto = $1 AND processo <> 'INICIAL' "
                       "ORDER BY chavepri",
                       {movto}});
    }

    // Deletes the selected row of the grid. The answer is queued first because F3 asks at once.
    void apaga()
    {
        operador.responde("Confirma exclusão?", true);
        tela::tecla(Qt::Key_F3);
    }

    // Runs of blanks and line breaks in the PDF become single spaces, so the expected texts can be
    // written on one line even where the print spreads them over columns.
    QString impresso() { return TextoDoPdf(impressos.ultimo().pdf()).simplified(); }

    /// Opens the document of the product's last movement, from its history.
    template <class Form>
    void peloHistorico(int produto, const std::function<void()>& roteiro)
    {
        // The history belongs to store 1, and F6 there opens the document behind the last
        // movement. The script runs while that window is open; the Escape after it closes the
        // document so that control returns to the history.
        TFormEstHistorico historico({.produto = produto, .filial = 1});
        tela::mostra(historico);
        em<Form>(Qt::Key_F6, [&] {
            // A recorded document opened this way is for reading: it offers neither saving (F7)
            // nor deleting (F3).
            EXPECT_FALSE(tela::controle("btnF7").isVisible() || tela::controle("btnF3").isVisible());
            roteiro();
            tela::fotografa(tela::atual(), tela::atual().objectName() + "-gravado");
            tela::tecla(Qt::Key_Escape);
        });
    }

    /// Lets another workstation start the operation while this one has done it and not yet committed.
    void aoMesmoTempo(const std::function<void(Banco&)>& aqui, const std::function<void(Banco&)>& ali)
    {
        // Three connections are needed: banco holds the open transaction, outro gets stuck behind
        // it, and vigia stays free to look on.
        Banco outro(endereco), vigia(endereco);
        std::future<void> espera;
        {
            // What "aqui" does keeps its locks until the commit below, which is what makes "ali"
            // wait in its own thread.
            Transacao transacao(banco);
            aqui(banco);
            espera = std::async(std::launch::async, [&] { ali(outro); });
            // Committing before the other session is really blocked would run the two one after
            // the other and prove nothing. The loop therefore waits until PostgreSQL reports a
            // session of this database waiting for a lock.
            tela::espera([&] {
                return vigia
                    .linha(
                        "SELECT FROM pg_stat_activity WHERE datname = current_database() AND wait_event_type = 'Lock'")
                    .has_value();
            });
            transacao.confirma();
        }
        // Waits for the second workstation to finish and rethrows here whatever failed in its
        // thread, which would otherwise go unnoticed.
        espera.get();
    }
};

using Balanco = DocumentosDeEstoque;

// The shop goes from 100 to 97 and the deposit from 8 to 5, so both post -3, each in its own
// place. Only the counted product gets a date of last count.
TEST_F(Balanco, FromTheRegistryItPostsTheDifferenceInThePlaceCounted)
{
    guarda(cafe, 8, "D");
    abre(cafe);
    for (int pagina = 0; pagina < 2; ++pagina)
        tela::tecla(Qt::CTRL | Qt::Key_PageDown);
    em<TFormEstBalanco>(Qt::CTRL | Qt::Key_B, [&] {
        tela::digita("97");
        EXPECT_EQ(tela::texto("edtDif"), "-3,000");
        processa();
    });
    EXPECT_EQ(aviso(), "Balanço realizado!");
    em<TFormEstBalanco>(Qt::CTRL | Qt::Key_B, [&] {
        // The 50 was typed while the shop was chosen. Changing the place must drop it and show the
        // deposit's own balance, or a figure meant for one place would be posted in the other.
        tela::digita("50");
        tela::preenche("boxTipo", "D\n");
        EXPECT_EQ(tela::texto("edtQuant") + "|" + tela::texto("edtQuantAtu"), "0|8,000");
        tela::digita("5\n");
        processa();
    });
    EXPECT_THAT(lancados("BL"), ElementsAre("1|L|-3", "1|D|-3"));
    EXPECT_THAT(saldos({cafe}), ElementsAre("97|5"));
    EXPECT_THAT(linhas("SELECT codigo FROM estoque WHERE dtultbalanco IS NOT NULL"), ElementsAre("1"));
}

// A second count on the same day might be of another shelf, and then the two should be added.
// Enter alone must not let the 5 replace the 10, so the balance stays at 10 until somebody
// decides.
TEST_F(Balanco, OfTwoSpotsCountedOnOneDayEnterKeepsTheFirst)
{
    SoTeclaEnter enter;
    // From here to the end of the test questions go to this operator, who presses Enter at each
    // and keeps its text in perguntas.
    const UsaOperador emUso(enter);
    for (const char* quant : {"10", "5"}) {
        TFormEstBalanco balanco(cafe);
        tela::mostra(balanco);
        tela::digita(quant);
        tela::tecla(Qt::Key_F7);
    }
    EXPECT_THAT(
        enter.perguntas,
        ElementsAre("Dados OK?",
                    AllOf(Contem("já foi contado aqui hoje, às "), Contem("some o que há em todos os pontos"))));
    EXPECT_THAT(saldos({cafe}), ElementsAre("10|0"));

    // The warning goes by product and place: the deposit hasn't been counted yet, so here Enter is
    // enough.
    TFormEstBalanco deposito(cafe);
    tela::mostra(deposito);
    tela::preenche("boxTipo", "D\n");
    tela::digita("5");
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(saldos({cafe}), ElementsAre("10|5")) << "another place";
}

// One form takes several products in turn and keeps the place between them. Only location 100 is
// counted, so the 7 in location 10 must still be there at the end.
TEST_F(Balanco, ProductsAreCountedInARowAndAnUnknownOneIsRefused)
{
    comLocais();
    guarda(cafe, 7, "10");
    guarda(cafe, 12, "100");
    TFormEstBalanco balanco;
    tela::mostra(balanco);
    tela::preenche("boxTipo", "100\n");
    // Barcode, Enter, quantity, Enter. The 15 is typed but not posted, and the balance shown is
    // that of location 100 alone, not 7 + 12.
    tela::digita("7899900000011\n15\n");
    EXPECT_EQ(tela::texto("edtQuantAtu"), "12,000");
    for (const QString codigo : {"9999", "7890000000000"}) {
        tela::preenche("edtCodigo", codigo + "\n");
        EXPECT_EQ(aviso(), "Não há mercadoria registrada com o código '" + codigo.toUpper() + "'.");
        // Saving after a refused code must not post the earlier product with the 15 typed for it;
        // the empty BL list further down proves it.
        tela::tecla(Qt::Key_F7);
    }
    // A text that matches no product opens the search screen. The script leaves it without a
    // choice, and the cursor has to stay in the code field.
    tela::aoAbrir<TFormFuncoesEstPesquisa>([](auto&) {
        tela::tecla(Qt::Key_Escape);
        tela::tecla(Qt::Key_Escape);
    });
    tela::preenche("edtCodigo", "abc\n");
    EXPECT_EQ(tela::foco(), "edtCodigo");
    EXPECT_THAT(lancados("BL"), IsEmpty());
    tela::preenche("edtCodigo", "cafe torr\n");
    EXPECT_EQ(tela::texto("edtCodigo"), "1");
    // The name now begins with "A4", which could be taken for a surcharge on product 4. In this
    // field it has to be read as the beginning of a name and find product 2.
    viraPapelA4(azeite);
    tela::preenche("edtCodigo", "A4\n");
    EXPECT_EQ(tela::texto("edtCodigo"), "2");

    tela::preenche("edtCodigo", "1\n15\n");
    processa();
    // The first save cleared the code, so a second one right after it has nothing to post and asks
    // for the product.
    processa();
    EXPECT_THAT(aviso(), Contem("\"Código\""));
    // Enter in the empty code field opens the product list. The cheese found there is posted in
    // location 100 without the place being chosen again.
    em<TFormConsulta>(Qt::Key_Return, [] { tela::digita("QUEIJO\n"); });
    tela::digita("1,25\n");
    processa();
    EXPECT_THAT(linhas("SELECT codprod, codloc, quantd FROM estlocqt ORDER BY 1, 2"),
                ElementsAre("1|10|7", "1|100|15", "6|100|1.25"));
}

// A scanner that fires while the cursor is in the quantity would enter 7899900000011 pieces. The
// field has to drop the digits, keep the cursor and still count as not filled in.
TEST_F(Balanco, ABarcodeScannedIntoTheQuantityIsNoCount)
{
    tela::aoAbrir<TFormEstBalanco>([&](auto&) {
        {
            // The graphical operator is in charge only while the barcode is typed. The block ends
            // before processa(), because the notice that follows is read from the fixture's own
            // operator.
            OperadorGrafico grafico;
            const UsaOperador queLe(grafico);
            tela::digita("7899900000011\n");
        }
        EXPECT_EQ(tela::foco() + " " + tela::texto("edtQuant"), "edtQuant 0");
        processa();
        EXPECT_EQ(aviso(), "Favor informar o campo \"Quantidade\".");
        tela::tecla(Qt::Key_Escape);
    });
    TFormEstBalanco(cafe).exibe();
    EXPECT_THAT(lancados("BL"), IsEmpty());
}

// The first posts 97 - 100 = -3. The second waits for it, has to read the balance again and so
// posts 97 - 97 = 0. If it went on from the 100 it started with, it would post another -3 and
// leave 94.
TEST_F(Balanco, TwoWorkstationsThatCountTheSameLeaveTheCount)
{
    const auto conta = [](Banco& estacao) { LancaBalanco(estacao, {.produto = cafe, .lugar = "Loja", .quant = 97}); };
    aoMesmoTempo(conta, conta);
    EXPECT_THAT(lancados("BL"), ElementsAre("1|L|-3", "1|L|0"));
}

TEST_F(Balanco, ABalanceThatMovedSinceItWasShownIsAskedAbout)
{
    TFormEstBalanco balanco(cafe);
    tela::mostra(balanco);
    tela::digita("99");
    // A sale goes by while the form still shows 100, so the balance is now 98 and the difference
    // on the screen, 99 - 100 = -1, no longer holds.
    est_LancaEstoque(banco, {.codigo = cafe, .movto = "VE", .quant = -2});
    operador.responde("Dados OK?", true);
    operador.responde("de 100,000 para 98,000", false);
    tela::tecla(Qt::Key_F7);
    // After a no, the form works out the difference anew, 99 - 98 = 1, and returns to the
    // quantity.
    EXPECT_EQ(tela::texto("edtDif") + " " + tela::foco(), "1,000 edtQuant");
    // The same rule without a screen: when the caller passes the balance it saw and the books have
    // another, the function returns false and posts nothing.
    EXPECT_FALSE(LancaBalanco(banco, {.produto = cafe, .lugar = "Loja", .quant = 99, .saldo = 100}));
    EXPECT_THAT(lancados("BL"), IsEmpty());
    processa();
    EXPECT_THAT(lancados("BL"), ElementsAre("1|L|1"));
}

// The floor tile case: 44 is no multiple of 2.32, so it is probably 44 boxes, and the question
// works out 44 x 2.32 = 102.08. Enter declines, 102.08 passes as a multiple, and 101 is posted
// only after an explicit yes.
TEST_F(Balanco, BoxesTypedWhereUnitsAreCountedAreAskedAbout)
{
    liga({"Est_FatorMultiplo"});
    banco.ExecutaSQL("UPDATE estoque SET un = 'M2', multiplo = 2.32 WHERE codigo = $1", {queijo});
    const auto conta = [](const QString& quant) {
        TFormEstBalanco balanco(queijo);
        tela::mostra(balanco);
        tela::digita(quant);
        tela::tecla(Qt::Key_F7);
    };
    {
        SoTeclaEnter enter;
        const UsaOperador emUso(enter);
        conta("44");
        EXPECT_EQ(enter.perguntas.last(),
                  "44,000 M2 não é múltiplo de 2,320. Lançar assim mesmo?\n\n44 x 2,320 = 102,080");
        EXPECT_THAT(lancados("BL"), IsEmpty());
        conta("102,08");
    }
    EXPECT_THAT(saldos({queijo}), ElementsAre("102.08|0"));
    operador.responde("já foi contado aqui hoje", true);
    operador.responde("Lançar assim mesmo?", true);
    conta("101");
    EXPECT_THAT(saldos({queijo}), ElementsAre("101|0"));
}

TEST_F(Balanco, AWholeNumberTypedAfterAPackagesBarcodeIsAskedAbout)
{
    liga({"EstEmbalagemPorItem", "Est_FatorMultiplo"});
    // The long code is the barcode of a box of 12 and "8" is the code of the single can, both of
    // the same product. A bare 10 after the box's barcode may mean boxes or cans, hence the
    // question.
    const QString caixa = "17899900000087", lata = "8", duvida = "Lançar 10 UN? Contados em CX, seriam 10 x 12 = 120.";
    const auto conta = [](const QString& codigo, const QString& quant) {
        SoTeclaEnter enter;
        const UsaOperador emUso(enter);
        TFormEstBalanco balanco;
        tela::mostra(balanco);
        tela::preenche("edtCodigo", codigo + "\n");
        // Going back to the code and leaving it again must not make the form forget that a box was
        // scanned.
        Foca(&tela::controle("edtCodigo"));
        tela::digita("\n" + quant);
        tela::tecla(Qt::Key_F7);
        return enter.perguntas;
    };
    EXPECT_THAT(conta(caixa, "10"), ElementsAre(duvida));
    EXPECT_THAT(lancados("BL"), IsEmpty());
    EXPECT_THAT(conta(lata, "120"), ElementsAre("Dados OK?"));

    // With a multiple of 12 as well, 10 gives cause for two questions. Only the one about the box
    // is expected, since both would ask the same.
    banco.ExecutaSQL("UPDATE estoque SET multiplo = 12 WHERE codigo = 8");
    TFormEstBalanco balanco;
    tela::mostra(balanco);
    tela::preenche("edtCodigo", caixa + "\n10");
    operador.responde("já foi contado aqui hoje", true);
    operador.responde(duvida, true);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(saldos({8}), ElementsAre("10|0")) << "the multiple asks the same";
    // On the same form the next product comes by its own code. The memory of the box has to be
    // gone by now, so 11 is questioned as no multiple of 12 and not as boxes.
    tela::digita(lata + "\n11");
    operador.responde("já foi contado aqui hoje", true);
    operador.responde("11 UN não é múltiplo de 12.", true);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(saldos({8}), ElementsAre("11|0")) << "the next product is no box";
}

// Each of the three questions is declined once. The next digits must then replace the old
// quantity: if 120 were typed behind the 10 that was refused, it would read 10120.
TEST_F(Balanco, AfterANoTheQuantityIsTypedAnew)
{
    liga({"EstEmbalagemPorItem"});
    TFormEstBalanco balanco;
    tela::mostra(balanco);
    // The first Enter leaves the place and goes on to the code; the last one leaves the quantity.
    // The single Enter sent after each answer then saves.
    tela::digita("\n17899900000087\n10\n");
    operador.responde("Lançar 10 UN?", false);
    tela::digita("\n");
    tela::digita("120\n");
    operador.responde("Lançar 120 UN?", true);
    tela::digita("\n");
    EXPECT_THAT(saldos({8}), ElementsAre("120|0"));

    tela::digita("8\n130\n");
    operador.responde("já foi contado aqui hoje", false);
    tela::digita("\n");
    tela::digita("125\n");
    operador.responde("já foi contado aqui hoje", true);
    tela::digita("\n");
    EXPECT_THAT(saldos({8}), ElementsAre("125|0"));

    tela::digita("1\n9\n");
    operador.responde("Dados OK?", false);
    tela::digita("\n");
    tela::digita("97\n");
    operador.responde("Dados OK?", true);
    tela::digita("\n");
    EXPECT_THAT(saldos({cafe}), ElementsAre("97|0"));
}

// An empty field and a typed zero differ: the first is no count and is refused, the second says
// that the shelf is empty and posts 0 - 100 = -100.
TEST_F(Balanco, AnErasedQuantityIsNoCount)
{
    TFormEstBalanco balanco(cafe);
    tela::mostra(balanco);
    tela::digita("5");
    tela::tecla(Qt::Key_Backspace);
    processa();
    EXPECT_EQ(aviso(), "Favor informar o campo \"Quantidade\".");
    tela::digita("0");
    processa();
    EXPECT_THAT(lancados("BL"), ElementsAre("1|L|-100"));
}

TEST_F(Balanco, ItAsksForSizesAndLotsAndLeavesNothingWithoutThem)
{
    // Both movements are posted before sizes and lots are switched on and name none, so they end
    // up in rows without size or lot. The counts below have to clear those rows.
    est_LancaEstoque(banco, {.codigo = camiseta, .movto = "VE", .quant = -4});
    est_LancaEstoque(banco, {.codigo = iogurte, .movto = "CO", .quant = 6});
    liga({"Est_GradeCor", "EST_LOTE"});
    const auto conta = [&](int produto, const QString& quant, const QStringList& partes) {
        TFormEstBalanco balanco(produto);
        tela::mostra(balanco);
        tela::digita(quant);
        // Types one quantity for each row of the dialog and accepts with F7. The parts add up to
        // the quantity counted: 20 + 6 = 26 and 11 + 25 = 36.
        const auto reparte = [=](auto&) {
            for (const QString& parte : partes) {
                tela::digita(parte + "\n");
                tela::tecla(Qt::Key_Down);
            }
            tela::tecla(Qt::Key_F7);
        };
        if (produto == camiseta)
            tela::aoAbrir<TFormEstInformaGradeCor_Refcia>(reparte);
        else
            tela::aoAbrir<TFormEstInformaLote>(reparte);
        processa();
    };
    // This query hides the fixture's saldos() for the rest of the test. It lists only rows that
    // hold something, so a leftover without size or lot would show up here.
    const Sql saldos =
        "SELECT codprod, grade, cor, lote, qtl FROM estqt WHERE codprod IN (9, 10) AND qtl <> 0 ORDER BY 1, 2, 3, 4";
    conta(camiseta, "26", {"20", "6", "0", "0", "0", "0"});
    conta(iogurte, "36", {"11", "25"});
    EXPECT_THAT(linhas(saldos), ElementsAre("9|0|0|1|11", "9|0|0|2|25", "10|3|1|0|20", "10|3|2|0|6"));

    // The lot's registration opens from within the lot dialog, by F5, so both scripts must be
    // waiting before the count begins. The new lot gets what the known ones don't explain: 40 - 11
    // - 25 = 4.
    tela::aoAbrir<TFormEstInformaLoteReg>([this](auto&) {
        tela::preenche("edtNome", "ACHADO\n");
        processa();
    });
    tela::aoAbrir<TFormEstInformaLote>([](auto&) {
        tela::tecla(Qt::Key_F5);
        tela::digita("\n\n");
    });
    LancaBalanco(banco, ComSuasPartes(banco, {.produto = iogurte, .lugar = "Loja", .quant = 40}));
    EXPECT_THAT(linhas("SELECT qtl FROM estqt JOIN estlote ON lote = codigo ORDER BY nome"),
                ElementsAre("4", "11", "25"));

    // Nothing there needs no question, and is a count all the same.
    for (int vez = 0; vez < 2; ++vez) {
        // The first round takes the stock to zero, the second finds it there already. No dialog
        // script is queued, and the second round still has to post an entry of 0, as proof that
        // somebody counted.
        LancaBalanco(banco, ComSuasPartes(banco, {.produto = iogurte, .lugar = "Loja"}));
        EXPECT_EQ(SaldoNoLugar(banco, iogurte, "Loja"), 0);
    }
    EXPECT_EQ(lancados("BL").last(), "9|L|0");
}

// Pressing Enter through the dialog has to give a sensible split by itself. A shortage comes from
// one part that can bear it, a surplus goes to one part, and the other parts keep what the books
// say.
TEST_F(Balanco, EnterKeepsWhatTheBooksHaveOfEachSizeAndLotAndTakesTheDifferenceFromOne)
{
    liga({"Est_GradeCor", "EST_LOTE"});
    // The third lot expires first and gets an empty balance row, so the dialog lists it, ahead of
    // the other two.
    banco.executaRoteiro("INSERT INTO estlote (codigo, nome, dtvalid) VALUES (3, 'L000', current_date + 5);"
                         "INSERT INTO estqt (codprod, codfil, lote) VALUES (9, 1, 3)");
    using Quantidades = QList<Currency>;
    // One count: the books before it, the total counted, what is typed in the dialog and the
    // expected books after. With {1, 20, 0} and 18 counted, 3 are missing; the first lot has only
    // 1, so the second gives all 3: {1, 17, 0}. No typed quantities means Enter alone.
    struct Caso {
        int produto;
        Quantidades livros;
        Currency contados;
        // The result goes by lot code, but the typed figures go by the dialog's order, with the
        // soonest to expire first. So {1, 9, 20} puts 1 in the third lot, 9 in the first and 20 in
        // the second, which reads {9, 20, 1} here.
        Quantidades resultado, digitados = {};
        QString lugar = "Loja";
    };
    // The lots in the order of their codes: the third, which expires first, is mostly sold out.
    const Caso casos[] = {
        {iogurte, {10, 20, 0}, 30, {10, 20, 0}},
        {iogurte, {10, 20, 0}, 28, {8, 20, 0}},
        {iogurte, {1, 20, 0}, 18, {1, 17, 0}},
        {iogurte, {10, 20, 0}, 33, {13, 20, 0}},
        {iogurte, {10, 20, 0}, 5, {5, 0, 0}},
        {iogurte, {3, 6, 0}, 9, {3, 6, 0}, {}, "Depósito"},
        {iogurte, {1.125_rs, 2.3755_rs, 0}, 3.5_rs, {1.1245_rs, 2.3755_rs, 0}},
        {iogurte, {-3, 23, 0}, 20, {0, 20, 0}},
        {iogurte, {10, 20, 0}, 30, {9, 20, 1}, {1, 9, 20}},
        {camiseta, {5, 5, 5, 5, 5, 5}, 30, {5, 5, 5, 5, 5, 5}},
        {camiseta, {5, 5, 5, 5, 5, 5}, 30, {4, 6, 7, 3, 5, 5}, {4, 6, 7, 3, 5, 5}},
    };
    SoTeclaEnter estoquista;
    const UsaOperador aoTeclado(estoquista);
    for (const Caso& caso : casos) {
        const bool porLote = caso.produto == iogurte;
        // As the dialog lists them.
        const Sql partes("SELECT q.grade, q.cor, q.lote, CASE WHEN $2 THEN qtl ELSE qtd END FROM estqt q "
                         "LEFT JOIN grade g ON g.codigo = q.grade LEFT JOIN cor c ON c.codigo = q.cor "
                         "WHERE codprod = $1 AND codfil = 1 AND (lote > 0 OR grade > 0) ORDER BY g.nome, c.nome, lote",
                         {caso.produto, caso.lugar == "Loja"});
        // Brings the books to the state the case asks for by a count whose parts are already
        // given. Whatever the previous case left behind is overwritten.
        Contagem nosLivros{.produto = caso.produto, .lugar = caso.lugar};
        for (const Linha& parte : banco.AbreSQL(partes)) {
            // The number of parts gathered so far is the index of the current one. QList::value()
            // gives a zero when the case lists fewer quantities than there are rows.
            const Currency quant = caso.livros.value(nosLivros.partes.size());
            nosLivros.partes << ParteDaContagem{parte[0].inteiro(), parte[1].inteiro(), parte[2].inteiro(), quant};
            nosLivros.quant += quant;
        }
        LancaBalanco(banco, nosLivros);

        const auto reparte = [&](QWidget& dialogo) {
            for (const Currency quant : caso.digitados) {
                tela::digita(CurrToStr(quant) + "\n");
                tela::tecla(Qt::Key_Down);
            }
            if (!caso.digitados.isEmpty())
                tela::tecla(Qt::Key_F7);
            // The number of Enters needed depends on the dialog, so they go on until it closes.
            // The limit of 4 keeps a dialog that refuses to close from hanging the test.
            for (int vez = 0; vez < 4 && dialogo.isVisible(); ++vez)
                tela::digita("\n");
        };
        if (porLote)
            tela::aoAbrir<TFormEstInformaLote>(reparte);
        else
            tela::aoAbrir<TFormEstInformaGradeCor_Refcia>(reparte);
        // ComSuasPartes opens the dialog and returns the count with its parts filled in; only
        // LancaBalanco posts it. The script must therefore be queued before this line.
        LancaBalanco(banco,
                     ComSuasPartes(banco, {.produto = caso.produto, .lugar = caso.lugar, .quant = caso.contados}));
        Quantidades resultado;
        for (const Linha& parte : banco.AbreSQL(partes))
            resultado << parte[3].valor();
        EXPECT_EQ(resultado, caso.resultado) << CurrToStr(caso.contados).toStdString();
    }

    // Of 12 that came back without a lot 10 are found, and they are not the expired ones.
    LancaBalanco(banco, {.produto = iogurte, .lugar = "Loja", .quant = 30, .partes = {{0, 0, 1, 10}, {0, 0, 2, 20}}});
    // The books now have 10 + 20 in lots and 12 without one, 42 in all. Of the 40 counted, 10 have
    // to find a lot, and the first has just expired, so the second takes them: 20 + 10 = 30.
    est_LancaEstoque(banco, {.codigo = iogurte, .movto = "MI", .quant = 12});
    banco.ExecutaSQL("UPDATE estlote SET dtvalid = current_date - 3 WHERE codigo = 1");
    tela::aoAbrir<TFormEstInformaLote>([](auto&) { tela::digita("\n\n"); });
    LancaBalanco(banco, ComSuasPartes(banco, {.produto = iogurte, .lugar = "Loja", .quant = 40}));
    EXPECT_THAT(linhas("SELECT lote, qtl FROM estqt WHERE codprod = 9 AND qtl <> 0 ORDER BY 1"),
                ElementsAre("1|10", "2|30"));
}

// The label names one size and colour, but a count here covers the whole product. The form keeps
// only the product's code and says so beside the name, lest somebody count a single size.
TEST_F(Balanco, ASizesLabelFindsTheProductWhichIsCountedInAllItsSizes)
{
    liga({"Est_GradeCor"});
    GravaConfig({{"Grd_Item1", "1"},
                 {"Grd_Item2", "6"},
                 {"Grd_Grade1", "7"},
                 {"Grd_Grade2", "3"},
                 {"Grd_Cor1", "10"},
                 {"Grd_Cor2", "3"}});
    TFormEstBalanco balanco;
    tela::mostra(balanco);
    tela::preenche("edtCodigo", est_MontaCodBarGradeCor({camiseta, 3, 1}) + "\n");
    EXPECT_EQ(tela::texto("edtCodigo"), QString::number(camiseta));
    EXPECT_THAT(tela::texto("edtNome"), Contem(" (todos os tamanhos e cores)"));
    tela::fotografa(balanco, "TFormEstBalanco-tamanhos");
    // The code is stored with 13 digits and typed with 12, without its leading zero, and must
    // still find the product.
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean) VALUES (1, '0049000028904')");
    tela::preenche("edtCodigo", "049000028904\n");
    EXPECT_EQ(tela::texto("edtNome"), "CAFE TORRADO SERRA AZUL 250G") << "scanners leave zeros out";
}

// Depending on the subgroup's qntint, "1.000" is one unit with three decimals or a thousand
// pieces. A comma marks decimals in both cases, so 24,75 is accepted even for goods sold whole.
TEST_F(Balanco, OfGoodsSoldWholeAPointSeparatesThousands)
{
    for (const auto& [inteiro, contados] : {std::pair("0", 1), std::pair("1", 1000)}) {
        banco.ExecutaSQL("UPDATE subgrupo SET qntint = $1", {inteiro});
        TFormEstBalanco balanco(queijo);
        tela::mostra(balanco);
        tela::digita("1.000");
        EXPECT_EQ(tela::controle<TEditNum>("edtQuant").Valor(), contados);
        tela::preenche("edtQuant", "24,75");
        EXPECT_EQ(tela::controle<TEditNum>("edtQuant").Valor(), 24.75_rs) << "one lies open on the shelf";
    }
}

// A location keeps only a total, while the lots are kept for the deposit as a whole. The dialog
// can therefore ask only which lots the difference belongs to, not how much of each lies there.
TEST_F(Balanco, InANumberedLocationItAsksForTheLotsOfTheDifference)
{
    comLocais();
    liga({"EST_LOTE"});
    // Two lots of 10 make 20 in location 10, so the first count, 17, has 3 to account for. Moving
    // down one row puts them on lot 2: 10 - 3 = 7.
    for (const int lote : {1, 2})
        est_LancaEstoque(banco, {.codigo = iogurte, .movto = "MI", .quant = 10, .lote = lote, .tipo = "10"});
    const auto conta = [&](const QString& quant, bool desce) {
        TFormEstBalanco balanco(iogurte);
        tela::mostra(balanco);
        tela::preenche("boxTipo", "10\n");
        tela::preenche("edtQuant", quant);
        tela::aoAbrir<TFormEstInformaLote>([=](QWidget& dialogo) {
            if (desce)
                tela::tecla(Qt::Key_Down);
            while (dialogo.isVisible())
                tela::digita("\n\n");
        });
        processa();
        return linhas("SELECT lote, qtd FROM estqt WHERE codprod = 9 ORDER BY 1");
    };
    EXPECT_THAT(conta("17", true), ElementsAre("1|10", "2|7"));
    EXPECT_EQ(SaldoNoLugar(banco, iogurte, "10.GALPAO"), 17);

    banco.ExecutaSQL("UPDATE estlote SET dtvalid = current_date - 3 WHERE codigo = 1");
    // With lot 1 expired, 17 to 15 takes 2 from it: 10 - 2 = 8. Then 15 to 18 adds 3 to the good
    // lot: 7 + 3 = 10. At last 18 to 8 lacks 10, but lot 1 has only 8, so lot 2 gives the other 2.
    EXPECT_THAT(conta("15", false), ElementsAre("1|8", "2|7")) << "what is missing had expired";
    EXPECT_THAT(conta("18", false), ElementsAre("1|8", "2|10")) << "what is found is good";
    EXPECT_THAT(conta("8", false), ElementsAre("1|0", "2|8")) << "a lot lacks no more than it had";

    liga({"Est_GradeCor"});
    est_LancaEstoque(banco, {.codigo = camiseta, .movto = "MI", .quant = 5, .grade = 2, .cor = 1, .tipo = "10"});
    tela::aoAbrir<TFormEstInformaGradeCor_Refcia>([](auto&) { tela::digita("\n\n"); });
    LancaBalanco(banco, ComSuasPartes(banco, {.produto = camiseta, .lugar = "10.GALPAO", .quant = 3}));
    EXPECT_THAT(linhas("SELECT grade, cor, qtd FROM estqt WHERE codprod = 10 AND qtd <> 0"), ElementsAre("2|1|3"));
}

// Sales go on while the size dialog is open. The count has to notice them by size, not just by
// total, without losing what was typed and without posting over a sale nobody was told about.
TEST_F(Balanco, WhatMovesWhileTheSizesAreGivenNeitherLosesThemNorIsUndone)
{
    liga({"Est_GradeCor"});
    const auto vende = [this](int grade, int quant) {
        est_LancaEstoque(banco, {.codigo = camiseta, .movto = "VE", .quant = -quant, .grade = grade, .cor = 1});
    };
    const auto brancas = [this] {
        return linhas("SELECT qtl FROM estqt WHERE codprod = 10 AND cor = 1 ORDER BY grade");
    };
    // Held in an optional so that the test can later replace it by a fresh form, which remembers
    // nothing typed in this one.
    std::optional<TFormEstBalanco> balanco(camiseta);
    tela::mostra(*balanco);

    tela::digita("30");
    tela::aoAbrir<TFormEstInformaGradeCor_Refcia>([&](auto&) {
        // Two of size 1 are sold and two of size 2 come back, so the total remains 30 and only the
        // sizes tell that something moved. The count must be given up and the books left at 3, 7
        // and 5.
        vende(1, 2);
        vende(2, -2);
        tela::tecla(Qt::Key_F7);
    });
    processa();
    EXPECT_TRUE(operador.viu("O estoque do item mudou enquanto a contagem era lançada."));
    EXPECT_THAT(brancas(), ElementsAre("3", "7", "5")) << "the total alone is as it was";

    tela::aoAbrir<TFormEstInformaGradeCor_Refcia>([&](auto&) {
        // The first two rows are size 3 in its two colours. The typed 6 and 4 are those rows' new
        // quantities, while a sale takes size 1 from 3 to 2 before F7.
        tela::digita("6\n");
        tela::tecla(Qt::Key_Down);
        tela::digita("4\n");
        vende(1, 1);
        tela::tecla(Qt::Key_F7);
    });
    operador.responde("Dados OK?", true);
    operador.responde("de 30,000 para 29,000", false);
    tela::tecla(Qt::Key_F7);
    tela::digita("29");
    // Only Enter is pressed this time, yet size 3 ends with 6 in colour 1: the form has kept the
    // quantities typed before the no.
    tela::aoAbrir<TFormEstInformaGradeCor_Refcia>([](auto&) { tela::digita("\n\n"); });
    processa();
    EXPECT_THAT(brancas(), ElementsAre("2", "7", "6")) << "what was typed is kept for the next F7";

    balanco.emplace(camiseta);
    tela::mostra(*balanco);
    tela::digita("29");
    tela::aoAbrir<TFormEstInformaGradeCor_Refcia>([&](auto&) {
        // The sale leaves 1 in size 1, but the operator confirms the 29 as counted. The parts
        // already given are posted as they are, which brings size 1 back to 2.
        vende(1, 1);
        tela::tecla(Qt::Key_F7);
    });
    operador.responde("Dados OK?", true);
    operador.responde("de 29,000 para 28,000", true);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(brancas(), ElementsAre("2", "7", "6")) << "a count that stands is not shared out once more";
}

// Adds the reading of a recorded recipe to the fixture. The recipe's header is in estout and its
// materials are in prodcad.
class Composicoes : public DocumentosDeEstoque {
protected:
    QStringList gravada(int produto)
    {
        // Each line is "yield|operating cost|material|quantity". The left join keeps a header
        // without materials visible, as "10|0||", which tells an undone recipe from one that was
        // never there.
        return linhas({"SELECT rendprod, custoprod_op, codmat, quant FROM estout LEFT JOIN prodcad USING (codigo) "
                       "WHERE codigo = $1 ORDER BY codmat",
                       {produto}});
    }
};

TEST_F(Composicoes, FromTheRegistryItIsTotalledAndReplaced)
{
    // With no cost of its own, the bread takes the one of its recipe. That is why the registry
    // shows 2,10 at the end: a total of 21,00 over a yield of 10.
    banco.ExecutaSQL("UPDATE estoque SET custo = 0 WHERE codigo = 14");
    abre(pao);
    em<TFormProducaoIndustrial>(Qt::CTRL | Qt::Key_O, [&] {
        // Flour is 8 x 3,00 = 24,00, and the 6,00 of operating cost makes 30,00. Two dozen eggs,
        // typed as "2*4", add 15,00.
        tela::preenche("edtCustoOp", "6\n");
        EXPECT_EQ(tela::texto("edtCustoTot"), "30,00");
        tela::digita("14\n\n\n");
        EXPECT_THAT(aviso(), Contem("não pode ser igual a código de Produto Acabado."));
        tela::digita("15\n\n\n");
        EXPECT_EQ(aviso(), "Item já informado.");
        tela::digita("2*4\n\n\n");
        EXPECT_THAT(tela::linhas("grid"),
                    ElementsAre(Contem("|KG|8,000|24,00"), "4|OVOS BRANCOS DUZIA|UN|2,000|15,00"));
        EXPECT_EQ(tela::texto("edtCustoTot"), "45,00");
        tela::fotografa(tela::atual(), "TFormProducaoIndustrial-aberta");
        // Down and up select the first row, the flour, for deletion: 45,00 - 24,00 = 21,00.
        tela::tecla(Qt::Key_Down);
        tela::tecla(Qt::Key_Up);
        apaga();
        EXPECT_EQ(tela::texto("edtCustoTot"), "21,00");
        tela::tecla(Qt::Key_F7);
        tela::tecla(Qt::Key_Escape);
    });
    EXPECT_THAT(gravada(pao), ElementsAre("10|6|4|2"));
    EXPECT_EQ(tela::texto("edtCusto"), "2,10");
}

// After a box's barcode 2 means 2 x 12 = 24, even if the code field was visited again in between.
// Typing the can's own code there ends this, and 2 is just 2.
TEST_F(Composicoes, ABoxIsTwelveAlsoWhenItsCodeIsLeftAgain)
{
    liga({"EstEmbalagemPorItem"});
    TFormProducaoIndustrial composicao(pao);
    tela::mostra(composicao);
    tela::digita("17899900000087\n");
    Foca(&tela::controle("edtCodItem"));
    tela::digita("\n2\n\n");
    EXPECT_THAT(tela::linhas("grid"), Contains(Contem("GUARANA PRIMAVERA LATA 350ML|UN|24,000")));
    apaga();
    tela::digita("17899900000087\n");
    Foca(&tela::controle("edtCodItem"));
    tela::digita("8\n2\n\n");
    EXPECT_THAT(tela::linhas("grid"), Contains(Contem("350ML|UN|2,000"))) << "typed again, loose units";
}

TEST_F(Composicoes, ANewOneNeedsItsYieldAndCanBeGivenUpOrUndone)
{
    TFormProducaoIndustrial composicao(azeite);
    tela::mostra(composicao);
    EXPECT_EQ(aviso(), "Itens de composição não encontrado.");
    EXPECT_EQ(tela::texto("edtCodigo"), "2");
    EXPECT_EQ(tela::foco(), "edtCodItem");
    // Nothing is recorded yet, so there is nothing to undo, and F4 says so instead of asking.
    tela::tecla(Qt::Key_F4);
    EXPECT_EQ(aviso(), "Acesse a matéria prima do produto!");
    banco.ExecutaSQL("UPDATE estoque SET tipo = '02' WHERE codigo = 20");
    tela::digita("20\n3\n\n");
    EXPECT_THAT(aviso(), Contem("é do tipo 02: cada ordem leva só esta quantidade"));
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(aviso(), Contem("\"Rendimento\""));
    // The failed save has left the cursor in the yield, so the 4 lands there without the field
    // being named.
    tela::digita("4");
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(gravada(azeite), ElementsAre("4|0|20|3"));

    // A recipe opened and not touched is left without a question. Once a material has been typed,
    // Escape asks first, and a yes gives up the product but leaves the form open for another.
    tela::digita("2\n\n");
    tela::tecla(Qt::Key_Escape);
    tela::digita("2\n\n20\n");
    operador.responde("abandonar o lançamento?", true);
    tela::tecla(Qt::Key_Escape);
    ASSERT_TRUE(composicao.isVisible());

    tela::digita("2\n\n");
    operador.responde("desfazer a produção?", true);
    tela::tecla(Qt::Key_F4);
    // Undoing removes the materials and sets yield and cost to zero, but the header row stays.
    EXPECT_THAT(gravada(azeite), ElementsAre("0|0||"));
}

// 8000 of flour at 3,00 over a yield of 10 makes 2.400,00 a unit against a price of 16,90, the
// typical slip of typing grams for kilos. Enter has to decline and keep the grid, so that the
// figure can be put right.
TEST_F(Composicoes, OneThatCostsMoreThanItsProductIsSoldForTakesMoreThanEnter)
{
    banco.ExecutaSQL("DELETE FROM prodcad");
    TFormProducaoIndustrial composicao(pao);
    tela::mostra(composicao);
    tela::digita("15\n8000\n\n");
    const QString pergunta = "O preço de venda, R$ 16,90, está abaixo do custo, R$ 2.400,00.\n"
                             "Confira as quantidades e o Rendimento. Confirma?";
    {
        SoTeclaEnter enter;
        const UsaOperador emUso(enter);
        tela::tecla(Qt::Key_F7);
        EXPECT_THAT(enter.perguntas, ElementsAre(pergunta));
    }
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|8.000,000|24.000,00")));
    EXPECT_THAT(gravada(pao), ElementsAre("10|0||"));
    operador.responde(pergunta, true);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(gravada(pao), ElementsAre("10|0|15|8000"));

    tela::digita("14\n\n");
    tela::tecla(Qt::Key_F7); // It is still as it was read.
    // With a price of zero there is nothing to compare the cost with, so no question is expected
    // even though the recipe has changed.
    banco.ExecutaSQL("UPDATE estoque SET venda = 0 WHERE codigo = 14");
    tela::digita("14\n\n4\n3\n\n");
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(gravada(pao), ElementsAre("10|0|4|3", "10|0|15|8000")) << "dough has no price";
}

TEST_F(Composicoes, AnUndoingTakesMoreThanEnterAndOneThatFailsKeepsTheYield)
{
    const QStringList antes = gravada(pao);
    {
        TFormProducaoIndustrial composicao(pao);
        tela::mostra(composicao);
        SoTeclaEnter enter;
        const UsaOperador emUso(enter);
        tela::tecla(Qt::Key_F4);
        EXPECT_THAT(enter.perguntas, ElementsAre(Contem("PAO FRANCES")));
        EXPECT_EQ(gravada(pao), antes);
    }
    // The trigger makes the deletion of the materials fail. The yield has to come back with them,
    // or the recipe would be left with materials and no yield.
    banco.executaRoteiro(R"(
        CREATE FUNCTION recusa() RETURNS trigger LANGUAGE plpgsql AS $$ BEGIN RAISE 'disco cheio'; END $$;
        CREATE TRIGGER recusa BEFORE DELETE ON prodcad EXECUTE FUNCTION recusa())");
    TFormProducaoIndustrial composicao(pao);
    tela::mostra(composicao);
    operador.responde("desfazer a produção?", true);
    tela::tecla(Qt::Key_F4);
    EXPECT_THAT(aviso(), Contem("disco cheio"));
    EXPECT_EQ(gravada(pao), antes);
    EXPECT_EQ(tela::linhas("grid").size(), 1);

    // Whoever has taken its materials off the list first means the same.
    banco.ExecutaSQL("DROP TRIGGER recusa ON prodcad");
    // The grid is emptied first and nothing is saved, so the materials are still recorded. F4 must
    // remove them all the same.
    apaga();
    operador.responde("desfazer a produção?", true);
    tela::tecla(Qt::Key_F4);
    EXPECT_THAT(linhas("SELECT codmat FROM prodcad WHERE codigo = 14"), IsEmpty());
}

// Leaving the size dialog without a choice keeps the recipe closed: the field for its materials
// doesn't even appear.
TEST_F(Composicoes, AProductWithSizesIsOpenedOnlyAfterOneIsChosen)
{
    liga({"Est_GradeCor"});
    TFormProducaoIndustrial composicao;
    tela::mostra(composicao);
    tela::digita("10\n");
    em<TFormEstInformaGradeCor_Refcia>(Qt::Key_Return, [] { tela::tecla(Qt::Key_Escape); });
    EXPECT_EQ(aviso(), "Operação não confirmada.");
    EXPECT_FALSE(tela::controle("edtCodItem").isVisible());
}

// A cost that came from the recipe follows each change of it; one given from elsewhere is left
// alone. The whole is played with one cost for all stores and with a cost for each, and both
// stores have to agree as long as the recipe decides.
TEST_F(Composicoes, WhatNobodyGaveACostCostsItsRecipe)
{
    banco.executaRoteiro("INSERT INTO filiais (codigo, nome) VALUES (2, 'FILIAL')");
    const auto custos = [&] {
        return linhas("SELECT trim_scale(custo) FROM generate_series(1, 2) f, function_estoque_auxiliar(f) "
                      "WHERE codigo = 14 ORDER BY f")
            .join(u' ');
    };
    // Records the recipe with another quantity of flour and returns both stores' costs. The recipe
    // as it was read goes along, as the state the change starts from. With flour at 3 and a yield
    // of 10, 8 gives 2.4 and 9 gives 2.7.
    const auto custosCom = [&](Currency farinhas) {
        const Composicao lida = CarregaComposicao(banco, pao);
        Composicao nova = lida;
        nova.materiais = {{.codigo = farinha, .quant = farinhas}};
        GravaComposicao(banco, lida, nova);
        return custos();
    };
    for (const char* porFilial : {"FALSE", "TRUE"}) {
        SCOPED_TRACE(porFilial);
        GravaConfig("CompraCustoPorFilial", porFilial);
        banco.executaRoteiro("DELETE FROM prodcad; DELETE FROM estoque_aux; "
                             "UPDATE estoque SET custo = 0, custoant = 0 WHERE codigo = 14");
        EXPECT_EQ(custosCom(8), "2.4 2.4");
        EXPECT_EQ(custosCom(9), "2.7 2.7") << "the rest of the recipe was typed later";
        const Composicao certa = CarregaComposicao(banco, pao);
        EXPECT_EQ(custosCom(9000), "2700 2700") << "grams";
        DesfazComposicao(banco, pao);
        // Recording the recipe from nothing has to replace the 2700 left by the mistaken 9000,
        // although no earlier recipe is there to compare with any more.
        GravaComposicao(banco, {.produto = pao}, certa);
        EXPECT_EQ(custos(), "2.7 2.7") << "typed anew";
        est_AtualizaCusto(banco, pao, 3);
        // Only the first store is compared, since where costs are kept by store the 3 need not
        // hold for the other.
        EXPECT_EQ(custosCom(8).section(u' ', 0, 0), "3") << "somebody knows better";
    }
}

// Neither station has seen the other's recipe. The second to save sets the yield but must not
// delete materials it never knew of, so all four stay. A material that somebody else has already
// recorded is refused.
TEST_F(Composicoes, TwoWorkstationsKeepEachOthersMaterials)
{
    const auto grava = [](Currency rendimento, int material) {
        return [=](Banco& estacao) {
            GravaComposicao(estacao, {},
                            {.produto = azeite,
                             .rendimento = rendimento,
                             .materiais = {{.codigo = material, .quant = 1}, {.codigo = material + 1, .quant = 2}}});
        };
    };
    aoMesmoTempo(grava(5, 21), grava(7, 31));
    EXPECT_THAT(gravada(azeite), ElementsAre("7|0|21|1", "7|0|22|2", "7|0|31|1", "7|0|32|2"));
    EXPECT_THAT(falhaDe([&] { grava(7, 22)(banco); }), Contem("já informado"));
}

using OrdensDeProducao = DocumentosDeEstoque;

TEST_F(OrdensDeProducao, ItProducesWhatTheGridHoldsPrintsAndReopens)
{
    banco.ExecutaSQL("INSERT INTO prodcad VALUES (2, 20, 3)");
    TFormProducaoReg ordem;
    tela::mostra(ordem);
    // Orders 25 of bread and 500 of olive oil; the second line of bread is refused, since a
    // product may stand only once in the list.
    tela::preenche("edtCodprod", "14\n25\n\n2\n500\n\n14\n1\n\n");
    EXPECT_EQ(aviso(), "Item já informado.");
    tela::tecla(Qt::Key_Backspace);
    tela::tecla(Qt::Key_F4);
    EXPECT_EQ(aviso(), "Selecione um item lançado e tente novamente.");
    tela::tecla(Qt::Key_Down);
    tela::tecla(Qt::Key_Down);
    tela::tecla(Qt::Key_F4);
    // The second row is the oil, which takes 3 of product 20 for each unit: 3 x 500 = 1500, shown
    // with a point for the thousands.
    EXPECT_THAT(tela::linhas("grid2"), ElementsAre("20|AZEITONA VERDE IMPORTADA 200G|UN|1.500"));
    tela::fotografa(ordem, "TFormProducaoReg-composicao");
    apaga();
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(aviso(), Contem("\"Pessoa\""));
    tela::digita("4\nPara o almoço");
    tela::tecla(Qt::Key_F7);

    // In the order of the codes: the oil was deleted from the list and hasn't moved, 25 of bread
    // came in, and the flour lost 25 x 8 / 10 = 20. Product 20 was needed only for the oil.
    EXPECT_THAT(saldos({azeite, pao, farinha, 20}), ElementsAre("100|0", "125|0", "80|0", "100|0"));
    EXPECT_THAT(tela::linhas("grid"), IsEmpty());
    EXPECT_THAT(impresso(),
                AllOf(Contem("ORDEM DE PRODUÇÃO Nº 000001"), Contem("FINALIZADO"),
                      Contem("RUA DA QUITANDA Nº 88 - CENTRO"), Not(Contem("1130001004 /")),
                      Contem("14 PAO FRANCES KG KG 25,000"), Contem("Para o almoço"), Not(Contem("FARINHA"))));

    // The order is reached from the history of the flour it used up, not only from that of the
    // bread it made.
    peloHistorico<TFormProducaoReg>(farinha, [&] {
        EXPECT_THAT(tela::linhas("grid"), ElementsAre("14|PAO FRANCES KG|KG|25"));
        tela::tecla(Qt::Key_F4);
        EXPECT_THAT(tela::linhas("grid2"), ElementsAre(Contem("GRANEL KG|KG|20")));
        tela::tecla(Qt::Key_Escape);
    });
    // Reversing the order gives back the stock but must not wipe what the document says was used.
    est_EstornaProducao(banco, 1);
    EXPECT_EQ(CarregaOrdemDeProducao(banco, 1).itens.at(0).materias.size(), 1);
}

using Consignacoes = DocumentosDeEstoque;

// Coffee at 2 x 10,50 and oil at 1 x 20,00 make 41,00, and the record, the print, and the note
// reopened from the history have to say the same.
TEST_F(Consignacoes, TheTotalIsTheSameOnTheScreenInPrintAndReopened)
{
    liga({"Est_FatorMultiplo"});
    banco.ExecutaSQL("UPDATE estoque SET multiplo = 2 WHERE codigo = 1");
    TFormAt_Consig nota;
    tela::mostra(nota);
    tela::preenche("edtCodProd", "7890000000000\n");
    EXPECT_THAT(aviso(), Contem("Não há mercadoria"));
    // The barcode comes with an extra zero in front and is found all the same. The 5 is refused
    // because coffee goes in pairs here.
    tela::digita("07899900000011\n5\n\n\n");
    EXPECT_THAT(aviso(), Contem("quantidade múltipla"));
    tela::digita("2\n10,5\n\n2\n1\n\n\n3\n1\n\n\n3\n1\n\n\n");
    EXPECT_EQ(aviso(), "Item já informado.");
    tela::tecla(Qt::Key_Backspace);
    tela::tecla(Qt::Key_Down);
    // Takes the third product off the list again, so that it counts neither in the total nor in
    // the stock.
    apaga();
    EXPECT_EQ(tela::texto("edtValor"), "41,00");
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(aviso(), Contem("\"Cliente\""));
    tela::digita("4\n");
    tela::preenche("edtData", "");
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(aviso(), Contem("\"Data\""));
    tela::digita("05012026");
    tela::fotografa(nota, "TFormAt_Consig-cheia");
    // The note is dated in the past, so the goods may have left before a later count. The no means
    // that they hadn't, and the stock still has to go down by 2 and 1.
    operador.responde("já tinham saído antes dessas contagens?", false);
    tela::tecla(Qt::Key_F7);

    EXPECT_THAT(linhas("SELECT codigo, data::date, resp, valor, posicao FROM at_consig"),
                ElementsAre("1|2026-01-05|4|41|A"));
    EXPECT_THAT(lancados("CS"), ElementsAre("1|L|-2", "2|L|-1"));
    EXPECT_THAT(impresso(), Contem("Total: 41,00"));
    EXPECT_EQ(tela::texto("edtValor"), "0,00");
    peloHistorico<TFormAt_Consig>(cafe, [] {
        EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|1,000|20,00|20,00"), Contem("|2,000|10,50|21,00")));
        EXPECT_EQ(tela::texto("edtValor") + tela::texto("edtRespNome").left(4), "41,00REST");
    });
}

// As in a count, 10 after a box's barcode is questioned, and Enter adds nothing to the note. The
// can's own code leaves no doubt, so the number of questions remains 1.
TEST_F(Consignacoes, TenScannedBoxesAreNotLentAsTenPiecesUnasked)
{
    liga({"EstEmbalagemPorItem"});
    SoTeclaEnter enter;
    const UsaOperador emUso(enter);
    TFormAt_Consig nota;
    tela::mostra(nota);
    tela::preenche("edtCodProd", "17899900000087\n10\n\n\n");
    EXPECT_THAT(enter.perguntas, ElementsAre("Lançar 10 UN? Contados em CX, seriam 10 x 12 = 120."));
    EXPECT_THAT(tela::linhas("grid"), IsEmpty());
    tela::preenche("edtCodProd", "8\n10\n\n\n");
    EXPECT_EQ(enter.perguntas.size(), 1);
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|10,000|")));
}

// The consignment and the production order must find a product in the same ways: by barcode, by
// code and by the beginning of its name. They don't take the "3*14" form, and the text typed stays
// in the field.
TEST_F(Consignacoes, AProductIsFoundByItsNameAndItsBarcodeAsInACount)
{
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean) VALUES (14, '7899900000141')");
    const auto acha = [](const QString& campo, const QString& digitado) {
        tela::preenche(campo, digitado + "\n");
        return tela::texto(campo);
    };
    // The parameter has the name of the namespace, which is harmless: before "::" the compiler
    // looks only for namespaces and types, so tela::mostra(tela) means both.
    const auto confere = [&](TFormPadrao&& tela, const QString& campo) {
        tela::mostra(tela);
        EXPECT_EQ(acha(campo, "7899900000141"), "14");
        EXPECT_EQ(acha(campo, "3*14"), "3*14");
        EXPECT_THAT(aviso(), Contem("Não há mercadoria registrada com o código '3*14'"));
        operador.mensagens.clear();
        // The messages are cleared first, so that exactly one is counted for an unknown barcode
        // and not a second from another lookup.
        acha(campo, "12345670");
        EXPECT_EQ(operador.mensagens.size(), 1);
        // Among those that the screen admits, only the ones of that name.
        tela::aoAbrir<TFormConsulta>([](auto&) {
            EXPECT_THAT(tela::linhas("dbGrid"), ElementsAre(Contem("PAO FRANCES")));
            tela::tecla(Qt::Key_Return);
        });
        EXPECT_EQ(acha(campo, "PAO FR"), "14");
    };
    confere(TFormAt_Consig(), "edtCodProd");
    // The production order admits only products with a recipe. With the oil among them as well,
    // the list has something to leave out when it is searched by name.
    banco.ExecutaSQL("INSERT INTO prodcad VALUES (2, 20, 3)");
    confere(TFormProducaoReg(), "edtCodprod");

    TFormProducaoReg ordem;
    tela::mostra(ordem);
    tela::aoAbrir<TFormConsulta>([](auto&) {
        EXPECT_THAT(tela::linhas("dbGrid"), IsEmpty()) << "nothing for a second Enter to take";
        tela::tecla(Qt::Key_Escape);
    });
    acha("edtCodprod", "7899900000011");
}

// Neither screen can ask for a size, so the product is refused as soon as its code is entered,
// with a hint at the screen that can, and the cursor stays where it was.
TEST_F(Consignacoes, AProductWithSizesIsRefusedInItsField)
{
    liga({"Est_GradeCor"});
    // Without a recipe the production order would turn the shirt away for that reason, and the
    // refusal for its sizes wouldn't be tested.
    banco.ExecutaSQL("INSERT INTO prodcad (codigo, codmat, quant) VALUES (10, 15, 1)");
    const auto recusa = [&](TFormPadrao& tela, const QString& campo) {
        tela::mostra(tela);
        tela::preenche(campo, "10\n");
        EXPECT_THAT(aviso(), AllOf(Contem("10.CAMISETA"), Contem("Movimentação Interna")));
        EXPECT_EQ(tela::foco(), campo);
    };
    TFormAt_Consig nota;
    recusa(nota, "edtCodProd");
    TFormProducaoReg ordem;
    recusa(ordem, "edtCodprod");
}

// The goods left three days ago and were counted yesterday. If they were already missing then,
// taking them off again would count them twice.
TEST_F(Consignacoes, GoodsThatACountAlreadyMissedAreNotTakenAgain)
{
    // The order of the two matters: the yes has to leave 100, and only then does the no go down to
    // 98. The other way round both would read 98.
    for (const bool contadoSemEles : {true, false}) {
        est_LancaEstoque(banco, {.codigo = cafe, .movto = "BL", .data = Agora().addDays(-1)});
        const Consignacao nota{.data = Hoje().addDays(-3), .resp = 4, .itens = {{.codigo = cafe, .quant = 2}}};
        operador.responde("já tinham saído antes dessas contagens?", contadoSemEles);
        // The question is asked before the transaction opens, so no lock is held while somebody
        // thinks about the answer.
        const bool resposta = ContagensSemOsConsignados(banco, nota);
        Transacao transacao(banco);
        GravaConsignacao(banco, nota, resposta);
        transacao.confirma();
        EXPECT_THAT(linhas("SELECT qtl FROM estqt WHERE codprod = 1"), ElementsAre(contadoSemEles ? "100" : "98"));
    }
}

TEST_F(Consignacoes, GoodsThatSomebodyDeletedMeanwhileAreNotConsigned)
{
    const Consignacao nota{.data = Hoje(), .resp = 4, .itens = {{.codigo = 999, .quant = 2}}};
    EXPECT_THAT(falhaDe([&] {
                    // The transaction is never confirmed, so the failure leaves no half of a note
                    // behind.
                    const Transacao transacao(banco);
                    GravaConsignacao(banco, nota, true);
                }),
                Contem("O código 999 já não está no cadastro de Produtos"));
}

// Keeps one transfer open for the test and has shortcuts to begin it and to add rows to it.
class Transferencias : public DocumentosDeEstoque {
protected:
    // Opens the form only now, after the test has made its settings, and fills in who asks and the
    // remark. The cursor is then at the product, where the tests go on typing.
    void comeca()
    {
        transferencia.emplace();
        tela::mostra(*transferencia);
        tela::digita("JOANA\nReposição\n");
    }

    /// Between locations, chosen by their numbers.
    static void move(int produto, const QString& origem, const QString& destino, int quant)
    {
        tela::preenche("edtCod", QString::number(produto) + "\n");
        // The point belongs to what is looked for: "10." finds 10.GALPAO, while a bare "10" would
        // also fit 100.CAMARA FRIA.
        ComboBoxLocate(&tela::controle<TCombo>("boxOrigem"), origem + ".");
        ComboBoxLocate(&tela::controle<TCombo>("boxDestino"), destino + ".");
        tela::preenche("edtQuant", QString::number(quant) + "\n\n");
    }

    std::optional<TFormEstTransferenciaReg> transferencia;
};

// Moving a kit moves the kit itself: 4 baskets go to the deposit while the coffee stays at 100.
// The oil typed a second time is refused, not added to the first row.
TEST_F(Transferencias, AKitChangesPlaceWithoutItsComponents)
{
    comeca();
    tela::digita("4*13\n\n\n\n2\n\n10\n\n2\n\n1\n\n");
    EXPECT_EQ(aviso(),
              "Operação com o item informado já lançado.\n"
              "Para mudar a quantidade, apague-o da lista (F3) e inclua-o com o total.");
    tela::fotografa(*transferencia, "TFormEstTransferenciaReg-simples");
    // The refused oil is still in the fields, and saving asks about it, so that a row somebody
    // forgot to include isn't lost in silence.
    operador.responde("O item 2 foi digitado e não foi incluído", true);
    tela::tecla(Qt::Key_F7);

    EXPECT_THAT(saldos({cafe, azeite, cesta}), ElementsAre("100|0", "90|10", "96|4"));
    EXPECT_THAT(impresso(),
                AllOf(Contem("Transferência de Estoque nº 000001"), Contem("Posição: Finalizado"),
                      Contem("Requerente: JOANA"), Contem("Obs.: Reposição"),
                      Contem("Loja Depósito 2.AZEITE DE OLIVA BOM SABOR 250ML UN 10,000 20,00 7899900000028 "
                             "DISTRIBUIDORA VALE VERDE LTDA Loja Depósito 13.CESTA"),
                      Contem("2 Registro(s)")));
    peloHistorico<TFormEstTransferenciaReg>(azeite, [] {
        EXPECT_THAT(tela::linhas("grid"),
                    ElementsAre("Loja/Depósito|13|CESTA CAFE DA MANHA|UN|4,000", Contem("Loja/Depósito|2|AZEITE")));
    });
}

// The three rows leave from two places, so they make two documents: the first takes both rows from
// location 100, the second the one from 00, whatever the order they were typed in.
TEST_F(Transferencias, GroupedEachOriginMakesItsOwnDocument)
{
    comLocais();
    liga({"Est_TransfAgrupSldOrigem"});
    comeca();
    move(cafe, "100", "10", 1);
    move(cafe, "00", "100", 2);
    move(azeite, "100", "00", 3);
    tela::fotografa(*transferencia, "TFormEstTransferenciaReg-locais");
    tela::tecla(Qt::Key_F7);

    // Each row posts a pair under one number: A takes the goods from the origin with a minus, B
    // brings them to the destination.
    EXPECT_THAT(linhas("SELECT processo, info, codigo, quant FROM razaloja WHERE movto = 'TR' ORDER BY 1, 2"),
                ElementsAre("1|000001A|1|-1", "1|000001B|1|1", "1|000002A|2|-3", "1|000002B|2|3", "2|000001A|1|-2",
                            "2|000001B|1|2"));
    ASSERT_EQ(impressos.registros.size(), 2);
    EXPECT_THAT(impresso(), AllOf(Contem("nº 000002"), Contem("0.INTERNO 100.CAMARA FRIA 1.CAFE")));
    peloHistorico<TFormEstTransferenciaReg>(azeite, [] {
        EXPECT_THAT(tela::linhas("grid"),
                    ElementsAre(Contem("100.CAMARA FRIA|10.GALPAO|1|"), Contem("100.CAMARA FRIA|00.INTERNO|2|")));
    });
}

// Two rows of 6 would each fit in a balance of 10, but together they want 12. The check has to add
// up the rows with the same origin, even when they go to different places.
TEST_F(Transferencias, TheOriginsBalanceCoversAllItsRows)
{
    comLocais();
    guarda(cafe, 10, "100");
    GravaConfig("EstTransProcSld", "1");
    comeca();
    move(cafe, "100", "10", 6);
    move(cafe, "100", "00", 6);
    const QString falta = "Quantidade solicitada ultrapassa o saldo disponível.\n"
                          "Pedido ao todo: 12. Saldo em \"100.CAMARA FRIA\": 10.";
    EXPECT_EQ(aviso(), falta);
    move(cafe, "100", "100", 1);
    EXPECT_EQ(aviso(), "As opções de origem/destino não podem ser iguais.");

    // With "1" the excess was refused outright; with "3" it is a question, and Enter declines it.
    // Only the explicit yes lets the second row in.
    GravaConfig("EstTransProcSld", "3");
    {
        SoTeclaEnter enter;
        const UsaOperador emUso(enter);
        move(cafe, "100", "00", 6);
        EXPECT_THAT(enter.perguntas, ElementsAre(falta + "\nDeseja continuar?"));
    }
    EXPECT_EQ(tela::linhas("grid").size(), 1);
    operador.responde(falta, true);
    move(cafe, "100", "00", 6);
    EXPECT_EQ(tela::linhas("grid").size(), 2);
}

// The deposit has coffee, so the form proposes fetching it from there, and the rows after it keep
// that direction. The oil goes along although the deposit has none, which leaves it at -5 there.
TEST_F(Transferencias, EnterFetchesGoodsFromTheDepositWhenItHasTheFirstOfThem)
{
    guarda(cafe, 100, "D");
    comeca();
    tela::digita("1\n\n6\n\n2\n\n5\n\n");
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("Depósito/Loja|1|"), Contem("Depósito/Loja|2|")));
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(saldos({cafe, azeite}), ElementsAre("106|94", "105|-5"));

    const auto proposta = [](const QString& produto) {
        tela::preenche("edtCod", produto + "\n");
        return tela::texto("boxOrigem");
    };
    EXPECT_EQ(proposta("2"), "Loja/Depósito") << "the next transfer begins anew";
    EXPECT_EQ(proposta("1"), "Depósito/Loja");
    // Once the operator has changed the direction by hand, entering the coffee again must not
    // switch it back to the proposal.
    tela::tecla(Qt::Key_Up);
    EXPECT_EQ(proposta("1"), "Loja/Depósito") << "the operator has chosen";
    viraPapelA4(azeite);
    proposta("A4");
    EXPECT_EQ(tela::texto("edtCod"), "2");
}

// With this setting a saved transfer stays open, with the position "A". A further one of the same
// product has to ask first, and the no keeps the row out.
TEST_F(Transferencias, AnEmptyBoxOffersTheBalancesAndAnOpenTransferIsAskedAbout)
{
    comLocais();
    liga({"Est_TransfEstAb"});
    comeca();
    move(cafe, "00", "10", 6);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(linhas("SELECT posicao FROM transest"), ElementsAre("A"));

    tela::preenche("edtCod", "1\n");
    // Enter in the empty origin box opens the balances by place. The second one chosen there
    // becomes the origin, and the cursor comes back to that box.
    em<TFormRegEstoqueSaldoDep>(Qt::Key_Return, [&] {
        tela::tecla(Qt::Key_Down);
        processa();
    });
    EXPECT_EQ(tela::foco() + " " + tela::texto("boxOrigem"), "boxOrigem 10.GALPAO");
    tela::preenche("edtQuant", "1\n\n");
    EXPECT_EQ(aviso(), "Favor selecionar o Destino.");
    operador.responde("Transferência em Aberta (nº 000001)", false);
    move(cafe, "10", "00", 1);
    EXPECT_THAT(tela::linhas("grid"), IsEmpty());
}

TEST_F(Transferencias, AnUnknownProductOrOneWithSizesPostsNothing)
{
    liga({"Est_GradeCor"});
    comeca();
    // The unknown code opens the search, which is closed without a choice. The keys that follow
    // then try to include a row without a product, and that has to be refused.
    tela::aoAbrir<TFormFuncoesEstPesquisa>([](auto&) {
        tela::tecla(Qt::Key_Escape);
        tela::tecla(Qt::Key_Escape);
    });
    tela::digita("9999\n\n1\n\n");
    EXPECT_EQ(aviso(), "Item não informado ou inválido.");
    tela::digita(QString::number(camiseta) + "\n\n1\n\n");
    EXPECT_THAT(aviso(), Contem("não pede o tamanho nem a cor"));
    EXPECT_THAT(tela::linhas("grid"), IsEmpty());
    EXPECT_THAT(lancados("TR") + linhas("SELECT codigo FROM transest"), IsEmpty());
}

// The collector's file has "code,quantity" lines. The coffee comes by barcode and by code, 3 + 2 =
// 5; the soft drink comes as two boxes and a can, 2 x 12 + 1 = 25.
TEST_F(Transferencias, ABoxIsTwelveAndAProductReadTwiceIsAddedUp)
{
    liga({"EstEmbalagemPorItem"});
    GravaLinhas(pasta + "coletor.txt", {"7899900000011,3", "17899900000087,2", "1,2", "8,1"});
    comeca();
    tela::digita("17899900000087\n\n2\n\n");
    EXPECT_THAT(tela::linhas("grid"), ElementsAre("Loja/Depósito|8|GUARANA PRIMAVERA LATA 350ML|UN|24,000"));
    apaga();
    tela::preenche("edtCod", "17899900000087\n");
    tela::preenche("edtCod", "8\n\n2\n\n");
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|UN|2,000"))) << "its code means loose units";
    apaga();
    em<QFileDialog>(Qt::Key_F4, [&] { tela::digita(pasta + "coletor.txt\n"); });
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("250G|UN|5,000"), Contem("350ML|UN|25,000")));
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(saldos({cafe, guarana}), ElementsAre("95|5", "75|25"));
}

TEST_F(Transferencias, EachLotGoesAsItselfAndIsNotTakenTwice)
{
    liga({"EST_LOTE"});
    comeca();
    const auto transfere = [](const QString& quant, const QString& doPrimeiro) {
        // The first lot is given its quantity, and the Enters on the second leave it the rest: 12
        // - 10 = 2.
        tela::aoAbrir<TFormEstInformaLote>([=](auto&) {
            tela::digita(doPrimeiro + "\n");
            tela::tecla(Qt::Key_Down);
            tela::digita("\n\n");
        });
        tela::digita("9\n\n" + quant + "\n\n");
    };
    transfere("12", "10");
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|10,000|L001"), Contem("|2,000|L002")));
    tela::fotografa(*transferencia, "TFormEstTransferenciaReg-lotes");
    // One unit of the first lot is sold after the row was added, so only 9 are left for the 10
    // wanted. Saving has to check the lot again and refuse, keeping the rows: once the unit is
    // back, the same F7 goes through.
    est_LancaEstoque(banco, {.codigo = iogurte, .movto = "VE", .quant = -1, .lote = 1});
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(aviso(), Contem("maior que a disponível.\nProduto 9"));
    est_LancaEstoque(banco, {.codigo = iogurte, .movto = "VE-", .quant = 1, .lote = 1});
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(linhas("SELECT info, lote, tipo, quant FROM razaloja WHERE movto = 'TR' ORDER BY 1"),
                ElementsAre("000001A|1|L|-10", "000001B|1|D|10", "000002A|2|L|-2", "000002B|2|D|2"));
    EXPECT_THAT(impresso(), Contem("[Lote: L002]"));
    TFormEstTransferenciaReg gravada(1);
    tela::mostra(gravada);
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|10,000|L001"), Contem("|2,000|L002")));
}

// A file is no way round the checks. The unknown code is listed and skipped, and 101 of a product
// with 100 are asked about as if typed. After that no, the operator either keeps the rows accepted
// so far or takes nothing at all.
TEST_F(Transferencias, ACollectorFileIsCheckedAsIfTypedAndEntersWithoutWhatIsRefusedOrNotAtAll)
{
    GravaConfig("EstTransProcSld", "3");
    GravaLinhas(pasta + "coletor.txt", {"7899900000011,3", "7890000000000,1", "2,5", "3,101"});
    comeca();
    for (const bool semEle : {false, true}) {
        tela::aoAbrir<TFormArquivoDeTexto>([](auto& lista) {
            // The type of lista is deduced, so the compiler needs the word "template" to read
            // findChild<...> as a call with a template argument.
            EXPECT_THAT(lista.template findChild<QPlainTextEdit*>()->toPlainText(), Contem("7890000000000"));
            tela::tecla(Qt::Key_Escape);
        });
        operador.responde("ignorar os itens", true);
        operador.responde("Pedido ao todo: 101. Saldo em \"Loja\": 100.\nDeseja continuar?", false);
        operador.responde("Importação interrompida no item 3 - CERVEJA", semEle);
        em<QFileDialog>(Qt::Key_F4, [&] { tela::digita(pasta + "coletor.txt\n"); });
        EXPECT_EQ(tela::linhas("grid").size(), semEle ? 2 : 0);
    }
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("250G|UN|3,000"), Contem("250ML|UN|5,000")));
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(saldos({1, 2, 3}), ElementsAre("97|3", "95|5", "100|0"));
}

// Plays 120 days of movements on the database and on a simple model of the shelf side by side. At
// the end the balance, the sum of the ledger and the model have to agree for each product, place,
// size, colour and lot.
TEST_F(DocumentosDeEstoque, AMonthOfMovementsLeavesLedgerBalanceAndShelfEqual)
{
    liga({"EST_LOTE", "Est_GradeCor"});
    using Parte = std::tuple<int, QString, int, int, int>; // product, place, size, colour, lot
    std::map<Parte, Currency> prateleira;
    for (const Linha& saldo : banco.AbreSQL("SELECT * FROM estqt WHERE codprod IN (1, 9, 10) ORDER BY 1, 2, 3, 4, 5")) {
        // Both places are entered for each part, the deposit with zero, so a transfer always finds
        // its destination in the model.
        for (const QString lugar : {"Loja", "Depósito"})
            prateleira[{saldo["codprod"].inteiro(), lugar, saldo["grade"].inteiro(), saldo["cor"].inteiro(),
                        saldo["lote"].inteiro()}] = lugar == "Loja" ? saldo["qtl"].valor() : 0;
    }
    // The fixed seed gives the same sequence in each run, so a failure can be repeated.
    std::mt19937 sorteio(7);
    // A number from 0 to maximo, both included. The maximum may not be -1, which would divide by
    // zero; drawing a quantity from what the model holds never takes an entry below zero.
    const auto ate = [&](int maximo) { return int(sorteio() % unsigned(maximo + 1)); };
    for (int dia = 0; dia < 120; ++dia) {
        auto escolhida = std::next(prateleira.begin(), ate(int(prateleira.size()) - 1));
        const auto [produto, lugar, grade, cor, lote] = escolhida->first;
        const Currency quant = ate(escolhida->second.inteiro());
        // 0 sells with size and lot given, 1 transfers, 2 sells without naming them, and 3 moves
        // nothing and only counts. A transfer drawn for the shirt or for a quantity of zero makes
        // an idle day.
        const int acao = ate(3);
        if (acao == 0) {
            est_LancaEstoque(banco,
                             {.codigo = produto,
                              .movto = "VE",
                              .quant = -quant,
                              .grade = grade,
                              .cor = cor,
                              .lote = lote,
                              .tipo = lugar.left(1)});
            escolhida->second -= quant;
        } else if (acao == 1 && produto != camiseta && quant > 0) {
            const QString destino = lugar == "Loja" ? "Depósito" : "Loja";
            Transacao transacao(banco);
            GravaTransferencia(
                banco,
                {.itens = {{.origem = lugar, .destino = destino, .codigo = produto, .quant = quant, .lote = lote}}});
            transacao.confirma();
            escolhida->second -= quant;
            prateleira[{produto, destino, grade, cor, lote}] += quant;
        } else if (acao == 2) {
            // Sold in a store that keeps neither sizes nor lots: the shelf has less of one, the books of none.
            est_LancaEstoque(
                banco, {.codigo = produto, .movto = "VE", .quant = -quant, .tipo = lugar.left(1), .jaOcorreu = true});
            escolhida->second -= quant;
        }
        // A sale without size or lot leaves the books wrong about the parts, so the count follows
        // at once, before a later transfer relies on them. The last day always counts, otherwise
        // the comparison below could meet a difference not yet settled.
        if (acao >= 2 || dia == 119) {
            for (const int contado : {cafe, iogurte, camiseta}) {
                for (const QString onde : {"Loja", "Depósito"}) {
                    Contagem contagem{.produto = contado, .lugar = onde};
                    // Gathers from the model all the parts of one product in one place. Since the
                    // count carries its parts, no dialog is needed to post it.
                    for (const auto& [parte, naPrateleira] : prateleira) {
                        if (std::get<0>(parte) != contado || std::get<1>(parte) != onde)
                            continue;
                        contagem.quant += naPrateleira;
                        contagem.partes << ParteDaContagem{std::get<2>(parte), std::get<3>(parte), std::get<4>(parte),
                                                           naPrateleira};
                    }
                    LancaBalanco(banco, contagem);
                }
            }
        }
    }
    for (const auto& [parte, naPrateleira] : prateleira) {
        const auto& [produto, lugar, grade, cor, lote] = parte;
        const QString esperado = QString::number(naPrateleira.inteiro());
        // Two figures are read for each part, the balance kept in estqt and the sum of its ledger
        // entries, and both have to equal the model.
        EXPECT_THAT(
            linhas(
                {"SELECT CASE $2 WHEN 'L' THEN q.qtl ELSE q.qtd END, "
                 "  (SELECT coalesce(sum(quant), 0) FROM razaloja r WHERE (r.codigo, r.grade, r.cor, r.lote) = (q.codprod, "
                 "   q.grade, q.cor, q.lote) AND r.tipo = $2) "
                 "FROM estqt q WHERE codprod = $1 AND grade = $3 AND cor = $4 AND lote = $5",
                 {produto, lugar.left(1), grade, cor, lote}}),
            ElementsAre(esperado + "|" + esperado));
    }
    // The sales without size or lot went to rows of their own. The counts must have brought those
    // back to zero, or the product's total would be wrong even with each part right.
    EXPECT_THAT(linhas("SELECT codprod, qtl, qtd FROM estqt WHERE (qtl <> 0 OR qtd <> 0) "
                       "AND (codprod = 9 AND lote = 0 OR codprod = 10 AND grade = 0)"),
                IsEmpty());
}

} // namespace
