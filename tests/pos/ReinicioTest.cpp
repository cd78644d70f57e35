/*
 * Checks the till between sales: the banner it shows when idle, the annulled sale that a reset
 * exports, the end of contingency and the payment species that are blocked. The first three tests
 * prepare the till's state, call ReiniciaPDV and look at the screen or the central tables. The
 * last two call the probe of the authority and the plan functions directly, moving the clock or
 * the connection status themselves.
 */
#include "pos/Reinicio.h"

#include "core/Dados.h"
#include "core/Telas.h"
#include "nfce/support/SefazDeTeste.h"
#include "platform/Relogio.h"
#include "pos/PlanoDaVenda.h"
#include "pos/pagamento/CancelamentoVenda.h"
#include "pos/support/TesteComPdv.h"
#include "pos/support/VendaGravada.h"
#include "support/CaboDeRede.h"
#include "till_state/RotinasCaixa.h"

using testing::ElementsAre;

using Reinicio = TesteComPdv;

TEST_F(Reinicio, TheIdleTillSaysWhetherItCanSell)
{
    EXPECT_EQ(tela.letreiros.last(), "Caixa Disponível");
    StatusCaixaAberto(caixa, 0);
    ReiniciaPDV(pdv);
    EXPECT_EQ(tela.letreiros.last(), "CAIXA FECHADO");
}

TEST_F(Reinicio, AnAnnulledSaleThatCannotBeExportedIsReportedOnce)
{
    int avisos = 0;
    RegistraTela<TelaMsgErroExportacao>([&](const auto&) { ++avisos; });
    GravaVendaOffLine(caixa, {.itens = {{1, 1, 10}}, .pagamentos = {{"DN", 10}}});
    // The check refuses any new sale of positive value, while NOT VALID spares the rows already
    // there, so the ALTER itself cannot fail on them.
    banco.ExecutaSQL("ALTER TABLE venda ADD CHECK (valor < 0) NOT VALID");
    base.GravaUltreg(registroDaAnulada, 1);
    for (int venda = 1; venda <= 3; ++venda)
        ReiniciaPDV(pdv);
    EXPECT_EQ(avisos, 1);
}

TEST_F(Reinicio, AnAnnulledSaleIsExportedBeforeABacklogThatKeepsNobodyWaiting)
{
    int venda = 0;
    // The loop ends when the number answered reaches 3, which leaves three sales on the till and
    // the last of them in venda.
    while (venda < 3)
        venda = GravaVendaOffLine(caixa, {.itens = {{1, 1, 10}}, .pagamentos = {{"DN", 10}}});
    base.venda.alteraOnde(&VendaDbf::codigo, venda, [](VendaDbf& linha) { linha.cancelado = Agora(); });
    base.GravaUltreg(registroDaAnulada, venda);
    CaboDeRede cabo(endereco);
    banco.conecta(cabo.endereco());
    // On a line this slow the reset may carry just the annulled sale across. The other two stay on
    // the till until the explicit export below.
    cabo.atrasa(std::chrono::milliseconds(40));
    ReiniciaPDV(pdv);
    cabo.atrasa({});
    EXPECT_THAT(linhas("SELECT count(*), count(cancelado) FROM venda"), ElementsAre("1|1"));
    EXPECT_TRUE(base.vendasSoAquiDesde());

    ExportaMovimento(caixa, true);
    EXPECT_THAT(linhas("SELECT count(*), count(cancelado) FROM venda"), ElementsAre("3|1"));
    EXPECT_FALSE(base.vendasSoAquiDesde());
}

TEST_F(Reinicio, ContingencyEndsOnlyWhenTheAuthorityIsBackInService)
{
    SefazDeTeste sefaz;
    sefaz.configuraCaixa(banco);
    publica();
    sefaz.foraDoAr();
    pdv.NFCeCaixa.atuStatContingencia(true);
    // Each call moves the clock on from where the last one left it, to 4, 5 and 8 minutes in all.
    // The authority is back after the fourth, yet the probe at 5 must not end the contingency, and
    // the one at 8 must.
    const auto aposMinutos = [this](int minutos) {
        AjustaRelogio(Agora().addSecs(minutos * 60));
        pdv.NFCeCaixa.sondaSefaz();
        return tela.contingencia;
    };
    EXPECT_TRUE(aposMinutos(4));
    sefaz.normal();
    EXPECT_TRUE(aposMinutos(1)) << "it asked too soon";
    EXPECT_FALSE(aposMinutos(3));
}

TEST_F(Reinicio, ThePlanAndTheSegmentBothBlockSpecies)
{
    configura("Ecf_PlanoVeAtivo", "TRUE");
    // The two tables read in opposite ways: in the plan a 0 blocks, as for tk, while in the
    // segment a 1 blocks, as for ch.
    banco.ExecutaSQL(
        "UPDATE at_planove SET dn = '1', tk = '0', cr = '1', ch = '1', ct = '1', cc = '1' WHERE codigo = 1");
    banco.ExecutaSQL(
        "UPDATE clisegto SET ch = '1', cc = '0' WHERE codigo = (SELECT segto FROM cliente WHERE codigo = 1)");
    publica();
    caixa.venda.cliente.segmento = banco.escalar("SELECT segto FROM cliente WHERE codigo = 1").inteiro();
    for (const Conexao modo : {Conexao::OnLine, Conexao::OffLine}) {
        DefineStatusConexao(modo);
        // In the second round plan 1 is still loaded from the first, so this also shows that a
        // failed load leaves no earlier plan in force.
        EXPECT_THAT(falhaDe([&] { CarregaPlanoVenda(caixa, 77); }), Contem("nº 77 não encontrado"));
        EXPECT_THAT(falhaDe([&] { DefineEspeciesBloqueadas(caixa); }), Contem("plano não foi carregado"));
        CarregaPlanoVenda(caixa, 1);
        DefineEspeciesBloqueadas(caixa);
        const PorEspecie<bool>& b = caixa.venda.especiesBloqueadas;
        EXPECT_TRUE(b.TK && b.CH && !b.DN && !b.CC);
    }
}
