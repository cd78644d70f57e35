/*
 * Drives the DAV windows with typed keys, then checks what is left in the database, on paper and
 * at the till. A window's handler goes to tela::aoAbrir before the key or menu click that opens
 * that window, so the trigger stands below the work it sets off. Answers to balconista's boxes are
 * likewise laid down ahead of the key that raises them. The fixtures share emDavs and differ in
 * blocos, set in their constructors and so before a test body installs the shop. In a typed item
 * such as 130*8 the quantity comes first, then the product code.
 */
#include "app/support/TesteNoBalcao.h"
#include "billing/forms/FormAt_PedConsulta.h"
#include "core/forms/FormConsulta.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "pos/forms/caixa/FormsDeCaixa.h"
#include "pos/forms/itens/FormPreVendaSelect.h"
#include "pos/forms/pagamento/FormPagtoValor.h"
#include "pos/forms/pagamento/FormsDoFechamento.h"
#include "products/precos/Promocoes.h"
#include "sales/forms/FormDavCon.h"
#include "sales/forms/FormDavReg.h"
#include "sales/forms/pedido/DialogosDoPedido.h"
#include "sales/forms/pedido/FormAt_PedLancto.h"
#include "support/SoTeclaEnter.h"

using testing::ElementsAre;

/// Quotes at a builders' merchant's, with the settings that the manual has it take.
class Orcamentos : public TesteNoBalcao {
protected:
    Orcamentos() { blocos = {"loja", "construcao"}; }

    // The handler holds trabalho by reference, and totalDoDav returns a value that its own
    // trabalho fills in, so all of it has to run before menu() returns.
    void emDavs(const Passo& trabalho)
    {
        tela::aoAbrir<TFormDavCon>([&](auto&) {
            trabalho();
            tela::tecla(Qt::Key_Escape);
        });
        menu("mConsultaDav");
    }

    /// F7 in yesterday's list adds an item; then the DAV is printed, or kept for later.
    void acrescentaNoDiaSeguinte(const QString& item, bool imprime)
    {
        emDavs([&] {
            // The list must reach back a day, because the test has moved the DAV's emission to
            // yesterday.
            tela::preenche("edtDt1", FormataData(Hoje().addDays(-1)));
            tela::tecla(Qt::CTRL | Qt::Key_F);
            tela::aoAbrir<TFormDavReg>([&](auto&) {
                tela::preenche("edtCodProd", item + "\n\n\n\n\n\n");
                // The bool becomes the number of the option: true picks 1, which prints, and false
                // picks 0, which keeps the DAV for later. The number in the title shows that the
                // same DAV was changed and no second one made.
                balconista.escolhera("DAV nº 0000000001", OpcaoEscolhida{imprime});
                tela::tecla(Qt::Key_F7);
            });
            tela::tecla(Qt::Key_F7);
            tela::tecla(Qt::Key_Escape);
        });
    }
};

// 130 of product 8 are quoted, 5 are added and printed, and 2 more are added after the printing,
// so the till has to sell 137 under DAV 1.
TEST_F(Orcamentos, OneForMoreThanThereIsIsChangedNextDayAndSoldUnderTheNumberOnItsPaper)
{
    instalaComNFCe(1, Operadora::Discado);
    ASSERT_NO_FATAL_FAILURE(liga(1));
    confirmara<TFormAbertura>("50");
    menu("mAbertura");
    emDavs([&] {
        tela::aoAbrir<TFormDavReg>([&](auto&) {
            tela::digita("1\n\n");
            // A name in place of a code brings up the search window; Enter takes the row it opens
            // on.
            tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("\n"); });
            tela::digita("maria\n");
            EXPECT_EQ(tela::texto("edtNome"), "MARIA APARECIDA SOUZA");
            tela::digita("\n\n130*8\n\n\n\n\n\n");
            balconista.escolhera("DAV nº 0000000001", OpcaoEscolhida{0});
            tela::tecla(Qt::Key_F7);
            tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::Key_F5);
    });
    // Ages the DAV instead of moving the clock: emission and validity both go back one day, so its
    // span of validity stays the same.
    banco.ExecutaSQL("UPDATE davpre SET emissao = emissao - interval '1 day', dtvalid = dtvalid - 1");
    acrescentaNoDiaSeguinte("5*8", true);
    EXPECT_THAT(impressos.texto(), Contem("0000000001"));
    acrescentaNoDiaSeguinte("2*8", false);
    // Drops what the clerk was shown while quoting, so that only messages from the till are left
    // to judge below.
    balconista.mensagens.clear();

    tela::aoAbrir<TFormPreVendaSelect>([](auto&) { tela::digita("1\n"); });
    menu("mDav");
    tela::aoAbrir<TFormEntregaPorEcf>([](auto&) {
        tela::digita("\n");
        tela::preenche("edtObs", "quinta dia 11");
        // Another operator answers while this lives. The inner braces end its turn, so balconista
        // is back before F7 and the payment.
        SoTeclaEnter enter;
        {
            const UsaOperador emUso(enter);
            tela::tecla(Qt::Key_Escape);
        }
        EXPECT_THAT(enter.perguntas, ElementsAre(Contem("sem entrega?")));
        // The window is still there to be filled in: Enter alone at the question did not give up
        // the delivery.
        tela::preenche("edtRefcia", "deposito");
        tela::tecla(Qt::Key_F7);
    });
    paga({}, {especie<TFormPagtoDN>("1")});
    viu({});
    // Sales are negative in razaloja, hence the minus sign: 130 + 5 + 2 = 137. The join through
    // nvenda ties the stock taken to the DAV's own sale.
    EXPECT_THAT(
        linhas("SELECT d.codoff, d.posicao, v.resp, -sum(r.quant) FROM davpre d JOIN venda v ON v.codigo = d.nvenda "
               "JOIN razaloja r ON r.processo = v.codigo::text GROUP BY 1, 2, 3"),
        ElementsAre("1|F|1|137"));
    // The address is typed nowhere in the test, so it has to come from the shop's data. The note
    // was typed before the Escape and must have outlived it.
    EXPECT_THAT(linhas("SELECT endereco, refcia, obs FROM venda_ent"),
                ElementsAre("RUA DAS ACACIAS N. 120|deposito|quinta dia 11"));
}

/// A car repair shop's.
class OrcamentosDaOficina : public Orcamentos {
protected:
    // Runs after the base constructor and replaces its list, so "construcao" is not in force here.
    OrcamentosDaOficina() { blocos = {"loja", "oficina"}; }
};

// No customer is typed: resp has to come from the car's pessoa. The plate is typed in small
// letters without its hyphen and must still find ABC-1D23. The till is not opened, as nothing is
// sold.
TEST_F(OrcamentosDaOficina, OneIsForTheCarWhosePlateIsTypedAndForItsOwner)
{
    instalaComNFCe(1, Operadora::Discado);
    ASSERT_NO_FATAL_FAILURE(liga(1));
    banco.ExecutaSQL("INSERT INTO itemse (codigo, modelo, placa, pessoa) VALUES (1, 'SEDAN', 'ABC-1D23', 1)");
    emDavs([&] {
        tela::aoAbrir<TFormDavReg>([&](auto&) {
            tela::digita("1\n\n");
            tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("\n"); });
            tela::digita("abc1d23\n\n\n\n1*8\n\n\n\n\n\n");
            balconista.escolhera("DAV nº 0000000001", OpcaoEscolhida{0});
            tela::tecla(Qt::Key_F7);
            tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::Key_F5);
    });
    EXPECT_THAT(linhas("SELECT itemse, resp FROM davpre"), ElementsAre("1|1"));
}

/// Where each document names its sale plan, and some of the plans have prices of their own.
class OrcamentosComTabelas : public Orcamentos {
protected:
    OrcamentosComTabelas() { blocos = {"loja", "tabelas"}; }

    /// Ten coffees.
    QString totalDoDav(int plano)
    {
        QString total;
        emDavs([&] {
            tela::aoAbrir<TFormDavReg>([&](auto&) {
                for (const char* campo : {"edtOp", "edtResp"})
                    tela::preenche(campo, "1\n");
                tela::preenche("edtPlanove", QString::number(plano) + "\n");
                tela::preenche("edtCodProd", "10*1\n");
                tela::clica("btnIncluir");
                // Read before F7, while the item is entered and the DAV not yet saved.
                total = tela::texto("edtTotalPlano");
                // The title is matched without a number because a test makes more than one DAV.
                balconista.escolhera("DAV nº", OpcaoEscolhida{0});
                tela::tecla(Qt::Key_F7);
                tela::tecla(Qt::Key_Escape);
            });
            tela::tecla(Qt::Key_F5);
        });
        return total;
    }

    QString totalDoPedido(int plano)
    {
        QString total;
        tela::aoAbrir<TFormAt_PedConsulta>([&](auto&) {
            tela::aoAbrir<TFormAt_PedLancto>([&](auto&) {
                // The third answer is the sale plan; the last one is product 1, whose quantity
                // follows in edtQuantProd.
                tela::digita(QString("4\n1\n%1\n\n1\n").arg(plano));
                tela::preenche("edtQuantProd", "10\n\n\n\n");
                total = tela::texto("edtTotal");
                tela::aoAbrir<TFormAt_PedFechto>([](auto&) {
                    tela::preenche("edtDtEntrega", FormataData(Hoje()));
                    tela::tecla(Qt::Key_F7);
                });
                tela::tecla(Qt::Key_F7);
                tela::tecla(Qt::Key_Escape);
            });
            tela::tecla(Qt::Key_F5);
            tela::tecla(Qt::Key_Escape);
        });
        menu("mPedidosVenda");
        return total;
    }

    /// The DAV at the till, and with one more coffee scanned after it.
    QStringList totaisNoCaixa(int dav)
    {
        tela::aoAbrir<TFormPreVendaSelect>([&](auto&) { tela::digita(QString("%1\n").arg(dav)); });
        menu("mDav");
        // Taken before the extra scan, so the pair shows both the DAV's own total and the price
        // given to an item added at the till.
        QStringList totais{tela::texto("edtTot1")};
        tela::digita("1\n");
        totais << tela::texto("edtTot1");
        // Paying ends this sale, so that the next call finds the till free for another DAV.
        paga({}, {especie<TFormPagtoDN>("1")});
        return totais;
    }
};

TEST_F(OrcamentosComTabelas, APromotionHoldsInEachDocumentUnlessThePlanIsAPriceTable)
{
    instalaComNFCe(1, Operadora::Discado);
    ASSERT_NO_FATAL_FAILURE(liga(1));
    confirmara<TFormAbertura>("50");
    menu("mAbertura");
    // The promotion runs from yesterday to tomorrow, so it is in force throughout the test.
    GravaPromocaoDoItem(banco, 1, {}, {.promocao = {8.5_rs, Agora().addDays(-1), Agora().addDays(1)}});
    constexpr int aVista = 1, tabela = 4;
    EXPECT_EQ(totalDoDav(aVista), "85,00");
    EXPECT_EQ(totalDoPedido(aVista), "85,00");
    // Ten at the promotion's 8.50 make 85.00, and the scanned one adds 8.50. The argument is the
    // DAV's number, which follows the order in which the DAVs were made.
    EXPECT_THAT(totaisNoCaixa(1), ElementsAre("85,00", "93,50"));

    // Plan 4 has its own price of 11.00, which the promotion leaves alone: 110.00 for ten, and
    // 121.00 with the one scanned under the same plan.
    EXPECT_EQ(totalDoDav(tabela), "110,00");
    EXPECT_EQ(totalDoPedido(tabela), "110,00");
    EXPECT_THAT(totaisNoCaixa(2), ElementsAre("110,00", "121,00"));
}
