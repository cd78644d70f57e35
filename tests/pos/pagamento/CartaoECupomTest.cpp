/*
 * Takes sales and receipts through payment by card, cheque, cash and credit while something goes
 * wrong: a save that fails, a refused card, a printer without paper, a cashier who gives up.
 * FinalizaVendaPDV with a payment code adds that payment, and without one it closes the sale. Most
 * tests end by comparing what the simulated card network has charged and still holds pending with
 * the payment lines of the sale, as a card must be charged once or not at all. Answers of the
 * cashier and reactions to windows are prepared before the call that needs them.
 */
#include "app/dispositivos/CriaDispositivos.h"
#include "core/Configuracao.h"
#include "devices/ImpressoraComprovante.h"
#include "finance/Credito.h"
#include "fiscal_devices/support/CartoesDeTeste.h"
#include "fiscal_devices/support/TesteComEcf.h"
#include "platform/Arquivos.h"
#include "pos/Comandos.h"
#include "pos/caixa/Transacoes.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/forms/caixa/Operacoes.h"
#include "pos/forms/cliente/FormPlanoVenda.h"
#include "pos/forms/pagamento/FormFormaPagto.h"
#include "pos/forms/pagamento/FormPagtoCH.h"
#include "pos/forms/pagamento/FormPagtoCT.h"
#include "pos/forms/pagamento/FormPagtoValor.h"
#include "pos/forms/pagamento/TelasDePagamento.h"
#include "pos/itens/Cancelamentos.h"
#include "pos/pagamento/CancelamentoVenda.h"
#include "pos/pagamento/FechamentoVenda.h"
#include "pos/pagamento/Telas.h"
#include "pos/support/TesteComPagamento.h"
#include "simulators/devices/ImpressoraChequeSimulada.h"
#include "support/Tela.h"

using testing::AllOf;
using testing::ElementsAre;

// Runs its tests once for each card operator listed below, so they may rely only on what those
// operators have in common.
class FechamentoComCartao : public TesteComPagamento, public testing::WithParamInterface<Operadora> {
protected:
    // The body runs after cartoes and dialogos have been built. The tests that set up their own
    // cards keep the same order: cards first, then the client.
    FechamentoComCartao() { pdv.dispositivos.tef = CriaClienteTef(caixa, dialogos); }

    CartoesDeTeste cartoes{caixa, GetParam()};
    DialogosTefDeTeste dialogos;
};

// The enum's number serves as the name because GoogleTest accepts only letters, digits and
// underscores there.
INSTANTIATE_TEST_SUITE_P(Pos, FechamentoComCartao,
                         testing::Values(Operadora::Discado, Operadora::Cappta, Operadora::Scope),
                         [](const auto& caso) { return std::to_string(int(caso.param)); });

// The credit covers 40.00 of the 100.00, so the card is asked for 60.00. The credit is then spent
// on another document, which makes the save fail; the approved card must stay in the payment, and
// 40.00 in cash take the credit's place.
TEST_P(FechamentoComCartao, AnApprovedCardOutlivesAFailedSaveAndIsChargedOnce)
{
    const int numero = abreVenda({100});
    const int credito = NovoCreditoCliente(banco, {.cliente = consumidorSemCadastro, .valor = 40});
    pago.CreditosVenda = {{.numero = credito, .valor = 40}};
    pago.ValorCR = 40;
    FinalizaVendaPDV(pdv, "CT");
    QuitaCreditoCliente(banco, credito, "02-000001", 40);
    EXPECT_THROW(FinalizaVendaPDV(pdv), Abortado);
    // Approval alone does not count as charged; that comes with the sale that is finally saved.
    EXPECT_EQ(cartoes.cobrado(), 0);
    EXPECT_EQ(pago.ValorCT, 60);

    pago.ValorDN = 40;
    fecha();
    EXPECT_THAT(linhasDe(numero), ElementsAre("CT 60,00", "DN 40,00"));
    EXPECT_EQ(std::tuple(cartoes.cobrado(), cartoes.pendente()), std::tuple(60, 0));
}

// The card was approved for 100.00 and the cancelled item leaves 20.00. The window must show those
// 20.00 as still to be paid, and the new card is charged for them alone, with no 80.00 of change.
TEST_P(FechamentoComCartao, ACardLeftAboveTheTotalIsUndoneInsteadOfGivingChange)
{
    abreVenda({80, 20});
    FinalizaVendaPDV(pdv, "CT");
    CancelaItem(pdv, 1);
    tela::aoAbrir<TFormFormaPagto>([&](auto&) {
        EXPECT_EQ(tela::texto("getTotal1"), "20,00");
        operador.responde("Confirma emissão do comprovante?", false);
        tela::digita("5");
    });
    MostraFormaPagto(pdv);
    EXPECT_THAT(linhasDe(1), ElementsAre("CT 20,00"));
    EXPECT_EQ(std::tuple(cartoes.cobrado(), cartoes.pendente()), std::tuple(20, 0));
}

// The windows open inside one another, so the reaction to each is registered within the one
// before, ahead of the key that opens it.
TEST_P(FechamentoComCartao, WhatAPaymentShowsForAMomentGivesTheHeadlineBack)
{
    abreVenda({100});
    QString noFim;
    RegistraTela<TelaVendaEncerrada>([&](const auto&) { noFim = caixa.letreiro.unica; });
    tela::aoAbrir<TFormPlanoVenda>([&](auto&) {
        tela::aoAbrir<TFormFormaPagto>([&](auto&) {
            tela::aoAbrir<TFormPagtoDN>([&](auto&) {
                // 150.00 for a sale of 100.00 shows change of 50.00; correcting it to 30.00, which
                // is less than the total, has to bring the earlier headline back.
                for (const auto& [entregue, letreiro] :
                     {std::pair("150\n", "TROCO:  R$ 50,00"), {"30\n", "Pagamento"}}) {
                    tela::preenche("edtValor", entregue);
                    EXPECT_EQ(caixa.letreiro.unica, letreiro);
                }
                tela::tecla(Qt::Key_Escape);
            });
            tela::digita("1");
            EXPECT_EQ(caixa.letreiro.unica, "Pagamento");
            // Only the first attempt is refused; the same key then pays by card and closes the
            // sale.
            cartoes.rede.roteiriza({Desfecho::Recusa});
            tela::digita("5");
            EXPECT_EQ(caixa.letreiro.unica, "Pagamento");
            operador.responde("Confirma emissão do comprovante?", false);
            tela::digita("5");
        });
        tela::tecla(Qt::Key_F7);
    });
    FinalizaOperacao(pdv);
    EXPECT_EQ(noFim, "Finalizando...");
}

// The receipt of 100.00 is paid with 40.00 in cash and 60.00 by card. Changing the open amount to
// 99 behind the till's back makes the save fail. The cash has to be entered again, but the card
// stands and is charged once.
TEST_P(FechamentoComCartao, AReceiptOnTheFiscalPrinterIsChargedOnceAndReprinted)
{
    EcfVirtual& ecf = LigaEcfVirtual(caixa);
    abreRecebimento(100);
    pago.ValorDN = 40;
    FinalizaVendaPDV(pdv, "CT");
    banco.ExecutaSQL("UPDATE receber SET valorab = 99 WHERE resp = 1");
    EXPECT_THROW(FinalizaVendaPDV(pdv), Abortado);
    // Takes the messages out while checking them, so that the later check for an empty list covers
    // only what came after.
    EXPECT_THAT(std::exchange(operador.mensagens, {}), ElementsAre(Contem("Informe de novo os R$ 40,00 recebidos.")));
    banco.ExecutaSQL("UPDATE receber SET valorab = 100 WHERE resp = 1");
    pago.ValorDN = 40;
    operador.responde("Confirma emissão do comprovante?", true);
    FinalizaVendaPDV(pdv);
    ExportaMovimento(caixa, true);
    ReimprimeTransacao(caixa, TransacoesDoCaixa(caixa, 0).front(), Reimpressao::Comprovante);

    EXPECT_THAT(operador.mensagens, ElementsAre());
    EXPECT_EQ(std::tuple(cartoes.cobrado(), cartoes.pendente()), std::tuple(60, 0));
    EXPECT_THAT(linhas("SELECT especie, valor FROM movpdv WHERE movto = 'RE' ORDER BY 1"),
                ElementsAre("CT|60", "DN|40"));
    EXPECT_EQ(central("SELECT posicao FROM receber WHERE resp = 1"), "PG");
    EXPECT_EQ(ecf.fita().texto().count("TOTAL QUITADO"), 2);
    // Counts over both printers' tapes together: one from the closing and one from the reprint.
    EXPECT_EQ((ecf.fita().texto() + bobina.texto()).count("VALOR: 60,00"), 2) << "the card's two receipts";
}

// Leaves the devices to each test, unlike the fixture above, since several tests need settings
// made before the card client is created.
class FechamentoComDispositivos : public TesteComPagamento {
protected:
    DialogosTefDeTeste dialogos;
};

// The dialogue puts 30.00 of the 100.00 on the card. Answering no keeps the window and the card;
// answering yes undoes it and the whole 100.00 is due again. The last Esc has no answer prepared,
// as there are no cards left to ask about.
TEST_F(FechamentoComDispositivos, EscOffersToUndoTheCardsOfASession)
{
    CartoesDeTeste cartoes(caixa, Operadora::Cappta);
    pdv.dispositivos.tef = CriaClienteTef(caixa, dialogos);
    abreVenda({100});
    dialogos.valor = 30;
    tela::aoAbrir<TFormFormaPagto>([&](auto&) {
        tela::digita("5");
        operador.responde("cancelamento das transações", false);
        tela::tecla(Qt::Key_Escape);
        EXPECT_EQ(tela::texto("getCT"), "30,00");
        operador.responde("cancelamento das transações", true);
        tela::tecla(Qt::Key_Escape);
        tela::digita("15");
        EXPECT_EQ(tela::texto("getTotal1"), "100,00");
        tela::tecla(Qt::Key_Escape);
    });
    MostraFormaPagto(pdv);
    EXPECT_EQ(std::tuple(cartoes.cobrado(), cartoes.pendente()), std::tuple(0, 0));
}

// Without a choice the sale does not close, and it can be tried again. The option chosen is not
// the code that is saved: option 1 is stored as adm 2.
TEST_F(FechamentoComDispositivos, TheCashierNamesTheAdministratorOfAnUnknownBrand)
{
    abreVenda({50});
    pago.ValorCT = 50;
    pago.ParcelasCt = {{.autorizacao = "7", .valor = 50}};
    operador.escolhera("Administradora", std::nullopt);
    EXPECT_THROW(FinalizaVendaPDV(pdv), Abortado);
    operador.escolhera("Administradora", OpcaoEscolhida{1});
    fecha();
    EXPECT_EQ(base.rec_ct.ultima()->adm, 2);
}

// 20.00 in tickets and 30.00 in cash pay a total of 45.00. The 5.00 of change come out of the
// cash, hence the line of 25.00, and the tax is 10% of the 45.00 after the discount. The sale must
// be closed once in spite of the second try.
TEST_F(FechamentoComDispositivos, ACouponThatFailsHalfWayIsClosedOnTheNextTryAndMayBeCancelled)
{
    EcfVirtual& ecf = LigaEcfVirtual(caixa);
    const int numero = abreVenda({20, 30});
    venda.descAcres = -5;
    venda.total = 45;
    pago = {.ValorDN = 30, .ValorTK = 20};
    ecf.provocaPassageira(FalhaEcf::SemPapel, 2);
    operador.responde("Falha na comunicação com ECF.", false);
    operador.responde("Não foi possível encerrar o cupom.", true);
    FinalizaVendaPDV(pdv);
    EXPECT_THAT(linhasDe(numero), ElementsAre("TK 20,00", "DN 25,00"));
    EXPECT_TRUE(ecf.fita().texto().contains("Vl Apr Tributos R$ 4,50 (10,00%)"));
    EXPECT_EQ(encerradas, 1);

    // A cancellation that the printer fails to carry out must leave the sale in force, with "VE"
    // as its last movement; repeating the same call then succeeds.
    ecf.provocaPassageira(FalhaEcf::SemPapel);
    EXPECT_THROW(CancelaUltimaVenda(pdv), Abortado);
    EXPECT_EQ(base.movpdv.ultima()->movto, "VE");
    EXPECT_TRUE(CancelaUltimaVenda(pdv));
    EXPECT_EQ(base.ecfop.ultima()->movto, "NC");
}

// Refusing another try cancels the sale as a whole: the card's line turns negative, nothing stays
// charged or pending, and no sale counts as closed.
TEST_F(FechamentoComDispositivos, GivingUpOnTheCouponCancelsTheSaleAndItsCard)
{
    CartoesDeTeste cartoes(caixa, Operadora::Discado);
    pdv.dispositivos.tef = CriaClienteTef(caixa, dialogos);
    EcfVirtual& ecf = LigaEcfVirtual(caixa);
    const int numero = abreVenda({50});
    FinalizaVendaPDV(pdv, "CT");
    ecf.provocaPassageira(FalhaEcf::SemPapel, 0, 2);
    operador.responde("Não foi possível encerrar o cupom.", false);
    FinalizaVendaPDV(pdv);
    EXPECT_THAT(linhasDe(numero), ElementsAre("-CT 50,00"));
    EXPECT_EQ(std::tuple(cartoes.cobrado(), cartoes.pendente(), encerradas), std::tuple(0, 0, 0));
    EXPECT_TRUE(operador.viu("O pagamento TEF foi desfeito"));

    abreVenda({10});
    const auto cupons = base.ecfop.todas();
    ASSERT_EQ(cupons.size(), 2);
    // The coupon left behind is recorded as cancelled and the next sale has one of its own, in
    // that order.
    EXPECT_EQ(cupons[0].movto + cupons[1].movto, "NCRV");
}

// 30.00 in cash and 40.00 in cheques for 50.00 gave 20.00 of change. The cheques go back in full,
// and of the cash only 30.00 - 20.00 = 10.00.
TEST_F(FechamentoComDispositivos, GivingUpOnTheCouponSaysWhatTheCustomerGetsBack)
{
    EcfVirtual& ecf = LigaEcfVirtual(caixa);
    abreVenda({50});
    pago = {.ValorDN = 30, .ValorCH = 40};
    ecf.provocaPassageira(FalhaEcf::SemPapel, 0, 2);
    operador.responde("Não foi possível encerrar o cupom.", false);
    FinalizaVendaPDV(pdv);
    EXPECT_TRUE(operador.viu("foi cancelada.\nDevolva ao cliente os cheques: R$ 40,00.\n"
                             "Devolva ao cliente R$ 10,00 em dinheiro.\n"
                             "Nessa conta, o troco de R$ 20,00 já foi entregue."));
}

// The cashier says no twice: first to the receipt, then to a question that spells out what this
// cancels. The wording has to fit the operation, a sale or a receipt of a debt, and a cancelled
// receipt leaves the debt open.
TEST_F(FechamentoComDispositivos, WhoeverGivesUpOnACardsReceiptIsToldWhatThatCancels)
{
    CartoesDeTeste cartoes(caixa, Operadora::Discado);
    pdv.dispositivos.tef = CriaClienteTef(caixa, dialogos);
    // The folder does not exist, so the receipt cannot be printed. It is set before
    // ConfiguraImpressoraComprovante, which is called to put the setting into effect.
    configuraPDV("ECF_SPOOL", "pasta/que/falta");
    ConfiguraImpressoraComprovante();
    const auto pagaComCartao = [&](const QString& antes, const QString& cancelado) {
        FinalizaVendaPDV(pdv, "CT");
        operador.responde(antes, false);
        operador.responde("Respondendo \"Não\", " + cancelado, false);
        FinalizaVendaPDV(pdv);
        EXPECT_EQ(std::tuple(cartoes.cobrado(), cartoes.pendente()), std::tuple(0, 0));
    };
    const int numero = abreVenda({50});
    pagaComCartao("Confirma emissão do comprovante?", "a venda será cancelada.");
    EXPECT_THAT(linhasDe(numero), ElementsAre("-CT 50,00"));
    abreRecebimento(100);
    pagaComCartao("Falha ao emitir comprovante.", "o recebimento será cancelado.");
    EXPECT_EQ(central("SELECT posicao FROM receber WHERE resp = 1"), "AB");
}

// The first sale prints both the card's receipt and the delivery slip. In the second the printer
// fails and the cashier declines the reprint, so the card is undone; no answer about delivery is
// prepared there, as the sale never gets that far.
TEST_F(FechamentoComDispositivos, NothingIsSentOutForDeliveryBeforeItsCardIsSettled)
{
    configura("Ecf_Entrega", "TRUE");
    RegistraTela<TelaEntregaDaVenda>(
        [&](const auto&) { return EntregaDbf{.nvenda = venda.numero, .resp = 1, .endereco = "RUA DAS ACACIAS, 120"}; });
    CartoesDeTeste cartoes(caixa, Operadora::Discado);
    pdv.dispositivos.tef = CriaClienteTef(caixa, dialogos);
    EcfVirtual& ecf = LigaEcfVirtual(caixa);
    abreVenda({50});
    FinalizaVendaPDV(pdv, "CT");
    operador.responde("Serviço de Entrega", true);
    FinalizaVendaPDV(pdv);
    EXPECT_THAT(ecf.fita().texto(), AllOf(Contem("COMPROVANTE CRÉDITO OU DÉBITO"), Contem("ACACIAS, 120")));

    const int desfeita = abreVenda({50});
    FinalizaVendaPDV(pdv, "CT");
    ecf.provocaPassageira(FalhaEcf::SemPapel, 4);
    operador.responde("Deseja reimprimir o comprovante TEF", false);
    FinalizaVendaPDV(pdv);
    EXPECT_THAT(linhasDe(desfeita), ElementsAre("-CT 50,00"));
}

// Ctrl+F5 makes the card key open the simple form, where the card is typed in. The sale records
// 50.00 by card although the card network charged nothing, and the switch is off again once the
// sale is over.
TEST_F(FechamentoComDispositivos, CtrlF5HasTheCardTypedInForThatSaleOnly)
{
    CartoesDeTeste cartoes(caixa, Operadora::Scope);
    pdv.dispositivos.tef = CriaClienteTef(caixa, dialogos);
    const int numero = abreVenda({50});
    tela::aoAbrir<TFormFormaPagto>([&](auto&) {
        tela::tecla(Qt::CTRL | Qt::Key_F5);
        tela::aoAbrir<TFormPagtoCTSimples>([](auto&) { tela::tecla(Qt::Key_F7); });
        operador.responde("Confirma emissão do comprovante?", false);
        tela::digita("5");
    });
    MostraFormaPagto(pdv);
    EXPECT_THAT(linhasDe(numero), ElementsAre("CT 50,00"));
    EXPECT_EQ(std::tuple(cartoes.cobrado(), pago.TefManual), std::tuple(0, false));
}

TEST_F(FechamentoComDispositivos, TheCardManagersMenuOpensUnderEitherNumberOfTheFileExchange)
{
    CartoesDeTeste cartoes(caixa, Operadora::Discado);
    // Comes after CartoesDeTeste, so that this number is the one in force, and before the client
    // is created.
    configura("EcfTefOperadora", "1");
    pdv.dispositivos.tef = CriaClienteTef(caixa, dialogos);
    FuncoesTef(pdv);
    EXPECT_TRUE(operador.viu("NENHUMA TRANSACAO"));
    EXPECT_FALSE(pago.TefManual);
}

// A refused cheque leaves ValorCH at zero, so the second attempt starts from the full 80.00. Once
// approved, the cheque counts as charged by the card network, like a card.
TEST_F(FechamentoComDispositivos, AChequeIsFilledInAndCountsOnlyOnceTheCardManagerApprovesIt)
{
    configura("Ecf_DadosCheque", "TRUE");
    configuraPDV("TEFCHQ", "TRUE");
    configuraPDV("PRINTCHEQUE", "BEMADP32");
    configuraPDV("PRINTCHEQUEPORTA", "COM1");
    CartoesDeTeste cartoes(caixa, Operadora::Discado);
    pdv.dispositivos.tef = CriaClienteTef(caixa, dialogos);
    pdv.dispositivos.impressoraCheque = std::make_unique<ImpressoraChequeSimulada>(pasta + "cheques.txt");
    const int numero = abreVenda({80});
    aPrazo(1);
    // Registers the window's reaction anew on each call, since the cheque is filled in once for
    // the refusal and once for the approval.
    const auto passaCheque = [&] {
        tela::aoAbrir<TFormPagtoCH>([&](auto&) {
            operador.responde("Cheque impresso", true);
            tela::digita("341\n1234\n5678\n9\n101\n\n\n52998224725\n\n");
        });
        FinalizaVendaPDV(pdv, "CH");
    };
    cartoes.rede.roteiriza({Desfecho::Recusa});
    EXPECT_THROW(passaCheque(), Abortado);
    EXPECT_EQ(pago.ValorCH, 0);
    passaCheque();
    fecha();

    EXPECT_THAT(linhasDe(numero), ElementsAre("CH 80,00"));
    // The document's number comes from the 101 typed into the form, filled up with zeros to six
    // digits.
    EXPECT_THAT(linhas("SELECT docto, valor FROM receber"), ElementsAre("CH-000101|80"));
    EXPECT_EQ(std::tuple(cartoes.cobrado(), cartoes.pendente()), std::tuple(80, 0));
    EXPECT_THAT(LeLinhas(pasta + "cheques.txt").last(), Contem("341;80,00;"));
}

// Closes a sale on account whose declaration, exchange slip and kitchen slip are each offered to
// the cashier, then prints the papers again from the list of transactions. No message may appear
// on the way.
TEST_F(FechamentoComDispositivos, ACouponOnAccountIsFollowedByItsDeclarationAndReceiptsWhichPrintAgain)
{
    GravaConfig({{"PDVMSGCC", "Reconheco a divida."},
                 {"PdvMsgCC_nVias", "3"},
                 {"EcfComprovanteTroca", "3"},
                 {"BarRestCompCozinha", "TRUE"}});
    EcfVirtual& ecf = LigaEcfVirtual(caixa);
    abreVenda({90});
    aPrazo(2);
    RecebeEmCarteira(caixa, ParcelasPropostas(caixa));
    operador.responde("1ª via", true);
    // Three copies are configured, but a no to the second ends them, so the declaration appears
    // once.
    operador.responde("2ª via", false);
    operador.responde("Troca", true);
    operador.responde("cozinha", true);
    FinalizaVendaPDV(pdv);
    // The delivery is added only after the sale was closed, so its address can come from the
    // reprint alone and must appear exactly once.
    base.entrega.inclui({.nvenda = base.venda.ultima()->codigo, .resp = 1, .endereco = "RUA DAS ACACIAS, 120"});
    for (const Reimpressao qual :
         {Reimpressao::Comprovante, Reimpressao::Troca, Reimpressao::Cozinha, Reimpressao::Entrega})
        ReimprimeTransacao(caixa, TransacoesDoCaixa(caixa, 0).front(), qual);

    EXPECT_THAT(operador.mensagens, ElementsAre());
    const QString fita = ecf.fita().texto();
    EXPECT_EQ(fita.count("ACACIAS, 120"), 1);
    // The exchange and kitchen slips appear twice, once with the sale and once reprinted, while
    // the reprints add no further declaration.
    EXPECT_EQ(std::tuple(fita.count("Reconheco"), fita.count("PARA TROCA"), fita.count("COZINHA"), fita.count("ARROZ")),
              std::tuple(1, 2, 2, 6))
        << fita.toStdString();
}
