/*
 * Drives the stock dialogs by keyboard and mouse against a test shop's database and checks what
 * they show, ask and return. A dialog's script is queued with tela::aoAbrir before the call or key
 * that opens it, and runs while that call is still waiting for its result. Expected questions are
 * queued in the same way with operador.responde before the key that raises them. What the tests
 * then check is the value returned, the lists of the launch, or the messages the operator has
 * seen. Settings and rows are written before the dialog opens, and several tests rely on what an
 * earlier search or lot entry of the same test left behind.
 */
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "core/forms/FormConsulta.h"
#include "platform/Formatos.h"
#include "stock/Lancamento.h"
#include "stock/Locais.h"
#include "stock/Produtos.h"
#include "stock/forms/FormEstInformaGradeCor.h"
#include "stock/forms/FormEstInformaLote.h"
#include "stock/forms/FormEstInformaLoteReg.h"
#include "stock/forms/FormFuncoesEstPesquisa.h"
#include "stock/forms/FormFuncoesEstPesquisa_Filtro.h"
#include "stock/forms/FormRegEstoqueSaldoDep.h"
#include "stock/forms/FormRegEstoque_EmbalagemSelect.h"
#include "stock/forms/FormRegEstoque_SaldoGradeCor.h"
#include "stock/forms/RegistroDeTelas.h"
#include "support/SoTeclaEnter.h"
#include "support/Tela.h"
#include "support/TesteComLoja.h"

#include <QDir>
#include <QHeaderView>
#include <QTest>

namespace {

class TelasDeEstoque : public TesteComLoja {
protected:
    // The screens are registered here so that each test can open them from the first line of its
    // body.
    TelasDeEstoque() { RegistraTelasDeEstoque(); }

    /// Looks the text up, works the list that opens, and answers the code of the product selected.
    int naLista(const QString& texto, const std::function<void()>& roteiro)
    {
        // The script is copied into the handler, which has to be queued before the search that may
        // open the list.
        tela::aoAbrir<TFormFuncoesEstPesquisa>([roteiro](auto&) { roteiro(); });
        // A list left without a choice yields no product, and the default one stands in for it, so
        // a cancelled search answers code 0.
        return est_PesquisaProduto(banco, {.texto = texto}).value_or(b_CheckCadEstoque()).codigo;
    }

    static void clicaNoTitulo(int coluna, Qt::KeyboardModifiers teclas = {})
    {
        // The header scrolls with the grid, so the click goes to its viewport at the column's
        // current position, 20 pixels in from the left edge to keep clear of the resize handle.
        QHeaderView* titulos = tela::controle<GradeBase>("dbGrid").horizontalHeader();
        QTest::mouseClick(titulos->viewport(), Qt::LeftButton, teclas,
                          {titulos->sectionViewportPosition(coluna) + 20, 8});
    }

    /// In the list of lots: registers one that is good for years, and gives it all that is left.
    void entraEmLoteNovo()
    {
        // This handler must be waiting before F5 opens the registration form. F7 raises "Dados
        // OK?", so the answer is queued just ahead of it.
        tela::aoAbrir<TFormEstInformaLoteReg>([&](auto&) {
            tela::digita("novo\n31122040\n");
            operador.responde("Dados OK?", true);
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F5);
        // Back in the list of lots, the two Enters accept the proposed quantity, which is all that
        // is still undefined: 18 of a receipt of 30 when an older lot already took 12.
        tela::digita("\n\n");
    }

    // Only for searches that find a product: value() throws when the search answers nothing, which
    // fails the test at once.
    b_CheckCadEstoque produto(const QString& codigo) { return est_PesquisaProduto(banco, {.texto = codigo}).value(); }

    // Collects the lots, sizes and colours that successive requests launch. It starts empty for
    // each test, and a test that makes independent requests resets it in between.
    ListasDeLancamento listas;
};

TEST_F(TelasDeEstoque, TheListSelectsByKeyboardAndReopensWhereItWasLeft)
{
    GravaConfig("Est_exibeQuantConAux", "TRUE");
    // Two products match, 2 and 20. Refusing the first confirmation has to leave the list open, so
    // that Down can reach the second row and the next Enter returns 20.
    const int azeitona = naLista("azeit", [&] {
        EXPECT_EQ(tela::linhas("dbGrid").first(), "2|AZEITE DE OLIVA BOM SABOR 250ML|UN|20,00|100");
        EXPECT_EQ(tela::texto("BarraStatus"), " 2 Registro(s).");
        operador.responde("Confirma seleção?", false);
        tela::digita("\n");
        tela::tecla(Qt::Key_Down);
        operador.responde("Confirma seleção?", true);
        tela::digita("\n");
    });
    EXPECT_EQ(azeitona, 20);
    // An empty text brings back the last search with its selected row, so F6 alone must answer 20
    // again and not the first row, 2.
    EXPECT_EQ(naLista("", [] { tela::tecla(Qt::Key_F6); }), 20);
    banco.ExecutaSQL("UPDATE estoque SET nome = 'BANANA MAÇÃ KG' WHERE codigo = 7");
    // The stored name has a cedilla and a tilde and the typed one has neither, so the match must
    // ignore accents. The first Enter searches and the second selects.
    EXPECT_EQ(naLista("arroz", [] { tela::digita("banana maca\n\n"); }), 7);

    // Escape works in two steps: it first empties the list and only then closes the dialog. Hence
    // the single Escape at the start, which leaves it open for the error messages, and the two at
    // the end.
    const int nenhum = naLista("arroz", [&] {
        tela::tecla(Qt::Key_Escape);
        EXPECT_TRUE(tela::linhas("dbGrid").isEmpty());
        tela::tecla(Qt::Key_F6);
        EXPECT_TRUE(operador.viu("Registro não selecionado."));
        tela::digita("\n");
        EXPECT_TRUE(operador.viu("Favor informar o campo \"Descrição\"."));
        EXPECT_EQ(tela::texto("BarraStatus"), " ");
        tela::digita("zzz\n");
        EXPECT_EQ(tela::texto("BarraStatus"), "Registro não encontrado.");
        tela::tecla(Qt::Key_Escape);
        tela::tecla(Qt::Key_Escape);
    });
    EXPECT_EQ(nenhum, 0);
}

TEST_F(TelasDeEstoque, TheSizeOfAScannedLabelIsNotProposedForTheNextProduct)
{
    GravaConfig({{"Est_GradeCor", "TRUE"},
                 {"Grd_CodInicial", "2"},
                 {"Grd_Item1", "2"},
                 {"Grd_Item2", "6"},
                 {"Grd_Grade1", "11"},
                 {"Grd_Grade2", "2"},
                 {"Grd_Cor1", "8"},
                 {"Grd_Cor2", "3"}});
    const QString etiqueta = est_MontaCodBarGradeCor({10, 3, 2});
    // Leaves a search by description in memory, so that the next steps show what a scanned label
    // does to it.
    EXPECT_EQ(naLista("azeit", [] { tela::tecla(Qt::Key_F6); }), 2);
    EXPECT_EQ(naLista("arroz", [&] { tela::digita(etiqueta + "\n\n"); }), 10);
    // After the scan, the reopened list must be empty. Were the label proposed again, its size and
    // colour would pass to whatever is sold next.
    EXPECT_EQ(naLista("",
                      [] {
                          EXPECT_EQ(tela::linhas("dbGrid"), QStringList());
                          tela::digita("camiseta\n\n");
                      }),
              10);
    // The last search was now a typed description, which carries no size, so it may be proposed
    // again and a single Enter selects product 10.
    EXPECT_EQ(naLista("", [] { tela::digita("\n"); }), 10) << "without a size, it is asked next";
}

TEST_F(TelasDeEstoque, TheListShowsAProductsDetailsPhotoAndColour)
{
    GravaConfig({{"AtivaPesqRapidaConsModular", "TRUE"}, {"Est_exibeEanConAux", "TRUE"}});
    // Gives product 12 an observation, a longer description and a last sale date, and adds a rule
    // that colours products priced above 20.
    banco.executaRoteiro(
        "INSERT INTO obs VALUES (900, 'Guardar longe do sol.');"
        "UPDATE estoque SET obs = 900, desccomp = 'Fardo com 6', dtultve = '2026-03-05' WHERE codigo = 12;"
        "INSERT INTO confcor (tabela, seq, campo, operador, valor, cor) "
        "VALUES ('ESTOQUE', 1, 'venda', '>', '20', '#b42318')");
    // QImage::save creates no folders, so the folder has to exist first. The ASSERT stops the test
    // here, since without the file the photo dialog would never open.
    QDir().mkpath(tConfig::PastaImagens());
    QImage foto(320, 240, QImage::Format_RGB32);
    foto.fill(Qt::darkCyan);
    ASSERT_TRUE(foto.save(tConfig::PastaImagens() + "ITEM_12.jpg"));

    naLista("serra azul", [&] {
        EXPECT_EQ(tela::texto("edtDtUltVe"), "05/03/2026");
        tela::fotografa(tela::atual(), "TFormFuncoesEstPesquisa_Detalhe");
        // F8 on product 12 finds the photo and opens this dialog. After Down, the same key on a
        // product without a photo must give a message instead.
        tela::aoAbrir<TFormRegEstoque_Imagem>([](auto&) { tela::tecla(Qt::Key_Escape); });
        tela::tecla(Qt::Key_F8);
        tela::tecla(Qt::Key_F10);
        tela::tecla(Qt::Key_Down);
        // The details follow the selected row: the next product has no longer description, so the
        // text of product 12 must be gone.
        EXPECT_EQ(tela::texto("edtDescComp"), "");
        tela::tecla(Qt::Key_F8);
        const auto* modelo = tela::controle<GradeBase>("dbGrid").model();
        EXPECT_EQ(modelo->index(2, 0).data(Qt::ForegroundRole), Cores::vermelho);
        tela::tecla(Qt::Key_F6);
    });
    // Comparing the whole list also proves that nothing else was said, such as a message while the
    // existing photo was being shown.
    EXPECT_EQ(operador.mensagens,
              (QStringList{"Guardar longe do sol.", "Não foi encontrado imagem/foto vinculado ao item."}));
}

TEST_F(TelasDeEstoque, TitlesSortTheListAndChooseColumnsThatTheUserKeeps)
{
    naLista("azeit", [] {
        // Ctrl and a click sort by the column, and repeating it reverses the order, which is why
        // the first row changes from one product to the other.
        clicaNoTitulo(3, Qt::ControlModifier);
        EXPECT_THAT(tela::linhas("dbGrid").first(), Contem("AZEITONA"));
        clicaNoTitulo(3, Qt::ControlModifier);
        EXPECT_THAT(tela::linhas("dbGrid").first(), Contem("AZEITE"));
        EXPECT_EQ(tela::controle<GradeBase>("dbGrid").formatos()[3].titulo, "Preço »");
        // A click without Ctrl opens the choice of columns instead. Space switches off the column
        // it starts on, and F7 keeps the choice.
        tela::aoAbrir<TFormConsultaDispFields>([](auto&) {
            tela::digita(" ");
            tela::tecla(Qt::Key_F7);
        });
        clicaNoTitulo(0);
        tela::tecla(Qt::Key_F6);
    });
    naLista("azeit", [] {
        // The row now begins with the description and no longer with code 2, in a list opened
        // anew, so the choice outlived the first dialog.
        EXPECT_EQ(tela::linhas("dbGrid").first(), "AZEITE DE OLIVA BOM SABOR 250ML|UN|20,00");
        tela::tecla(Qt::Key_F6);
    });
}

TEST_F(TelasDeEstoque, AFilterLastsUntilItIsSwitchedOff)
{
    GravaConfig("Est_InfoFabricItem", "TRUE");
    // Works the filter dialog from within the list: the handler is queued first, then Ctrl+F4
    // opens it.
    const auto filtra = [](std::function<void()> roteiro) {
        tela::aoAbrir<TFormFuncoesEstPesquisa_Filtro>([roteiro](auto&) { roteiro(); });
        tela::tecla(Qt::CTRL | Qt::Key_F4);
    };
    naLista("agua", [&] {
        filtra([&] {
            tela::tecla(Qt::Key_End);
            // The range from 10 to 5 runs backwards, so F7 must refuse it even after "Dados OK?"
            // is confirmed, and leave the dialog open to be corrected.
            tela::digita("\n10\n5\n");
            operador.responde("Dados OK?", true);
            tela::tecla(Qt::Key_F7);
            EXPECT_TRUE(operador.viu("Faixa de valor inválida."));
            // Focus returns to the operator box, where Up changes the comparison before the valid
            // range from 4 to 8 is typed.
            Foca(&tela::controle("boxOp1"));
            tela::tecla(Qt::Key_Up);
            tela::digita("\n4\n8\n");
            operador.responde("Dados OK?", true);
            tela::tecla(Qt::Key_F7);
        });
        EXPECT_THAT(tela::texto("lblDescFiltro"), Contem("Subgrupo :: BEBIDAS  Fabricante :: "));
        tela::tecla(Qt::Key_Escape);
    });
    // The list was closed without a choice, yet the filter still applies: this search answers
    // product 12 directly, with no list to work.
    EXPECT_EQ(produto("agua").codigo, 12);

    naLista("", [&] {
        filtra([&] {
            operador.responde("Deseja desativar", true);
            tela::tecla(Qt::Key_F8);
        });
        tela::tecla(Qt::Key_Escape);
    });
    EXPECT_FALSE(MemoriaDaPesquisaAtual().filtro.ativo());
}

TEST_F(TelasDeEstoque, FinishedGoodsAreListedByTheirMakerAndABackOfficeEditsProducts)
{
    GravaConfig("Dav_EmbalagemProdAcab", "TRUE");
    banco.ExecutaSQL("UPDATE estoque SET fabric = 8 WHERE codigo = 14");
    // Takes the place of the real product form and answers code 5 at once, so that F5 can be
    // tested by the row the list then goes to.
    RegistraTela<TelaCadastroProduto>([](const auto&) { return 5; });
    SessaoAtual().modoExecucao = 2;
    naLista("pao", [] {
        // With the session in this mode and not yet in the back office, the button must not exist
        // at all, rather than be disabled.
        EXPECT_FALSE(tela::atual().findChild<QWidget*>("btnF5")) << "a till registers nothing";
        tela::tecla(Qt::Key_Escape);
        tela::tecla(Qt::Key_Escape);
    });
    SessaoAtual().naRetaguarda = true;
    const int escolhido = naLista("pao", [] {
        tela::tecla(Qt::Key_F5);
        EXPECT_THAT(tela::linhas("dbGrid").first(), Contem("LIVRO"));
        // F11 opens the list of makers, where Enter takes the selected one. The search typed
        // afterwards must find product 14, given to maker 8 above.
        tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("\n"); });
        tela::tecla(Qt::Key_F11);
        tela::digita("pao\n\n");
    });
    EXPECT_EQ(escolhido, 14);
}

TEST_F(TelasDeEstoque, APackageIsChosenWithTheArrows)
{
    GravaConfig("EstEmbalagemPorItem", "TRUE");
    // A package of product 8 with its own bar code, "2", holding 6 units. The dialog and both
    // searches below depend on this row.
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean, un, fator, obs) VALUES (8, '2', 'FD', 6, 'FARDO')");
    tela::aoAbrir<TFormRegEstoque_EmbalagemSelect>([&](auto&) {
        EXPECT_THAT(tela::texto("lblTitle2"), Contem("Esc lança por unidade."));
        // Goes through the choices in both directions and ends on the package, as the question
        // about "FARDO" then confirms.
        for (const Qt::Key seta : {Qt::Key_Up, Qt::Key_Down, Qt::Key_Down})
            tela::tecla(seta);
        operador.responde("350ML FARDO\" ?\nValor:  R$ 24,00", true);
        tela::digita("\n");
    });
    const auto fardo = est_PesquisaProduto(banco, {.texto = "8", .embalagem = EscolhaDeEmbalagem::Todas});
    // The product comes back in terms of the package: its unit, a price of 24 for the whole, and
    // the factor 6 that converts it to units.
    EXPECT_EQ(std::tuple(fardo->un, fardo->venda, fardo->fatorEan), std::tuple("FD", 24, 6));

    // An empty bar code makes the search ask for one. The code typed is that of the package, and
    // the answer is the product it belongs to.
    tela::aoAbrir<TFormPadrao>([](auto&) { tela::digita("2\n"); });
    EXPECT_EQ(est_LocalizaPorCodBarras(banco, ""), 8);
}

TEST_F(TelasDeEstoque, ASaleRefusedTheLaterLotTakesTheEarlier)
{
    GravaConfig("EST_LOTE", "TRUE");
    // Takes 4 from lot 1 beforehand. The lot holds 10, so the first row must show 6 left and 4
    // already launched.
    est_AcumulaLoteItem(listas, {.codigo = 9, .lote = 1, .quant = 4});
    tela::aoAbrir<TFormEstInformaLote>([&](auto&) {
        EXPECT_THAT(tela::linhas("grid").first(), Contem("|6|Não|4"));
        tela::tecla(Qt::Key_Down);
        operador.responde("Dados OK?", true);
        // The later lot needs a release because an earlier one still has stock. It is refused
        // here, so the dialog stays open and Up can return to lot 1.
        operador.liberara("Há lote com vencimento anterior ao selecionado.", 0);
        tela::digita("\n");
        tela::tecla(Qt::Key_Up);
        operador.responde("Dados OK?", true);
        tela::tecla(Qt::Key_F7);
    });
    EXPECT_TRUE(est_SolicitaLote(banco, listas, produto("9"), {.quant = -5}));
    EXPECT_EQ(listas.LoteAtual.lote, 1);
    // Quantities add up per lot: the 4 launched before and the 5 of this sale make 9, all in lot
    // 1.
    EXPECT_EQ(listas.ListaLotesProduto[9], (QMap<int, Currency>{{1, 9}}));
}

TEST_F(TelasDeEstoque, EnterGoesOnToTheNextLotButSellsNothingThatHasExpired)
{
    GravaConfig("EST_LOTE", "TRUE");
    // Answers the lots as "number quantity", or an empty text when the request is refused. Lists
    // and messages are cleared each time, so the calls do not influence one another.
    const auto comEnter = [&](PedidoDeLote pedido) {
        pedido.seq = 1;
        listas = {};
        operador.mensagens.clear();
        tela::aoAbrir<TFormEstInformaLote>([&](QWidget& dialogo) {
            // Stops as soon as the dialog closes or a message appears. The limit of 4 keeps a
            // dialog that accepts every Enter without closing from hanging the test, and Escape
            // then closes it.
            for (int vez = 0; vez < 4 && dialogo.isVisible() && operador.mensagens.isEmpty(); ++vez)
                tela::digita("\n");
            if (dialogo.isVisible())
                tela::tecla(Qt::Key_Escape);
        });
        QStringList lotes;
        if (est_SolicitaLote(banco, listas, produto("9"), pedido)) {
            for (const b_LoteItem& lote : est_IndiceItemLancSeq(listas, 1)->lotes)
                lotes << QString::number(lote.lote) + " " + CurrToStr(lote.quant);
        }
        return lotes.join(", ");
    };
    // Lot 1 has 10, so Enter takes them all and goes on to lot 2 for the remaining 15.
    EXPECT_EQ(comEnter({.quant = -25}), "1 10, 2 15");
    banco.ExecutaSQL("UPDATE estlote SET dtvalid = current_date - 3 WHERE codigo = 1");
    // With lot 1 expired, only the 15 of lot 2 can be sold, which does not cover 25, and the whole
    // exit is refused.
    EXPECT_EQ(comEnter({.quant = -25}), "");
    EXPECT_TRUE(operador.viu("Quantidade lançada maior que a disponível."));
    // A write-off may take expired goods, so the same 25 are shared between both lots again.
    EXPECT_EQ(comEnter({.quant = -25, .baixa = true}), "1 10, 2 15");
}

TEST_F(TelasDeEstoque, WithoutALotThatHasStockAnExitSaysWhereItComesFrom)
{
    GravaConfig("EST_LOTE", "TRUE");
    struct Caso {
        QString lugar;
        int naLoja, noDeposito;
        QString texto, comDeposito = "TRUE";
    };
    const QString compraOuContagem = "Nenhum lote tem saldo. Finalize a compra, ou conte";
    // The hint names the other place only when that place has stock. The last case also has 10 in
    // the deposit, but with the deposit switched off the general advice must appear.
    const Caso casos[] = {
        {Estoque::loja, 0, 0, compraOuContagem},
        {Estoque::deposito, 0, 0, compraOuContagem},
        {Estoque::loja, 0, 10, "Nenhum lote tem saldo na loja. Há no depósito: transfira em Retaguarda, Estoque, "},
        {Estoque::deposito, 10, 0, "Nenhum lote tem saldo no depósito. Há na loja: transfira em Retaguarda, Estoque, "},
        {Estoque::loja, 0, 10, compraOuContagem, "FALSE"},
    };
    for (const Caso& caso : casos) {
        GravaConfig("EST_ESTOQUEDEPOSITO", caso.comDeposito);
        // qtl is the store's quantity and qtd the deposit's. Each case sets both, so nothing
        // remains from the one before.
        banco.ExecutaSQL("UPDATE estqt SET qtl = $1, qtd = $2 WHERE codprod = 9", {caso.naLoja, caso.noDeposito});
        tela::aoAbrir<TFormEstInformaLote>([&](auto&) {
            EXPECT_THAT(tela::texto("BarraStatus"), Contem(caso.texto));
            tela::tecla(Qt::Key_F7);
            EXPECT_THAT(operador.mensagens.last(), Contem(caso.texto));
            tela::tecla(Qt::Key_Escape);
        });
        EXPECT_FALSE(est_SolicitaLote(banco, listas, produto("9"), {.flagQt = caso.lugar, .quant = -1}));
    }
}

TEST_F(TelasDeEstoque, GoodsWithoutAnyLotYetSayHowToIncludeTheFirst)
{
    GravaConfig("EST_LOTE", "TRUE");
    // Makes product 1 one that is controlled by lot although no lot of it exists yet.
    banco.ExecutaSQL("UPDATE estoque SET lote = '1' WHERE codigo = 1");
    tela::aoAbrir<TFormEstInformaLote>([](auto&) {
        EXPECT_THAT(tela::texto("BarraStatus"), Contem("Tecle Esc")) << "its history is no place to include one";
        tela::tecla(Qt::Key_Escape);
    });
    // An empty request has no launch to fill, so the dialog offers only Esc. The next call, for 5
    // units in launch 1, offers F5.
    EXPECT_FALSE(est_SolicitaLote(banco, listas, produto("1"), {}));
    tela::aoAbrir<TFormEstInformaLote>([&](auto&) {
        const QString primeiro = "Este produto ainda não tem lote. Tecle F5 para incluir um.";
        EXPECT_EQ(tela::texto("BarraStatus"), primeiro);
        tela::tecla(Qt::Key_F7);
        EXPECT_EQ(operador.mensagens.last(), primeiro);
        entraEmLoteNovo();
    });
    EXPECT_TRUE(est_SolicitaLote(banco, listas, produto("1"), {.seq = 1, .quant = 5}));
    EXPECT_EQ(listas.LoteAtual.nome, "NOVO");
}

TEST_F(TelasDeEstoque, ANewLotsValidityWithoutAYearLiesAhead)
{
    // The clock is fixed near the end of a year, when a day and month alone could mean either the
    // year that is ending or the next.
    AjustaRelogio(QDateTime({2026, 12, 29}, {12, 0}));
    const b_CheckCadEstoque iogurte = produto("9");
    DistribuicaoDeLotes lotes(banco, listas, iogurte, {.quant = 1}, 0);
    TFormEstInformaLoteReg form(lotes);
    tela::mostra(form);
    // 30/11 has passed and moves to 2027, and 31/01 lies ahead only in 2027. 01/12 has passed too
    // but is in the current month and stays in 2026. A year that was typed is kept, even for a
    // past date.
    for (const auto& [digitada, validade] : {std::pair{"3011", "30/11/2027"},
                                             {"0112", "01/12/2026"},
                                             {"3101", "31/01/2027"},
                                             {"30112026", "30/11/2026"}}) {
        tela::preenche("edtDtValid", QString(digitada) + '\n');
        EXPECT_EQ(tela::texto("edtDtValid"), validade);
    }
}

TEST_F(TelasDeEstoque, AReceiptIsSharedBetweenAnOldLotAndANewOne)
{
    GravaConfig("EST_LOTE", "TRUE");
    tela::aoAbrir<TFormEstInformaLote>([&](auto&) {
        tela::digita("12\n");
        // Of the 30 received, 12 go to the old lot and 18 remain. F7 must not finish while any are
        // undefined.
        EXPECT_EQ(tela::texto("edtADefinir"), "18");
        tela::tecla(Qt::Key_F7);
        EXPECT_TRUE(operador.viu("Quantidade lançada não confere com o movimentado."));
        entraEmLoteNovo();
    });
    EXPECT_TRUE(est_SolicitaLote(banco, listas, produto("9"), {.seq = 1, .quant = 30}));
    const QList<b_LoteItem> lotes = est_IndiceItemLancSeq(listas, 1)->lotes;
    // Stops the test before lotes[0] and lotes[1] are read, which would be out of range if the
    // receipt had not been split.
    ASSERT_EQ(lotes.size(), 2);
    EXPECT_EQ(std::tuple(lotes[0].quant, lotes[1].nome, lotes[1].quant), std::tuple(12, "NOVO", 18));
}

TEST_F(TelasDeEstoque, APurchaseEntersAnExpiredLotOnlyWhenThatIsConfirmed)
{
    GravaConfig("EST_LOTE", "TRUE");
    AjustaRelogio(QDateTime({2028, 3, 1}, {12, 0}));
    // Adding the code in days gives lot 1 the date 31/01/2028 and lot 2 01/02/2028, so both have
    // expired on 1 March.
    banco.ExecutaSQL("UPDATE estlote SET dtvalid = date '2028-01-30' + codigo");
    const auto entra = [&](bool compra, const std::function<void()>& teclas) {
        listas = {};
        tela::aoAbrir<TFormEstInformaLote>([&](auto&) { teclas(); });
        EXPECT_TRUE(est_SolicitaLote(banco, listas, produto("9"), {.seq = 1, .quant = 30, .compra = compra}));
        const QList<b_LoteItem> lotes = est_IndiceItemLancSeq(listas, 1)->lotes;
        // An empty text stands for a receipt that was split, so each comparison below also proves
        // that one lot took all 30.
        return lotes.size() == 1 ? lotes[0].nome : QString();
    };
    EXPECT_EQ(entra(false, [] { tela::digita("\n\n"); }), "L001") << "what was counted, or came back, is what it is";
    EXPECT_EQ(entra(true,
                    [&] {
                        SoTeclaEnter enter;
                        {
                            // For this block the questions go to an operator who only presses
                            // Enter. The usual one is back before entraEmLoteNovo, whose "Dados
                            // OK?" is queued with it.
                            const UsaOperador usa(enter);
                            tela::digita("\n\n");
                            tela::tecla(Qt::Key_F7);
                        }
                        EXPECT_THAT(enter.perguntas,
                                    testing::ElementsAre("O lote L001 venceu em 31/01/2028. Deseja usá-lo?"));
                        // Enter alone does not accept the expired lot: all 30 are still undefined.
                        EXPECT_EQ(tela::texto("edtADefinir"), "30");
                        entraEmLoteNovo();
                    }),
              "NOVO");
    // The lot registered in the previous call is still in the database, though the lists were
    // reset, and now receives the goods by itself.
    EXPECT_EQ(entra(true, [] { tela::digita("\n\n"); }), "NOVO");
}

TEST_F(TelasDeEstoque, SizesAndColoursAreChosenOrShared)
{
    GravaConfig({{"Est_GradeCor", "TRUE"}, {"Grd_CodInicial", "200"}, {"Grd_Item1", "4"}, {"Grd_Item2", "9"}});
    b_CheckCadEstoque camiseta = produto("10");
    // Of the 5 units, 2 are typed in the first row. The Enters after Down give the next row what
    // is left, 3.
    tela::aoAbrir<TFormEstInformaGradeCor_Refcia>([](auto&) {
        tela::digita("2\n");
        tela::tecla(Qt::Key_Down);
        tela::digita("\n\n");
    });
    EXPECT_TRUE(est_SolicitaGradeCorReferencia(banco, listas, camiseta, 1, 5));
    EXPECT_EQ(listas.ListaItensLancSeq[1].gradesCor.at(1).quant, 3);

    // A size that is no longer active must not be offered, which leaves four rows in the grid.
    banco.ExecutaSQL("UPDATE estqt SET ativo = 'N' WHERE codprod = 10 AND grade = 1");
    tela::aoAbrir<TFormEstInformaGradeCorComposto>([&](auto&) {
        EXPECT_EQ(tela::linhas("grid").size(), 4);
        operador.responde("Confirma o lançamento efetuado?", true);
        tela::tecla(Qt::Key_F7);
        EXPECT_THAT(operador.mensagens.last(), Contem("Digite a quantidade em cada linha"));
        // Escape while a quantity is being typed discards only the 9 and leaves the dialog open.
        // The 6 then counts, and the remaining 2 of the 8 go to another row.
        tela::digita("9");
        tela::tecla(Qt::Key_Escape);
        tela::digita("6\n");
        tela::tecla(Qt::Key_Down);
        operador.responde("Confirma o lançamento efetuado?", true);
        tela::digita("\n\n");
    });
    const auto grades = est_SolicitaGradeCorComposto(banco, camiseta, 8).value();
    // Two rows were used, and the first asks for 6 where only 5 are in stock. That is reported in
    // the result instead of preventing the launch.
    EXPECT_EQ(std::tuple(grades.ListaGradesCorItem.size(), grades.saldoInsuficiente, grades.saldo),
              std::tuple(2, true, 5));

    tela::aoAbrir<TFormEstInformaGradeCor_Refcia>([&](auto&) {
        tela::tecla(Qt::Key_Down);
        operador.responde("Registro:  G / PRETO", true);
        tela::digita("\n");
    });
    EXPECT_TRUE(est_SolicitaGradeCorReferencia(banco, listas, camiseta, 0, -1));
    // A single unit is chosen rather than shared, and the choice is written into the product
    // passed in: its size, its colour and the balance of that combination.
    EXPECT_EQ(std::tuple(camiseta.grade, camiseta.cor, camiseta.qtl), std::tuple(3, 2, 5));
}

TEST_F(TelasDeEstoque, BalancesShowByStoreOrByLocation)
{
    GravaConfig({{"Est_GradeCor", "TRUE"}, {"EST_ESTOQUEDEPOSITO", "TRUE"}});
    banco.ExecutaSQL("INSERT INTO filiais (codigo, nome) VALUES (2, 'LOJA DO CENTRO')");
    CarregaFilialAtual(banco);
    // Puts 2,5 into the deposit of the second store, for one size and colour, so that each total
    // in the grid can be told apart.
    est_LancaEstoque(banco, {.codigo = 10, .quant = 2.5_rs, .grade = 1, .cor = 1, .tipo = "D", .filial = 2});
    tela::aoAbrir<TFormRegEstoque_SaldoGradeCor>([&](auto&) {
        tela::tecla(Qt::ALT | Qt::Key_C);
        // Grouped by colour, the columns are the total and then each store: 15 and 2,5 make 17,5
        // for BRANCO, and the last row adds up to 32,5.
        EXPECT_EQ(tela::linhas("grid"),
                  (QStringList{"1|BRANCO|17,500|15|2,500", "2|PRETO|15|15|0", "|Total|32,500|30|2,500"}));
        // The first F6 is pressed outside a store's column and gives only a message. End moves to
        // the second store, where F6 shows its store and deposit separately.
        for (const Qt::Key tecla : {Qt::Key_F6, Qt::Key_End, Qt::Key_F6, Qt::Key_Escape})
            tela::tecla(tecla);
    });
    est_ExibeSaldos(10);
    EXPECT_EQ(operador.mensagens,
              (QStringList{"Favor selecionar uma coluna de filial.",
                           "Local de Estoque\nDescrição:  BRANCO\n\n    Loja:  0\n    Depósito:  2,500"}));

    GravaConfig("EST_QUANTLOC", "TRUE");
    banco.ExecutaSQL("INSERT INTO estloc VALUES (3, 'CAMARA FRIA', 1)");
    tela::aoAbrir<TFormRegEstoqueSaldoDep>([&](auto&) {
        EXPECT_EQ(tela::linhas("grid"), (QStringList{"00.INTERNO|30,000", "03.CAMARA FRIA|0,000"}));
        tela::tecla(Qt::Key_Down);
        operador.responde("Dados OK?", true);
        tela::digita("\n");
    });
    // The answer is the location's number in two digits and a point, as at the start of its row.
    // An empty location can be chosen too.
    EXPECT_EQ(est_SelecionaLocalEstoque(9), "03.");
}

} // namespace
