/*
 * Plays the sales windows mostly from the keyboard, on the test database, and checks the grid,
 * what was printed, the messages and the tables. A modal window blocks the call that opens it, so
 * its steps are handed to tela::aoAbrir beforehand and run once it shows. Likewise the answers to
 * questions, menus and supervisor requests are queued on operador before the key that raises them.
 * Configuration and user rights are set before the form is built.
 */
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "nfce/support/SefazDeTeste.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "sales/TelasDeVendas.h"
#include "sales_list/forms/FormVndAlteraCliVendor.h"
#include "sales_list/forms/FormVndConsulta.h"
#include "sales_list/forms/FormVndEntregaEcf.h"
#include "sales_list/forms/FormVndVenda.h"
#include "sales_list/forms/RegistroDeTelas.h"
#include "sales_list/support/TesteComVendas.h"
#include "stock/TelasDeEstoque.h"
#include "support/SoTeclaEnter.h"
#include "support/Tela.h"

#include <QClipboard>
#include <QGuiApplication>

using testing::ElementsAre;

class TelasDaLista : public TesteComVendas {
protected:
    static void pesquisa() { tela::tecla(Qt::CTRL | Qt::Key_F); }
    void escolhe(Qt::Key tecla, int opcao)
    {
        // The menu opens while the key is being handled, so the choice, counted from 0, has to be
        // waiting already.
        operador.escolhera("", OpcaoEscolhida{opcao, {}});
        tela::tecla(tecla);
    }
    static bool oferece(const QString& botao)
    {
        // Searches the window that is current at the moment; a missing button counts as not
        // offered, just like a hidden one.
        const QWidget* achado = tela::atual().findChild<QWidget*>(botao);
        return achado && achado->isVisible();
    }
};

TEST_F(TelasDaLista, PendingNotesAreSentReprintedAndCancelledFromTheKeyboard)
{
    SefazDeTeste sefaz;
    sefaz.configuraCaixa(banco);
    sefaz.internet(false);
    for (const int venda : {1, 2}) {
        // Both notes are made offline, so the list starts with two rows at cstat 000.
        gravaVenda(venda, venda + 70);
        ASSERT_TRUE(tNFCeDao(banco).EmiteNFCe(venda));
    }
    sefaz.internet(true);
    entraComo(1);
    SessaoAtual().usuario.direitos.proibe("nOutDesabCustoProd");
    GravaConfig("Ecf_Entrega", "TRUE");

    TFormVndConsulta form;
    tela::mostra(form);
    pesquisa();
    EXPECT_THAT(tela::linhas("dbGrid"), ElementsAre(Contem("|65|000|"), Contem("|65|000|")));
    tela::fotografa(form, "VendasEmContingencia");
    operador.responde("atualiza o Status", true);
    tela::tecla(Qt::Key_F5);

    tela::tecla(Qt::Key_Down);
    escolhe(Qt::Key_F4, 0);
    // Index 1 is the second note sent, that of the row the cursor has just moved to.
    EXPECT_EQ(QGuiApplication::clipboard()->text(), sefaz.notas().at(1).chave);
    escolhe(Qt::Key_F7, 1);
    EXPECT_THAT(impressos.texto(), Contem(sefaz.notas().at(1).protocolo));

    operador.liberara("Cancelamento de Venda.|Venda nº 72 - ", 1);
    operador.motivara("Cliente desistiu");
    // No administrator was told of this card.
    banco.ExecutaSQL("INSERT INTO movpdv (movto, processo, ncaixa, especie, valor) VALUES ('VE', 2, 1, 'CT', 500)");
    tela::tecla(Qt::Key_F3);
    EXPECT_THAT(tela::linhas("dbGrid"),
                ElementsAre(Contem("|65|100|"), testing::AllOf(Contem("|65|135|"), Contem("|Cancelado|"))));
    tela::tecla(Qt::CTRL | Qt::Key_E);
    // One message for each key that had something to say: F5, then F3, then Ctrl+E, which refuses
    // a cancelled sale.
    EXPECT_THAT(operador.mensagens,
                ElementsAre("2 NFC-e autorizadas.",
                            testing::AllOf(Contem("Estorne o cartão de R$ 500,00."),
                                           Contem("uma \"Sangria\" com o motivo \"Venda nº 72\"")),
                            "A venda está cancelada!"));

    tela::aoAbrir<TFormVndVenda>([&](TFormVndVenda& detalhe) {
        EXPECT_THAT(detalhe.windowTitle(), Contem(sefaz.notas().at(1).chave));
        EXPECT_THAT(tela::texto("lblCancelada"), Contem("Motivo: Cliente desistiu"));
        EXPECT_EQ(tela::texto("edtNumero"), "72");
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F6);
}

TEST_F(TelasDaLista, TheListSaysWhichNotesWaitAndGoesBackToTheOldest)
{
    QDir().mkpath(PastaNFCe());
    gravaVenda(1, 71);
    usp_IncEvento_Nfce(banco, {.venda = 1, .registro = "V", .cStat = "000", .serie = 1, .numero = 71});
    banco.ExecutaSQL("UPDATE venda SET data = data - interval '3 days'");
    const QString dia = FormataData(Hoje().addDays(-3));

    TFormVndConsulta form;
    tela::mostra(form);
    EXPECT_THAT(tela::texto("lblPendentes"), Contem("1 NFC-e pendente desde " + dia));
    tela::fotografa(form, "VendasComNotasPendentes");
    // The value of PosicaoDaNFCe is used as an index, so the combo's entries have to keep the
    // order of the enum. Choosing AProcessar moves the start date back to the oldest pending note,
    // so that the search reaches it.
    tela::controle<TCombo>("boxPosicaoNFCe").setCurrentIndex(int(PosicaoDaNFCe::AProcessar));
    EXPECT_EQ(tela::texto("edtDt1"), dia);
    pesquisa();
    EXPECT_EQ(tela::linhas("dbGrid").size(), 1);
}

TEST_F(TelasDaLista, TheMenusWorkOnTheSelectedSaleAlone)
{
    SefazDeTeste sefaz;
    sefaz.configuraCaixa(banco);
    for (const int venda : {1, 2, 3})
        gravaVenda(venda, venda + 70);
    banco.insere("receber",
                 {{"codigo", 900},
                  {"processo", 1},
                  {"resp", 1},
                  {"docto", "01-71"},
                  {"parcela", 1},
                  {"emissao", Hoje()},
                  {"vencto", Hoje().addDays(30)},
                  {"valor", 45},
                  {"valorab", 22.5_rs},
                  {"posicao", "AB"}});
    banco.ExecutaSQL("UPDATE venda SET resp = 1");
    GravaConfig({{"EcfEmitirDuplicata", "TRUE"}, {"EcfEmitirCarne", "TRUE"}, {"RecJuros", "0,033"}});

    TFormVndConsulta form;
    tela::mostra(form);
    pesquisa();
    operador.escolhera("", OpcaoEscolhida{1, {}});
    // Only the sale under the cursor is processed; the other two stay without an event, as the
    // grid shows further down.
    operador.responde("processará a NFC-e selecionada", true);
    tela::tecla(Qt::Key_F4);
    escolhe(Qt::Key_F7, 0);
    EXPECT_THAT(impressos.texto(), testing::AllOf(Contem("CERVEJA"), Contem("000071")));
    // The instalment is of 45 with 22,50 open: the payment book prints what is open, while the
    // duplicata below spells out the full 45.
    escolhe(Qt::Key_F7, 2);
    EXPECT_THAT(impressos.texto(),
                testing::AllOf(Contem("22,50"), Contem("MORA DIÁRIA DE 0,033%"), testing::Not(Contem("45,00"))))
        << "half of it is paid";
    escolhe(Qt::Key_F7, 3);
    EXPECT_THAT(impressos.texto(), Contem("QUARENTA E CINCO REAIS"));
    escolhe(Qt::Key_F4, 4);
    EXPECT_THAT(impressos.texto(), Contem(sefaz.notas().at(0).chave));

    operador.escolhera("", OpcaoEscolhida{3, {}});
    operador.liberara("R$ 45,00\nSó a sua NFC-e é cancelada", 1);
    tela::tecla(Qt::Key_F4);
    tela::tecla(Qt::Key_Down);
    {
        // SoTeclaEnter answers with nothing but Enter and takes operador's place until the block
        // ends. The question has to name the note and its value, and Enter alone must not void the
        // number: the row of 72 is unchanged afterwards.
        SoTeclaEnter enter;
        const UsaOperador usa(enter);
        enter.escolhera("", OpcaoEscolhida{2, {}});
        tela::tecla(Qt::Key_F4);
        EXPECT_THAT(enter.perguntas, ElementsAre(testing::AllOf(Contem("NFC-e nº 72"), Contem("R$ 45,00"))));
    }
    EXPECT_THAT(tela::linhas("dbGrid"), ElementsAre(Contem("|65|135|"), Contem("|65||"), Contem("|65||")));
    operador.escolhera("", OpcaoEscolhida{2, {}});
    operador.responde("A NFC-e nº 72 será inutilizada", true);
    tela::tecla(Qt::Key_F4);
    EXPECT_THAT(tela::linhas("dbGrid"), ElementsAre(Contem("|65|135|"), Contem("|65|102|"), Contem("|65||")));
    // Cancelling or voiding a note from this menu leaves the sale itself confirmed, hence the
    // messages about sales without a fiscal document.
    EXPECT_THAT(tela::linhas("dbGrid"), testing::Each(Contem("|Confirmado|")));
    EXPECT_THAT(
        operador.mensagens,
        ElementsAre(Contem("Sem documento fiscal: venda nº 71."), Contem("Sem documento fiscal: venda nº 72.")));
}

TEST_F(TelasDaLista, ACustomersSalesArePrintedAndHandedToTheInvoice)
{
    for (const int venda : {1, 2, 3, 4})
        gravaVenda(venda);
    banco.executaRoteiro(
        "UPDATE venda SET resp = 1 WHERE codigo > 1; UPDATE venda SET cancelado = data WHERE codigo = 4");
    RegistraTelasDaListaDeVendas();
    QList<int> faturadas;
    // Takes the place of the invoice window and only notes which sales it was handed.
    RegistraTela<TelaNFeDeVendas>([&](const TelaNFeDeVendas& pedido) { faturadas = pedido.vendas; });

    tela::aoAbrir<TFormVndConsulta>([&](TFormVndConsulta& form) {
        pesquisa();
        tela::fotografa(form, "VendasDoCliente");
        // Sale 1 is not this customer's, so 2 and 3 make the 90 and the cancelled 4 is counted
        // apart.
        EXPECT_EQ(tela::texto("BarraStatus").trimmed(),
                  "Total de 90,00 em 2 Registro(s). Cancelados: 45,00 em 1 Registro(s). "
                  "As devoluções não foram descontadas.");
        tela::tecla(Qt::CTRL | Qt::Key_P);
        EXPECT_THAT(impressos.texto(), Contem("Filtro: Cliente :: 1 - "));
        EXPECT_THAT(impressos.texto().simplified(),
                    Contem("2 Registro(s) 100,00 -10,00 90,00 Cancelados: 1 Registro(s) 50,00 -5,00 45,00"));
        tela::tecla(Qt::Key_F8);
        EXPECT_THAT(impressos.texto(), Contem("Total: 90,00"));

        // With all rows selected, a function meant for one sale refuses, while the invoice gets
        // the whole selection, the cancelled sale 4 included.
        tela::clica("cbSelecionarTodos");
        tela::tecla(Qt::Key_F3);
        EXPECT_THAT(operador.mensagens, ElementsAre("Para esta função selecione apenas uma venda."));
        tela::tecla(Qt::CTRL | Qt::Key_N);
        tela::tecla(Qt::Key_Escape);
        tela::tecla(Qt::Key_Escape);
    });
    AbreTela(TelaConsultaVendas{1});
    EXPECT_THAT(faturadas, ElementsAre(2, 3, 4));

    // With flagvnd at 'PE' the sale is not opened as a sale, and the call ends in an error.
    banco.ExecutaSQL("UPDATE venda SET flagvnd = 'PE'");
    EXPECT_THAT(falhaDe([] { AbreTela(TelaVendaOuPedido{1}); }), Contem("Indisponivel"));
}

TEST_F(TelasDaLista, EachLineOfASalesCostsHasTheMarginsOfTheirFooter)
{
    SessaoAtual().usuario.direitos.proibe("nOutDesabCustoProd");
    gravaVenda(1);
    // One line is left: 10 less 1 is 9, at a cost of 8. The profit of 1 is 11,11% of 9 and 12,50%
    // of 8, and with a single line the footer has to show the same margins.
    banco.executaRoteiro("DELETE FROM razaloja WHERE codigo = 3; UPDATE razaloja SET quant = -1, custo = 8;"
                         "UPDATE venda SET valor = 9, descacres = -1");
    TFormVndConsulta form;
    tela::mostra(form);
    pesquisa();
    tela::tecla(Qt::Key_F10);
    EXPECT_THAT(impressos.texto().simplified(),
                testing::AllOf(Contem("9,00 8,00 1,00 11,11 12,50"), Contem("Mrg. Venda: 11,11% Mrg. Custo: 12,50%")));
}

TEST_F(TelasDaLista, AReprintInMultiAnalysisNamesTheStoreThatSold)
{
    gravaVenda(1);
    banco.executaRoteiro(R"(
        INSERT INTO filiais (codigo, nome, fantasia, cnpj) VALUES (2, 'LOJA NORTE LTDA', 'NORTE', '44555666000199');
        UPDATE venda SET codfil = 2, resp = 1;
        INSERT INTO receber (codigo, docto, resp, processo, valor, valorab, vencto, codfil)
        VALUES (901, 'CC-000001', 1, 1, 45, 45, current_date + 9, 2))");
    GravaConfig({{"EcfEmitirCarne", "TRUE"}, {"EcfEmitirDuplicata", "TRUE"}});
    SessaoAtual().multiLojas = SessaoAtual().multiAnalise = true;
    TFormVndConsulta form;
    tela::mostra(form);
    pesquisa();
    // Receipt, payment book and duplicata each have to carry the store that sold, number 2, and
    // not the company of the session.
    for (const int papel : {0, 2, 3}) {
        escolhe(Qt::Key_F7, papel);
        EXPECT_THAT(impressos.texto(),
                    testing::AllOf(Contem("NORTE"), testing::Not(Contem(DadosEmpresa().razaoSocial))))
            << papel;
    }
    tela::tecla(Qt::Key_F8);
    EXPECT_THAT(impressos.texto(), testing::Not(Contem(DadosEmpresa().cnpj)));
}

TEST_F(TelasDaLista, FiltersAreCheckedAndRightsHideTheirActions)
{
    gravaVenda(1);
    for (const char* area : {"nOutTrocaVendorVnd", "nPrintPermConsultaVenda", "nPrintPermListAnaliticaVendas"})
        SessaoAtual().usuario.direitos.proibe(area);
    TFormVndConsulta form;
    tela::mostra(form);
    for (const char* botao :
         {"btnTrocaCli", "btnPrint", "btnAnalitico", "btnRelatdeCustos", "btnRefazLivroSaida", "btnAtuStatusNFCe"})
        EXPECT_FALSE(oferece(botao)) << botao;

    auto& filtro = tela::controle<TCombo>("boxFiltro");
    // Both filters need a value. The loop ends with Mercadoria chosen, so the 3 typed next is
    // looked up as a product.
    for (const QString tipo : {"Série", "Mercadoria"}) {
        ComboBoxLocate(&filtro, tipo);
        pesquisa();
        EXPECT_TRUE(operador.viu("Favor informar o campo \"" + tipo + "\"."));
    }
    tela::preenche("edtResp", "3\n");
    EXPECT_THAT(tela::texto("edtNome"), Contem("CERVEJA"));
    // 1 January 2020 lies before the start date, so the search stops at the check of the period.
    tela::preenche("edtDt2", "01012020\n");
    pesquisa();
    EXPECT_TRUE(operador.viu("Data inicial não pode ser maior que final."));

    tela::controle<TCombo>("boxPosicaoNFCe").setCurrentIndex(1);
    ComboBoxLocate(&tela::controle<TCombo>("boxPosicao"), "Confirmadas");
    // An end date far ahead makes the period valid again.
    tela::preenche("edtDt2", "01012099\n");
    pesquisa();
    EXPECT_EQ(tela::linhas("dbGrid").size(), 1);
}

TEST_F(TelasDaLista, TheLastSearchComesBackWithWhatItLookedFor)
{
    gravaVenda(1, 71);
    for (const int serie : {1, 12})
        usp_IncEvento_Nfce(banco, {.venda = 1, .registro = "V", .cStat = "100", .serie = serie, .numero = 71});
    banco.ExecutaSQL("UPDATE venda SET nfce_ser = 12, resp = 1");
    // The Série filter keeps its value in boxSeries and not in edtResp, so the restored search has
    // to fill the control that belongs to the filter.
    for (const auto& [filtro, campo, procurado] :
         {std::tuple("Cliente", "edtResp", "1"), {"Série", "boxSeries", "12"}}) {
        // The first round searches; the second, in a new form, gets filter and value back with
        // Ctrl+U and has to find the same sale.
        for (const bool deNovo : {false, true}) {
            TFormVndConsulta form;
            tela::mostra(form);
            if (deNovo) {
                tela::tecla(Qt::CTRL | Qt::Key_U);
            } else {
                ComboBoxLocate(&tela::controle<TCombo>("boxFiltro"), filtro);
                PreencheControle(&tela::controle(campo), Celula(procurado));
            }
            EXPECT_EQ(tela::texto("boxFiltro"), filtro);
            EXPECT_EQ(tela::texto(campo), procurado);
            pesquisa();
            EXPECT_EQ(tela::linhas("dbGrid").size(), 1) << filtro;
        }
    }
}

TEST_F(TelasDaLista, TheLastFilterIsLeftOutWhenItIsNoLongerOffered)
{
    gravaVenda(1);
    banco.ExecutaSQL("INSERT INTO at_pedido (codigo, funario) VALUES (1, 2)");
    // TRUE has to come first: that round leaves Vendedor as the last filter, and the next form no
    // longer offers it. Ctrl+U then has to leave out the value as well, or a 2 would stand there
    // without its filter.
    for (const QString vendedores : {"TRUE", "FALSE"}) {
        GravaConfig("Ecf_Vendor", vendedores);
        TFormVndConsulta form;
        tela::mostra(form);
        if (vendedores == "TRUE") {
            ComboBoxLocate(&tela::controle<TCombo>("boxFiltro"), "Vendedor");
            tela::preenche("edtResp", "2\n");
        } else {
            tela::tecla(Qt::CTRL | Qt::Key_U);
            EXPECT_EQ(tela::texto("boxFiltro"), "Nenhum");
            EXPECT_EQ(tela::texto("edtResp"), "");
        }
        pesquisa();
        EXPECT_EQ(tela::linhas("dbGrid").size(), 1);
    }
}

TEST_F(TelasDaLista, TheDetailShowsTheSaleRemembersColumnsAndReplacesAnItem)
{
    gravaVenda(1);
    banco.executaRoteiro(R"(
        UPDATE razaloja SET descacres = -1 WHERE processo = '1' AND codigo = 3;
        UPDATE venda SET valor = 44, resp = 1, obs = 'Embrulhar para presente';
        INSERT INTO movpdv (movto, processo, especie, valor) VALUES ('VE', 1, 'CT', 20);
        INSERT INTO icartao (seq, nvenda, admc, autorizacao) VALUES (1, 1, 1, 'A77'), (2, 1, 1, 'A77'))");
    GravaConfig("PermitirSubstItemVnd", "TRUE");
    // Captured by reference below, so each assignment changes which product the search hands back.
    int escolhido = 0;
    RegistraTela<TelaPesquisaProduto>(
        [&](const TelaPesquisaProduto&) { return LinhaDoProduto(banco, {.codigo = escolhido}); });

    TFormVndVenda form(1);
    tela::mostra(form);
    // Goods of 50, less 1 on the line and 5 on the sale, make 44.
    EXPECT_EQ(tela::texto("edtTotalItens") + " " + tela::texto("edtDescAcresItens") + " " + tela::texto("edtTotal"),
              "50,00 -1,00 44,00");
    // The two icartao rows share an authorisation, so they appear as one line that counts 2.
    tela::aoAbrir<TFormPadrao>([](TFormPadrao& cartoes) {
        EXPECT_THAT(tela::linhas(cartoes.findChild<QTableView*>()->objectName()),
                    ElementsAre(testing::AllOf(Contem("Crédito|"), Contem("|A77|2"))));
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F4);
    // Switches the UN column here; the next window has to remember it, as its rows contain "UN".
    form.findChild<QAction*>("mFieldUN")->trigger();

    // Product 6 has another unit of measure, so the exchange is refused.
    escolhido = 6;
    operador.liberara("Alterar ítem da venda.", 1);
    tela::tecla(Qt::Key_F3);
    EXPECT_TRUE(operador.viu("UNIDADE DE MEDIDA diferente"));
    escolhido = 2;
    for (const bool confirma : {false, true}) {
        // Still 100 in the second round, so answering no took nothing from stock.
        EXPECT_EQ(saldo(2), 100);
        operador.liberara("Alterar ítem da venda.", 1);
        operador.responde("Confirma a substituição do ítem 1 - ", confirma);
        tela::tecla(Qt::Key_F3);
    }
    // A confirmed exchange closes the window, so the result is read in a new one.
    EXPECT_FALSE(form.isVisible());

    TFormVndVenda depois(1);
    tela::mostra(depois);
    // The new item goes to the end and keeps the 2 units at 10, making 20; the replaced one moves
    // to gridCancelados.
    EXPECT_THAT(tela::linhas("gridItens"),
                ElementsAre(Contem("|1|30,00|-1,00|29,00"), Contem("|UN|2|10,00|0,00|20,00")));
    EXPECT_THAT(tela::linhas("gridCancelados"), ElementsAre(Contem("CAFE TORRADO")));
    tela::fotografa(depois, "VendaComItemSubstituido");
}

TEST_F(TelasDaLista, AnotherCustomersBoletosAreMadeAnewWhereTheyWereCancelled)
{
    gravaVenda(1);
    banco.executaRoteiro("INSERT INTO receber (codigo, docto, resp, processo, valor, valorab, vencto, codfil) "
                         "VALUES (901, 'BO-000001', 1, 1, 50, 50, current_date + 9, 1);"
                         "INSERT INTO recbo (codrec, banco, nossonum) VALUES (901, 1, '71')");
    tela::aoAbrir<TFormVndAlteraCliVendor>([&](auto&) {
        tela::digita("4\n");
        operador.responde("Dados OK?", true);
        operador.responde("em nome do cliente anterior.", true);
        tela::tecla(Qt::Key_F7);
    });
    EXPECT_TRUE(TFormVndAlteraCliVendor(1).exibe());
    // The old boleto is cancelled, 'C', and a new one is made at the same bank 1, 'A', which is
    // printed in the new customer's name.
    EXPECT_THAT(tabela("SELECT posicao, banco FROM recbo ORDER BY posicao"), ElementsAre("A|1", "C|1"));
    EXPECT_THAT(impressos.texto(), Contem("RESTAURANTE SABOR DA TERRA"));
}

TEST_F(TelasDaLista, CustomerAndDeliveryAreChangedInTheirDialogs)
{
    gravaVenda(1);
    banco.insere("at_pedido", {{"codigo", 1}, {"funario", 2}});
    tela::aoAbrir<TFormVndAlteraCliVendor>([&](auto&) {
        // Each line feed acts as Enter and leads to the next field: 1 is the customer, 3 the
        // seller.
        tela::digita("1\n3\n");
        operador.responde("Dados OK?", true);
        tela::tecla(Qt::Key_F7);
    });
    EXPECT_TRUE(TFormVndAlteraCliVendor(1).exibe());
    tela::aoAbrir<TFormVndAlteraCliVendor>([&](auto&) {
        // The change of seller is kept as a row that goes from 2 to 3.
        EXPECT_THAT(tela::linhas("gridVendedores"), ElementsAre(Contem("|2|3|2.")));
        tela::tecla(Qt::Key_Escape);
    });
    TFormVndAlteraCliVendor(1).exibe();

    tela::aoAbrir<TFormVndEntregaEcf>([&](auto&) {
        // The sale has no delivery yet; saving creates the record, with the sale's customer 1 as
        // resp and the typed 9 as resp_ent.
        EXPECT_TRUE(operador.viu("Não há registro de entrega"));
        tela::preenche("edtRefcia", "Frágil\n9\n");
        operador.responde("Dados OK?", true);
        tela::tecla(Qt::Key_F7);
    });
    EXPECT_TRUE(TFormVndEntregaEcf(1).exibe());
    EXPECT_THAT(tabela("SELECT resp, resp_ent, refcia FROM venda_ent"), ElementsAre("1|9|Frágil"));

    // A closed delivery can still be opened and read, but btnOK is hidden, so it cannot be
    // confirmed again.
    banco.ExecutaSQL("UPDATE venda_ent SET posicao = 'F'");
    tela::aoAbrir<TFormVndEntregaEcf>([&](auto&) {
        EXPECT_EQ(tela::texto("edtPosicao"), "Fechado");
        EXPECT_FALSE(oferece("btnOK"));
        tela::fotografa(tela::atual(), "EntregaFechada");
        tela::tecla(Qt::Key_Escape);
    });
    TFormVndEntregaEcf(1).exibe();
}
