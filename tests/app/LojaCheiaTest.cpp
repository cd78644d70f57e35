/*
 * Puts a whole shop under load for two rounds and then reconciles what it left behind. Prices and
 * balances are copied to a table first, trabalham does the trading, and the checks compare the end
 * state with that copy and with totals computed from the number of rounds. The notes' status has
 * to be updated before ConciliaLoja compares database, till folders and simulator.
 */
#include "app/support/Conciliacao.h"
#include "app/support/TesteComLojaCheia.h"
#include "platform/Relogio.h"
#include "sales_list/ListaDeVendas.h"
#include "sales_list/ManutencaoNFCe.h"

using testing::ElementsAre;
using testing::IsEmpty;

using LojaCheia = TesteComLojaCheia;

TEST_F(LojaCheia, EightTillsAndTwoWorkstationsNeverDeadlockAndAllOfItReconciles)
{
    constexpr int rodadas = 2, pedidos = rodadas * pedidosPorRodada;
    // The left balance is summed over all sizes and colours, and a product with no stock row
    // counts as 0 rather than null.
    banco.executaRoteiro(R"(CREATE TABLE antes AS SELECT codigo, venda,
                                (SELECT coalesce(sum(qtl), 0) FROM estqt WHERE codprod = e.codigo) AS saldo FROM estoque e)");
    trabalham(rodadas);
    RecordProperty("vendas", vendas);

    QStringList pastas;
    for (int caixa = 1; caixa <= caixas; ++caixa)
        pastas << pastaDo(caixa);
    liga(1);
    tManutencaoNFCe(banco).AtuStatusNFCe(
        ListaDeVendas(banco, {.inicio = Hoje().addDays(-1), .fim = Hoje().addDays(1)}));
    // The running program is dropped before the test connects banco again for its own queries.
    programa.reset();
    banco.conecta(endereco);
    ConciliaLoja(banco, pastas, sefaz);

    EXPECT_THAT(linhas("SELECT deadlocks FROM pg_stat_database WHERE datname = current_database()"), ElementsAre("0"));
    EXPECT_EQ(sefaz.notas().size(), vendas);
    // Each round buys ten of every item, so an item that is only bought ends 20 higher. Products 1
    // and 2 also lose one unit for each order and each sale.
    EXPECT_THAT(linhas(R"(SELECT diferenca, count(*) FROM (
                              SELECT codigo, sum(qtl) - saldo AS diferenca FROM antes JOIN estqt ON codprod = codigo
                              GROUP BY codigo, saldo) d WHERE diferenca <> 0 OR codigo <= 2 GROUP BY 1 ORDER BY 1)"),
                ElementsAre(QString("%1|2").arg(10 * rodadas - pedidos - vendas),
                            QString("%1|%2").arg(10 * rodadas).arg(itensDaCompra - 2)));
    // Each raise rounds to cents by itself: 1.05 becomes 1.16 and then 1.28, whereas a single
    // raise of 21% would give 1.27.
    EXPECT_THAT(linhas({R"(SELECT codigo FROM antes a JOIN estoque e USING (codigo)
                           WHERE codigo <= $1 AND e.venda <> round(round(a.venda * 1.1, 2) * 1.1, 2) LIMIT 5)",
                        {reajustados}}),
                IsEmpty())
        << "prices not raised twice";
    EXPECT_EQ(transmissor.autorizadas().size(), pedidos);
    // Each order is worth 30, both as debt and as invoice. Each purchased item is worth 50 a
    // round.
    EXPECT_THAT(linhas(R"(SELECT (SELECT sum(valor) FROM receber JOIN at_pedido p ON p.codigo = processo),
                                 (SELECT sum(vcontabil) FROM fc_regs WHERE especie = '55' AND posicao = 'F'),
                                 (SELECT sum(vcontabil) FROM fc_rege WHERE posicao = 'F'))"),
                ElementsAre(QString("%1|%1|%2").arg(30 * pedidos).arg(50 * itensDaCompra * rodadas)));
}
