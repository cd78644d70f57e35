/*
 * Times the saving of an order with 50 and 500 lines, and the exit from the customer field with a
 * million sales in the database. gravacao builds the order first, with customer, plan, items and
 * totals in that order, and then saves the same one five times.
 */
#include "sales/Carga.h"
#include "sales/forms/pedido/FormAt_PedLancto.h"
#include "support/Medicao.h"
#include "support/Tela.h"
#include "support/TesteComLoja.h"

class PedidoBench : public TesteComLoja {
protected:
    PedidoBench()
        : TesteComLoja(600)
    {
    }

    double gravacao(int linhas)
    {
        tve_Venda pedido = NovoPedido(banco);
        vnd_CarregaCliente(banco, pedido, 4);
        vnd_CarregaPlano(banco, pedido, 3);
        // Products start at 21, so 500 lines reach 520, within the 600 of this store.
        for (int i = 0; i < linhas; ++i)
            vnd_IncluiItem(pedido, {.codProd = 21 + i, .quant = 1, .unitarioTab = 50, .unitario = 50});
        vnd_TotalizaVenda(pedido);
        return Tempos(5,
                      [&](int) {
                          // The release is timed along with the transaction and its confirmation.
                          LiberaPedido(banco, pedido, {});
                          Transacao transacao(banco);
                          GravaLancamento(banco, pedido, Transporte(), false);
                          transacao.confirma();
                      })
            .mediana();
    }
};

TEST_F(PedidoBench, SavingCostsTheSameForEachLine)
{
    const double curto = gravacao(50), longo = gravacao(500);
    FiguraAte("order_save_500_lines", longo, "ms", 3000);
    FiguraAte("order_save_500_over_50_lines", longo / curto, "x", 15);
}

TEST_F(PedidoBench, TheCustomerFieldAnswersAtOnceAmongAMillionSales)
{
    // One sale in 49 is an order, 20408 in total, of which the 204 above 990000 get 'A'; customers
    // 1 to 6 share the sales about equally.
    banco.executaRoteiro(R"(
        INSERT INTO venda (codigo, resp, flagvnd, valor)
        SELECT n, n % 6 + 1, CASE WHEN n % 49 = 0 THEN 'PE' ELSE 'CF' END, 10 FROM generate_series(1, 1000000) n;
        INSERT INTO at_pedido (codigo, posicao, planove)
        SELECT codigo, CASE WHEN codigo > 990000 THEN 'A' ELSE 'F' END, 2 FROM venda WHERE flagvnd = 'PE';
        UPDATE cliente SET planove = 3;
        ANALYZE venda, at_pedido)");
    TFormAt_PedLancto form;
    tela::mostra(form);
    // Customers 4 and 1 alternate, so each entry changes the field.
    const Tempos saida(20, [](int vez) { tela::preenche("edtResp", vez % 2 ? "1\n" : "4\n"); });
    FiguraAte("order_customer_exit_1m_sales", saida.mediana(), "ms", 100);
}
