#include "finance/Credito.h"
#include "fiscal_devices/support/CartoesDeTeste.h"
#include "fiscal_devices/support/TesteComEcf.h"
#include "pos/forms/pagamento/FormFormaPagto.h"
#include "pos/forms/pagamento/TelasDePagamento.h"
#include "pos/pagamento/CancelamentoVenda.h"
#include "pos/pagamento/FechamentoVenda.h"
#include "pos/support/TesteComPagamento.h"
#include "simulators/devices/CriaDispositivos.h"
#include "support/Tela.h"

using testing::ElementsAre;

class FechamentoComCartao : public TesteComPagamento, public testing::WithParamInterface<Operadora> {
protected:
    FechamentoComCartao() { pdv.dispositivos.tef = CriaClienteTef(caixa, dialogos); }

    CartoesDeTeste cartoes{caixa, GetParam()};
    DialogosTefDeTeste dialogos;
};

INSTANTIATE_TEST_SUITE_P(Pos, FechamentoComCartao, testing::Values(Operadora::Discado, Operadora::Cappta));

TEST_P(FechamentoComCartao, AnApprovedCardOutlivesAFailedSaveAndIsChargedOnce)
{
    const int numero = abreVenda({100});
    const int credito = NovoCreditoCliente(banco, {.cliente = consumidorSemCadastro, .valor = 40});
    pago.CreditosVenda = {{.numero = credito, .valor = 40}};
    pago.ValorCR = 40;
    FinalizaVendaPDV(pdv, "CT");
    QuitaCreditoCliente(banco, credito, "02-000001", 40);
    EXPECT_THROW(FinalizaVendaPDV(pdv), Abortado);
    EXPECT_EQ(cartoes.cobrado(), 0);
    EXPECT_EQ(pago.ValorCT, 60);

    pago.ValorDN = 40;
    fecha();
    EXPECT_THAT(linhasDe(numero), ElementsAre("CT 60,00", "DN 40,00"));
    EXPECT_EQ(std::tuple(cartoes.cobrado(), cartoes.pendente()), std::tuple(60, 0));
}

class FechamentoComDispositivos : public TesteComPagamento {
protected:
    DialogosTefDeTeste dialogos;
};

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

    ecf.provocaPassageira(FalhaEcf::SemPapel);
    EXPECT_THROW(CancelaUltimaVenda(pdv), Abortado);
    EXPECT_EQ(base.movpdv.ultima()->movto, "VE");
    EXPECT_TRUE(CancelaUltimaVenda(pdv));
    EXPECT_EQ(base.ecfop.ultima()->movto, "NC");
}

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
    EXPECT_EQ(cupons[0].movto + cupons[1].movto, "NCRV");
}
