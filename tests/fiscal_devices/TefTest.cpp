/*
 * Pays by card through three kinds of client against a simulated network, and checks that the
 * till, the receipts and the network's book agree however the payment ends. An approval stays
 * pending at first; it is charged once the sale is saved and undone when the sale is given up. The
 * usual path is pagaCartao, gravaVenda, vendaGravada, conclui. A stop of the program is played by
 * reinicia followed by recupera, which settles what was pending and returns the numbers of the
 * sales to cancel.
 */
#include "devices/ImpressoraComprovante.h"
#include "fiscal_devices/ecf/RegistroDeDocumentos.h"
#include "fiscal_devices/support/TesteComEcf.h"
#include "fiscal_devices/support/TesteComTef.h"
#include "fiscal_devices/tef/discado/ArquivoTef.h"
#include "fiscal_devices/tef/scope/TefScope.h"
#include "platform/Arquivos.h"
#include "simulators/devices/CapptaSimulado.h"
#include "simulators/devices/ScopeSimulado.h"
#include "till_state/RotinasCaixa.h"

#include <csignal>
#include <sys/wait.h>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

namespace {

constexpr auto aprovado = PagamentoTef::Aprovado;
constexpr auto naoAprovado = PagamentoTef::NaoAprovado;

class Cartao : public TesteComTef, public testing::WithParamInterface<Operadora> {
protected:
    Cartao()
        : TesteComTef(GetParam())
    {
    }

    // Saves the sale, tells the client that it is saved, then lets it finish with the receipts. An
    // approval is charged by this path and not by pagaCartao.
    bool fechaVenda()
    {
        gravaVenda();
        tef->vendaGravada();
        return conclui(true);
    }
};

// The names use the number of the enumerator, as gtest wants them made of letters, digits or
// underscores.
INSTANTIATE_TEST_SUITE_P(Todas, Cartao, testing::Values(Operadora::Discado, Operadora::Cappta, Operadora::Scope),
                         [](const auto& caso) { return std::to_string(int(caso.param)); });

TEST_P(Cartao, TwoCardsAreChargedOnceTheSaleStandsWhateverFailedBetweenThem)
{
    ASSERT_EQ(tef->pagaCartao(60), aprovado);
    // None of these three endings may disturb the 60.00 already approved.
    for (const Desfecho desfecho : {Desfecho::Recusa, Desfecho::Falha, Desfecho::Cancela}) {
        cartoes.rede.roteiriza({desfecho});
        EXPECT_EQ(tef->pagaCartao(40), naoAprovado);
    }
    // Clearing the payment totals keeps what cards have paid, because the network has already
    // approved that money.
    ZeraTotaisEspecies(caixa);
    EXPECT_EQ(pago.ValorCT, 60_rs);
    ASSERT_EQ(tef->pagaCartao(40), aprovado);
    // Both approvals, 60 + 40, are still pending; nothing is charged before the sale is saved.
    EXPECT_EQ(cartoes.cobrado(), 0_rs);

    EXPECT_TRUE(fechaVenda());
    EXPECT_EQ(pago.ValorCT, 100_rs);
    // After a good ending recovery has no sale to cancel and must leave the 100.00 charged.
    EXPECT_THAT(recupera(), IsEmpty());
    EXPECT_EQ(cartoes.cobrado(), 100_rs);
    EXPECT_EQ(cartoes.pendente(), 0_rs);
    // Two copies of each receipt, the customer's and the shop's.
    EXPECT_EQ(bobina.texto().count("VALOR: 60,00"), 2);
    EXPECT_EQ(bobina.texto().count("VALOR: 40,00"), 2);
}

TEST_P(Cartao, ASaleGivenUpChargesNothingAndTheNextOneWorks)
{
    ASSERT_EQ(tef->pagaCartao(60), aprovado);
    tef->desfaz();
    // After desfaz no card stands, so this time the totals do go down to zero.
    ZeraTotaisEspecies(caixa);
    EXPECT_EQ(pago.ValorCT, 0_rs);
    EXPECT_THAT(pago.ParcelasCt, IsEmpty());

    ASSERT_EQ(tef->pagaCartao(30), aprovado);
    // The 30.00 was approved but no sale was saved, so recovery undoes it and has no sale to
    // return. With the earlier 60.00 that makes 90.00 undone.
    EXPECT_THAT(recupera(), IsEmpty());
    EXPECT_EQ(cartoes.rede.total(SituacaoCartao::Desfeita), 90_rs);

    novaVenda(8);
    ASSERT_EQ(tef->pagaCartao(100), aprovado);
    EXPECT_TRUE(fechaVenda());
    EXPECT_EQ(cartoes.cobrado(), 100_rs);
}

TEST_P(Cartao, TheCashierCanGiveUpOnAStalledNetwork)
{
    cartoes.rede.roteiriza({Desfecho::Trava});
    // The other two clients ask the operator whether to go on waiting; for Scope no such answer is
    // prepared.
    if (GetParam() != Operadora::Scope)
        operador.responde("continuar aguardando", false);
    EXPECT_EQ(tef->pagaCartao(70), naoAprovado);
    EXPECT_EQ(pago.ValorCT, 0_rs);

    // The card manager approves the stalled one just now.
    ASSERT_EQ(tef->pagaCartao(100), aprovado);
    EXPECT_TRUE(fechaVenda());
    // The stalled 70.00, approved late, must not be charged as well: the sum is 100.00 and not
    // 170.00, with nothing left pending.
    EXPECT_EQ(cartoes.cobrado(), 100_rs);
    EXPECT_EQ(cartoes.pendente(), 0_rs);
}

TEST_P(Cartao, ATillKilledAfterTheApprovalUndoesItAndCancelsTheSavedSale)
{
    caixa.ModoNFCe = true;
    // The child process makes the payments and dies by SIGKILL, so no destructor or exit handler
    // can tidy up after it. The parent waits for it, and its own copy of the objects knows nothing
    // of the two cards.
    if (const pid_t filho = fork()) {
        waitpid(filho, nullptr, 0);
    } else {
        tef->pagaCartao(60);
        tef->pagaCartao(40);
        raise(SIGKILL);
    }
    ASSERT_EQ(cartoes.pendente(), 100_rs);
    // The sale is saved but the client is not told, as when the stop falls between those two
    // steps.
    gravaVenda();

    reinicia();
    // Sale 7 is returned for cancelling just once; the second call finds nothing left to settle.
    EXPECT_THAT(recupera(), ElementsAre(7));
    EXPECT_THAT(recupera(), IsEmpty());
    EXPECT_EQ(cartoes.rede.total(SituacaoCartao::Desfeita), 100_rs);
}

// Saved as RE, the payment is confirmed by recovery instead of undone, even though vendaGravada
// was not called before the stop.
TEST_P(Cartao, InstalmentsSettledBeforeAStopKeepTheirPayment)
{
    ASSERT_EQ(tef->pagaCartao(100), aprovado);
    gravaVenda("RE");
    reinicia();
    EXPECT_THAT(recupera(), IsEmpty());
    EXPECT_EQ(cartoes.cobrado(), 100_rs);
}

// A fixture of its own lets gtest run these tests for two of the clients, leaving Discado out.
class CartaoEmSessao : public Cartao {};

INSTANTIATE_TEST_SUITE_P(Ambas, CartaoEmSessao, testing::Values(Operadora::Cappta, Operadora::Scope),
                         [](const auto& caso) { return std::to_string(int(caso.param)); });

TEST_P(CartaoEmSessao, EachCardIsRecordedWithItsAdministratorAndInstalments)
{
    // Backing out of the dialogue must not leave a session marked as pending.
    dialogos.desiste = true;
    EXPECT_EQ(tef->pagaCartao(100), naoAprovado);
    EXPECT_FALSE(pago.SessaoCapptaPendente);
    dialogos.desiste = false;
    // 98.70 is chosen in place of the 100.00 asked, in 3 instalments. The second card pays the
    // other 1.30, after the scripted values are reset.
    dialogos.valor = 98.70_rs;
    dialogos.credito = {.parcelas = 3, .tipo = 2};
    tef->pagaCartao(100);
    dialogos.valor.reset();
    dialogos.credito.reset();
    tef->pagaCartao(1.30_rs);

    const auto livro = cartoes.rede.livro();
    ASSERT_EQ(pago.ParcelasCt.size(), 2);
    // Position, instalments and amount of each card. The till's list and the network's book must
    // have the cards in the same order, with the same authorisations.
    for (const auto& [i, parcelas, valor] : {std::tuple(0, 3, 98.70_rs), {1, 1, 1.30_rs}}) {
        const tParcelasCt& cartao = pago.ParcelasCt[i];
        EXPECT_EQ(std::tie(cartao.administradora, cartao.parcelas, cartao.valor), std::tuple(4, parcelas, valor));
        EXPECT_EQ(std::tuple(livro[i].autorizacao(), livro[i].parcelas), std::tie(cartao.autorizacao, parcelas));
    }
}

TEST_P(CartaoEmSessao, AReversalInAFreshRunPrintsAndAddsNothingToTheSale)
{
    tef->pagaCartao(100);
    // In spite of its blanks this control number has to find payment 1 with Cappta; Scope is given
    // a plain 1 below.
    const PedidoEstorno pedido{.controle = "0   01", .senha = CapptaSimulado::senhaAdministrativa, .valor = 100};
    EXPECT_FALSE(tef->estorna(pedido)) << "not with a payment pending";
    fechaVenda();
    reinicia();
    bobina.limpa();

    EXPECT_TRUE(tef->estorna({GetParam() == Operadora::Cappta ? pedido.controle : "1", pedido.senha, pedido.valor}));
    EXPECT_EQ(cartoes.rede.total(SituacaoCartao::Estornada), 100_rs);
    // The roll was emptied before, so these two copies belong to the reversal.
    EXPECT_EQ(bobina.texto().count("ESTORNO DE DEBITO"), 2);
    EXPECT_EQ(pago.ValorCT, 0_rs);
    EXPECT_THAT(pago.ParcelasCt, IsEmpty());
}

TEST_P(CartaoEmSessao, WithoutTheSettingNothingIsSimulated)
{
    configuraPDV("Simuladores", "");
    reinicia();
    // With no simulator asked for, Cappta leaves the card to manual entry and Scope declines it.
    // Neither writes to the network's book.
    EXPECT_EQ(tef->pagaCartao(100), GetParam() == Operadora::Cappta ? PagamentoTef::Manual : naoAprovado);
    EXPECT_THAT(cartoes.rede.livro(), IsEmpty());
}

TEST_P(CartaoEmSessao, GivingUpOnTheSecondCardLeavesTheTillAndTheLedgerEqual)
{
    tef->pagaCartao(60);
    cartoes.rede.roteiriza({Desfecho::Trava});
    if (GetParam() == Operadora::Cappta)
        operador.responde("continuar aguardando", false);
    EXPECT_EQ(tef->pagaCartao(40), naoAprovado);
    // The first card may stand or fall with the second. Either way the pending sum and the till's
    // total must match, and the operator is told exactly when the 60.00 was undone too.
    EXPECT_EQ(cartoes.pendente(), pago.ValorCT);
    EXPECT_EQ(operador.viu("também foram desfeitos"), pago.ValorCT == 0);
}

struct Scope : TesteComTef {
    Scope()
        : TesteComTef(Operadora::Scope)
    {
    }
};

TEST_F(Scope, AnApprovalThatEndsInThePromptToTakeTheCardOutIsUndone)
{
    struct RetiraNoFim : ScopeSimulado {
        using ScopeSimulado::ScopeSimulado;
        int ScopeGetParam(int estado, TelaScope& tela) override
        {
            // The base call fills tela first; a prompt set before it could be overwritten.
            const int retorno = ScopeSimulado::ScopeGetParam(estado, tela);
            if (estado == scope::imprimeCupom)
                tela.operador2 = "RETIRE O CARTAO";
            return retorno;
        }
    };
    // Built directly instead of using tef, because the client has to own the altered library.
    TefScope cliente(caixa, std::make_unique<RetiraNoFim>(cartoes.rede), dialogos);
    EXPECT_EQ(cliente.pagaCartao(100), naoAprovado);
    // The network had approved the 100.00, so declining it at the till has to come with an undo.
    EXPECT_EQ(cartoes.rede.total(SituacaoCartao::Desfeita), 100_rs);
}

struct Cappta : TesteComTef {
    Cappta()
        : TesteComTef(Operadora::Cappta)
    {
    }
};

TEST_F(Cappta, ABadAuthenticationFileLeavesManualEntryAndStopsAReversal)
{
    // Each case is wrong in one way: 13 digits, 14 characters of which one is a letter, a pdv that
    // is no number, and a pdv of 0.
    const std::pair<QByteArray, QString> casos[] = {
        {"<cnpj>1122233300018</cnpj><pdv>1</pdv>", "não tem 14 digitos"},
        {"<cnpj>1122233300018X</cnpj><pdv>1</pdv>", "<cnpj> não é númerico"},
        {"<cnpj>11222333000181</cnpj><pdv>um</pdv>", "<pdv> não é numérico"},
        {"<cnpj>11222333000181</cnpj><pdv>0</pdv>", "esta sendo inicializado"},
    };
    for (const auto& [campos, mensagem] : casos) {
        GravaArquivo(pasta + "autenticacao.xml", "<autenticacao><chave>K</chave>" + campos + "</autenticacao>");
        // The restart makes the client read the file just written.
        reinicia();
        EXPECT_EQ(tef->pagaCartao(100), PagamentoTef::Manual);
        EXPECT_THAT(operador.mensagens.last(),
                    testing::AllOf(Contem(mensagem), Contem("\nAté reiniciar o programa, os cartões serão digitados")));
        // The reversal fails for the same reason, but its message leaves out the advice that cards
        // will be typed by hand.
        EXPECT_FALSE(tef->estorna({"1", CapptaSimulado::senhaAdministrativa}));
        EXPECT_FALSE(operador.mensagens.filter(mensagem).last().contains("Até reiniciar"));
    }
    EXPECT_FALSE(operador.viu("Não foi possível estorna"));
}

TEST_F(Cappta, AReversalThatIsNotConfirmedSaysSo)
{
    tef->pagaCartao(100);
    gravaVenda();
    tef->vendaGravada();
    conclui(true);
    // No payment has control number 9. The call returns true all the same; it is the message and
    // the unchanged book that tell nothing was reversed.
    EXPECT_TRUE(tef->estorna({"9", CapptaSimulado::senhaAdministrativa}));
    EXPECT_TRUE(operador.viu("O estorno não foi efetuado."));
    EXPECT_EQ(cartoes.rede.total(SituacaoCartao::Estornada), 0_rs);
}

TEST_F(Cappta, ACashierWhoGivesUpOnAReceiptIsNotAskedForTheNext)
{
    tef->pagaCartao(100);
    // The folder does not exist, so the receipt cannot be printed. The operator declines to go on,
    // and the payment stays charged in spite of the missing copies.
    configuraPDV("ECF_SPOOL", "pasta/que/falta");
    ConfiguraImpressoraComprovante();
    operador.responde("Falha ao emitir comprovante.", false);
    gravaVenda();
    tef->vendaGravada();
    conclui(true);
    EXPECT_EQ(cartoes.cobrado(), 100_rs);
}

TEST_F(Cappta, OnAFiscalPrinterTheCopiesComeAfterTheCoupon)
{
    EcfVirtual& ecf = LigaEcfVirtual(caixa);
    novaVenda(7);
    tef->pagaCartao(100);
    tef->vendaGravada();
    // The charge is made once the sale is saved, before conclui prints the copies.
    EXPECT_EQ(cartoes.cobrado(), 100_rs);
    EXPECT_TRUE(conclui(true));
    EXPECT_THAT(ecf.fita().texto(), testing::AllOf(Contem("VIA DO CLIENTE"), Contem("VIA DA LOJA")));
    EXPECT_THAT(bobina.linhas(), IsEmpty());

    novaVenda(8);
    tef->pagaCartao(100);
    tef->vendaGravada();
    // Provoked after vendaGravada, so the lack of paper strikes the copies alone: conclui still
    // succeeds and the operator is warned.
    EcfVirtual::provoca(FalhaEcf::SemPapel);
    EXPECT_TRUE(conclui(true));
    EXPECT_TRUE(operador.viu("Falha na emissão do comprovante TEF."));
}

struct Discado : TesteComTef {
    Discado()
        : TesteComTef(Operadora::Discado)
    {
    }
};

TEST_F(Discado, AChequeAndACardEachGetOneConfirmation)
{
    configuraPDV("TEF706", "9");
    reinicia();
    novaVenda(7);
    // The line break inside one of the cheque's fields must not start a field of its own in the
    // request, where 003-000 = 1 would pass for the amount.
    const ChequeTef cheque{"12345670916", 341, "0123", "45678\n003-000 = 1", "9", 55};
    pago.ValorCH = 99.50_rs;
    // A refusal for the first cheque and a reply that arrives bit by bit for the second; the card
    // that follows has no scripted outcome.
    cartoes.rede.roteiriza({Desfecho::Recusa, Desfecho::AosPoucos});
    EXPECT_FALSE(tef->aprovaCheque(cheque)) << "a refusal that brings receipt lines";
    EXPECT_EQ(pago.ValorCH, 0_rs);
    // The refusal cleared ValorCH, so the amount has to be set again before the second try.
    pago.ValorCH = 99.50_rs;
    EXPECT_TRUE(tef->aprovaCheque(cheque));
    EXPECT_EQ(tef->pagaCartao(0.50_rs), aprovado);
    ZeraTotaisEspecies(caixa);
    EXPECT_TRUE(conclui(true));

    EXPECT_EQ(cartoes.cobrado(), 100_rs);
    EXPECT_EQ(TotalEspeciesPagto(pago), 100_rs);
    const QString pedidos = cartoes.pedidos();
    // One confirmation for the cheque and one for the card; the refused cheque gets none.
    EXPECT_EQ(pedidos.count("000-000 = CNF"), 2);
    // The three payment requests, two for cheques and one for the card, carry 706-000 as 0
    // although the setting is 9.
    EXPECT_EQ(pedidos.count("\n706-000 = 0\n"), 3);
    // Amounts are sent in cents with at least three digits: 99.50 becomes 9950 and 0.50 becomes
    // 050.
    EXPECT_THAT(pedidos, Contem("003-000 = 9950\n004-000 = 0\n006-000 = F\n007-000 = 12345670916\n"));
    EXPECT_THAT(pedidos, Contem("003-000 = 050\n004-000 = 0\n701-000 = "));
    EXPECT_THAT(pedidos, Not(Contem("\n003-000 = 1\n")));
    EXPECT_THAT(ListaArquivos(pasta, "INTPOS.*", Subpastas::Sim), IsEmpty());
}

TEST_F(Discado, AFailedDocumentUndoesThePaymentAndItsDiscount)
{
    configuraPDV("TEFDISCADO", "TRUE");
    reinicia();
    novaVenda(7);
    cartoes.rede.roteiriza({Desfecho::Desconto});
    tef->pagaCartao(100);
    ZeraTotaisEspecies(caixa);
    // The network takes 10.00 off: the card pays 90.00 and the sale's total has to follow, or
    // 10.00 would remain to be paid.
    EXPECT_EQ(std::tie(pago.ValorCT, caixa.venda.total), std::tuple(90_rs, 90_rs));

    // The document failed, so the payment and its discount are both taken back and the total is
    // 100.00 again.
    EXPECT_FALSE(conclui(false));
    EXPECT_EQ(std::tie(pago.ValorCT, caixa.venda.total), std::tuple(0_rs, 100_rs));
    EXPECT_TRUE(operador.viu("Cancelada a Transação TEF.\n\n    Rede:  SIMULADA\n    NSU:  000001\n    Valor:  90,00"));
    EXPECT_EQ(cartoes.rede.total(SituacaoCartao::Desfeita), 90_rs);
}

TEST_F(Discado, AConfirmationThatCouldNotBeSentIsSentAfterARestart)
{
    caixa.ModoNFCe = true;
    base.venda.inclui({.codigo = 7, .valor = 100, .nfce_num = 12, .nfce_chave = QString(44, '3')});
    tef->pagaCartao(100);
    gravaVenda();
    // With the manager stopped the confirmation cannot be delivered, yet the sale still has to end
    // well, with both copies printed.
    cartoes.paraGerenciador();
    operador.responde("via do cliente", true);
    operador.responde("tentar novamente", false);
    EXPECT_TRUE(conclui(true));
    EXPECT_TRUE(operador.viu("TEF não está ativo.\nAbra o programa do TEF, ou reinicie"));
    EXPECT_EQ(bobina.texto().count("Mesmo pagamento do comprovante da operadora"), 2);
    EXPECT_EQ(bobina.texto().count("Num. NFC-e:12\nChave NFC-e:\n333"), 2);
    EXPECT_EQ(bobina.texto().count("Valor do Pagamento: 100,00"), 2);

    // No other operation may start while the outcome of the last card is undelivered.
    EXPECT_FALSE(tef->administra());
    EXPECT_TRUE(operador.viu("O TEF ainda não recebeu o desfecho do cartão anterior."));

    cartoes.iniciaGerenciador();
    reinicia();
    // The confirmation goes out now. Sale 7 is not returned for cancelling, because it had been
    // concluded.
    EXPECT_THAT(recupera(), IsEmpty());
    EXPECT_EQ(cartoes.cobrado(), 100_rs);
}

TEST_F(Discado, TheCustomersCopyIsPrintedOnlyIfWanted)
{
    caixa.ModoNFCe = true;
    tef->pagaCartao(100);
    gravaVenda();
    // Declining concerns the customer's copy alone; the shop's is printed anyway.
    operador.responde("via do cliente", false);
    EXPECT_TRUE(conclui(true));
    EXPECT_THAT(bobina.texto(), testing::AllOf(Contem("1a via do ESTABELECIMENTO"), Not(Contem("2a via"))));
    EXPECT_THAT(bobina.texto(), Not(testing::AnyOf(Contem("NFC-e:"), Contem("Valor da Compra"))))
        << "an instalment has no sale";
}

TEST_F(Discado, TheManagersMenuReprintsWithoutChargingAgain)
{
    EXPECT_TRUE(tef->administra());
    EXPECT_TRUE(operador.viu("NENHUMA TRANSACAO"));
    tef->pagaCartao(100);
    conclui(true);
    novaVenda(0);
    EXPECT_TRUE(tef->administra());
    // Two copies from the payment and two more from the reprint, while the amount charged stays at
    // 100.00.
    EXPECT_EQ(bobina.texto().count("VIA COMPLETA"), 4);
    EXPECT_EQ(pago.ValorCT, 0_rs);
    EXPECT_THAT(recupera(), IsEmpty());
    EXPECT_EQ(cartoes.cobrado(), 100_rs);

    configuraPDV("ECF_SPOOL", "pasta/que/falta");
    ConfiguraImpressoraComprovante();
    // The copies cannot be printed and the operator answers No, so the operation does not stand
    // and has to be made again.
    operador.responde("Respondendo \"Não\", a operação do cartão será desfeita.", false);
    tef->administra();
    EXPECT_EQ(operador.mensagens.last(), "A operação feita em \"TEF - Funções\" não vale: refaça-a.");
    EXPECT_FALSE(tef->estorna({}));
    EXPECT_EQ(operador.mensagens.last(), "Operadora de TEF não configurada.\nUse Utilitários, TEF - Funções.");
}

TEST_F(Discado, RecoveryLeavesAHalfWrittenReplyAloneAndTellsOnceOfAFailedConfirmation)
{
    const QString resposta = pasta + "tef/resp/INTPOS.001";
    // The closing 999-999 line is absent, so the reply may still be being written. Recovery must
    // leave the file with its two lines.
    GravaLinhas(resposta, {"000-000 = CRT", "009-000 = 0"});
    recupera();
    EXPECT_EQ(LeLinhas(resposta).size(), 2);
    // Now the reply is complete and reports a failed NCN. The second recovery has to stay silent,
    // so that the message appears once.
    GravaLinhas(resposta, {"000-000 = NCN", "010-000 = dedicado", "030-000 = SEM REDE", "999-999 = 0"});
    recupera();
    recupera();
    EXPECT_THAT(operador.mensagens, ElementsAre("Falha ao confirmar uma transação NCN.\nSEM REDE"));
}

/// Plays a card manager that gives every operation the same reply, while the till waits. Gives up on any long wait.
struct GerenciadorAvariado : OperadorRoteirizado {
    // Notes the question together with the last status, then delivers the late reply just before
    // declining. std::exchange empties m_atrasada, so the same reply is not delivered twice.
    bool pergunta(const QString& texto, bool) override
    {
        naPergunta = texto + m_status;
        if (!m_atrasada.isEmpty())
            GravaArquivo(PastaSistema() + "tef/resp/INTPOS.001", std::exchange(m_atrasada, {}));
        return false;
    }

    void status(const Andamento& andamento) override { m_status = andamento.texto; }

    // Each wait of the till is one turn of the manager: it takes the request, acknowledges it in
    // INTPOS.STS and replies. No time really passes.
    void aguarda(std::chrono::milliseconds) override
    {
        const QString tef = PastaSistema() + "tef/";
        const ArquivoTef pedido = ArquivoTef::le(tef + "req/INTPOS.001");
        // The result of remove() shows whether there was a request at all. An ignored command is
        // consumed too, but it is neither acknowledged nor counted.
        if (!QFile::remove(tef + "req/INTPOS.001") || pedido.comando() == ignora)
            return;
        // The reply repeats the number read from the request, which ties the two together.
        const QByteArray inicio = "001-000 = " + QByteArray::number(pedido.id()) + "\r\n";
        GravaArquivo(tef + "resp/INTPOS.STS", inicio);
        // Held back until pergunta() is called, which plays an approval that crosses with the
        // cashier's answer.
        if (respondeNaPergunta)
            m_atrasada = inicio + resposta;
        else if (pedido.comando() == "CRT" || pedido.comando() == "ADM")
            GravaArquivo(tef + "resp/INTPOS.001", inicio + resposta);
        desfeitas += pedido.comando() == "NCN";
        confirmadas += pedido.comando() == "CNF";
    }

    QByteArray resposta;
    QString ignora;
    bool respondeNaPergunta = false; ///< Just when the cashier gives up.
    int desfeitas = 0;
    int confirmadas = 0;
    QString naPergunta; ///< All that the cashier then reads, the status over the manager's window included.

private:
    QString m_status;
    QByteArray m_atrasada;
};

TEST_F(Discado, AnApprovalThatComesAsTheCashierGivesUpIsNotChargedAgain)
{
    // The usual simulated manager has to stop, or it would compete for the same request files.
    cartoes.paraGerenciador();
    GerenciadorAvariado gerenciador;
    // Declared after gerenciador and so destroyed before it.
    const UsaOperador emUso(gerenciador);
    gerenciador.respondeNaPergunta = true;
    // 10000 is 100.00 in cents. Nine receipt lines are announced but just the first and the ninth
    // arrive, and the ninth does not show the amount.
    gerenciador.resposta = "000-000 = CRT\r\n003-000 = 10000\r\n009-000 = 0\r\n028-000 = 9\r\n029-001 = \"VIA\"\r\n"
                           "029-009 = \"AUTORIZACAO 123456\"\r\n999-999 = 0\r\n";
    EXPECT_EQ(tef->pagaCartao(100), aprovado);
    // The approval that came during the question counts: 100.00 is paid and no NCN was sent.
    EXPECT_EQ(std::tuple(pago.ValorCT, gerenciador.desfeitas), std::tuple(100, 0));
    EXPECT_TRUE(gerenciador.naPergunta.endsWith("Respondendo \"Não\", o que ele ainda aprovar será desfeito."))
        << gerenciador.naPergunta.toStdString();

    // Turned off before the sale ends, since the confirmation request would otherwise prepare
    // another held-back reply.
    gerenciador.respondeNaPergunta = false;
    caixa.ModoNFCe = true;
    gravaVenda();
    EXPECT_TRUE(conclui(true));
    EXPECT_THAT(bobina.texto(), Contem("Valor do Pagamento: 100,00")) << "whatever stands on the receipt's ninth line";
}

TEST_F(Discado, ADamagedReplyPaysNothingAndItsApprovalIsUndone)
{
    cartoes.paraGerenciador();
    // An approval that announces 2147483647 receipt lines and brings none. By itself it also lacks
    // the closing line.
    const QByteArray aprovacao = "009-000 = 0\r\n028-000 = 2147483647\r\n";
    const QByteArray fim = "\r\n999-999 = 0\r\n";
    // The second value is the number of undo requests expected. A reply that is cut short or has
    // no readable status gets none; a complete approval with impossible amounts stands at the
    // network and gets one. For instance, 709-000 = 10001 is one cent above the 100.00 asked, and
    // 9223372036854775807 is the largest signed 64-bit value, which overflows if anything is
    // added. The explicit length of 14 keeps the bytes after the zero, where a plain string would
    // end.
    const std::pair<QByteArray, int> casos[] = {
        {aprovacao, 0},
        {QByteArray("\xff\0 009-000 = 0", 14) + fim, 0},
        {"009-000 = " + fim, 0},
        {"009-000 = 0x" + fim, 0},
        {aprovacao + "709-000 = 10001" + fim, 1},
        {aprovacao + "709-000 = -500" + fim, 1},
        {aprovacao + "708-000 = -10000" + fim, 1},
        {aprovacao + "708-000 = 9223372036854775807" + fim, 1},
    };
    for (const auto& [resposta, desfeitas] : casos) {
        SCOPED_TRACE(resposta.toStdString());
        // A new manager for each case starts the counters from zero.
        GerenciadorAvariado gerenciador;
        const UsaOperador emUso(gerenciador);
        gerenciador.resposta = resposta;
        EXPECT_EQ(tef->pagaCartao(100), naoAprovado);
        EXPECT_EQ(std::tuple(pago.ValorCT, caixa.venda.descAcres, gerenciador.desfeitas), std::tuple(0, 0, desfeitas));
    }
}

TEST_F(Discado, ARefundWhoseReceiptIsOutIsConfirmedWhenTheManagerComesBack)
{
    cartoes.paraGerenciador();
    novaVenda(0);
    GerenciadorAvariado gerenciador;
    const UsaOperador emUso(gerenciador);
    gerenciador.resposta =
        "000-000 = ADM\r\n002-000 = 7\r\n009-000 = 0\r\n028-000 = 1\r\n029-001 = \"ESTORNO\"\r\n999-999 = 0\r\n";
    // The CNF is taken without an acknowledgement, so the till cannot tell that it arrived, and
    // confirmadas stays at 0.
    gerenciador.ignora = "CNF";
    EXPECT_TRUE(tef->administra());
    EXPECT_THAT(bobina.texto(), Contem("ESTORNO"));

    // Once the manager answers again, recovery repeats the confirmation. The refund's receipt is
    // already printed, so it must not be undone.
    gerenciador.ignora.clear();
    reinicia();
    EXPECT_THAT(recupera(), IsEmpty());
    EXPECT_EQ(std::tuple(gerenciador.confirmadas, gerenciador.desfeitas), std::tuple(1, 0));
}

/// A coupon of 100.00 is open, and the card has approved it.
struct DiscadoComEcf : Discado, EcfDeTeste {
    // Discado comes first among the bases, so caixa already exists when EcfDeTeste receives it.
    DiscadoComEcf()
        : EcfDeTeste(caixa)
    {
        EXPECT_TRUE(vende());
        // Noted while the coupon is the current document; its linked receipt is looked up later as
        // coo + 1.
        coo = caixa.ecf.CooDocumentoAtual;
        EXPECT_EQ(tef->pagaCartao(100), aprovado);
    }

    bool vende() { return vendeNoEcf({.codigo = "1", .nome = "ARROZ", .un = "UN", .quant = 1, .unitario = 100}); }

    void fechaCupom()
    {
        // The state with the approved card is set aside and put back afterwards, so that conclui
        // finds it whatever fechaNoEcf leaves in pago.
        const EstadoPagamento comCartao = pago;
        fechaNoEcf();
        pago = comCartao;
    }

    int coo = 0;
};

TEST_F(DiscadoComEcf, TheReceiptIsLinkedToTheCouponAndPrintedAgainAfterAFailure)
{
    fechaCupom();
    // The paper fails three times and then comes back, so the reprint accepted by the operator can
    // succeed.
    ecf.provocaPassageira(FalhaEcf::SemPapel, 3);
    operador.responde("Deseja reimprimir o comprovante TEF", true);
    EXPECT_TRUE(conclui(true));
    EXPECT_EQ(cartoes.cobrado(), 100_rs);
    EXPECT_EQ(fita().count("VALOR: 100,00"), 2);
    // The receipt is the document right after the coupon and is recorded as CC.
    EXPECT_EQ(base.LocalizaEcfOp(caixa.ecf.CodigoEcf, coo + 1).value().movto, "CC");
    // Being able to sell again shows that the printer was not left inside an unfinished document.
    EXPECT_TRUE(vende());
}

TEST_F(DiscadoComEcf, GivingUpOnTheReceiptUndoesThePayment)
{
    fechaCupom();
    ecf.provocaPassageira(FalhaEcf::SemPapel, 3);
    operador.responde("Deseja reimprimir o comprovante TEF", false);
    // Here, unlike in the Cappta test on a fiscal printer, a receipt given up makes conclui fail
    // and takes the payment with it.
    EXPECT_FALSE(conclui(true));
    EXPECT_EQ(cartoes.rede.total(SituacaoCartao::Desfeita), 100_rs);
    EXPECT_TRUE(vende());
}

TEST_F(DiscadoComEcf, EachReceiptIsLinkedToWhatItsCardPaid)
{
    // Drops the 100.00 approved in the constructor, so that the same coupon can be split into 60
    // and 40.
    tef->desfaz();
    ASSERT_EQ(tef->pagaCartao(60), aprovado);
    ASSERT_EQ(tef->pagaCartao(40), aprovado);
    fechaCupom();
    EXPECT_TRUE(conclui(true));

    novaVenda(8);
    // This sale receives money without a coupon; its card has to be linked to the non-fiscal
    // receipt of 30.00.
    caixa.venda.modoRecebimento = true;
    ASSERT_EQ(tef->pagaCartao(30), aprovado);
    RecebimentoNaoFiscalEspecie(caixa, "CT", 30);
    EXPECT_TRUE(conclui(true));
    // Three linked receipts, for 60, 40 and 30, and none printed as a management report instead.
    EXPECT_EQ(fita().count("COMPROVANTE CRÉDITO OU DÉBITO"), 3);
    EXPECT_EQ(fita().count("RELATÓRIO GERENCIAL"), 0);
}

TEST_F(DiscadoComEcf, AStopBeforeTheSaveCancelsTheCouponOfThePayment)
{
    base.venda.inclui({.codigo = 7});
    // The sale has its rows, but the movement is of kind NN and carries the coupon's number; the
    // card was not recorded. Recovery clears the pending card and returns sale 7.
    base.movpdv.inclui({.codigo = 7, .movto = "VE", .especie = "NN", .coo = coo});
    reinicia();
    EXPECT_THAT(recupera(), ElementsAre(7));
    EXPECT_EQ(cartoes.pendente(), 0_rs);
}

using TrocaDeArquivos = Teste;

TEST_F(TrocaDeArquivos, FieldsCopiesAndRequestNumbers)
{
    // The quoted 009-000 = 0 is receipt text and must not be read as the status, which is 51 and
    // so not an approval.
    const ArquivoTef resposta{
        {"029-001 = \"009-000 = 0\"", "009-000 = 51", "028-000 = 1", "712-000 = 2", "713-001 = \"A\""}};
    EXPECT_FALSE(resposta.aprovada());
    EXPECT_THAT(resposta.via(1, false), ElementsAre("009-000 = 0"));
    // 712-000 announces two lines and just one came, so the absent one is given as a blank. The
    // second copy has no lines of this kind and falls back to the full text.
    EXPECT_THAT(resposta.via(1, true), ElementsAre("A", " "));
    EXPECT_EQ(resposta.via(2, true), resposta.via(1, false));

    // The file holds the next number to give: 7000000 is still used, 7000001 starts again at 1,
    // and so does a text that is no number.
    for (const auto& [guardado, id] : {std::pair("7000000", 7000000), {"7000001", 1}, {"texto", 1}}) {
        GravaLinhas(pasta + "cont_tef.txt", {guardado});
        EXPECT_EQ(ProximoIdTef(), id);
    }
    // The last case gave 1, so 2 comes next.
    EXPECT_EQ(ProximoIdTef(), 2);
}

} // namespace
