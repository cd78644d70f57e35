/*
 * Times opening the sales list and searching, with one day's thousand sales to find among a
 * million. The data is made by one script beforehand, and the clock covers building the form,
 * showing it, Ctrl+F and painting.
 */
#include "sales_list/forms/FormVndConsulta.h"
#include "support/Medicao.h"
#include "support/Tela.h"
#include "support/TesteComLoja.h"

using ListaDeVendasMedida = TesteComLoja;

// Sale n falls on day (n - 1) / 1000, so 999001 to 1000000 fall today, and the minutes added reach
// at most 999, or 16:39, which keeps a sale inside its day.
TEST_F(ListaDeVendasMedida, OneDayOutOfAMillionSales)
{
    // A thousand days of a thousand sales, each with three items, a payment and an authorised note.
    banco.executaRoteiro(R"(
        INSERT INTO venda (codigo, codoff, data, resp, valor, condicao, nfce_num, nfce_ser, nfce_chv, codfil)
        SELECT n, n, current_date - 999 + (n - 1) / 1000 + n % 1000 * interval '1 minute', 1 + n % 6, 30, '1', n, 1,
               lpad(n::text, 44, '0'), 1
        FROM generate_series(1, 1000000) n;
        INSERT INTO razaloja (codigo, codfil, data, movto, processo, quant, unitario)
        SELECT produto, 1, data, 'VE', codigo::text, -1, 10 FROM venda, generate_series(1, 3) produto;
        INSERT INTO movpdv (movto, processo, data, ncaixa, especie, valor, coduser)
        SELECT 'VE', codigo, data, 1, 'DN', valor, 2 FROM venda;
        INSERT INTO eventos_nfce (codvnd, chave, numero, serie, datahora, cstat, registro)
        SELECT codigo, nfce_chv, codigo, 1, data, '100', 'V' FROM venda;
        ANALYZE)");

    const Tempos tempos(9, [](int) {
        TFormVndConsulta form;
        tela::mostra(form);
        tela::tecla(Qt::CTRL | Qt::Key_F);
        // repaint paints at once, so the drawing of the list is inside the timing.
        form.repaint();
        ASSERT_EQ(tela::controle<GradeBase>("dbGrid").quantidade(), 1000);
    });
    FiguraAte("sales_list_day_among_a_million", tempos.mediana(), "ms", 200);
}
