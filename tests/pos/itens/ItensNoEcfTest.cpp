/*
 * Tests selling, paying, restoring and closing the day at a till whose fiscal printer is an
 * EcfVirtual that can be told to fail. A test drives the till with calls such as vende,
 * LancaProduto or ReiniciaPDV, then compares the till's sale, its records on disk and what the
 * printer holds in memoria(). A fault set with EcfVirtual::provoca stays until FalhaEcf::Nenhuma
 * is set, so tests of recovery reset it first. Answers to the till's questions are queued in
 * operador before the call that asks.
 */
#include "core/Dados.h"
#include "fiscal_devices/ecf/ArquivoAuxiliar.h"
#include "fiscal_devices/ecf/Cupom.h"
#include "fiscal_devices/support/TesteComEcf.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "pos/Comandos.h"
#include "pos/Reinicio.h"
#include "pos/caixa/MovimentosDeCaixa.h"
#include "pos/cliente/ClienteDoCaixa.h"
#include "pos/forms/caixa/Operacoes.h"
#include "pos/itens/LancaProduto.h"
#include "pos/itens/Restauracao.h"
#include "pos/pagamento/FechamentoVenda.h"
#include "pos/pagamento/GravacaoDoFechamento.h"
#include "pos/support/TesteComPagamento.h"
#include "till_state/RotinasCaixa.h"

using testing::ElementsAre;

class ItensNoEcf : public TesteComPagamento {
protected:
    ItensNoEcf()
    {
        // The initializer of ecf below runs before this body, so the virtual printer is already
        // attached when the callback is stored.
        caixa.ecf.reiniciaPDV = [this] { ReiniciaPDV(pdv); };
    }

    void pagaEmDinheiro()
    {
        ZeraTotaisEspecies(caixa);
        venda.condicao = CondicaoPagto::AVista;
        pago.ValorDN = venda.total;
        FinalizaVendaPDV(pdv);
    }

    QString nomeDe(int produto)
    {
        return banco.escalar("SELECT nome FROM estoque WHERE codigo = $1", {produto}).texto();
    }

    EcfVirtual& ecf = LigaEcfVirtual(caixa);
};

TEST_F(ItensNoEcf, ASaleCostsWhatThePrinterMadeOfItsItems)
{
    // Cut to cents, 5.0673 becomes 5.06, while rounding gives 5.07; 14.1645 becomes 14.16 either
    // way. The 0.127 kg line is therefore the one that shows whether the till takes over the
    // printer's arithmetic.
    ecf.arredondaSempreAMenor();
    banco.ExecutaSQL("UPDATE estoque SET iat = 'A'");
    publica();
    // 0.355 kg at 39.90 is 14.1645, and 0.127 kg 5.0673.
    vende({"0,355*6", "0,127*6", "1"});
    const std::vector<ItemDbf> itens = itensDaVenda();
    Currency soma;
    for (const ItemDbf& item : itens)
        soma += item.subtotal;
    EXPECT_EQ(soma, ecf.memoria().cupom.subtotal());
    EXPECT_EQ(venda.subtotal, soma);
    const int numero = venda.numero;
    pagaEmDinheiro();
    EXPECT_EQ(base.venda.localiza(&VendaDbf::codigo, numero)->valor, soma);
    EXPECT_EQ(ecf.memoria().totais["$Dinheiro"], soma);
}

TEST_F(ItensNoEcf, APrinterStartedAtTheFirstItemForgetsNoCustomer)
{
    DefineClienteDaVenda(caixa, {.cliente = 1});
    caixa.ecf.EcfDisponivel = false;
    vende({"1"});
    EXPECT_EQ(venda.cliente.codigo, 1);
}

TEST_F(ItensNoEcf, APrinterStartedAtTheFirstItemStillTellsOfACancellationCutShort)
{
    vende({"1"});
    const int numero = venda.numero;
    pagaEmDinheiro();
    // The disk says a cancellation of this number was under way and the printer has carried it
    // out, but the sale is not marked yet. Starting the printer for the next item must fill
    // cancelado.
    base.GravaUltreg("CANCELANDO", numero);
    ASSERT_TRUE(ecf.ecf_CancelaCupom());
    caixa.ecf.EcfDisponivel = false;
    vende({"2"});
    EXPECT_TRUE(base.venda.localiza(&VendaDbf::codigo, numero)->cancelado.isValid());
}

TEST_F(ItensNoEcf, APrinterThatIsOffIsNamedByWhateverNeedsIt)
{
    EcfVirtual::provoca(FalhaEcf::Desligada);
    const std::function<void()> operacoes[]{
        [&] { LancaProduto(pdv, "1"); },
        [&] {
            EfetuaSuprimento(caixa, {10, "Troco"});
        },
        [&] { RecebeTitulos(pdv); },
        [&] {
            operador.responde("Confirma emissão da Redução Z", true);
            ReducaoZ(pdv);
        },
    };
    for (const auto& operacao : operacoes) {
        // Emptied on each pass, so that ElementsAre demands exactly one message from each
        // operation.
        operador.mensagens.clear();
        Protege(operacao);
        EXPECT_THAT(operador.mensagens, ElementsAre("Falha na comunicação com ECF."));
        EXPECT_EQ(caixa.letreiro.superior, "Falha na comunicação com ECF.");
    }
    EcfVirtual::provoca(FalhaEcf::Nenhuma);
    ReiniciaPDV(pdv);
    EXPECT_EQ(caixa.letreiro.unica, "Caixa Disponível");
    vende({"1"});
}

TEST_F(ItensNoEcf, AnInterruptedSaleWaitsForThePrinterAndIsNotHiddenByWhatTheTillDoesMeanwhile)
{
    vende({"1", "2"});
    ReiniciaPDV(pdv);
    EcfVirtual::provoca(FalhaEcf::Desligada);
    operador.responde("Deseja restaurar", true);
    operador.responde("Deseja tentar novamente?", false);
    OfereceRestauracao(pdv);
    EXPECT_FALSE(OperacaoEmAndamento(caixa));

    EcfVirtual::provoca(FalhaEcf::Nenhuma);
    // Opening the drawer must not hide the pending sale from the next item. Product 3 is not
    // entered, because the restoration takes its place: the total is 30, from items 1 and 2, and 3
    // is sold after payment.
    AbreGaveta(caixa, "Troco");
    operador.responde("Deseja restaurar", true);
    EXPECT_THAT(falhaDe([&] { LancaProduto(pdv, "3"); }), Contem("foi restaurada"));
    EXPECT_EQ(tela.total, 30_rs);
    pagaEmDinheiro();
    vende({"3"});
}

TEST_F(ItensNoEcf, WhatThePrinterRefusesOfAnInterruptedSaleIsTriedAgainOrNamed)
{
    vende({"1", "2", "3", "4"});
    // The fault is a passing one, so a retry brings back all 4 items, while declining it keeps the
    // 2 already printed. False comes last, so the last message checked below is the one naming
    // products 3 and 4.
    for (const bool insiste : {true, false}) {
        ReiniciaPDV(pdv);
        // The coupon and its first two items come before.
        ecf.provocaPassageira(FalhaEcf::SemPapel, 3);
        operador.responde("Deseja restaurar", true);
        operador.responde("Deseja tentar novamente?", insiste);
        OfereceRestauracao(pdv);
        EXPECT_EQ(itensDaVenda().size(), insiste ? 4u : 2u);
        EXPECT_EQ(ecf.ecf_SubtotalCupom(), venda.subtotal);
    }
    EXPECT_THAT(operador.mensagens.last(), testing::AllOf(Contem("faltam"), Contem(nomeDe(3)), Contem(nomeDe(4))));
}

TEST_F(ItensNoEcf, AGrandTotalThatOurOwnCouponExplainsIsNoTampering)
{
    const QString antes = LeGravaIniUsoEcf("GT");
    vende({"1", "2"});
    DefineStatusConexao(Conexao::OffLine);
    LeGravaIniUsoEcf("GT", antes);
    EXPECT_TRUE(VerificaArquivoAuxiliarEcf(caixa, true));
    EXPECT_EQ(StrToCurr2(LeGravaIniUsoEcf("GT")), ecf.memoria().gt);

    // With 10 and 20 on the coupon the gap is now 30.01, one cent more than the open sale accounts
    // for, so the check must fail.
    LeGravaIniUsoEcf("GT", CurrToStr(ecf.memoria().gt - venda.subtotal - 0.01_rs));
    EXPECT_FALSE(VerificaArquivoAuxiliarEcf(caixa, true));
}

TEST_F(ItensNoEcf, ACouponAbandonedWhileThePrinterWasSilentGoesBeforeTheTotalsAreCompared)
{
    const QString antes = LeGravaIniUsoEcf("GT");
    vende({"1"});
    LeGravaIniUsoEcf("GT", antes);
    DefineStatusConexao(Conexao::OffLine);
    EcfVirtual::provoca(FalhaEcf::SemComunicacao);
    // A restart with a silent printer leaves product 1 on its coupon. The next sale must get rid
    // of that coupon first, so the subtotal is 20 and not 30.
    ReiniciaPDV(pdv);
    EcfVirtual::provoca(FalhaEcf::Nenhuma);
    vende({"2"});
    EXPECT_EQ(ecf.memoria().cupom.subtotal(), 20_rs);
    EXPECT_EQ(StrToCurr2(LeGravaIniUsoEcf("GT")), ecf.memoria().gt);
}

TEST_F(ItensNoEcf, AtTheStartOneQuestionTellsOfACouponThatOnlyASilentPrinterKnows)
{
    abreVenda({70});
    pago.ValorDN = 70;
    GravaFechamento(pdv);
    ASSERT_TRUE(OperacaoCupomEcf(caixa, OperacaoEcf::FechaCupom));
    base.ecfop.alteraOnde(&EcfOpDbf::coo, venda.coo, [](EcfOpDbf& cupom) { cupom.data = {}; });

    EcfVirtual::provoca(FalhaEcf::SemComunicacao);
    caixa.limpaVenda();
    // Replacing the whole struct imitates a till that has just started. It also drops the callback
    // set in the constructor, so reiniciaPDV is given again.
    caixa.ecf = {.EcfDesligado = false, .impressora = std::make_shared<EcfVirtual>(), .reiniciaPDV = [this] {
                     ReiniciaPDV(pdv);
                 }};
    operador.responde("uma venda paga cujo cupom só ele sabe", false);
    EXPECT_THROW(ConcluiFechamentoInterrompido(pdv), Abortado);
    ReiniciaPDV(pdv);
    EXPECT_THAT(operador.mensagens, ElementsAre());
    EXPECT_EQ(caixa.letreiro.superior, "Falha na comunicação com ECF.");

    EcfVirtual::provoca(FalhaEcf::Nenhuma);
    ConcluiFechamentoInterrompido(pdv);
    EXPECT_TRUE(operador.viu("Ela está paga e o seu cupom foi emitido."));
}

TEST_F(ItensNoEcf, WithYesterdaysReductionPendingNoMoneyMovesUnprintedAndAfterItTheTillSells)
{
    // Taken before the clock goes back, so that today can be put back after yesterday's sale.
    const QDateTime hoje = Agora();
    AjustaRelogio(hoje.addDays(-1));
    vende({"1"});
    pagaEmDinheiro();
    AjustaRelogio(hoje);
    for (const auto& operacao : {RecebeTitulos, SolicitaDevolucao})
        EXPECT_THAT(falhaDe([&] { operacao(pdv); }), Contem("AGUARDANDO A EMISSÃO DA REDUÇÃO Z."));
    operador.responde("É a de um dia anterior. Depois dela o caixa volta a vender.", true);
    ReducaoZ(pdv);
    EXPECT_EQ(caixa.letreiro.inferior, "O CAIXA PODE VENDER.");
    vende({"1"});
}
