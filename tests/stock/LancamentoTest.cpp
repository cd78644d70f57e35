/*
 * Posts stock movements against a real database and compares three things: the ledger in razaloja,
 * the balances in estqt and the inventory rebuilt for a past day. A movement goes through
 * est_LancaEstoque, which writes the ledger row and moves the balance of the place named in it. A
 * posting may be told, inside its transaction, that the goods moved at an earlier moment, and
 * counts ('BL') made since then decide whether the balance still changes. Production, kits, lots,
 * sizes and purchase costs are checked on top of that same path.
 */
#include "stock/Lancamento.h"

#include "core/Configuracao.h"
#include "platform/Arquivos.h"
#include "stock/Contagens.h"
#include "stock/Inventario.h"
#include "stock/Locais.h"
#include "stock/Producao.h"
#include "stock/Saldos.h"
#include "support/ProdutosDaLoja.h"
#include "support/TesteComLoja.h"

#include <random>
#include <thread>

using namespace ProdutosDaLoja;

namespace {

class Lancamento : public TesteComLoja {
protected:
    Currency saldo(int produto, const QString& local = "L") { return est_PegaSaldoEstoque(banco, produto, local); }

    // Locations 3 and 12 belong to store 1 and location 4 to store 2, so that a test can tell a
    // foreign location from its own.
    void ligaLocais()
    {
        GravaConfig({{"EST_ESTOQUEDEPOSITO", "TRUE"}, {"EST_QUANTLOC", "TRUE"}});
        banco.ExecutaSQL("INSERT INTO estloc VALUES (3, 'DEPOSITO', 1), (12, 'CAMARA FRIA', 1), (4, 'ALHEIO', 2)");
    }

    // Posts 2 units and returns the place, its balance and, if there is one, the location with its
    // own balance. concat_ws skips nulls, so a movement without a location gives two fields
    // instead of four.
    QString lugarDe(const QString& tipo)
    {
        const qint64 chave = est_LancaEstoque(banco, {.codigo = cafe, .movto = "MI", .quant = 2, .tipo = tipo});
        return linhas({"SELECT concat_ws(' ', r.tipo, r.saldo::int, d.locdep, d.saldo::int) FROM razaloja r "
                       "LEFT JOIN razalocdep d USING (chavepri) WHERE chavepri = $1",
                       {chave}})
            .join("");
    }

    // Posts a movement as having happened at an earlier moment. The moment, and the wish to stay
    // out of the counts, must be set in the same transaction and before the posting; they end with
    // it, so a later plain posting has its own date.
    qint64 lancaTarde(const LancamentoEstoque& linha, const QDateTime& ocorrido, bool contado = true)
    {
        Transacao transacao(banco);
        est_OcorreuEm(banco, ocorrido);
        if (!contado)
            est_ForaDasContagens(banco);
        const qint64 chave = est_LancaEstoque(banco, linha);
        transacao.confirma();
        return chave;
    }

    // Calculates the materials, reserves a number, saves the production and then posts it. The
    // extra café line is marked as removed and must leave no trace in the ledger, which is why the
    // expected lists hold no product 1.
    int produz(int produto, Currency quant, int embalagem = 0)
    {
        const auto item = est_CalculaMateriaPrima(banco, {.codigo = produto, .embalagem = embalagem, .quant = quant});
        const int numero = est_ProximoCodProducao(banco);
        est_GravaProducao(banco, {.codigo = numero, .data = Agora()});
        EXPECT_TRUE(est_LancaProducao(banco, {item, {.codigo = cafe, .quant = 1, .removido = true}}, numero));
        return numero;
    }

    // The order by key is the order of posting: materials first, then the product made.
    QStringList razaoDaProducao(int numero)
    {
        return linhas(
            {"SELECT codigo, tipo, quant FROM razaloja WHERE movto = 'PS' AND processo = $1 ORDER BY chavepri",
             {numero}});
    }
};

TEST_F(Lancamento, ThePlaceDecidesWhichBalanceMoves)
{
    // Café starts at 100 and each call adds 2. While locations are off, "03.DEPOSITO" is accepted
    // but counts for the store, hence 104.
    EXPECT_EQ(lugarDe("L"), "L 102");
    EXPECT_EQ(lugarDe("D"), "D 2");
    EXPECT_EQ(lugarDe("03.DEPOSITO"), "L 104");
    EXPECT_THAT(falhaDe([&] { lugarDe("1"); }), Contem("inválido: '1'."));
    EXPECT_THAT(falhaDe([&] { lugarDe(" "); }), Contem("não informado"));

    ligaLocais();
    // With locations on, the deposit's balance includes the 2 posted before, so it shows 4 while
    // location 3 shows its own 2. A bare "D" no longer says enough and is refused.
    EXPECT_EQ(lugarDe("03.DEPOSITO"), "D 4 3 2");
    EXPECT_EQ(lugarDe("3"), "D 6 3 4");
    EXPECT_EQ(lugarDe("00.INTERNO"), "L 106");
    EXPECT_THAT(falhaDe([&] { lugarDe("D"); }), Contem("local de estoque depósito"));
    EXPECT_EQ(saldo(cafe, "3"), 4);
    // Leading zeros do not matter in a location's code, but a location of another store gives an
    // empty name.
    EXPECT_EQ(est_PegaLocalEstoque(banco, "012"), "12.CAMARA FRIA");
    EXPECT_EQ(est_PegaLocalEstoque(banco, "4"), "");
}

TEST_F(Lancamento, AReversalMovesAKitsComponentsOnlyWhereItsMovementDid)
{
    // A basket holds two chocolates, so 3 baskets take 6 and leave 94. A 'MI' moves the components
    // when baskets go out and not when they come in, so 'MIX' has to judge by the opposite sign:
    // +3 gives the chocolates back, -3 touches none.
    const struct {
        QString movto, estorno;
        Currency quant, chocolates;
    } casos[] = {
        {"VE", "VE-", -3, 100}, {"CS", "CS-", -3, 94}, {"MI", "MIX", -3, 94},
        {"MI", "MIX", 3, 100},  {"DV", "DV-", 3, 100}, {"BL", "BL", -3, 100},
    };
    for (const auto& caso : casos) {
        SCOPED_TRACE(caso.movto.toStdString());
        est_LancaEstoque(banco, {.codigo = cesta, .movto = caso.movto, .quant = caso.quant});
        EXPECT_EQ(saldo(chocolate), caso.chocolates);
        est_LancaEstoque(banco, {.codigo = cesta, .movto = caso.estorno, .quant = -caso.quant});
        EXPECT_EQ(saldo(chocolate), 100);
        EXPECT_EQ(saldo(cesta), 100);
    }
    EXPECT_EQ(linhas("SELECT DISTINCT codigo, unitario FROM razaloja WHERE movto = 'IT' ORDER BY 1"),
              (QStringList{"1|6.25", "11|5"}));
    // The components' 'IT' rows count as no sale of their own, so just the basket gets a date of
    // last sale.
    EXPECT_EQ(linhas("SELECT codigo FROM estoque WHERE dtultve IS NOT NULL"), QStringList{"13"});
}

TEST_F(Lancamento, ALatePostingNeverTakesTheLastSaleOrPurchaseBack)
{
    const auto ultimas = [this] {
        return linhas("SELECT to_char(dtultve, 'DD'), to_char(dtultco, 'DD') FROM estoque WHERE codigo = 1").first();
    };
    const QDateTime hoje(QDate(2026, 3, 20), QTime(10, 0));
    // The posting is dated the 20th but the goods moved on an earlier day, and it is the earlier
    // day that may become the last sale or purchase. It can move the date forward and not back: a
    // sale of the 6th leaves the 13th standing.
    const auto lanca = [&](const QString& movto, int ocorrido) {
        Transacao transacao(banco);
        est_OcorreuEm(banco, QDateTime(QDate(2026, 3, ocorrido), QTime(9, 0)));
        est_LancaEstoque(banco, {.codigo = cafe, .movto = movto, .data = hoje, .quant = 1});
        transacao.confirma();
        return ultimas();
    };
    EXPECT_EQ(lanca("VE", 13), "13|");
    EXPECT_EQ(lanca("CO", 12), "13|12");
    EXPECT_EQ(lanca("VE", 6), "13|12");
    EXPECT_EQ(lanca("CO", 5), "13|12");
    // Without an earlier moment the posting's own date counts, so the 20th replaces the 13th.
    est_LancaEstoque(banco, {.codigo = cafe, .movto = "VE", .data = hoje, .quant = -1});
    EXPECT_EQ(ultimas(), "20|12");
}

TEST_F(Lancamento, OnlyAProductWithSizesMustNameOne)
{
    GravaConfig("Est_GradeCor", "TRUE");
    est_LancaEstoque(banco, {.codigo = cesta, .movto = "MI", .quant = -1});
    est_LancaEstoque(banco, {.codigo = camiseta, .movto = "VE", .quant = -1, .grade = 2, .cor = 1});
    EXPECT_EQ(linhas("SELECT grade, cor FROM estqt WHERE codprod = 10 AND qtl = 4"), QStringList{"2|1"});
    EXPECT_THAT(falhaDe([&] { est_LancaEstoque(banco, {.codigo = camiseta, .movto = "VE", .quant = -1}); }),
                Contem("Grade não declarada no item cód. 10"));

    // The shirt becomes a component of the basket, which names no size for it. The posting fails
    // for the component although the basket itself needs no size.
    banco.ExecutaSQL("INSERT INTO itp (codigo, codprod, quant) VALUES ($1, $2, 1)", {cesta, camiseta});
    EXPECT_THAT(falhaDe([&] { est_LancaEstoque(banco, {.codigo = cesta, .movto = "PS", .quant = -1}); }),
                Contem("Grade não declarada"));
    // With jaOcorreu the goods are already gone, so the component is posted without a size instead
    // of stopping the sale.
    est_LancaEstoque(banco, {.codigo = cesta, .movto = "PS", .quant = -1, .jaOcorreu = true});
    EXPECT_EQ(linhas("SELECT quant FROM razaloja WHERE codigo = 10 AND movto = 'IT'"), QStringList{"-1"})
        << "sold at a till, which waits for no size";
}

TEST_F(Lancamento, AProductThatKeepsNoStockHasALedgerAndNoBalance)
{
    banco.ExecutaSQL("UPDATE estoque SET tipo = '07' WHERE codigo = 1");
    // Balances of a product without stock are kept under its negative code. The 100 that café had
    // and the 5 put here end in one row of 105, from which the sale of 1 takes nothing.
    banco.ExecutaSQL("INSERT INTO estqt (codprod, codfil, qtl) VALUES (-1, 1, 5)");
    EXPECT_GT(est_LancaEstoque(banco, {.codigo = cafe, .movto = "VE", .quant = -1}), 0);
    EXPECT_EQ(linhas("SELECT codprod, qtl FROM estqt WHERE abs(codprod) = 1"), QStringList{"-1|105"});
}

TEST_F(Lancamento, EightTillsPostingTheSameProductsKeepEachBalanceEqualToItsLedger)
{
    const auto vende = [&](int caixa) {
        // Each thread needs its own connection, since a transaction belongs to one. The generator
        // is seeded with the till's number, so every till draws the same sequence of products on
        // each run.
        Banco conexao(endereco);
        std::mt19937 acaso(caixa);
        QList<int> produtos{cafe, iogurte, 18, cesta, 2};
        for (int venda = 0; venda < 12; ++venda) {
            std::ranges::shuffle(produtos, acaso);
            Transacao transacao(conexao);
            // The three products are locked together before the first posting. They are posted in
            // shuffled order, and a basket also moves café and chocolate; taking the locks one by
            // one could leave two tills waiting for each other.
            est_TravaProdutos(conexao, produtos.first(3));
            for (const int produto : produtos.first(3)) {
                est_LancaEstoque(conexao,
                                 {.codigo = produto,
                                  .movto = venda % 2 ? "VE" : "MI",
                                  .quant = -1,
                                  .lote = produto == iogurte ? 1 + venda % 3 : 0});
            }
            transacao.confirma();
        }
    };
    {
        // The inner block makes the threads join before the queries below run. An exception that
        // left a thread would end the program, so each is caught inside its own.
        std::vector<std::jthread> caixas;
        for (int caixa = 0; caixa < 8; ++caixa)
            caixas.emplace_back([&, caixa] { EXPECT_NO_THROW(vende(caixa)); });
    }
    // 8 tills x 12 sales x 3 products = 288. The baskets' components are posted as 'IT' and are
    // not counted here.
    EXPECT_EQ(linhas("SELECT count(*) FROM razaloja WHERE movto IN ('VE', 'MI')"), QStringList{"288"});
    // The opening balances must be in the ledger too, or the sums would differ. A balance with no
    // ledger rows compares with null and is not reported.
    EXPECT_EQ(linhas("SELECT codprod FROM estqt q WHERE qtl <> (SELECT sum(quant) FROM razaloja r "
                     "WHERE (r.codigo, r.lote, r.grade, r.cor) = (q.codprod, q.lote, q.grade, q.cor))"),
              QStringList());
    // The balance written in each row must equal the running sum up to its key, which holds only
    // if keys are given in the same order as the balances change.
    EXPECT_EQ(linhas("SELECT chavepri FROM (SELECT chavepri, saldo, sum(quant) OVER (PARTITION BY codigo, lote, grade, "
                     "cor ORDER BY chavepri) AS soma FROM razaloja) r WHERE saldo <> soma"),
              QStringList());
}

TEST_F(Lancamento, WaitingForGoodsKeepsNoneAndCommitsNothing)
{
    Banco outro(endereco);
    // A short limit turns a lock that was kept by mistake into a quick failure instead of a test
    // that hangs.
    const LimiteDeEspera limite(outro, std::chrono::milliseconds(200));
    banco.reabreAoTentar = true;
    QStringList enviadas;
    banco.aoExecutar = [&](const QString& instrucao) { enviadas << instrucao; };
    est_EsperaProdutos(banco, {cafe});
    EXPECT_NO_THROW(est_TravaProdutos(outro, {cafe}));
    EXPECT_FALSE(enviadas.contains("COMMIT"));

    // Inside an open transaction the wait must also give its locks back, without ending that
    // transaction or leaving it in error; the plain SELECT would fail in the latter case.
    Transacao transacao(banco);
    est_EsperaProdutos(banco, {cafe});
    banco.ExecutaSQL("SELECT 1");
    EXPECT_NO_THROW(est_TravaProdutos(outro, {cafe}));
}

TEST_F(Lancamento, ProductionDrawsFromTheDepositThenFromTheStore)
{
    // Ten loaves need 8 of flour. The deposit gives it if it has all 8; otherwise the store does
    // if it can; if neither can, the deposit gives what it has, here 4, and the store the rest. A
    // negative deposit gives nothing, and the store goes from 3 to -5.
    const struct {
        Currency qtl, qtd;
        QStringList razao;
    } casos[] = {
        {20, 12, {"15|D|-8", "14|L|10"}},
        {20, 4, {"15|L|-8", "14|L|10"}},
        {5, 4, {"15|D|-4", "15|L|-4", "14|L|10"}},
        {3, -2, {"15|L|-8", "14|L|10"}},
    };
    // Two empty lots of flour are added so that a join over lots would show up as repeated lines.
    banco.ExecutaSQL("INSERT INTO estqt (codprod, codfil, lote) VALUES (15, 1, 1), (15, 1, 2)");
    for (const auto& caso : casos) {
        banco.ExecutaSQL("UPDATE estqt SET qtl = $1, qtd = $2 WHERE codprod = 15 AND lote = 0", {caso.qtl, caso.qtd});
        EXPECT_EQ(razaoDaProducao(produz(pao, 10)), caso.razao);
    }
    // With locations on, production leaves the deposit alone even though it holds 50, and takes
    // the flour from the store.
    ligaLocais();
    banco.ExecutaSQL("UPDATE estqt SET qtd = 50 WHERE codprod = 15");
    EXPECT_EQ(razaoDaProducao(produz(pao, 10)), (QStringList{"15|L|-8", "14|L|10"}));
}

TEST_F(Lancamento, ItemsOfOneProductionDoNotBothTakeTheSameGoodsFromTheDeposit)
{
    banco.ExecutaSQL("UPDATE estqt SET qtl = 20, qtd = 12 WHERE codprod = $1", {farinha});
    // The same calculated item is posted twice, so the place is chosen at posting. The first takes
    // 8 of the deposit's 12; the 4 left do not cover the second, which goes to the store.
    const auto item = est_CalculaMateriaPrima(banco, {.codigo = pao, .quant = 10});
    est_LancaProducao(banco, {item, item}, 1);
    EXPECT_EQ(razaoDaProducao(1), (QStringList{"15|D|-8", "14|L|10", "15|L|-8", "14|L|10"}));
}

TEST_F(Lancamento, AProductionWithPackagingIsReversedOnce)
{
    // Five packages with a factor of 2 count as 10 loaves, so the flour is again 8, while the
    // product that comes in is 5. The packaging material is drawn as one more line.
    banco.ExecutaSQL("INSERT INTO embalagem (codigo, codprod, fatorprod, quant) VALUES (1, 20, 2, 3)");
    banco.ExecutaSQL("UPDATE estoque SET tipo = '02' WHERE codigo = 20");
    const int numero = produz(pao, 5, 1);
    EXPECT_EQ(razaoDaProducao(numero), (QStringList{"15|L|-8", "20|L|-3", "14|L|5"}));

    // The result tells whether the production had been reversed before: false the first time, true
    // the second. The second call must change no balance and leave no transaction open.
    EXPECT_FALSE(est_EstornaProducao(banco, numero));
    EXPECT_TRUE(est_EstornaProducao(banco, numero));
    EXPECT_FALSE(banco.emTransacao());
    EXPECT_EQ(saldo(farinha), 100);
    EXPECT_EQ(saldo(pao), 100);
    EXPECT_THAT(falhaDe([&] { produz(cafe, 1); }), Contem("não contém base de produção"));
    EXPECT_THAT(falhaDe([&] { produz(pao, 0); }), Contem("não informada ou inválida"));
}

TEST_F(Lancamento, TheInventoryIsTheStockAtTheEndOfAPastDay)
{
    const QDate dia = Hoje().addDays(-5);
    // The last fraction of a second still belongs to the day, while midnight of the next day does
    // not. The purchase is therefore in the inventory and the sale of 50 is out.
    const QDateTime ultimoInstante(dia, QTime(23, 59, 59, 900));
    banco.ExecutaSQL("UPDATE estoque SET custo = 7 WHERE codigo = $1", {cafe});
    est_LancaEstoque(banco, {.codigo = cafe, .movto = "CO", .data = ultimoInstante, .quant = 10, .unitario = 9});
    est_LancaEstoque(banco, {.codigo = cafe, .movto = "MI", .data = dia.startOfDay(), .quant = -4, .tipo = "D"});
    // The cost changes after the day's movements were posted, so the inventory must show the 7
    // recorded with them and not today's 8.
    banco.ExecutaSQL("UPDATE estoque SET custo = 8 WHERE codigo = $1", {cafe});
    est_LancaEstoque(banco, {.codigo = cafe, .movto = "VE", .data = dia.addDays(1).startOfDay(), .quant = -50});
    est_LancaEstoque(banco, {.codigo = 16, .movto = "VE", .data = dia.startOfDay(), .quant = -1});

    const auto linhasDe = [&](int produto, const PedidoDeInventario& pedido) {
        auto inventario = est_GeraInventario(banco, pedido);
        inventario.removeIf([&](const tEst_Inventario& linha) { return linha.codigo != produto; });
        return inventario;
    };
    // The store has 100 + 10 = 110 and the deposit -4, so both together make 106. Without
    // agrupTipo or incluiNaoPositivos the negative deposit is left out and 110 remains.
    const tEst_Inventario completo = linhasDe(cafe, {.data = dia, .incluiNaoPositivos = true}).at(0);
    EXPECT_EQ(std::tuple(completo.qtl, completo.qtd, completo.qt, completo.ct), std::tuple(110, -4, 106, 7));
    EXPECT_EQ(completo.data.date(), dia);
    EXPECT_EQ(linhasDe(cafe, {.data = dia}).at(0).qt, 110);
    EXPECT_EQ(linhasDe(cafe, {.data = dia, .agrupTipo = true}).at(0).qt, 106);
    EXPECT_TRUE(linhasDe(16, {.data = dia}).isEmpty());

    GravaConfig("Est_GradeCor", "TRUE");
    EXPECT_EQ(linhasDe(camiseta, {.data = dia}).at(0).qt, 30);
    EXPECT_EQ(linhasDe(camiseta, {.data = dia, .porGradeCor = true}).size(), 6);

    GravaConfig("CompraCustoPorFilial", "TRUE");
    banco.ExecutaSQL("INSERT INTO estoque_aux (codigo, codfil, custo) VALUES ($1, 1, 3), ($1, 2, 4)", {chocolate});
    // Without ledger rows there is no recorded cost to go by, so the store's own 3 is used, not
    // store 2's 4.
    banco.ExecutaSQL("DELETE FROM razaloja WHERE codigo = $1", {chocolate});
    EXPECT_EQ(linhasDe(chocolate, {.data = dia, .soDaFilialAtual = true}).at(0).ct, 3)
        << "a balance that was loaded is worth the store's own cost";
}

TEST_F(Lancamento, TheInventoryGoesByTheDayThatTheGoodsMovedAndACountStands)
{
    const QDate dia = Hoje().addDays(-5);
    const auto saldoNoDia = [&](int produto) {
        const auto inventario = est_GeraInventario(banco, {.data = dia, .agrupTipo = true});
        return std::ranges::find(inventario, produto, &tEst_Inventario::codigo)->qt;
    };
    // A count with a quantity of 0 finds no difference, yet it still marks the moment at which the
    // goods were seen. This one is for the deposit, so the late sale in the store still takes its
    // 30.
    est_LancaEstoque(banco,
                     {.codigo = cafe, .movto = "BL", .data = dia.addDays(2).startOfDay(), .quant = 0, .tipo = "D"});
    lancaTarde({.codigo = cafe, .movto = "VE", .quant = -30}, QDateTime(dia, QTime(10, 0)));
    lancaTarde({.codigo = chocolate, .movto = "VE", .quant = -30}, dia.addDays(1).startOfDay());
    est_LancaEstoque(banco, {.codigo = farinha, .movto = "BL", .data = dia.addDays(2).startOfDay(), .quant = 0});
    // The flour was counted in the store after the sale took place. The sale still lowers the past
    // day to 70, but the current balance stays at 100, because the count's side gets the 30 back.
    lancaTarde({.codigo = farinha, .movto = "VE", .quant = -30}, QDateTime(dia, QTime(10, 0)));
    est_LancaEstoque(banco, {.codigo = pao, .movto = "VE", .quant = -30});
    EXPECT_EQ(saldoNoDia(cafe), 70) << "a count in the deposit says nothing of the store";
    EXPECT_EQ(saldoNoDia(chocolate), 100);
    EXPECT_EQ(saldoNoDia(farinha), 70);
    EXPECT_EQ(saldo(farinha), 100) << "the count took the goods off already";
    EXPECT_EQ(saldoNoDia(pao), 100) << "what is posted afterwards has its own date";

    est_LancaEstoque(banco, {.codigo = iogurte, .movto = "BL", .data = dia.startOfDay(), .quant = -5});
    EXPECT_EQ(saldoNoDia(iogurte), 25) << "lots of 10 and 20, counted as 25";
}

TEST_F(Lancamento, ACountDatedBackByTheManualsStatementIsTheYearsInventory)
{
    const QDate fimDoAno = Hoje().addDays(-3), contagem = Hoje().addDays(-1);
    const auto noInventario = [&] {
        const auto inventario = est_GeraInventario(banco, {.data = fimDoAno});
        return std::ranges::find(inventario, farinha, &tEst_Inventario::codigo)->qt;
    };
    // The count takes 100 down to 65. The sale that arrives afterwards happened before it, so the
    // balance stays at 65, while the year's end shows 100 - 30 = 70.
    est_LancaEstoque(banco,
                     {.codigo = farinha, .movto = "BL", .data = QDateTime(contagem, QTime(10, 0)), .quant = -35});
    lancaTarde({.codigo = farinha, .movto = "VE", .quant = -30}, QDateTime(fimDoAno, QTime(18, 0)));
    EXPECT_EQ(std::pair(saldo(farinha), noInventario()), std::pair(65_rs, 70_rs))
        << "without the five that are missing";

    // Runs the SQL block printed in the manual, so the page's heading, its code fence and the two
    // sample dates must stay as they are spelled here. Without the heading the script would be
    // empty and the inventory would stay at 70 instead of 65.
    const QString pagina = LeArquivo(QCoreApplication::applicationDirPath() + "/../../../manual/cuidar.md");
    banco.executaRoteiro(pagina.section("\n### Contagem com outra data\n", 1)
                             .section("```sql", 1, 1)
                             .section("```", 0, 0)
                             .replace("2026-12-31", fimDoAno.toString(Qt::ISODate))
                             .replace("2027-01-02", contagem.toString(Qt::ISODate)));
    EXPECT_EQ(std::pair(saldo(farinha), noInventario()), std::pair(65_rs, 65_rs));
}

TEST_F(Lancamento, OnlyACountOfItsOwnPlaceSinceItMovedHasSeenALatePosting)
{
    ligaLocais();
    GravaConfig("Est_GradeCor", "TRUE");
    // The goods move two hours ago and the count is made one hour ago, which leaves room on both
    // sides of it.
    const QDateTime inicio = Agora().addSecs(-7200), contagem = inicio.addSecs(3600);
    const auto conta = [&](int produto, const QString& tipo, int filial = 1) {
        est_LancaEstoque(
            banco, {.codigo = produto, .movto = "BL", .data = contagem, .quant = 0, .tipo = tipo, .filial = filial});
    };
    conta(cafe, "3");
    conta(chocolate, "0");
    conta(pao, "0", 2);
    conta(iogurte, "0");
    // A count sees a late posting if it was made in the same store and place, after the goods
    // moved. Location 12 and the store are not covered by a count of location 3, and bread was
    // counted in store 2. A count without a lot does cover lot 2 of the yoghurt.
    const struct {
        LancamentoEstoque linha;
        QDateTime ocorrido;
        bool visto;
    } casos[] = {
        {{.codigo = cafe, .movto = "CO", .quant = 5, .tipo = "3"}, inicio, true},
        {{.codigo = cafe, .movto = "CO", .quant = 5, .tipo = "12"}, inicio, false},
        {{.codigo = cafe, .movto = "VE", .quant = -5}, inicio, false},
        {{.codigo = chocolate, .movto = "VE", .quant = -5}, inicio, true},
        {{.codigo = chocolate, .movto = "VE", .quant = -5}, contagem.addSecs(1), false},
        {{.codigo = chocolate, .movto = "VE", .quant = -5}, Agora().addDays(1), false},
        {{.codigo = pao, .movto = "VE", .quant = -5}, inicio, false},
        {{.codigo = iogurte, .movto = "VE", .quant = -5, .lote = 2}, inicio, true},
        {{.codigo = camiseta, .movto = "VE", .quant = -1, .grade = 2, .cor = 1}, inicio, false},
    };
    for (const auto& [linha, ocorrido, visto] : casos) {
        SCOPED_TRACE(QString("%1 %2 %3").arg(linha.codigo).arg(linha.tipo, linha.quant.texto()).toStdString());
        const char* saldos = "SELECT sum(qtl + qtd) FROM estqt WHERE codprod = $1 AND lote = $2";
        const Currency antes = banco.escalar(saldos, {linha.codigo, linha.lote}).valor();
        const qint64 chave = lancaTarde(linha, ocorrido);
        EXPECT_EQ(banco.escalar(saldos, {linha.codigo, linha.lote}).valor(), visto ? antes : antes + linha.quant);
        // A posting that was seen is balanced by a new 'BL' row with the opposite quantity, the
        // same place, lot and size, and the moment of the count. The comparison of locdep has to
        // treat two nulls as equal, since store movements have no location.
        EXPECT_EQ(linhas({R"(SELECT r.quant = -t.quant AND r.ocorrido = date_trunc('second', $2::timestamp)
                             FROM razaloja r LEFT JOIN razalocdep d USING (chavepri)
                             JOIN razaloja t ON t.chavepri = $1 LEFT JOIN razalocdep l ON l.chavepri = $1
                             WHERE r.movto = 'BL' AND r.chavepri > $1 AND d.locdep IS NOT DISTINCT FROM l.locdep
                               AND (r.tipo, r.lote, r.grade, r.cor) = (t.tipo, t.lote, t.grade, t.cor))",
                          {chave, contagem}}),
                  visto ? QStringList{"t"} : QStringList());
    }
    EXPECT_EQ(saldo(cafe, "3"), 0);

    // The result is keyed by product, so café appears once, through location 3; its location 12
    // was not counted.
    EXPECT_EQ(est_ContadosDesde(banco, {{chocolate, "0"}, {cafe, "12"}, {cafe, "3"}, {pao, "0"}}, inicio).keys(),
              (QList{cafe, chocolate}));
    // Chocolate stands at 100 - 5 - 5 = 90, as the sale that the count had seen changed nothing.
    // Kept out of the counts, the purchase adds its 5 although it happened before one.
    lancaTarde({.codigo = chocolate, .movto = "CO", .quant = 5}, inicio, false);
    EXPECT_EQ(saldo(chocolate), 95) << "the count did not have these";
}

TEST_F(Lancamento, APurchaseValuesTheInventoryAtTheCostThatItLeft)
{
    const auto compra = [&](int codigo, const QString& pagto, Currency custo, Currency unitario) {
        banco.ExecutaSQL("INSERT INTO compra (codigo, posicao, pagto) VALUES ($1, 'F', $2)", {codigo, pagto});
        banco.ExecutaSQL("INSERT INTO icompra (codigo, codprod, custo, unitario) VALUES ($1, $2, $3, $4)",
                         {codigo, cafe, custo, unitario});
        // The ledger row leads to the purchase through its number in info. Its own unit value of
        // 0.01 is there to show that the cost comes from the purchase's item.
        est_LancaEstoque(
            banco, {.codigo = cafe, .movto = "CO", .quant = 1, .unitario = 0.01_rs, .info = QString::number(codigo)});
        const auto inventario = est_GeraInventario(banco, {.data = Hoje()});
        return std::ranges::find(inventario, cafe, &tEst_Inventario::codigo)->ct;
    };
    const Currency anterior = banco.escalar("SELECT custo FROM estoque WHERE codigo = $1", {cafe}).valor();
    EXPECT_EQ(compra(901, "V", 6.75_rs, 6), 6.75_rs);
    // The cost returns to the product's own and does not stay at the 6.75 of the purchase before.
    EXPECT_EQ(compra(902, "B", 0.01_rs, 0.01_rs), anterior) << "a bonus changes no cost";
    EXPECT_EQ(compra(903, "V", 0.05_rs, 0), anterior) << "nor do free goods, whatever their freight";
}

TEST_F(Lancamento, WhatIsPostedLaterChangesNoPastCostUnlessItIsAPurchase)
{
    const QDate dia = Hoje().addDays(-5);
    const auto custoNoDia = [&] {
        const auto inventario = est_GeraInventario(banco, {.data = dia});
        return std::ranges::find(inventario, cafe, &tEst_Inventario::codigo)->ct;
    };
    banco.ExecutaSQL("UPDATE estoque SET custo = 7 WHERE codigo = $1", {cafe});
    est_LancaEstoque(banco, {.codigo = cafe, .movto = "VE", .data = dia.startOfDay(), .quant = -1});
    banco.ExecutaSQL("UPDATE estoque SET custo = 9 WHERE codigo = $1", {cafe});
    // The late sale is posted while the cost is 9 but belongs to a day that already had 7
    // recorded, so it must not bring the 9 back in time.
    lancaTarde({.codigo = cafe, .movto = "VE", .quant = -1}, QDateTime(dia, QTime(10, 0)));
    EXPECT_EQ(custoNoDia(), 7);

    // Registers a purchase that entered diasAntes days before the day, with its invoice issued
    // emitida days earlier still, and posts it late. A negative diasAntes puts it after the day.
    // The purchases stay, so each expectation builds on those before.
    const auto compra = [&](int codigo, int diasAntes, Currency custo, const QString& pagto = "V", int emitida = 0) {
        banco.ExecutaSQL("INSERT INTO compra (codigo, posicao, pagto, emissao, dtentrada) VALUES ($1, 'F', $2, $3, $4)",
                         {codigo, pagto, dia.addDays(-diasAntes - emitida), dia.addDays(-diasAntes)});
        banco.ExecutaSQL("INSERT INTO icompra (codigo, codprod, custo, unitario) VALUES ($1, $2, $3, $3)",
                         {codigo, cafe, custo});
        lancaTarde({.codigo = cafe, .movto = "CO", .quant = 1, .info = QString::number(codigo)},
                   dia.addDays(-diasAntes).startOfDay());
        return custoNoDia();
    };
    EXPECT_EQ(compra(901, 0, 6, "B"), 7);
    EXPECT_EQ(compra(902, 2, 8), 8) << "the sale since then recorded what was known";
    EXPECT_EQ(compra(903, -1, 5), 8) << "it came in on the next day";
    // It entered one day after purchase 902, but its invoice was issued 31 days before the day in
    // question, so the newer cost of 8 stands.
    EXPECT_EQ(compra(904, 1, 4, "V", 30), 8) << "its invoice had been forgotten";
}

TEST_F(Lancamento, BalancesByLocationAreTheCurrentStoresAndLotsDoNotMultiplyThem)
{
    ligaLocais();
    // Lots 1 and 2 already hold 10 and 20 in the store. The total is 30 + 4 + 6 = 40, including
    // location 7, which ligaLocais does not register; the 99 of store 2 stay out.
    est_LancaEstoque(banco, {.codigo = iogurte, .movto = "MI", .quant = 4, .lote = 1, .tipo = "3"});
    est_LancaEstoque(banco, {.codigo = iogurte, .movto = "MI", .quant = 6, .lote = 2, .tipo = "7"});
    est_LancaEstoque(banco, {.codigo = iogurte, .movto = "MI", .quant = 99, .tipo = "3", .filial = 2});

    const SaldosPorLocal saldos = CarregaSaldosPorLocal(banco, iogurte);
    ASSERT_EQ(saldos.locais.size(), 3);
    EXPECT_EQ(saldos.locais[0].saldo, 30);
    EXPECT_EQ(saldos.locais[1].saldo, 4);
    EXPECT_EQ(saldos.total, 40);
}

} // namespace
