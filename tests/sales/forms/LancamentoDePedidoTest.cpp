/*
 * Drives the order entry form through its fields and keys, then checks the result in the database,
 * the stock balances, the printed text and the messages shown to the operator. A test sets what it
 * needs, opens the form with the fixture's helpers, adds lines and presses F7, which leads through
 * a closing dialog to the saved order. Dialogs run inside the key press that opens them, so their
 * handlers and the operator's answers have to be queued before that key. The form, database and
 * scripted operator last through a test, so later steps build on the orders and stock left by
 * earlier ones.
 */
#include "core/ArquivoDeTexto.h"
#include "core/Consumidor.h"
#include "core/Sessao.h"
#include "core/forms/FormConsulta.h"
#include "core/forms/FormPedeTexto.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "sales/Cancelamento.h"
#include "sales/TelasDeVendas.h"
#include "sales/forms/FormItensSemEstoque.h"
#include "sales/forms/pedido/ConsultasDePreco.h"
#include "sales/forms/pedido/DialogosDoPedido.h"
#include "sales/forms/pedido/FormAt_PedFinal.h"
#include "sales/forms/pedido/FormAt_PedLancto.h"
#include "sales/support/TesteDePedidos.h"
#include "stock/TelasDeCompras.h"
#include "stock/TelasDeEstoque.h"
#include "stock/forms/FormEstInformaLote.h"
#include "stock/forms/FormRegEstoque_EmbalagemSelect.h"
#include "stock/forms/RegistroDeTelas.h"
#include "support/ServidorLocal.h"
#include "support/SoTeclaEnter.h"
#include "support/Tela.h"

#include <QScrollBar>

using testing::AllOf;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

// The helpers type into whichever window is current, so the right screen must be in front when one
// is called. Customer, seller and plan have to be settled before inclui() is of use.
class LancamentoDePedido : public TesteDePedidos {
protected:
    LancamentoDePedido() { RegistraTelasDeEstoque(); }

    // A venda of 0 opens an empty order, while another number loads that stored order. Since
    // emplace first destroys the form of an earlier call, references to its widgets must not be
    // kept across abre().
    void abre(int venda = 0) { tela::mostra(form.emplace(venda)); }

    void abreNovo()
    {
        // Customer 4, seller 1, plan 3, and an Enter that leaves the letter field blank and moves
        // on to the product. A setting that adds a header field changes this sequence, as
        // AtPedInfoRep does.
        abre();
        tela::digita("4\n1\n3\n\n");
    }

    void inclui(const QString& produto, const QString& quant)
    {
        // The line breaks act as Enter, which makes the form take in each value before the button
        // is clicked. Volume, discount and price keep what the form proposes.
        tela::preenche("edtCodprod", produto + "\n");
        tela::preenche("edtQuantProd", quant + "\n");
        tela::clica("btnIncluir");
    }

    void processa()
    {
        // The answer is queued first because the question comes up while F7 is still being
        // handled.
        operador.responde("Dados OK?", true);
        tela::tecla(Qt::Key_F7);
    }

    /// F7, with a delivery date and whatever else the routine does in the finalisation.
    void finaliza(
        const std::function<void()>& noDialogo = [] {}, const std::function<void()>& depois = [] {})
    {
        // The date is typed first so that noDialogo can replace it. With the answer to "Dados OK?"
        // already queued, depois is the place for answers to questions that come after that one.
        tela::aoAbrir<TFormAt_PedFechto>([=, this](auto&) {
            tela::preenche("edtDtEntrega", FormataData(Hoje()) + "\n");
            noDialogo();
            operador.responde("Dados OK?", true);
            depois();
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F7);
    }

    void trazOrcamento(const QString& numero)
    {
        // The processa() here confirms the quote's own dialog, not the order. The quote then
        // stands in the form, still to be saved with finaliza().
        tela::aoAbrir<TFormAt_PedConfirmaOrc>([=, this](auto&) {
            tela::digita(numero + "\n");
            processa();
        });
        tela::tecla(Qt::CTRL | Qt::Key_O);
    }

    /// For the next product kept by lot.
    void escolheLote(int linha)
    {
        // Nothing opens yet: the answer and the handler wait for the next product or return that
        // asks for a lot. One call therefore serves one entry, and a loop has to call it again
        // each time.
        operador.responde("Dados OK?", true);
        tela::aoAbrir<TFormEstInformaLote>([linha](auto&) {
            // The cursor starts on the first lot. Zero takes that one and any positive number
            // takes the second, since Down is pressed just once.
            if (linha > 0)
                tela::tecla(Qt::Key_Down);
            tela::digita("\n");
        });
    }

    static bool marcada(const QString& caixa) { return tela::controle<QCheckBox>(caixa).isChecked(); }

    QStringList pedidos()
    {
        // A row such as A|950|-50|3 is an open order worth 950 after a discount of 50, in three
        // instalments. Sorting by codigo puts the oldest order first and the newest last.
        return linhas(
            "SELECT posicao, valor, descacres, parcela FROM venda JOIN at_pedido USING (codigo) ORDER BY codigo");
    }

    // Optional so that abre() can rebuild the form in place, and so that a test can destroy it
    // with reset() before showing another screen.
    std::optional<TFormAt_PedLancto> form;
};

TEST_F(LancamentoDePedido, AnOrderIsTypedDiscountedWithinThePlanSavedAndPrinted)
{
    abreNovo();
    // Product 2, an empty volume, quantity 50, then Enter through the remaining fields until the
    // line is added: 50 × 20,00 = 1.000,00.
    tela::digita("2\n\n50\n\n\n\n");
    EXPECT_THAT(tela::linhas("grid"),
                ElementsAre("2|AZEITE DE OLIVA BOM SABOR 250ML|UN|50|20,00|0,00|0,00|20,00|1.000,00"));
    finaliza([&] {
        // The plan allows 5%, which is 50,00 here. One cent more asks for a release, refused by
        // supervisor 0, and the total stays at 1.000,00. Exactly 50,00 passes without asking.
        operador.liberara("Desconto acima do permitido pelo Plano", 0);
        tela::preenche("edtDescAcres", "-50,01\n");
        EXPECT_EQ(tela::texto("edtVTotal"), "1.000,00");
        tela::preenche("edtDescAcres", "-50\n");
        EXPECT_EQ(tela::texto("edtVTotal"), "950,00");

        // finaliza() has already typed a good date, so the late one is tried here. Answering no to
        // the warning keeps the dialog open, and today's date must be put back because finaliza()
        // presses F7 again afterwards.
        tela::preenche("edtDtEntrega", FormataData(Hoje().addYears(-1)) + "\n");
        operador.responde("Dados OK?", true);
        operador.responde("A data de entrega é anterior à do pedido.", false);
        tela::tecla(Qt::Key_F7);
        tela::preenche("edtDtEntrega", FormataData(Hoje()) + "\n");
    });

    EXPECT_THAT(pedidos(), ElementsAre("A|950|-50|3"));
    EXPECT_EQ(saldo(2), 50);
    // 950 / 3 gives 316,67 twice, and the last instalment takes 316,66 so that the three add up to
    // 950. It falls due 90 days from today.
    for (const QString& trecho : QStringList{"1) 316,67", "2) 316,67", "3) 316,66", FormataData(Hoje().addDays(90)),
                                             "(x)Carteira", "RECIBO DE ENTREGA"})
        EXPECT_THAT(impressos.texto(), Contem(trecho));
    // Saving leaves the form empty with the focus on the customer, so the next order can be typed
    // without another abre().
    EXPECT_THAT(tela::linhas("grid"), IsEmpty());
    EXPECT_EQ(tela::foco(), "edtResp");
}

TEST_F(LancamentoDePedido, AnOrderThatALetterTurnedIntoABonusIsNotSavedByEnterAlone)
{
    // Customer 7 gets the store's own tax number, which makes the letter b lead to the question
    // about the missing NF-e instead of the one about a bonus.
    banco.ExecutaSQL("UPDATE cliente SET cpfcgc = (SELECT cnpj FROM filiais WHERE codigo = 1) WHERE codigo = 7");
    const struct {
        int cliente;
        const char* letra;
        const char* pergunta;
    } casos[] = {{4, "", "Dados OK?"},
                 {4, "o", "Outros: o pedido não terá NF-e.\nDados OK?"},
                 {7, "b", "Outros: o pedido não terá NF-e.\nDados OK?"}, // The store itself.
                 {4, "b", "Bonificação: o cliente não será cobrado.\nDados OK?"}};
    for (const auto& [cliente, letra, pergunta] : casos) {
        abre();
        tela::digita(QString("%1\n1\n3\n%2\n").arg(cliente).arg(letra));
        inclui("2", "5");
        // This operator answers by Enter alone and records what it was asked. Enter may confirm
        // only the plain "Dados OK?", so the first case saves its order and the count stays at 1
        // through the other three.
        SoTeclaEnter enter;
        tela::aoAbrir<TFormAt_PedFechto>([&](auto&) {
            tela::preenche("edtDtEntrega", FormataData(Hoje()) + "\n");
            const UsaOperador usa(enter);
            tela::tecla(Qt::Key_F7);
            // With a letter the dialog is still open after Enter and must be left by Escape, or
            // the outer F7 would not return. Without one, saving has already closed it.
            if (*letra)
                tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::Key_F7);
        EXPECT_THAT(enter.perguntas, ElementsAre(pergunta));
        EXPECT_EQ(pedidos().size(), 1) << letra;
    }
    EXPECT_THAT(impressos.texto(), Contem("1) 33,33"));
    // The form of the last case, customer 4 with the letter b, is still open and is now saved with
    // an explicit yes. The queued "Dados OK?" also fits the longer question, which ends in the
    // same words. A bonus is not charged, so its print has no instalments.
    finaliza();
    EXPECT_THAT(linhas("SELECT tipo FROM at_pedido ORDER BY codigo"), ElementsAre("F", "B"));
    EXPECT_THAT(impressos.texto(),
                testing::AllOf(Contem("RECIBO DE ENTREGA"), testing::Not(Contem("1) 33,33")),
                               testing::Not(Contem("Parcelamento"))));
}

TEST_F(LancamentoDePedido, TheNextProductIsTypedRightAfterALineWasCancelled)
{
    abreNovo();
    inclui("1", "50");
    tela::tecla(Qt::Key_Down);
    operador.responde("Confirma cancelamento do item", true);
    tela::tecla(Qt::Key_F3);
    // No field is named here: the focus has to be back on the product once the line is cancelled,
    // otherwise these keys would go astray and the line of 40 would not appear.
    tela::digita("1\n\n40\n\n\n\n");
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|UN|40|")));
}

TEST_F(LancamentoDePedido, WhoeverTypesAProductTwiceTakesOffItsOwnLineAsHeIsTold)
{
    abreNovo();
    inclui("1", "2");
    inclui("2", "1");
    // The repeated product is refused, and the cursor moves to the line that already has it. F3
    // without any arrow key then cancels product 1 and leaves product 2.
    inclui("1", "3");
    EXPECT_TRUE(operador.viu("apague-o (F3) e lance-o de novo"));
    operador.responde("CAFE TORRADO", true);
    tela::tecla(Qt::Key_F3);
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("AZEITE")));
}

TEST_F(LancamentoDePedido, WithoutVolumesEnterAfterTheProductLeadsToItsQuantity)
{
    GravaConfig("AtVolInativoPed", "TRUE");
    abreNovo();
    // One Enter fewer than in the other tests: with volumes switched off, the field after the
    // product is already the quantity.
    tela::digita("2\n20\n\n\n\n");
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|UN|20|")));
}

TEST_F(LancamentoDePedido, ACustomerWithoutRegistrationIsProposedCashAndOfferedNeitherAccountNorBoleto)
{
    abre();
    // 999999 stands for customers without registration. On plan 3 a registered customer such as 4
    // is proposed the account, but here account and boleto are disabled and cash is ticked
    // instead.
    tela::digita("999999\n1\n3\n\n");
    inclui("2", "5");
    finaliza([] {
        for (const char* especie : {"boxCc", "boxBo"})
            EXPECT_FALSE(tela::controle(especie).isEnabled() || marcada(especie)) << especie;
        EXPECT_THAT(tela::texto("lblRestricoes"), Contem("Cliente sem CADASTRO"));
        tela::fotografa(tela::atual(), "pedido-sem-cadastro");
        EXPECT_TRUE(marcada("boxDn"));
    });
    EXPECT_THAT(pedidos(), ElementsAre("A|100|0|3"));
}

TEST_F(LancamentoDePedido, AStoredOrderKeepsItsOwnTermsWhileANewOneTakesTheLatest)
{
    GravaConfig("AtAlterPed", "TRUE");
    // Three sales to one customer: 110,00 by cheque in two instalments, 10,00 with boleto ticked
    // as well, and a CF sale without a position. The last is no open order, so the button shows
    // 110 + 10 = 120,00 in 2, counting the order on the screen.
    const int porCheque = gravaPedido({ItemDe(2, 5, 20), ItemDe(1, 1, 10)}, [](tve_Venda& p) {
        std::swap(p.pagtoDn, p.pagtoCh);
        p.nParcelas = 2;
    });
    gravaPedido({ItemDe(1, 1, 10)}, [](tve_Venda& p) { p.pagtoBo = true; });
    gravaPedido({ItemDe(1, 1, 10)}, [](tve_Venda& p) { p.operacao = "CF", p.pagtoCc = true, p.posicao.clear(); });

    abre(porCheque);
    EXPECT_THAT(tela::texto("btnPedidosAbertos"), Contem("120,00 em 2"));
    // With no arrow key pressed, F3 takes off the first line, product 2, whose 5 units go back to
    // stock. The cheque and the two instalments must still be there, although later sales were
    // paid otherwise.
    operador.responde("Confirma cancelamento do item", true);
    tela::tecla(Qt::Key_F3);
    finaliza([] {
        EXPECT_EQ(std::tuple(tela::texto("edtParc"), marcada("boxCh"), marcada("boxDn")), std::tuple("2", true, false));
    });
    EXPECT_EQ(pedidos().first(), "A|10|0|2");
    EXPECT_EQ(saldo(2), 100);

    abreNovo();
    tela::tecla(Qt::Key_F9);
    EXPECT_THAT(impressos.texto(), Contem("Pedidos em Aberto de RESTAURANTE"));
    inclui("1", "1");
    // The proposal comes from the latest open order, the one with cash and boleto. The CF sale is
    // newer and on account, but it does not count, so boxCc stays unticked.
    finaliza([] {
        EXPECT_EQ(std::tuple(marcada("boxDn"), marcada("boxBo"), marcada("boxCc")), std::tuple(true, true, false));
    });
}

TEST_F(LancamentoDePedido, WhatWasBilledLatelyAndNeverChargedIsAnOpenOrderOfItsCustomer)
{
    // Saves an order of one unit and marks it as billed the given number of days ago. The SQL
    // update creates no receivable entry, so the order counts as uncharged unless the caller adds
    // one.
    const auto faturado = [&](const QString& preco, int dias, const std::function<void(tve_Venda&)>& ajusta = {}) {
        const int venda = gravaPedido({ItemDe(2, 1, StrToCurr2(preco))}, ajusta);
        banco.ExecutaSQL("UPDATE at_pedido SET posicao = 'V', dtstatus = $2 WHERE codigo = $1",
                         {venda, Agora().addDays(-dias)});
        return venda;
    };
    // Only the 350,00 remains. 29 days is recent enough and 31 is not, a bonus is not charged, a
    // down payment of 4 covers the sale of 4, and the sale of 8 gets its receivable entries below.
    faturado("350", 29);
    faturado("1", 31);
    faturado("2", 0, [](tve_Venda& p) { p.tipo = "B"; });
    faturado("4", 0, [](tve_Venda& p) { p.entrada = 4; });
    const tve_Venda comDebito = vnd_CarregaVenda(banco, faturado("8", 0));
    GravaReceberPedido(banco, comDebito, GeraParcelasCarteira(comDebito));
    abreNovo();
    EXPECT_THAT(tela::texto("btnPedidosAbertos"), Contem("350,00 em 1"));
    tela::tecla(Qt::Key_F9);
    EXPECT_THAT(impressos.texto(), AllOf(Contem("350,00"), Not(Contem("8,00"))));

    // All that is sold to nobody in particular is no one's debt.
    banco.ExecutaSQL("UPDATE venda SET resp = $1", {consumidorSemCadastro});
    EXPECT_EQ(PedidosAbertosCliente(banco, consumidorSemCadastro).quantidade, 0);
}

TEST_F(LancamentoDePedido, AnOrderPaidAsItIsEnteredIsPrintedAsPaid)
{
    const auto impressoCom = [&](const QString& dinheiro) {
        abreNovo();
        inclui("2", "5");
        // Ticking boxFechto makes this screen follow the save, so its handler has to be registered
        // before finaliza(). An empty amount leaves by Escape, with the order stored but unpaid.
        tela::aoAbrir<TFormAt_PedFinal>([&](auto&) {
            if (dinheiro.isEmpty())
                return tela::tecla(Qt::Key_Escape);
            // The account amount is set to zero so that the 100 in cash alone settles 5 × 20,00.
            tela::preenche("edtCC", "0\n");
            tela::preenche("edtDN", dinheiro + "\n");
            processa();
        });
        finaliza([] { tela::clica("boxFechto"); });
        return impressos.texto();
    };
    EXPECT_EQ(impressoCom("100").count("Já pago: R$ 100,00, nada a receber"), 2) << "the paper and the receipt";
    EXPECT_THAT(impressoCom(""), AllOf(Contem("RECIBO DE ENTREGA"), Not(Contem("Já pago"))));
}

TEST_F(LancamentoDePedido, WhoeverLeavesAnOrderToBeClosedIsToldWhenNothingElseChargesIt)
{
    // Without this right boxFechto is disabled, and the ticked account comes with the notice in
    // lblFechto. Choosing boleto, which charges the order by itself, unticks the account and hides
    // the notice.
    SessaoAtual().usuario.direitos.proibe(direitoDeFecharPedidos);
    abreNovo();
    inclui("2", "5");
    finaliza([] {
        EXPECT_FALSE(tela::controle("boxFechto").isEnabled()) << "no closing would follow";
        EXPECT_TRUE(marcada("boxCc") && tela::controle("lblFechto").isVisible());
        tela::clica("boxBo");
        EXPECT_FALSE(marcada("boxCc") || tela::controle("lblFechto").isVisible());
    });
}

TEST_F(LancamentoDePedido, CashAloneIsProposedOnlyAtSightAndAnotherPlanProposesAnew)
{
    // A cash order already stored for customer 4. Plan 3 must propose the account all the same,
    // since cash alone is carried over only to a plan paid at sight.
    gravaPedido({ItemDe(1, 1, 10)});
    banco.ExecutaSQL("INSERT INTO at_planove (codigo, nome, modalidade, diasprazo, cc) "
                     "VALUES (12, 'CHEQUE 30 DIAS', 'P', 30, '0')");
    banco.executaRoteiro("UPDATE cliente SET at_banco = 1, limite = 1000 WHERE codigo = 1");
    // Returns the names of the ticked payment boxes without saving anything. The pattern wants
    // exactly two characters after "box", which leaves out boxFechto. marcadas can be captured by
    // reference because the dialog has closed by the time F7 returns.
    const auto proposta = [&] {
        QStringList marcadas;
        tela::aoAbrir<TFormAt_PedFechto>([&](auto&) {
            for (const QCheckBox* caixa : tela::atual().findChildren<QCheckBox*>(QRegularExpression("^box..$"))) {
                if (caixa->isChecked())
                    marcadas << caixa->objectName();
            }
            // With nothing ticked, confirming has to fail with a message and move the focus to
            // cash. Two of the cases come here, plan 12 and customer 6, which gives the two
            // messages counted after the loop.
            if (marcadas.isEmpty()) {
                tela::preenche("edtDtEntrega", FormataData(Hoje()) + "\n");
                processa();
                EXPECT_EQ(tela::foco(), "boxDn") << "Enter alone would ask the same again";
            }
            tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::Key_F7);
        return marcadas.join(u' ');
    };
    const struct {
        int cliente, plano;
        QString proposta;
    } casos[] = {{4, 3, "boxCc"}, {4, 1, "boxDn"}, {1, 3, "boxBo"}, {1, 1, "boxDn"},
                 {4, 5, "boxDn"}, {4, 12, ""},     {6, 3, ""}};
    for (const auto& caso : casos) {
        abre();
        tela::digita(QString("%1\n1\n%2\n\n").arg(caso.cliente).arg(caso.plano));
        inclui("1", "1");
        EXPECT_EQ(proposta(), caso.proposta) << caso.cliente << " on plan " << caso.plano;
    }
    EXPECT_EQ(operador.mensagens.filter("sem selecionar uma forma de pagamento").size(), 2)
        << "the plan, or the segment, takes nothing on account";

    abreNovo();
    inclui("1", "1");
    for (const auto& [plano, especie] : {std::pair(1, "boxDn"), {2, "boxCc"}}) {
        // Each registration replaces the one before. The last one, which answers plan 2, stays in
        // force and also serves the stored order at the end of the test.
        RegistraTela<TelaEscolhePlano>([plano](const auto&) { return plano; });
        if (plano == 2)
            operador.responde("Confirma alteração do plano", true);
        tela::tecla(Qt::Key_F6);
        EXPECT_EQ(proposta(), especie);
    }

    GravaConfig("AtAlterPed", "TRUE");
    // Turns the stored order into one paid in cash at sight. Moving it to plan 2 must drop that
    // choice and propose the account, just as in a new order.
    banco.executaRoteiro("UPDATE at_pedido SET planove = 1, pagtodn = '1', pagtocc = '0'");
    abre(banco.escalar("SELECT max(codigo) FROM at_pedido").inteiro());
    operador.responde("Confirma alteração do plano", true);
    tela::tecla(Qt::Key_F6);
    EXPECT_EQ(proposta(), "boxCc") << "a stored order that was paid at sight";
}

TEST_F(LancamentoDePedido, AnOrderBilledWhileItWasOnTheScreenIsNotReopened)
{
    GravaConfig("AtAlterPed", "TRUE");
    const int venda = gravaPedido({ItemDe(2, 5, 20)});
    abre(venda);
    inclui("1", "1");
    // Bills the order behind the form's back. The save must then be refused as a whole: the value
    // stays at 100, and product 1, added only on the screen, keeps its full stock of 100.
    banco.ExecutaSQL("UPDATE at_pedido SET posicao = 'V'");
    finaliza();
    EXPECT_TRUE(operador.viu("alterado em outra estação"));
    EXPECT_THAT(pedidos(), ElementsAre("V|100|0|3"));
    EXPECT_EQ(saldo(1), 100);

    abre(venda);
    // Once billed, the order opens just for reading: no product can be typed, and the closing
    // dialog has no OK button.
    EXPECT_FALSE(tela::controle("edtCodprod").isVisible());
    tela::aoAbrir<TFormAt_PedFechto>([](auto&) {
        EXPECT_FALSE(tela::controle("btnOK").isVisible());
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F7);
}

TEST_F(LancamentoDePedido, AnOrderThatHoldsAllTheStockCanBeCorrectedToLess)
{
    GravaConfig({{"AtAlterPed", "TRUE"}, {"AtImpedirVndEstNeg", "TRUE"}});
    const int venda = gravaPedido({ItemDe(1, 10, 10)});
    // Nothing is left on the shelf, but the order itself holds 10 units, which count as available
    // to it. So 11 is refused and 8 passes, leaving 0 + 10 - 8 = 2.
    banco.ExecutaSQL("UPDATE estqt SET qtl = 0, qtd = 0 WHERE codprod = 1");
    abre(venda);
    operador.responde("Confirma cancelamento do item", true);
    tela::tecla(Qt::Key_F3);
    inclui("1", "11");
    EXPECT_TRUE(operador.viu("Saldo em estoque insuficiente"));
    inclui("1", "8");
    finaliza();
    EXPECT_THAT(pedidos(), ElementsAre("A|80|0|3"));
    EXPECT_EQ(saldo(1), 2);
}

TEST_F(LancamentoDePedido, AnOutsideOrderKeepsItsSellerWhereTheNewCustomerBringsNone)
{
    GravaConfig("AtAlterPedFunario", "TRUE");
    // Customer 5 has a seller who is inactive, which counts as having none, and customer 1 brings
    // none either. Seller 1 therefore stays through both changes.
    banco.executaRoteiro("UPDATE at_funario SET inativo = '1' WHERE codigo = 2;"
                         "UPDATE cliente SET at_funario = 2 WHERE codigo = 5");
    abre(gravaPedido({ItemDe(1, 1, 10)}, [](tve_Venda& p) { p.posicao = "X"; }));
    for (const char* semVendedor : {"1\n", "5\n"}) {
        tela::preenche("edtResp", semVendedor);
        EXPECT_EQ(tela::texto("edtFunario"), "1") << semVendedor;
    }
}

TEST_F(LancamentoDePedido, ADownPaymentLeftByAnotherPlanIsShownAndCanBeTakenOut)
{
    GravaConfig("AtAlterPed", "TRUE");
    // The plan's 30 is a percentage, while p.entrada below is an amount of money. They coincide
    // because the order is worth 5 × 20 = 100.
    banco.ExecutaSQL("UPDATE at_planove SET entrada = 30 WHERE codigo = 1");
    abre(gravaPedido({ItemDe(2, 5, 20)}, [this](tve_Venda& p) {
        vnd_CarregaPlano(banco, p, 1);
        p.entrada = 30;
    }));
    finaliza([] {
        EXPECT_TRUE(tela::controle("edtEntrada").isVisible());
        tela::preenche("edtEntrada", "0\n");
    });
    EXPECT_THAT(linhas("SELECT entrada FROM at_pedido"), ElementsAre("0"));
}

TEST_F(LancamentoDePedido, AChangedOrderKeepsItsDiscountItsDownPaymentAndItsDelivery)
{
    GravaConfig("AtAlterPed", "TRUE");
    const int venda = gravaPedido({ItemDe(2, 5, 20)}, [](tve_Venda& p) {
        p.descAcres = -5;
        p.entrada = 20;
        p.entrega = true;
    });
    // The delivery letter is written by SQL after the save, so the T read at the end shows that
    // saving from the form keeps it. The total is 5 × 20 + 12 - 5 = 107, and the down payment
    // stays at 20.
    banco.ExecutaSQL("UPDATE at_pedido SET entrega = 'T'");
    abre(venda);
    inclui("4", "1");
    finaliza([] { EXPECT_EQ(tela::texto("edtVTotal") + " " + tela::texto("edtEntrada"), "107,00 20,00"); });
    EXPECT_THAT(linhas("SELECT valor, descacres, entrada, p.entrega FROM venda JOIN at_pedido p USING (codigo)"),
                ElementsAre("107|-5|20|T"));
}

TEST_F(LancamentoDePedido, WhatWasPaidDownChangesOnlyWhenSomebodyTypesIt)
{
    GravaConfig("AtAlterPed", "TRUE");
    // Plan 3 now asks for 30% down, so a new order of 100 is saved with 30.
    banco.ExecutaSQL("UPDATE at_planove SET entrada = 30 WHERE codigo = 3");
    const auto gravado = [&] { return linhas("SELECT valor, entrada FROM venda JOIN at_pedido USING (codigo)"); };
    abreNovo();
    inclui("2", "5");
    finaliza();
    EXPECT_THAT(gravado(), ElementsAre("100|30"));

    abre(1);
    inclui("4", "5");
    // Five units at 12 raise the total to 160, yet the 30,00 is kept as it was. The F7 below uses
    // up the answer queued by finaliza() and is refused, since 30% of 160 is 48. A second answer
    // is then needed for finaliza()'s own F7.
    finaliza([] { EXPECT_EQ(tela::texto("edtEntrada"), "30,00"); },
             [this] {
                 tela::tecla(Qt::Key_F7);
                 EXPECT_TRUE(operador.viu("Valor mínimo de entrada, para o plano, é de R$ 48,00."));
                 tela::preenche("edtEntrada", "48\n");
                 operador.responde("Dados OK?", true);
             });
    EXPECT_THAT(gravado(), ElementsAre("160|48"));

    abre(1);
    // The first Down enters the grid on its first line and the second reaches product 4. Without
    // it the total is 100 again, whose 30% would be 30, but the 48 that was typed remains.
    tela::tecla(Qt::Key_Down);
    tela::tecla(Qt::Key_Down);
    operador.responde("Confirma cancelamento do item", true);
    tela::tecla(Qt::Key_F3);
    finaliza();
    EXPECT_THAT(gravado(), ElementsAre("100|48"));
}

TEST_F(LancamentoDePedido, WhoeverSavesOrClosesAnOrderChangedMeanwhileIsToldByWhom)
{
    GravaConfig("AtAlterPed", "TRUE");
    const int venda = gravaPedido({ItemDe(2, 5, 20)});
    // The closing and the form both read the order before the other user changes it, so both hold
    // outdated copies.
    FechamentoPedido fechamento(banco, venda);
    abre(venda);
    tve_Venda daMaria = vnd_CarregaVenda(banco, venda);
    vnd_CarregaCliente(banco, daMaria, 1);
    vnd_GravaPedido(banco, daMaria);
    // Tried twice because a refusal must not make the form take its old copy for the current one.
    // The messages are cleared so that the second round cannot pass on the first one's warning.
    for (int vez = 0; vez < 2; ++vez) {
        operador.mensagens.clear();
        finaliza();
        EXPECT_TRUE(operador.viu("Este documento foi alterado por MARCOS CAIXA"));
    }
    EXPECT_THAT(falhaDe([&] {
                    fechamento.ProcessaFechamento({.valores = {{"DN", 100}}});
                }),
                Contem("foi alterado por"));
    EXPECT_THAT(linhas("SELECT resp, posicao FROM venda JOIN at_pedido USING (codigo)"), ElementsAre("1|A"));
}

TEST_F(LancamentoDePedido, GoodsSoldOutMeanwhileAreCutDownAndTheOrderIsFinalisedAnew)
{
    GravaConfig("AtImpedirVndEstNeg", "TRUE");
    abreNovo();
    inclui("1", "3");
    inclui("2", "5");
    inclui("16", "1");
    // Leaves none of product 1 and a single unit of product 2, while the grid already asks for 3
    // and 5 of them. The shortage comes up only when the order is closed.
    banco.ExecutaSQL("UPDATE estqt SET qtl = codprod - 1 WHERE codprod IN (1, 2)");
    const auto resolve = [&](const std::function<void()>& acoes) {
        // acoes refers to a temporary that is gone when resolve() returns, but the dialog opens
        // later, in finaliza(). Capturing by value copies it, which a capture by reference would
        // not do.
        tela::aoAbrir<TFormItensSemEstoque>([=, this](auto&) {
            acoes();
            operador.liberara("Saldo em estoque indisponível.", 1);
            tela::tecla(Qt::Key_F6);
        });
    };
    // F3 drops product 1 and F5 cuts product 2 down to the unit in stock. The closing dialog then
    // opens again with 20 + 15 = 35,00, so a second handler for it is registered before resolve()
    // presses F6.
    resolve([&] {
        operador.responde("Confirma exclusão?", true);
        tela::tecla(Qt::Key_F3);
        operador.responde("Deseja utilizar o saldo", true);
        tela::tecla(Qt::Key_F5);
        tela::aoAbrir<TFormAt_PedFechto>([&](auto&) {
            EXPECT_EQ(tela::texto("edtVTotal"), "35,00");
            processa();
        });
    });
    finaliza();
    EXPECT_THAT(pedidos(), ElementsAre("A|35|0|3"));

    abreNovo();
    banco.ExecutaSQL("UPDATE estqt SET qtl = 1 WHERE codprod = 1");
    inclui("1", "1");
    banco.ExecutaSQL("UPDATE estqt SET qtl = 0 WHERE codprod = 1");
    // Deleting the sole line leaves nothing to save, so the count stays at the one order of the
    // first half.
    resolve([&] {
        operador.responde("Confirmar exclusão de todos (1 item)?", true);
        tela::tecla(Qt::Key_F4);
    });
    finaliza();
    EXPECT_TRUE(operador.viu("O pedido ficou sem itens."));
    EXPECT_EQ(pedidos().size(), 1);
}

TEST_F(LancamentoDePedido, TwoSizesOfOneShirtAreTwoLinesAndAReturnAsksWhichCameBack)
{
    GravaConfig("Est_GradeCor", "TRUE");
    // The replacement screen reads this by reference each time a size is asked for, so changing it
    // decides the next answer. It still holds 1 when the return, the quote and the external order
    // ask.
    int escolhida = 0;
    RegistraTela<TelaGradeCorReferencia>([&](const auto& tela) {
        tela.referencia.finaliza(escolhida);
        return true;
    });
    abreNovo();
    // Sizes 0 and 1 make two lines of the same product. The repeated 1 is refused, and the cursor
    // goes to the line that has it, the second.
    for (const int tamanho : {0, 1, 1}) {
        escolhida = tamanho;
        inclui("10", "1");
    }
    EXPECT_TRUE(operador.viu("Item já lançado."));
    const auto& grade = tela::controle<tGrade<tve_Itens>>("grid");
    // Copied because saving empties the grid, while the descriptions are still compared with the
    // print afterwards. The ASSERT below stops the test before lancados[1] could be read out of
    // range.
    const std::vector<tve_Itens> lancados = grade.linhas();
    ASSERT_EQ(lancados.size(), 2);
    EXPECT_EQ(grade.atual()->seq, 2) << "F3 would take off the other size";
    // The refused entry is still in the product field, so F7 asks whether to go on without it.
    operador.responde("O item 10 foi digitado e não foi incluído", true);
    finaliza();
    for (const tve_Itens& item : lancados)
        EXPECT_THAT(impressos.texto().simplified(), Contem(item.descricao()));

    FechamentoPedido fechamento(banco, 1);
    EXPECT_EQ(fechamento.devolve({.codProd = 10, .quant = 1}), 1);
    // One of the two shirts came back, so 49,90 pays for the other. The stock goes from 30 to 28
    // with the order and to 29 with the return.
    fechamento.ProcessaFechamento({.valores = {{"DN", 49.9_rs}}});
    EXPECT_THAT(linhas("SELECT sum(qtl) FROM estqt WHERE codprod = 10"), ElementsAre("29"));

    banco.executaRoteiro("INSERT INTO at_orcped (codigo, resp, funario, planove, codfil) VALUES (1, 4, 1, 3, 1);"
                         "INSERT INTO at_orcpedi (codigo, codprod, quant, unitario) VALUES (1, 10, 1, 49.9)");
    // The quote's line names no size, so the size is asked as the quote comes in, and the answer 1
    // gives the description of the second line above.
    tela::aoAbrir<TFormAt_PedConfirmaOrc>([&](auto&) {
        tela::digita("1\n");
        processa();
    });
    tela::tecla(Qt::CTRL | Qt::Key_O);
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem(lancados[1].descricao())));
    finaliza();
    EXPECT_EQ(pedidos().size(), 2);

    abre(gravaPedido({ItemDe(10, 1, 49.9_rs)}, [](tve_Venda& p) { p.posicao = "X"; }));
    finaliza([] { tela::clica("boxConfirmaPedExterno"); });
    EXPECT_THAT(pedidos().last(), "A|49.9|0|3");
}

TEST_F(LancamentoDePedido, EachCustomerBringsTheirOwnSellerAndAQuoteWithoutAPlanTheirPlan)
{
    GravaConfig({{"AtAlterPedFunario", "TRUE"}, {"AtFreteNoPedido", "TRUE"}});
    // Customer 4 belongs to seller 2 and customer 1 to seller 3, both on plan 3. The quote names
    // neither seller nor plan, so both have to come from its customer.
    banco.executaRoteiro(R"(
        UPDATE estoque SET pesob = 0.5 WHERE codigo = 1;
        UPDATE cliente SET planove = 3, at_funario = CASE codigo WHEN 4 THEN 2 ELSE 3 END WHERE codigo IN (1, 4);
        INSERT INTO at_orcped (codigo, resp, codfil, total) VALUES (1, 4, 1, 30);
        INSERT INTO at_orcpedi (codigo, codprod, quant, unitario) VALUES (1, 1, 3, 10))");
    abre();
    tela::digita("4\n");
    tela::preenche("edtResp", "1\n");
    EXPECT_EQ(tela::texto("edtFunario"), "3");

    tela::aoAbrir<TFormAt_PedConfirmaOrc>([&](auto&) {
        tela::digita("1\n");
        processa();
        // The dialog is confirmed by now, but the form has yet to take the quote over, so it finds
        // the customer blocked. The refused release does not cost the lines: 3 units at 0,5 give
        // the weight of 1,500.
        banco.ExecutaSQL("UPDATE cliente SET posicao = 'B' WHERE codigo = 4");
        operador.liberara("Bloqueado.", 0);
    });
    tela::tecla(Qt::CTRL | Qt::Key_O);
    banco.ExecutaSQL("UPDATE cliente SET posicao = 'L' WHERE codigo = 4");
    EXPECT_EQ(tela::texto("edtPesoB"), "1,500");
    for (const auto& [cliente, vendedor] : {std::pair("1\n", "3"), std::pair("4\n", "2")}) {
        tela::preenche("edtResp", cliente);
        EXPECT_EQ(tela::texto("edtFunario"), vendedor);
    }
    tela::aoAbrir<TFormAt_PedFinal>([](auto&) { tela::tecla(Qt::Key_Escape); });
    finaliza([] { tela::clica("boxFechto"); });
    abre();
    // Only the customer is typed. Seller 2 and plan 3 come along, so this order matches the one
    // made from the quote.
    tela::digita("4\n\n");
    inclui("1", "1");
    finaliza();
    EXPECT_THAT(linhas("SELECT funario, planove, entrega FROM at_pedido ORDER BY codigo"),
                ElementsAre("2|3|N", "2|3|N"));
}

TEST_F(LancamentoDePedido, OnlyAValidOpenQuoteBecomesAnOrderAndOnlyOnce)
{
    // Quote 1 is valid through today, which still counts as valid, and quote 2 ran out yesterday.
    banco.ExecutaSQL(R"(INSERT INTO at_orcped (codigo, resp, funario, planove, codfil, total, dtvalid)
                        VALUES (1, 4, 1, 3, 1, 30, $1), (2, 4, 1, 3, 1, 30, $1::date - 1))",
                     {Hoje()});
    banco.ExecutaSQL("INSERT INTO at_orcpedi (codigo, codprod, quant, unitario) VALUES (1, 1, 3, 10), (2, 1, 3, 10)");
    abre();
    tela::aoAbrir<TFormAt_PedConfirmaOrc>([&](auto&) {
        tela::digita("2\n");
        processa();
        EXPECT_TRUE(operador.viu("data de validade vencido"));
        // The refusal leaves the dialog open, so the other number is typed into it directly.
        tela::digita("1\n");
        processa();
    });
    tela::tecla(Qt::CTRL | Qt::Key_O);
    // Plays another station that read the quote while it was open. The form's save then moves the
    // quote to F with order 1, and this copy must be refused when it is saved. Stock falls only
    // once, from 100 to 97.
    const tve_Venda naOutraEstacao = PedidoDoOrcamento(banco, 1, 1);

    tela::aoAbrir<TFormAt_PedFinal>([](auto&) { tela::tecla(Qt::Key_Escape); });
    finaliza([] { tela::clica("boxFechto"); });
    EXPECT_THAT(falhaDe([&] { vnd_GravaPedido(banco, naOutraEstacao); }), Contem("não está mais em aberto"));
    EXPECT_THAT(falhaDe([&] { ConfereOrcamento(banco, 1); }), Contem("só é possível em posição"));
    EXPECT_THAT(pedidos(), ElementsAre("A|30|0|3"));
    EXPECT_THAT(linhas("SELECT posicao, npedido FROM at_orcped ORDER BY codigo"), ElementsAre("F|1", "A|0"));
    EXPECT_EQ(saldo(1), 97);
}

TEST_F(LancamentoDePedido, TheNoticeThatAsksForAPriceTableGoesOnceAQuoteBringsOne)
{
    GravaConfig("AtTabPreco", "TRUE");
    banco.executaRoteiro("INSERT INTO at_orcped (codigo, resp, funario, planove, codfil) VALUES (1, 4, 1, 3, 1);"
                         "INSERT INTO at_orcpedi (codigo, codprod, quant, unitario) VALUES (1, 1, 3, 10)");
    abre();
    EXPECT_EQ(operador.mensagens, QStringList("Selecione a tabela de preço para iniciar."));
    trazOrcamento("1");
    // An empty message is what takes the notice off the screen.
    EXPECT_EQ(operador.mensagens.last(), "");
}

TEST_F(LancamentoDePedido, ABlockedCustomerOrAnOrderBeyondTheLimitNeedsASupervisor)
{
    abre();
    // Supervisor 0 refuses the release, so customer 3 is not accepted and the focus stays on the
    // customer field, where the next digita() types customer 2.
    operador.liberara("Bloqueado.", 0);
    tela::digita("3\n");
    EXPECT_TRUE(operador.viu("sem a Liberação de um Supervisor"));
    EXPECT_EQ(tela::foco(), "edtResp");

    tela::digita("2\n1\n3\n");
    inclui("2", "11");
    // 11 × 20 = 220 is beyond the limit of customer 2. The question comes after "Dados OK?", hence
    // its place in depois. A refusal saves nothing, while supervisor 1 lets the order through and
    // is recorded in codsup.
    finaliza([] {}, [&] { operador.liberara("Limite Excedido.", 0); });
    EXPECT_THAT(pedidos(), IsEmpty());
    finaliza([] {}, [&] { operador.liberara("Limite Excedido.", 1); });
    EXPECT_THAT(linhas("SELECT valor, codsup, pagtocc FROM venda JOIN at_pedido USING (codigo)"),
                ElementsAre("220|1|1"));
}

TEST_F(LancamentoDePedido, AStrangersBouncedChequeHoldsUpNoOtherStranger)
{
    // Both debts are 60 days overdue. Customer 1 is held up by his own, but 999999 is shared by
    // everyone without registration, so its cheque says nothing about the next buyer. The codsup
    // of 0 shows that no release was used.
    banco.ExecutaSQL(R"(INSERT INTO receber (codigo, docto, resp, vencto, valor, valorab)
                        VALUES (1, 'CH-000001', 999999, current_date - 60, 50, 50),
                               (2, 'VE-000002', 1, current_date - 60, 50, 50))");
    abre();
    operador.liberara("Débito Vencido", 0);
    tela::digita("1\n");
    EXPECT_EQ(tela::foco(), "edtResp");
    tela::digita("999999\n1\n3\n\n");
    inclui("2", "1");
    finaliza([] {});
    EXPECT_THAT(linhas("SELECT resp, codsup FROM venda"), ElementsAre("999999|0"));
}

TEST_F(LancamentoDePedido, ALineIsCheckedInBaseUnitsAndATypedPriceBecomesMoney)
{
    GravaConfig({{"EstEmbalagemPorItem", "TRUE"},
                 {"AtImpedirVndEstNeg", "TRUE"},
                 {"AtAlterPrecoVnd", "TRUE"},
                 {"PdvDescMaxVnd", "90"},
                 {"PdvDescMaxItem", "90"},
                 {"EST_LOTE", "TRUE"}});
    const QString caixa = "17899900000087";
    abreNovo();
    // A box holds 12 units, so 9 boxes are 108 units against 100 in stock. Eight boxes, 96 units,
    // fit.
    inclui(caixa, "9");
    EXPECT_TRUE(operador.viu("Saldo em estoque insuficiente"));

    tela::preenche("edtQuantProd", "8\n");
    tela::controle<QComboBox>("boxDescAcresItem").setCurrentIndex(1);
    tela::preenche("edtPrecoProd", "29,99\n");
    tela::clica("btnIncluir");
    EXPECT_TRUE(operador.viu("custo maior que o valor venda"));

    // 42,00 instead of 43,20 is 1,20 less per box: 2,78%, and 9,60 over the 8 boxes. The line
    // comes to 8 × 42 = 336,00.
    tela::preenche("edtPrecoProd", "42\n");
    tela::clica("btnIncluir");
    EXPECT_THAT(tela::linhas("grid"),
                ElementsAre("8|" + caixa + "|GUARANA PRIMAVERA LATA 350ML|CX|8|43,20|-9,60|2,78|42,00|336,00"));
    tela::fotografa(*form, "TFormAt_PedLancto-embalagem");
    inclui(caixa, "1");
    EXPECT_TRUE(operador.viu("Item já lançado."));
    inclui("7899900000080", "5");
    EXPECT_THAT(operador.mensagens.last(), Contem("Saldo em estoque insuficiente")) << "the boxes took 96 of 100";
    // A quantity and an asterisk before the code fill in both fields: 3 units at 4,00 make 12,00.
    tela::preenche("edtCodprod", "3*7899900000080\n");
    EXPECT_EQ(tela::texto("edtQuantProd") + tela::texto("edtUnProd") + tela::texto("edtTotalProd"), "3UN12,00");
    // A quantity of zero adds no line but leaves product 1 in the field, which is why F7 asks
    // about item 1 further down.
    inclui("1", "0");
    EXPECT_EQ(tela::linhas("grid").size(), 1);

    // One unit short of the 96 in the boxes. The shortage list must therefore show 96 against 95
    // in UN, not 8 boxes.
    banco.ExecutaSQL("UPDATE estqt SET qtl = 95 WHERE codprod = 8");
    tela::aoAbrir<TFormAt_PedFechto>([&](auto&) {
        tela::preenche("edtDtEntrega", FormataData(Hoje()) + "\n");
        tela::aoAbrir<TFormItensSemEstoque>([](auto&) {
            EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("GUARANA PRIMAVERA LATA 350ML|UN|96|95")));
            tela::tecla(Qt::Key_Escape);
        });
        processa();
    });
    operador.responde("O item 1 foi digitado e não foi incluído", true);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(pedidos(), IsEmpty());
}

TEST_F(LancamentoDePedido, AProductComesOncePerLotAndIsReturnedToItsLot)
{
    GravaConfig({{"EST_LOTE", "TRUE"}, {"AtPedInfoRep", "TRUE"}});
    abre();
    // AtPedInfoRep adds a field between seller and plan. The 10 goes there and ends up in
    // reptante.
    tela::digita("4\n1\n10\n3\n");
    // Both rounds take the first lot, so the second is refused as a repetition and the line keeps
    // its quantity of 4.
    for (const QString& quant : QStringList{"4", "6"}) {
        escolheLote(0);
        inclui("9", quant);
    }
    EXPECT_TRUE(operador.viu("Item já lançado."));
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|4|L001")));
    operador.responde("O item 9 foi digitado e não foi incluído", true);
    finaliza();
    EXPECT_THAT(linhas("SELECT reptante FROM at_pedido"), ElementsAre("10"));

    FechamentoPedido fechamento(banco, 1);
    // The order took nothing from the second lot, so a return to it fails. Returned to the first,
    // 1 unit leaves 3 × 3,50 = 10,50 to pay and the lot at 10 - 4 + 1 = 7.
    escolheLote(1);
    EXPECT_THAT(falhaDe([&] { fechamento.devolve({.codProd = 9, .quant = 1}); }), Contem("não encontrado no registro"));
    escolheLote(0);
    fechamento.devolve({.codProd = 9, .quant = 1});
    fechamento.ProcessaFechamento({.valores = {{"DN", 10.5_rs}}});
    EXPECT_THAT(linhas("SELECT qtl FROM estqt WHERE codprod = 9 ORDER BY lote"), ElementsAre("7", "20"));
}

TEST_F(LancamentoDePedido, EnterAloneOrdersFromTwoLotsAndTakesBothBack)
{
    GravaConfig({{"EST_LOTE", "TRUE"}, {"EstEmbalagemPorItem", "TRUE"}, {"AtImpedirVndEstNeg", "TRUE"}});
    abreNovo();
    // The lots hold 10 and 20. The first entry uses up L001, so Enter alone then picks L002. There
    // 21 is too many and the dialog is left by Escape, while 15 fits and leaves 5.
    for (const QString& quant : QStringList{"10", "21", "15"}) {
        operador.responde("Dados OK?", true);
        tela::aoAbrir<TFormEstInformaLote>([&](auto&) {
            tela::digita("\n");
            if (quant == "21")
                tela::tecla(Qt::Key_Escape);
        });
        inclui("9", quant);
    }
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|10|L001"), Contem("|15|L002")));
    finaliza();
    const Sql saldos("SELECT qtl FROM estqt WHERE codprod = 9 ORDER BY lote");
    EXPECT_THAT(linhas(saldos), ElementsAre("0", "5"));

    // The first lot is now out of date, which must not stop goods from coming back to it.
    banco.ExecutaSQL("UPDATE estlote SET dtvalid = current_date - 3 WHERE codigo = 1");
    form.reset();
    TFormAt_PedFinal fechamento(1);
    tela::mostra(fechamento);
    tela::tecla(Qt::Key_F4);
    const QString total = tela::texto("edtTotalGeral");
    // After F4 the screen takes returns. 10 go to L001, 0 takes them out again, 10 are put back,
    // and the next 4 go to L002, which ends at 5 + 4 = 9. Only the 0 brings the total back to
    // where it started.
    for (const QString& quant : QStringList{"10", "0", "10", "4"}) {
        operador.responde("Dados OK?", true);
        tela::aoAbrir<TFormEstInformaLote>([](auto&) { tela::digita("\n"); });
        tela::digita("9\n" + quant + "\n\n");
        EXPECT_EQ(tela::texto("edtTotalGeral") == total, quant == "0") << "0 takes the first lot's back out";
    }
    tela::preenche("edtCC", "0\n");
    tela::preenche("edtDN", tela::texto("edtTotalGeral") + "\n");
    operador.responde("Dados OK?", true);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(linhas(saldos), ElementsAre("10", "9"));
}

TEST_F(LancamentoDePedido, GoodsOrderedBeforeTheShopKeptLotsComeBackWithoutOne)
{
    // Saved before lots are switched on, so its line has none. No lot dialog is prepared for the
    // return, which has to go through without one: 3 of the 4 units come back and 1 × 3,50 is
    // paid.
    const int venda = gravaPedido({ItemDe(9, 4, 3.5_rs)});
    GravaConfig("EST_LOTE", "TRUE");
    const Currency antes = saldo(9);
    TFormAt_PedFinal fechamento(venda);
    tela::mostra(fechamento);
    tela::tecla(Qt::Key_F4);
    tela::digita("9\n3\n\n");
    tela::preenche("edtCC", "0\n");
    tela::preenche("edtDN", "3,50\n");
    operador.responde("Dados OK?", true);
    tela::tecla(Qt::Key_F7);
    EXPECT_EQ(saldo(9), antes + 3);
}

TEST_F(LancamentoDePedido, AnExpiredLotIsOrderedOnlyOnceReleased)
{
    GravaConfig({{"EST_LOTE", "TRUE"}, {"EstLoteVencidoBloquear", "TRUE"}});
    // Lot 1 expired two days ago and lot 2 yesterday, so Enter cannot move on to one still in
    // date.
    banco.ExecutaSQL("UPDATE estlote SET dtvalid = current_date - 3 + codigo");
    abreNovo();
    // The supervisor's number is also the expected count of lines: 0 refuses and adds none, 1
    // releases and adds one.
    for (const int supervisor : {0, 1}) {
        operador.responde("Dados OK?", true);
        operador.liberara("Lote vencido em", supervisor);
        tela::aoAbrir<TFormEstInformaLote>([=](auto&) {
            tela::digita("\n");
            if (supervisor == 0)
                tela::tecla(Qt::Key_Escape);
        });
        inclui("9", "4");
        EXPECT_EQ(tela::linhas("grid").size(), supervisor);
    }
    finaliza();
    const Sql saldos("SELECT qtl FROM estqt WHERE codprod = 9 ORDER BY lote");
    EXPECT_THAT(linhas(saldos), ElementsAre("6", "20"));
    // Cancelling returns the 4 units to the lot they came from, 6 + 4 = 10, although it is out of
    // date.
    CancelaVenda(banco, 1, 1, {});
    EXPECT_THAT(linhas(saldos), ElementsAre("10", "20"));
}

TEST_F(LancamentoDePedido, AnOrderIsOfferedTheLotsThatItHoldsItself)
{
    GravaConfig({{"EST_LOTE", "TRUE"}, {"AtAlterPed", "TRUE"}});
    abreNovo();
    escolheLote(0);
    inclui("9", "10");
    finaliza();
    abre(1);
    operador.responde("Confirma cancelamento do item", true);
    tela::tecla(Qt::Key_F3);
    operador.responde("Dados OK?", true);
    tela::aoAbrir<TFormEstInformaLote>([](auto&) {
        // The saved order took all 10 units of L001, so the stock alone would show none. The list
        // has to count what this order holds, and taking 8 of them again leaves 2.
        EXPECT_THAT(tela::linhas("grid").first(), testing::AllOf(Contem("L001"), Contem("|10")));
        tela::digita("\n");
    });
    inclui("9", "8");
    finaliza();
    EXPECT_THAT(linhas("SELECT qtl FROM estqt WHERE codprod = 9 ORDER BY lote"), ElementsAre("2", "20"));
}

TEST_F(LancamentoDePedido, TheNextOrderStartsWithItsOwnStockLocation)
{
    GravaConfig({{"MODATACADO", "TRUE"},
                 {"EST_ESTOQUEDEPOSITO", "TRUE"},
                 {"EST_QUANTLOC", "TRUE"},
                 {"AtPedirEstoqueDeBaixa", "TRUE"}});
    banco.ExecutaSQL("INSERT INTO estloc (codigo, nome, codfil) VALUES (10, 'GALPAO', 1), (101, 'CAMARA', 1)");
    abreNovo();
    // Index 2 is location 101, which has no stock. As AtImpedirVndEstNeg is not set, the shortage
    // is just a question, and a yes takes the balance to -1.
    tela::controle<QComboBox>("edtEstoque").setCurrentIndex(2);
    operador.responde("Saldo em estoque insuficiente", true);
    inclui("1", "1");
    finaliza();
    EXPECT_EQ(pedidos().size(), 1);
    const Sql saldos("SELECT codloc, quantd FROM estlocqt WHERE quantd <> 0");
    EXPECT_THAT(linhas(saldos), ElementsAre("101|-1"));
    // The choice of location ends with the order that made it, and the field goes back to its
    // default.
    EXPECT_EQ(tela::texto("edtEstoque"), "00.INTERNO");
    CancelaVenda(banco, 1, 1, {});
    EXPECT_THAT(linhas(saldos), IsEmpty());
}

TEST_F(LancamentoDePedido, AnExternalOrderIsChangedHeldBackByCostAndConfirmed)
{
    QString lista;
    // The list is read as soon as the form hands over its file, and its text is kept for the check
    // below.
    DefineEditorDeTexto([&](const QString& arquivo) { return !(lista = LeLinhas(arquivo).join(u'\n')).isEmpty(); });
    const int venda = gravaPedido({ItemDe(1, 3, 10)}, [](tve_Venda& p) { p.posicao = "X"; });
    abre(venda);
    tela::aoAbrir<TFormAt_PedLancto_AlteraItem>([&](auto&) {
        tela::digita("10\n");
        tela::controle<QComboBox>("BoxTpDescAcres").setCurrentIndex(1);
        tela::preenche("edtUnitario", "9,50\n");
        processa();
    });
    tela::tecla(Qt::Key_F4);
    EXPECT_THAT(tela::linhas("grid"),
                ElementsAre("1|CAFE TORRADO SERRA AZUL 250G|UN|10|100|10,00|-5,00|5,00|9,50|95,00"));

    // The cost of 9,60 now exceeds the price of 9,50, so confirming is refused. The stored order
    // remains external with 3 × 10 = 30, without the changes made on the screen.
    banco.ExecutaSQL("UPDATE estoque SET custo = 9.6 WHERE codigo = 1");
    finaliza([] { tela::clica("boxConfirmaPedExterno"); });
    EXPECT_THAT(lista, Contem("Custo: 9,60 -  Venda: 9,50"));
    EXPECT_THAT(pedidos(), ElementsAre("X|30|0|3"));

    GravaConfig("AtPermiteItemCustoMaiorVenda", "TRUE");
    // The setting now lets the line through: 10 × 9,50 = 95 is saved as an open order, and stock
    // falls from 100 to 90.
    finaliza([] { tela::clica("boxConfirmaPedExterno"); });
    EXPECT_THAT(pedidos(), ElementsAre("A|95|0|3"));
    EXPECT_EQ(saldo(1), 90);
}

TEST_F(LancamentoDePedido, AnOpenOrderTakesAnotherLineThoughItsFirstCostsMoreByNow)
{
    GravaConfig({{"AtAlterPed", "TRUE"}, {"AtTabPreco", "TRUE"}});
    DefineEditorDeTexto([](const QString&) { return true; });
    const int venda = gravaPedido({ItemDe(1, 1, 10), ItemDe(2, 10, 20)});
    // Product 2 is sold at 20 and now costs 25. Adding or removing other lines does not check it
    // again, so 10 + 200 + 30 = 240 is saved, and then 230 without the first line.
    banco.ExecutaSQL("UPDATE estoque SET custo = 25 WHERE codigo = 2");
    abre(venda);
    inclui("3", "1");
    finaliza();
    EXPECT_THAT(pedidos(), ElementsAre("A|240|0|3"));

    abre(venda);
    tela::tecla(Qt::Key_Down);
    operador.responde("Confirma cancelamento do item", true);
    tela::tecla(Qt::Key_F3);
    finaliza();
    EXPECT_THAT(pedidos(), ElementsAre("A|230|0|3"));

    // Today's prices are asked of today's goods.
    abre(venda);
    RegistraTela<TelaEscolhePlano>([](const auto&) { return 4; });
    tela::tecla(Qt::Key_F6);
    finaliza();
    EXPECT_TRUE(operador.viu("Há produtos com preço de custo maior que o preço de venda."));
    EXPECT_THAT(pedidos(), ElementsAre("A|230|0|3"));
}

TEST_F(LancamentoDePedido, APackagesBarcodeGivesWayWhereItWouldPushTheSubtotalOutOfSight)
{
    GravaConfig("EstEmbalagemPorItem", "TRUE");
    abreNovo();
    const QString caixa = "17899900000087";
    inclui(caixa, "2");
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("8|" + caixa + "|GUARANA")));
    // The 3 volumes bring in the volume column, and the barcode column gives way to it. A scroll
    // bar maximum of 0 means that the columns fit without scrolling.
    tela::digita("1\n3\n4\n\n\n\n");
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("8|GUARANA"), Contem("|UN|3|4|")));
    const auto& grade = tela::controle<GradeBase>("grid");
    EXPECT_EQ(grade.horizontalScrollBar()->maximum(), 0);

    tela::digita(caixa + "\n");
    EXPECT_EQ(tela::texto("edtUnProd"), "CX");
    Foca(&tela::controle("edtCodprod"));
    tela::aoAbrir<TFormRegEstoque_EmbalagemSelect>([](auto&) { tela::tecla(Qt::Key_Escape); });
    // The barcode had selected the box. Typing the product's own code opens the choice of package,
    // and leaving it by Escape must give the single unit, not the box from before.
    tela::digita("8\n");
    EXPECT_EQ(tela::texto("edtUnProd"), "UN") << "typed again, a unit";
}

TEST_F(LancamentoDePedido, FreightFollowsTheLinesAndComesBackAsItWasSaved)
{
    GravaConfig({{"AtFreteNoPedido", "TRUE"}, {"AtAlterPed", "TRUE"}, {"At_VincularVeiculoTransp", "TRUE"}});
    banco.executaRoteiro(R"(UPDATE estoque SET pesob = 0.5, pesol = 0.25;
                            UPDATE cliente SET trans_placa = 'ABC1D23', trans_uf = 'SP' WHERE codigo = 9;
                            INSERT INTO obs VALUES (70, 'Entregar pelos fundos, antes das 11h.');
                            UPDATE cliente SET obs = 70 WHERE codigo = 4)");
    abreNovo();
    // Product 1 has 2 volumes and 4 units, product 2 has 3 volumes and 10 units. F3 takes off the
    // line just added, so 2 volumes remain.
    tela::digita("1\n2\n4\n\n\n\n2\n3\n10\n\n\n\n");
    tela::fotografa(*form, "TFormAt_PedLancto-itens");
    operador.responde("Confirma cancelamento do item", true);
    tela::tecla(Qt::Key_F3);
    tela::tecla(Qt::CTRL | Qt::Key_PageUp);
    tela::controle<QComboBox>("edtTransport_MODE").setCurrentIndex(3);
    tela::preenche("edtTransport", "9\n");
    EXPECT_EQ(tela::texto("edtNFE_VOL"), "2");
    // The typed 7 outlives the save. The line with 1 volume added later raises it to 8, where a
    // fresh count from the lines would give 3.
    tela::preenche("edtNFE_VOL", "7\n");
    tela::fotografa(*form, "TFormAt_PedLancto-frete");
    finaliza();
    EXPECT_EQ(tela::texto("edtNFE_VOL"), "0");

    abre(1);
    // The weights follow the 4 + 2 = 6 units: 6 × 0,5 = 3 gross and 6 × 0,25 = 1,5 net.
    tela::digita("3\n1\n2\n\n\n\n");
    finaliza();
    EXPECT_THAT(
        linhas(
            "SELECT at_transport_mode, at_transport, at_transportplaca, at_nfe_vol, at_nfe_esp, at_pesob, at_pesol FROM at_pedido"),
        ElementsAre("2|9|ABC1D23|8|VOLUMES|3|1.5"));
}

TEST_F(LancamentoDePedido, OnlyTheCarriersOwnVehiclesAreOffered)
{
    GravaConfig({{"AtFreteNoPedido", "TRUE"}, {"At_VincularVeiculoTransp", "TRUE"}});
    // Vehicle 1 belongs to carrier 8 and vehicle 2 to carrier 9. Since Enter takes the first row
    // of the list, the plate saved at the end shows that the other carrier's vehicle was left out.
    banco.ExecutaSQL(R"(INSERT INTO veiculotransporte (codigo, placaveiculo, ufveiculo, rntrcveiculo, codtransportadora)
                        VALUES (1, 'AAA0A00', 'RJ', '1', 8), (2, 'XYZ-9A87', 'MG', '12345678901234567890', 9))");
    abreNovo();
    inclui("1", "1");
    tela::tecla(Qt::CTRL | Qt::Key_PageUp);
    tela::controle<QComboBox>("edtTransport_MODE").setCurrentIndex(1);
    tela::tecla(Qt::Key_F10);
    EXPECT_TRUE(operador.viu("Informe uma transportadora."));
    tela::preenche("edtTransport", "9\n");
    tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("\n"); });
    tela::tecla(Qt::Key_F10);
    finaliza();
    EXPECT_THAT(linhas("SELECT at_transportplaca, at_transportuf, at_transportrntc FROM at_pedido"),
                ElementsAre("XYZ-9A87|MG|12345678901234567890"));
}

TEST_F(LancamentoDePedido, APriceByQuantityComesAndGoesWithIt)
{
    GravaConfig("ECFPRECODIFERENCIADO", "TRUE");
    // From 10 units on, product 2 costs 19,90 instead of 20,00. So 10 make 199,00, going down to 9
    // gives 9 × 20 = 180,00, and 20 make 398,00.
    banco.executaRoteiro("DELETE FROM est_precoporquant; INSERT INTO est_precoporquant VALUES (2, 10, 19.9, 0)");
    abreNovo();
    tela::preenche("edtCodprod", "2\n");
    tela::preenche("edtQuantProd", "10\n");
    EXPECT_EQ(tela::texto("edtTotalProd"), "199,00");
    tela::preenche("edtQuantProd", "9\n");
    EXPECT_EQ(tela::texto("edtTotalProd"), "180,00");
    tela::preenche("edtQuantProd", "20\n");
    tela::clica("btnIncluir");
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|20|19,90|0,00|0,00|19,90|398,00")));
}

TEST_F(LancamentoDePedido, AStoredOrdersPriceByQuantityStillGoesWithIt)
{
    GravaConfig({{"AtAlterPed", "TRUE"}, {"ECFPRECODIFERENCIADO", "TRUE"}});
    // The two lines have 6 units together at 2,70. With the line of 4 cancelled, the 2 that remain
    // no longer earn that price and go back to 3,00.
    abre(gravaPedido({ItemDe(12, 4, 2.7_rs), ItemDe(12, 2, 2.7_rs)}));
    operador.responde("Confirma cancelamento do item", true);
    tela::tecla(Qt::Key_F3);
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|3,00|0,00|0,00|3,00|")));
}

TEST_F(LancamentoDePedido, AnotherPlanRepricesTheLinesOfAStoredOrder)
{
    GravaConfig({{"AtAlterPed", "TRUE"}, {"AtTabPreco", "TRUE"}});
    abre(gravaPedido({ItemDe(2, 5, 20)}));
    RegistraTela<TelaEscolhePlano>([](const auto&) { return 4; });
    tela::tecla(Qt::Key_F6);
    finaliza();
    // Plan 4 changes the price from 20 to 21, so 5 units make 105. The join with razaloja checks
    // that the line itself was repriced, not just the total.
    EXPECT_THAT(linhas("SELECT planove, valor, unitario FROM venda JOIN at_pedido USING (codigo) "
                       "JOIN razaloja ON processo = venda.codigo::text AND movto = 'VE'"),
                ElementsAre("4|105|21"));
}

TEST_F(LancamentoDePedido, AQuoteWithAPlanThatItsCustomersSegmentMayNotUseAsksForAnother)
{
    GravaConfig("AtTabPreco", "TRUE");
    // The customer's segment may use only plan 4, while the quote was made on plan 3.
    banco.executaRoteiro("INSERT INTO clisegto_tab (clisegto, tabela) VALUES (2, 4);"
                         "INSERT INTO at_orcped (codigo, resp, funario, planove, codfil) VALUES (1, 4, 1, 3, 1);"
                         "INSERT INTO at_orcpedi (codigo, codprod, quant, unitario) VALUES (1, 2, 5, 20)");
    // Captured by reference. As long as it is 0 no plan is chosen, so F7 cannot save. Once set to
    // 4, the same F7 gets a plan and the order closes at 5 × 21 = 105.
    int escolhido = 0;
    RegistraTela<TelaEscolhePlano>([&](const TelaEscolhePlano& tela) {
        EXPECT_THAT(linhas(Sql("SELECT codigo FROM at_planove WHERE") + tela.permitidos), ElementsAre("4"));
        return escolhido;
    });
    abre();
    trazOrcamento("1");
    EXPECT_TRUE(operador.viu("3.CREDIARIO EM 3X não é permitido"));
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(pedidos(), IsEmpty());
    escolhido = 4;
    finaliza();
    EXPECT_THAT(linhas("SELECT planove, valor FROM at_pedido JOIN venda USING (codigo)"), ElementsAre("4|105"));
}

TEST_F(LancamentoDePedido, WhatCameWithACustomerGoesWithHimAndWhatWasTypedStays)
{
    GravaConfig("AtTabPreco", "TRUE");
    banco.executaRoteiro("UPDATE cliente SET at_funario = 2, planove = 4 WHERE codigo = 1;"
                         "UPDATE cliente SET at_funario = 3, planove = 3 WHERE codigo = 4");
    // Leaves customer 1 with an earlier order on plan 4, paid by boleto instead of cash.
    gravaPedido({ItemDe(1, 1, 10)}, [this](tve_Venda& p) {
        vnd_CarregaCliente(banco, p, 1);
        vnd_CarregaPlano(banco, p, 4);
        std::swap(p.pagtoDn, p.pagtoBo);
    });
    abre();
    const auto trazidos = [] { return tela::texto("edtFunario") + " " + tela::texto("edtPlanove"); };
    tela::digita("1\n\n\n");
    EXPECT_EQ(trazidos(), "2 4");
    // Customer 5 has neither seller nor plan, so both fields must be emptied rather than keep
    // those of customer 1.
    tela::preenche("edtResp", "5\n");
    EXPECT_EQ(trazidos(), " ") << "a customer with neither kept another's";
    tela::preenche("edtResp", "4\n");
    EXPECT_EQ(trazidos(), "3 3");
    inclui("2", "5");
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|100,00")));

    // A seller typed by hand stays when the customer changes. The plan stays too, now that a line
    // has been priced by it, and a message points to F6. On plan 3 the account is proposed, not
    // the boleto of customer 1's earlier order.
    tela::preenche("edtFunario", "1\n");
    tela::preenche("edtResp", "1\n");
    EXPECT_EQ(trazidos(), "1 3");
    EXPECT_TRUE(operador.viu("O deste cliente é 4.TABELA A PRAZO. Para usá-lo, tecle F6."));
    finaliza([] { EXPECT_EQ(std::pair(marcada("boxCc"), marcada("boxBo")), std::pair(true, false)); });
}

TEST_F(LancamentoDePedido, ASellerWhoLeftGivesWayToTheCustomersOwnOrTheFieldOpens)
{
    GravaConfig("AtAlterPedFunario", "TRUE");
    banco.executaRoteiro(R"(
        UPDATE at_funario SET inativo = '1' WHERE codigo = 2;
        UPDATE cliente SET at_funario = 3 WHERE codigo = 4;
        INSERT INTO at_orcped (codigo, resp, funario, planove, codfil) VALUES (1, 4, 2, 3, 1), (2, 4, 2, 3, 1);
        INSERT INTO at_orcpedi (codigo, codprod, quant, unitario) VALUES (1, 1, 3, 10), (2, 1, 3, 10))");
    abre();
    // Seller 2, named in the quote, is inactive, so customer 4's own seller 3 takes the order.
    trazOrcamento("1");
    finaliza();
    // Now the customer's seller is inactive as well. The seller field opens for typing, and it
    // must be closed again once the order is saved.
    banco.ExecutaSQL("UPDATE at_funario SET inativo = '1' WHERE codigo = 3");
    trazOrcamento("2");
    tela::preenche("edtFunario", "1\n");
    finaliza();
    EXPECT_THAT(linhas("SELECT funario FROM at_pedido ORDER BY codigo"), ElementsAre("3", "1"));
    EXPECT_FALSE(tela::controle("edtFunario").isEnabled());
}

TEST_F(LancamentoDePedido, WhereTheSellerIsTheCustomersACustomerWithoutOneIsGivenOneByTheClerk)
{
    GravaConfig("AtAlterPedFunario", "TRUE");
    banco.ExecutaSQL("UPDATE cliente SET at_funario = 3 WHERE codigo = 1");
    abre();
    tela::digita("1\n");
    EXPECT_EQ(tela::texto("edtFunario") + " " + tela::foco(), "3 edtPlanove") << "nobody types over it";
    tela::preenche("edtResp", "4\n");
    // Customer 4 has no seller, so the field is open and seller 2 is typed. It stays open for
    // customer 5, where the typed 1 replaces it.
    tela::digita("2\n3\n\n");
    tela::preenche("edtResp", "5\n"); // The customer was mistyped, and so was the seller.
    tela::preenche("edtFunario", "1\n");
    inclui("1", "1");
    finaliza();
    EXPECT_THAT(linhas("SELECT resp, funario FROM venda JOIN at_pedido USING (codigo)"), ElementsAre("5|1"));
}

TEST_F(LancamentoDePedido, LinesReleasedBeyondThePlanAreReleasedOnceForTheWholeOrder)
{
    GravaConfig({{"AtTabPreco", "TRUE"}, {"PdvDescMaxVnd", "30"}, {"PdvDescMaxItem", "30"}});
    abreNovo();
    tela::preenche("edtCodprod", "2\n");
    tela::preenche("edtQuantProd", "10\n");
    // The 20 comes off the whole line: 10 × 20 - 20 = 180, a discount of 10% that needs a release.
    tela::preenche("edtDescAcresItem", "-20\n");
    operador.liberara("Desconto do item acima do permitido pelo Plano", 1);
    tela::clica("btnIncluir");

    operador.liberara("Desconto acima do permitido pelo Plano", 0);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(pedidos(), IsEmpty());
    operador.liberara("Desconto acima do permitido pelo Plano", 1);
    // The release is given on this F7 and the dialog is then abandoned. finaliza() queues no
    // further release, so the order is saved only if the first one is remembered.
    tela::aoAbrir<TFormAt_PedFechto>([](auto&) { tela::tecla(Qt::Key_Escape); });
    tela::tecla(Qt::Key_F7);
    finaliza();
    EXPECT_THAT(pedidos(), ElementsAre("A|180|0|3"));
}

TEST_F(LancamentoDePedido, WhatEachLineMayHaveAllTogetherMayHave)
{
    GravaConfig({{"PdvDescMaxVnd", "15"}, {"PdvDescMaxItem", "15"}});
    banco.executaRoteiro(
        "UPDATE estoque SET venda = CASE codigo WHEN 1 THEN 59.90 WHEN 2 THEN 19.90 ELSE 9.90 END, custo = 1;"
        "UPDATE at_planove SET descmaxp = 5, descmaxsup = 15");
    // Each discount is the limit rounded to the cent: 5% of 59,90, 19,90 and 9,90 gives 3,00, 1,00
    // and 0,50. Together they make 4,50, slightly more than 5% of 89,70, and must still pass:
    // 89,70 - 4,50 = 85,20. At 15% they make 13,47, leaving 76,23 with a single release for the
    // whole order.
    const struct {
        QStringList descontos;
        bool peloSupervisor;
        const char* gravado;
    } casos[] = {{{"-3", "-1", "-0,50"}, false, "A|85.2|0|3"}, {{"-8,99", "-2,99", "-1,49"}, true, "A|76.23|0|3"}};
    for (const auto& caso : casos) {
        abreNovo();
        for (int i = 0; i < 3; ++i) {
            tela::preenche("edtCodprod", QString::number(i + 1) + "\n");
            tela::preenche("edtDescAcresItem", caso.descontos[i] + "\n");
            tela::clica("btnIncluir");
        }
        if (caso.peloSupervisor)
            operador.liberara("Desconto acima do permitido pelo Plano", 1);
        finaliza();
        EXPECT_EQ(pedidos().last(), caso.gravado);
    }
}

TEST_F(LancamentoDePedido, APurchaseRequestBecomesLinesUpToItsFirstBadQuantity)
{
    const ServidorFtp servidor;
    GravaConfig("QuorCgcOrigem", "11.222.333/0001-81");
    GravaLinhas(servidor.remoto("clientes/11222333000181/pedcompra22333444000181_77.REQ"),
                {"A-1;CAFE;3;UN", "", "A-2;AZEITE;2.5;UN"});
    // Stands in for the screen that matches the customer's codes to products: dropping "A-" turns
    // A-1 into product 1.
    RegistraTela<TelaAssociaProdutos>([](const TelaAssociaProdutos& tela) {
        EXPECT_EQ(tela.parceiro, 4);
        return std::optional(QStringList(tela.linhas).replaceInStrings("A-", ""));
    });
    const auto importa = [](const QString& numero) {
        tela::aoAbrir<TFormPedeTexto>([=](auto&) { tela::digita(numero + "\n"); });
        tela::tecla(Qt::Key_F5);
    };
    abreNovo();
    // The server has no request 78, so the import fails and leaves the grid empty for the next
    // attempt.
    importa("78");
    EXPECT_TRUE(operador.viu("Houve um erro no recebimento."));
    importa("77");
    // 2.5 is no valid quantity for a product sold by the unit. The blank line is not counted, so
    // this is item 2. Item 1 was added before it and stays, and that is why the next F5 is
    // refused.
    EXPECT_TRUE(operador.viu("Quantidade inválida para o item 2"));
    tela::tecla(Qt::Key_F5);
    EXPECT_TRUE(operador.viu("com itens já informados"));
    EXPECT_THAT(tela::linhas("grid"), ElementsAre("1|CAFE TORRADO SERRA AZUL 250G|UN|3|10,00|0,00|0,00|10,00|30,00"));
    EXPECT_EQ(tela::texto("edtMemo1"), "Doc. de Origem: 77.");
}

TEST_F(LancamentoDePedido, ThePriceTableAndTheCustomersHistoryHandAProductBack)
{
    GravaConfig("Est_InfoFabricItem", "TRUE");
    // A finished sale of 4 units with 6 off, (120 - 6) / 4 = 28,50 each. The order saved next is
    // still open, so the list of last prices further down shows just this one.
    gravaPedido({ItemDe(3, 4, 30, {-6})}, [](tve_Venda& p) { p.posicao = "F"; });
    gravaPedido({ItemDe(3, 1, 30)});
    banco.ExecutaSQL("UPDATE venda SET cancelado = localtimestamp WHERE codigo = $1",
                     {gravaPedido({ItemDe(1, 1, 10)})});
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean) VALUES (4, '0049000028904')");
    abreNovo();
    SessaoAtual().usuario.direitos.proibe("NCADEST");
    tela::aoAbrir<TFormAt_TabelaPreco>([&](auto&) {
        EXPECT_EQ(tela::atual().findChild<QWidget*>("btnTabPreco"), nullptr) << "a seller priced a product";
        tela::controle<QComboBox>("boxOp").setCurrentIndex(4);
        // The search ignores accents and case, and finds both AZEITE and AZEITONA.
        tela::preenche("edtDescricao", "ázeit");
        tela::clica("boxSaldo");
        tela::tecla(Qt::CTRL | Qt::Key_F);
        EXPECT_THAT(tela::linhas("dbGrid"),
                    ElementsAre("2|AZEITE DE OLIVA BOM SABOR 250ML|UN|20,00|21,00|100,000",
                                "20|AZEITONA VERDE IMPORTADA 200G|UN|9,80|10,78|100,000"));
        tela::fotografa(tela::atual(), "TFormAt_TabelaPreco-resultado");
        operador.escolhera("Tabela de Preços", OpcaoEscolhida{1});
        tela::tecla(Qt::CTRL | Qt::Key_P);
        EXPECT_THAT(impressos.texto(), Contem("2 Registro(s) em MERCEARIA"));
        // Moves to the second result, product 20, whose price of 9,80 must be in the order once
        // the table is closed.
        tela::tecla(Qt::Key_Down);
        tela::tecla(Qt::Key_Escape);
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::CTRL | Qt::Key_T);
    EXPECT_EQ(tela::texto("edtPrecoProd"), "9,80");

    tela::aoAbrir<TFormConsulta>([](auto&) {
        EXPECT_THAT(tela::linhas("dbGrid"), testing::Each(Contem("CERVEJA"))) << "a cancelled sale was listed";
        tela::digita("\n");
    });
    tela::tecla(Qt::CTRL | Qt::Key_V);
    tela::digita("\n");
    tela::aoAbrir<TFormAt_ConsultaUltPrecoItem>([&](auto&) {
        tela::tecla(Qt::CTRL | Qt::Key_F);
        EXPECT_THAT(tela::linhas("dbGrid"), ElementsAre(Contem("|1.CARLOS MENDES|4,000|28,50")));
        tela::tecla(Qt::CTRL | Qt::Key_P);
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::CTRL | Qt::Key_E);
    EXPECT_THAT(impressos.texto().simplified(),
                testing::AllOf(Contem("Últimos Preços de 3.CERVEJA"), Contem("Quantidade Unitário"),
                               testing::Not(Contem("28,50 28,50"))));

    // No Enter is typed, so the product is not looked up yet. Both screens opened below must still
    // start from this code.
    tela::preenche("edtCodprod", "2");
    tela::aoAbrir<TFormAt_TabelaPreco>([](auto&) {
        EXPECT_EQ(tela::texto("edtCodigo"), "2");
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::CTRL | Qt::Key_T);
    tela::aoAbrir<TFormAt_ConsultaUltPrecoItem>([](auto&) {
        EXPECT_EQ(tela::texto("edtCodProd"), "2");
        // One leading zero short of the code stored for product 4, which must be found all the
        // same.
        tela::preenche("edtCodProd", "049000028904\n");
        EXPECT_EQ(tela::texto("edtCodProd"), "4") << "scanners leave zeros out";
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::CTRL | Qt::Key_E);

    banco.ExecutaSQL("UPDATE venda SET resp = 999999");
    EXPECT_EQ(falhaDe([] { ItensVendidosCliente({{.codigo = 999999}}); }), "Registro não encontrado.");
}
