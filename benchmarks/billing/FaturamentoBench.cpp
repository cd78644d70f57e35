/*
 * Checks that a month's order list stays quick as sales go from 100,000 to a million, and that
 * billing 200 orders costs about ten times as much as billing 20. Sales for the list are inserted
 * by SQL and the list is read through its real form, while the orders to bill come from the
 * fixture's emBoleto(). Both tests compare a small run with one ten times larger, so a cost that
 * grows faster than the data shows in the ratio.
 */
#include "billing/NFeDoPedido.h"
#include "billing/forms/FormAt_PedConsulta.h"
#include "billing/support/TesteDeFaturamento.h"
#include "nfe/envio/ArquivoNFe.h"
#include "platform/Relogio.h"
#include "support/Medicao.h"
#include "support/Tela.h"

class FaturamentoBench : public TesteDeFaturamento {
protected:
    /// A thousand sales a day, counted back from today; one in ten is an order of three items.
    void acrescentaVendas(int primeira, int ultima)
    {
        // Sale 12,340 ends in zero, so it is an order with three items, dated 12,339 / 1000 = 12
        // days ago; sale 12,341 has one item and no order. PostgreSQL runs the at_pedido insert
        // even though nothing reads from it.
        banco.ExecutaSQL(R"(
            WITH vendas AS (
                INSERT INTO venda (codigo, codoff, flagvnd, data, resp, valor, codfil)
                SELECT n, n, CASE WHEN n % 10 = 0 THEN 'PE' ELSE 'CF' END, current_date - (n - 1) / 1000, 1 + n % 6, 30, 1
                FROM generate_series($1::integer, $2::integer) n RETURNING codigo, flagvnd, data),
            pedidos AS (
                INSERT INTO at_pedido (codigo, posicao, tipo, funario, planove, coduser)
                SELECT codigo, 'F', 'F', 1, 3, 1 FROM vendas WHERE flagvnd = 'PE')
            INSERT INTO razaloja (codigo, codfil, data, movto, processo, quant, unitario)
            SELECT produto, 1, data, 'VE', codigo::text, -1, 10
            FROM vendas, generate_series(1, CASE flagvnd WHEN 'PE' THEN 3 ELSE 1 END) produto)",
                         {primeira, ultima});
        banco.ExecutaSQL("ANALYZE");
    }

    // A thousand sales a day hold 100 orders, so 30 dates give 3,000 whether the table has 100,000
    // sales or a million. The form is built anew in each run, and its opening is part of the time.
    static double listagemDoMes()
    {
        return Tempos(5,
                      [](int) {
                          TFormAt_PedConsulta form;
                          tela::mostra(form);
                          tela::controle<TEditDate>("edtDt1").SetData(Hoje().addDays(-29));
                          tela::tecla(Qt::CTRL | Qt::Key_F);
                          // Paints at once, so that drawing the grid falls within the measured
                          // time.
                          form.repaint();
                          ASSERT_EQ(tela::controle<GradeBase>("dbGrid").quantidade(), 3000);
                      })
            .mediana();
    }

    /// All that billing does, up to the file that the transmitter would take.
    double faturamento(int pedidos)
    {
        // The orders are created before the clock starts. The timing is a single pass, so each
        // order is billed once.
        QList<int> vendas;
        for (int i = 0; i < pedidos; ++i)
            vendas << emBoleto();
        return Tempos(1,
                      [&](int) {
                          for (const int venda : vendas) {
                              // A failed ASSERT leaves the lambda, so the remaining orders are
                              // skipped and the time would cover only part of the batch.
                              ASSERT_TRUE(FaturaPedido(banco, venda));
                              LePedidoDoLote(banco, venda);
                              LinhasDaNFe(banco, GerarNfe(banco, venda, false));
                          }
                      })
            .mediana();
    }
};

TEST_F(FaturamentoBench, AMonthsOrdersOutOfAMillionSales)
{
    acrescentaVendas(1, 100'000);
    const double emUmDecimo = listagemDoMes();
    // Starts one past the first batch, so codes do not collide and the recent days keep the same
    // orders.
    acrescentaVendas(100'001, 1'000'000);
    const double emUmMilhao = listagemDoMes();
    FiguraAte("order_list_month_among_a_million", emUmMilhao, "ms", 1000);
    FiguraAte("order_list_million_over_a_tenth", emUmMilhao / emUmDecimo, "x", 2);
}

TEST_F(FaturamentoBench, BillingCostsTheSameForEachOrder)
{
    // The result is dropped: this call takes the costs of first use out of the batch of twenty.
    // The ratio may reach 12 for ten times the orders.
    faturamento(1);
    const double vinte = faturamento(20), duzentos = faturamento(200);
    Figura("billing_200_orders", duzentos, "ms");
    FiguraAte("billing_200_over_20_orders", duzentos / vinte, "x", 12);
}
