/*
 * Checks the till's state: the keyboard display, the running total, the movement date, the open
 * period, the price table, the instalment limits and the passage between on-line and off-line.
 * Tests on EstadoDoCaixa work with the till's local base, while those on ModoDoCaixa have a server
 * database whose connection they close, cut and restore. The operator's answers are scripted
 * through operador before the call that asks for them.
 */
#include "core/Sessao.h"
#include "platform/Relogio.h"
#include "support/CaboDeRede.h"
#include "till_state/LiberacaoSupervisor.h"
#include "till_state/Modo.h"
#include "till_state/RotinasCaixa.h"
#include "till_state/support/TesteComCaixa.h"

using testing::ElementsAre;

namespace {

using EstadoDoCaixa = TesteComCaixaSemBanco;
using ModoDoCaixa = TesteComCaixa;

struct VisorGravado : VisorTeclado {
    void GoToXY(int linha, int) override { atual = linha - 1; }
    void DispStr(const QString& texto) override { linhas[atual] = texto; }

    int atual = 0;
    QString linhas[2];
};

TEST_F(EstadoDoCaixa, AMessageTakesOneLineOrTwoAndIsCentredOnTheKeyboard)
{
    configuraPDV("PDVTECLADO", " gertec 44 dis");
    // caixa.visor owns the object after reset; the plain pointer is kept to read what was shown
    // and is valid only until the visor is replaced.
    auto* visor = new VisorGravado;
    caixa.visor.reset(visor);

    MostraMensagemPDV(caixa, " TROCO ", QString(45, 'x'));
    // The text is trimmed first: 16 spaces, the 5 letters of TROCO and 19 spaces fill the 40
    // columns. The second text has 45 characters and is cut to 40.
    EXPECT_THAT(visor->linhas, ElementsAre(QString(16, ' ') + "TROCO" + QString(19, ' '), QString(40, 'x')));
    EXPECT_EQ(caixa.letreiro.superior, "TROCO");
    MostraMensagemPDV(caixa, "Caixa Disponível", " ");
    EXPECT_EQ(caixa.letreiro, Letreiro{.unica = "Caixa Disponível"});
    EXPECT_EQ(visor->linhas[1], QString(40, ' '));
}

TEST_F(EstadoDoCaixa, TheTotalTakesTheCustomersDiscountAndTheAutomaticSurcharge)
{
    SomaSubtotalVenda(caixa, 99.866_rs);
    SomaSubtotalVenda(caixa, 0.126_rs);
    // Each amount is rounded to cents before it is added: 99.87 + 0.13 = 100.00. Rounding only the
    // sum, 99.992, would give 99.99.
    EXPECT_EQ(tela.total, 100_rs);

    configura("PdvAcresAuto", "10");
    caixa.venda.subtotalDescontavel = 50.10_rs;
    caixa.venda.cliente.desconto = 5;
    caixa.pagamento = {.ValorDN = 1, .ValorCC = 2, .ParcelasCarteira = {{Hoje(), 2}}};
    ZeraTotaisEspecies(caixa);
    SomaSubtotalVenda(caixa, 0);
    // The discount of 5% falls on the discountable 50.10 only: 2.505, taken as 2.51. The surcharge
    // of 10% falls on the whole 100. So 100 + 10 - 2.51 = 107.49.
    EXPECT_EQ(tela.total, 107.49_rs);
    EXPECT_EQ(TotalEspeciesPagto(caixa.pagamento), 0);
    EXPECT_TRUE(caixa.pagamento.ParcelasCarteira.isEmpty());

    // While a payment is being received, the total is not the sum of a sale's items, and clearing
    // the payment forms must leave it at 30.
    caixa.venda.modoRecebimento = true;
    caixa.venda.total = 30;
    ZeraTotaisEspecies(caixa);
    EXPECT_EQ(caixa.venda.total, 30);
}

TEST_F(EstadoDoCaixa, TheMovementTakesTheChosenDateThePrintersClockOrOurs)
{
    const QDate doEcf(2020, 1, 1), escolhida(2021, 2, 2), nossa(2022, 3, 3);
    AjustaRelogio(QDateTime(nossa, {12, 0}));
    const auto dia = [&] { return AtualizaDataHoraMovimento(caixa), caixa.dataHoraMovimento.date(); };
    // The chosen date is set from the start, so the expectations before AlterarDataMovto also show
    // that it is ignored without that setting.
    caixa.dataMovimento = escolhida;
    caixa.relogioEcf = [&] { return doEcf.startOfDay(); };
    EXPECT_EQ(dia(), nossa);
    caixa.ecf.EcfDesligado = false;
    EXPECT_EQ(dia(), doEcf);
    // A printer that does not answer must not stop the movement: the error is absorbed and the
    // till's own date is used.
    caixa.relogioEcf = []() -> QDateTime { throw Erro("desligada"); };
    EXPECT_EQ(dia(), nossa);
    configuraPDV("AlterarDataMovto", "TRUE");
    EXPECT_EQ(dia(), escolhida);
}

TEST_F(EstadoDoCaixa, TheOpenPeriodOutlivesTheProgramAndNoSaleNumberRepeats)
{
    EXPECT_FALSE(StatusCaixaAberto(caixa));
    EXPECT_TRUE(StatusCaixaAberto(caixa, 12));
    // A second Caixa has none of the first one's memory, so the 12 can only come from what was
    // stored. Passing 0 closes the period.
    EXPECT_EQ(Caixa(BancoCentral()).controle(), 12);
    EXPECT_FALSE(StatusCaixaAberto(caixa, 0));

    {
        // The group ends without confirma, so what was written while drawing the number is undone.
        // The number is then used in a row, and the next one drawn must still be higher.
        GrupoDeGravacao falhou(base);
        caixa.venda.numero = ProximoNumeroVenda(caixa);
    }
    base.movpdv.inclui({.codigo = caixa.venda.numero});
    EXPECT_EQ(ProximoNumeroVenda(caixa), caixa.venda.numero + 1);
}

TEST_F(EstadoDoCaixa, ThePriceTableIsTheOneAskedForOrTheTillsOwn)
{
    base.planove.inclui({.codigo = 4, .nome = "ATACADO", .descacresi = 10});
    configuraPDV("TabPrecoPadrao", "4");
    DefineTabelaPrecoPDV(caixa, 0);
    // TabPrecoPadrao already names table 4, but it has no effect until AtTabPreco is on.
    EXPECT_EQ(caixa.venda.tabelaPreco.codigo, 0);
    configura("AtTabPreco", "TRUE");
    DefineTabelaPrecoPDV(caixa, 0);
    // No table has code 99, and the till still ends with its own table, 4.
    DefineTabelaPrecoPDV(caixa, 99);
    EXPECT_EQ(caixa.venda.tabelaPreco.descAcres, 10);
    EXPECT_EQ(tela.tabelaPreco, "4.ATACADO");
}

TEST_F(EstadoDoCaixa, MoreInstalmentsThanThePlansNeedASupervisorUpToItsSecondLimit)
{
    // Up to 2 instalments pass freely, 3 and 4 need a supervisor, and 5 is refused without asking.
    // A negative count gives 0.
    caixa.venda = {.maxParcelas = 2, .maxParcelasSupervisor = 4};
    EXPECT_EQ(VerificaParcelasPlano(caixa, -1), 0);
    EXPECT_EQ(VerificaParcelasPlano(caixa, 2), 2);
    EXPECT_EQ(falhaDe([&] { VerificaParcelasPlano(caixa, 5); }),
              "Número de parcelas excede ao permitido.\nO máximo é 4.");
    // A release by 0 counts as a refusal. A release by 7 lets the plan through, and the 7 is kept
    // in the sale.
    operador.liberara("Parcelamento acima", 0);
    EXPECT_EQ(falhaDe([&] { VerificaParcelasPlano(caixa, 3); }), "Solicitação não confirmada.");
    operador.liberara("Parcelamento acima", 7);
    EXPECT_EQ(VerificaParcelasPlano(caixa, 4), 4);
    EXPECT_EQ(caixa.venda.liberacaoSupervisor, 7);
}

TEST_F(ModoDoCaixa, GoingOffLineUndoesTheOpenTransaction)
{
    {
        Transacao venda(banco);
        banco.ExecutaSQL("DELETE FROM ipromoc");
        AtivaModoOffLine(caixa);
        // The connection was closed inside the transaction, so confirming must fail and not pass
        // for a success; the count further down shows that the rows are still there.
        EXPECT_THROW(venda.confirma(), ConexaoPerdida);
    }
    EXPECT_TRUE(UsaBaseOffLine() && tela.offLine && !banco.conectado());
    // The clock is set 25 years ahead to show that connecting corrects the till's date.
    AjustaRelogio(Agora().addYears(25));
    EXPECT_TRUE(ConectaServidor(caixa));
    EXPECT_EQ(Hoje(), QDate::currentDate()) << "a till started without the server may have any date";
    // ConectaServidor only restores the connection; the till stays off-line until the mode is
    // changed.
    EXPECT_FALSE(EstaOnLine());
    EXPECT_GT(banco.escalar("SELECT count(*) FROM ipromoc").inteiro(), 0);
    // The server process number identifies the connection: the same number after a second call
    // means that the open one was reused.
    const int conexao = banco.escalar("SELECT pg_backend_pid()").inteiro();
    EXPECT_TRUE(ConectaServidor(caixa));
    EXPECT_EQ(banco.escalar("SELECT pg_backend_pid()").inteiro(), conexao) << "a new one is slow at first";
}

TEST_F(ModoDoCaixa, ALostServerPutsItOffLineAndOnlyTheMenuBringsItBack)
{
    CaboDeRede cabo(endereco);
    // Moves the central connection onto the cable, so that cutting it affects the till as a
    // network failure would.
    banco.conecta(cabo.endereco());
    {
        Transacao venda(banco);
        cabo.fica(CaboDeRede::Estado::Cortado);
        AtivaModoOffLine(caixa);
    }
    // The cable is still cut, so accepting the question fails: the till stays off-line and the
    // menu goes on offering the way back.
    operador.responde("On-Line ?", true);
    AlternaModoOffLine(caixa);
    EXPECT_THAT(operador.mensagens,
                ElementsAre(Contem("Falha na transação atual."), Contem("Não foi possível acessar")));
    EXPECT_EQ(tela.legendaDoModo, "Modo On-Line");

    cabo.fica(CaboDeRede::Estado::Ligado);
    operador.responde("On-Line ?", true);
    AlternaModoOffLine(caixa);
    EXPECT_TRUE(EstaOnLine() && !tela.offLine);
    operador.responde("Modelo Off-Line?", true);
    AlternaModoOffLine(caixa);
    EXPECT_FALSE(EstaOnLine());

    // The state is forced to on-line over a dead cable, so the till has to find out by itself that
    // the server is gone.
    DefineStatusConexao(Conexao::OnLine);
    cabo.fica(CaboDeRede::Estado::Cortado);
    EXPECT_FALSE(ConectaServidor(caixa));
    EXPECT_THAT(operador.mensagens.last(), Contem("Off-Line, Modo On-Line"));
}

TEST_F(ModoDoCaixa, TheCashierIsToldOnceThatTheServerIsGoneAndHowToComeBack)
{
    PassaAoModoOffLine(caixa);
    PassaAoModoOffLine(caixa);
    EXPECT_THAT(operador.mensagens, ElementsAre(Contem("Off-Line, Modo On-Line")));
    EXPECT_THAT(falhaDe([&] { ExigeServidor(caixa); }), Contem("Off-Line, Modo On-Line"));
}

TEST_F(ModoDoCaixa, ItComesBackOnlyToADatabaseThatSuitsItAndThenKnowsItsStore)
{
    // This connection of its own stays open while the till's is closed, so the test can change the
    // version in between.
    Banco escritorio(endereco);
    escritorio.ExecutaSQL("INSERT INTO filiais (codigo, nome) VALUES (2, 'OUTRA')");
    const QString versao = AcessaFlagDB(escritorio, "VERSAO");
    // Started without the server, it knows its store from the package alone.
    AtivaModoOffLine(caixa);
    // Cleared on purpose: with a second store in the database, FiltrarPorFilial can hold at the
    // end only if coming back loads this again.
    SessaoAtual().multiLojas = false;
    const auto volta = [&](const QString& versaoDoBanco) {
        AcessaFlagDB(escritorio, "VERSAO", versaoDoBanco);
        operador.mensagens.clear();
        operador.responde("On-Line ?", true);
        AlternaModoOffLine(caixa);
        return operador.mensagens.join('\n');
    };
    EXPECT_THAT(volta("1"), Contem("mais antiga"));
    EXPECT_THAT(volta("99"), Contem("mais nova"));
    EXPECT_TRUE(!EstaOnLine() && !banco.conectado() && tela.offLine);
    EXPECT_EQ(volta(versao), "");
    EXPECT_TRUE(EstaOnLine() && FiltrarPorFilial());
}

TEST_F(ModoDoCaixa, ALockIsNeverWaitedForLongerThanTheOutermostScopeAllows)
{
    const auto limite = [&] { return banco.escalar("SELECT current_setting('lock_timeout')").texto(); };
    const SemEsperarTravas comFila(banco, std::chrono::milliseconds(100));
    // SeServidorLivre runs inside a scope that already set 100 ms. It must neither change that
    // limit nor clear it on leaving.
    SeServidorLivre(banco, [&] { EXPECT_EQ(limite(), "100ms"); });
    EXPECT_EQ(limite(), "100ms");
}

} // namespace
