/*
 * Decides which lot a line of goods comes from and who must agree to it. DistribuicaoDeLotes
 * offers the lots as rows with one preselected, the test fills in quantities, and finaliza checks
 * them and adds them to ListasDeLancamento. Those lists hold what earlier lines took from each
 * lot, so one line affects the next until a line is withdrawn. Where a rule needs a supervisor,
 * the simulated operator is given the answer beforehand.
 */
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "platform/Relogio.h"
#include "stock/Lancamento.h"
#include "stock/TelasDeEstoque.h"
#include "support/TesteComLoja.h"

namespace {

constexpr int supervisor = LojaDemonstracao::supervisor;

class Lotes : public TesteComLoja {
protected:
    Lotes() { GravaConfig("EST_LOTE", "TRUE"); }

    /// Sells the whole quantity from the lot in that row.
    void vende(Currency quant, int linha)
    {
        DistribuicaoDeLotes lotes(banco, listas, iogurte, {.quant = -quant}, 0);
        lotes.selecionado = linha;
        lotes.lotes[linha].quant = quant;
        lotes.finaliza();
    }

    // Shared by all calls within a test: what vende takes here lowers what the next call may take,
    // though no stock has been posted.
    ListasDeLancamento listas;
    const b_CheckCadEstoque iogurte{.codigo = 9, .lote = true};
};

TEST_F(Lotes, TheLaterLotNeedsASupervisorUntilTheEarlierIsUsedUp)
{
    // Row 0 is lot 1 with 10 and row 1 is lot 2 with 20. A quantity of 25 exceeds either lot but
    // not the 30 of both, so the message advises splitting it; 50 exceeds both and gets other
    // advice.
    EXPECT_EQ(falhaDe([&] { vende(25, 1); }),
              "Quantidade lançada maior que a disponível.\nLance o item em partes, uma de cada lote.");
    EXPECT_EQ(falhaDe([&] { vende(12, 0); }),
              "Quantidade lançada maior que a disponível.\nLance o item em partes, uma de cada lote.")
        << "the other lot has as many, but needs a supervisor";
    EXPECT_EQ(
        falhaDe([&] { vende(50, 0); }),
        "Quantidade lançada maior que a disponível.\nSe a mercadoria está aí, finalize a compra dela, ou conte-a em "
        "Retaguarda, Estoque, Balanço.");
    // The 0 stands for a release that no supervisor gives. The line must then fail and leave the
    // lists untouched.
    operador.liberara("Há lote com vencimento anterior ao selecionado.", 0);
    EXPECT_EQ(falhaDe([&] { vende(5, 1); }), "Operação não confirmada.");
    EXPECT_TRUE(listas.ListaLotesProduto.isEmpty());
    operador.liberara("vencimento anterior", supervisor);
    vende(5, 1);
    EXPECT_EQ(listas.LoteAtual.nome, "L002");

    // Once the earlier lot's 10 are taken, the later one goes through without a question. One more
    // from lot 1 fails until a unit is withdrawn from the lists.
    vende(10, 0);
    vende(5, 1);
    EXPECT_EQ(falhaDe([&] { vende(1, 0); }), "Quantidade lançada maior que a disponível.");
    est_RetiraLoteItem(listas, {.codigo = 9, .lote = 1, .quant = 1});
    vende(1, 0);
    GravaConfig("Est_LoteNegativo", "TRUE");
    vende(1, 0);
    // Lot 1 comes to 10 - 1 + 1 + 1 = 11, one beyond its stock, which the key just set allows. Lot
    // 2 comes to 5 + 5 = 10.
    EXPECT_EQ(listas.ListaLotesProduto[9], (QMap<int, Currency>{{1, 11}, {2, 10}}));
}

TEST_F(Lotes, AnEarlierLotIsNoticedOnlyWhileItIsGoodAndKeepsSomething)
{
    struct Caso {
        QList<Currency> lancados;
        const char* validade;
        bool pergunta;
    };
    // Taking 10 empties the earlier lot, so nothing is asked; taking 1 leaves 9 that should go
    // first. A lot that expires today no longer counts as good: it raises no question and the
    // second row is preselected.
    const Caso casos[] = {
        {{10, 2}, "current_date + 30", false},
        {{1, 11}, "current_date + 30", true},
        {{0, 5}, "current_date", false},
        {{10, 0}, "current_date", false},
    };
    for (const Caso& caso : casos) {
        banco.ExecutaSQL(Sql("UPDATE estlote SET dtvalid =") + caso.validade + "WHERE codigo = 1");
        // What the previous case took must be cleared, or the earlier lot would seem used up.
        listas = {};
        const PedidoDeLote saida{.seq = 1, .quant = -(caso.lancados[0] + caso.lancados[1])};
        DistribuicaoDeLotes lotes(banco, listas, iogurte, saida, 0);
        EXPECT_EQ(lotes.selecionado, caso.validade == QString("current_date") ? 1 : 0);
        for (int i = 0; i < 2; ++i)
            lotes.lotes[i].quant = caso.lancados[i];
        if (caso.pergunta)
            operador.liberara("Há lote com vencimento anterior ao selecionado.", supervisor);
        lotes.finaliza();
    }
}

TEST_F(Lotes, WithTheKeyAnExpiredLotIsSoldOnlyOnceReleased)
{
    // The clock stands at noon of the lot's last day, which already counts as expired.
    AjustaRelogio(QDateTime({2027, 1, 5}, {12, 0}));
    banco.ExecutaSQL("UPDATE estlote SET dtvalid = '2027-01-05' WHERE codigo = 1");
    // The last argument is the lot of the line before, which keeps lot 1 on offer although it has
    // expired.
    const auto toma = [&](bool vende) {
        DistribuicaoDeLotes lotes(banco, listas, iogurte, {.quant = -1, .vende = vende}, 1);
        lotes.lotes[0].quant = 1;
        lotes.finaliza();
    };
    toma(true);
    GravaConfig("EstLoteVencidoBloquear", "TRUE");
    toma(false);
    operador.liberara("Lote vencido em 05/01.", 0);
    EXPECT_EQ(falhaDe([&] { toma(true); }), "Operação não confirmada.");
    operador.liberara("Lote vencido em 05/01.", supervisor);
    toma(true);
    // Three of the four calls went through: the sale before the key was set, the exit that is no
    // sale, and the released sale. The refused one left nothing.
    EXPECT_EQ(listas.ListaLotesProduto[9], (QMap<int, Currency>{{1, 3}}));
}

TEST_F(Lotes, AWriteOffBeginsWithWhatHasExpiredAndAllElseWithWhatIsGood)
{
    struct Caso {
        bool baixa;
        int anterior;
        int tomado; ///< Of the expired lot's ten, by earlier lines.
        int oferecido;
        Currency quant = -1;
    };
    // An ordinary line is offered good lot 2 unless the line before used lot 1. A write-off is
    // offered expired lot 1 even after a line from lot 2, until its 10 are taken. The last three
    // cases repeat this for goods coming in.
    const Caso casos[] = {{false, 0, 0, 2}, {false, 1, 0, 1},    {true, 0, 0, 1},     {true, 2, 3, 1},
                          {true, 0, 10, 2}, {false, 0, 0, 2, 1}, {false, 1, 0, 1, 1}, {true, 0, 0, 1, 1}};
    banco.ExecutaSQL("UPDATE estlote SET dtvalid = current_date - 3 WHERE codigo = 1");
    for (const Caso& caso : casos) {
        listas.ListaLotesProduto[9] = {{1, caso.tomado}};
        const DistribuicaoDeLotes lotes(banco, listas, iogurte, {.quant = caso.quant, .baixa = caso.baixa},
                                        caso.anterior);
        EXPECT_EQ(lotes.lotes.at(lotes.selecionado).lote, caso.oferecido) << (&caso - casos);
    }
}

TEST_F(Lotes, AnExitGoesOnToAGoodLotWithSomeLeftAndGoodsComeBackToTheirOwn)
{
    struct Caso {
        Currency quant;
        QMap<int, Currency> tomado;
        int anterior;
        QList<int> vendidos;
        int oferecido;
    };
    // The first has expired, the second is the first to expire.
    const int terceiro = est_CadastraLote(banco, 9, {.nome = "L003", .dtValid = Hoje().addDays(900)});
    est_LancaEstoque(banco, {.codigo = 9, .movto = "CO", .quant = 30, .lote = terceiro});
    banco.ExecutaSQL("UPDATE estlote SET dtvalid = current_date - 3 WHERE codigo = 1");
    // An exit stays with the previous lot while 1 unit is left, even if it needs 5, and moves on
    // at 0; with every good lot used up it stays where it was. Goods coming back go to the lot
    // they were sold from, even an expired one; of two such lots, the first to expire is offered,
    // and an unknown lot is ignored.
    const Caso casos[] = {{-5, {{2, 20}}, 2, {}, terceiro},
                          {-5, {{2, 19}}, 2, {}, 2},
                          {-5, {{2, 20}, {terceiro, 30}}, terceiro, {}, terceiro},
                          {5, {}, terceiro, {1}, 1},
                          {5, {}, 0, {terceiro, 2}, 2},
                          {5, {}, 0, {77}, 2}};
    for (const Caso& caso : casos) {
        listas.ListaLotesProduto[9] = caso.tomado;
        const DistribuicaoDeLotes lotes(banco, listas, iogurte, {.quant = caso.quant, .vendidos = caso.vendidos},
                                        caso.anterior);
        EXPECT_EQ(lotes.lotes.at(lotes.selecionado).lote, caso.oferecido) << (&caso - casos);
    }
}

TEST_F(Lotes, AnotherStoresLotIsNeitherOfferedNorWaitedFor)
{
    GravaConfig("Est_exibeQuantConAuxTotFil", "TRUE");
    // Lot 1 expires first but now lies in store 2. It must not appear as a row, and selling lot 2
    // must not ask about an earlier lot.
    banco.ExecutaSQL("UPDATE estqt SET codfil = 2 WHERE lote = 1");
    DistribuicaoDeLotes lotes(banco, listas, iogurte, {.quant = -1}, 0);
    ASSERT_EQ(lotes.lotes.size(), 1);
    lotes.lotes[0].quant = 1;
    lotes.finaliza();
    EXPECT_EQ(listas.LoteAtual.nome, "L002");
}

TEST_F(Lotes, ADisplayLotNeedsASupervisorWhoHoldsThatRight)
{
    banco.ExecutaSQL("UPDATE estlote SET flagbloqvenda = '1' WHERE codigo = 1");
    operador.liberara("Lote de mostruário", supervisor);
    vende(1, 0);

    // The same supervisor loses this one right, so the release that worked above is now refused
    // and the restricted area notice appears.
    Usuario usuario = *CarregaUsuario(banco, supervisor);
    usuario.direitos.proibe("nDavLiberarLoteMostruario");
    GravaUsuario(banco, usuario);
    operador.liberara("Lote de mostruário", supervisor);
    EXPECT_EQ(falhaDe([&] { vende(1, 0); }), "Operação não confirmada.");
    EXPECT_TRUE(operador.viu("Área Restrita"));
}

TEST_F(Lotes, ADisplayLotIsNoticedAlsoWhenAnotherRowIsSelected)
{
    banco.ExecutaSQL("UPDATE estlote SET flagbloqvenda = '1' WHERE codigo = 2");
    // Row 0 is the one selected, but row 1, the display lot, gives 2 of the 5. The check has to
    // look at the quantities and not at the selection.
    DistribuicaoDeLotes lotes(banco, listas, iogurte, {.quant = -5}, 0);
    lotes.lotes[0].quant = 3;
    lotes.lotes[1].quant = 2;
    operador.liberara("Lote de mostruário", 0);
    EXPECT_EQ(falhaDe([&] { lotes.finaliza(); }), "Operação não confirmada.");
}

TEST_F(Lotes, ALotIsRegisteredOnceForAllStores)
{
    // The name is trimmed and put in capitals before it is compared, so " novo" and "NOVO" are the
    // same lot.
    const int lote = est_CadastraLote(banco, 9, {.nome = " novo"});
    EXPECT_EQ(est_CadastraLote(banco, 9, {.nome = "NOVO"}), lote);
    EXPECT_TRUE(operador.viu("Lote já cadastrado."));
    // In another store the lot keeps its code and gains a balance row there.
    SessaoAtual().filial.codigo = 2;
    EXPECT_EQ(est_CadastraLote(banco, 9, {.nome = "NOVO"}), lote);
    EXPECT_EQ(linhas({"SELECT codfil FROM estqt WHERE lote = $1 ORDER BY 1", {lote}}), (QStringList{"1", "2"}));
    EXPECT_EQ(est_PegaDadosLote(banco, lote)->nome, "NOVO");
    EXPECT_FALSE(est_PegaDadosLote(banco, 99));
}

TEST_F(Lotes, AProductWithoutLotsOrSizesIsConfirmedWithoutADialog)
{
    GravaConfig("Est_GradeCor", "TRUE");
    b_CheckCadEstoque cafe{.codigo = 1};
    // A lot left over from the line before must be cleared to 0, or it would be attached to a
    // product that has none.
    listas.LoteAtual.lote = 2;
    EXPECT_TRUE(est_SolicitaLote(banco, listas, cafe, {.quant = -1}));
    EXPECT_EQ(listas.LoteAtual.lote, 0);
    EXPECT_TRUE(est_SolicitaGradeCorReferencia(banco, listas, cafe, 0, 1));
    EXPECT_TRUE(est_SolicitaGradeCorComposto(banco, cafe, 1));
    EXPECT_THAT(falhaDe([&] { (void)est_SolicitaLote(banco, listas, cafe, {.flagQt = "X"}); }), Contem("FlagQt"));
}

} // namespace
