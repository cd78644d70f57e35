/*
 * Times the opening of a customer's statement among a million receivables, once for a customer
 * with 500 and once for one with 5,000. The constructor loads the data, so both measurements read
 * the same tables. Ten times the receivables may cost up to fifteen times as much.
 */
#include "finance/forms/extrato/FormFinancExtrato.h"
#include "support/Medicao.h"
#include "support/Tela.h"
#include "support/TesteComLoja.h"

namespace {

class MuitosTitulos : public TesteComLoja {
protected:
    /// Customer 1 has 500 of the million receivables and customer 2 has 5,000; half of each are paid.
    MuitosTitulos()
    {
        // n = 2001 goes to customer 1 and n = 400 to customer 2; no n meets both conditions. The
        // first 500,000 are paid, with due dates from 400 to 150 days ago, and are settled on the
        // due date for the full value. Open ones run on to 100 days ahead.
        banco.executaRoteiro(R"(
            INSERT INTO receber (codigo, docto, parcela, resp, posicao, vencto, valor, valorab, processo, portador)
            SELECT n, 'VE-' || lpad((n / 3)::text, 6, '0'), n % 3 + 1,
                   CASE WHEN n % 2000 = 1 THEN 1 WHEN n % 200 = 0 THEN 2 ELSE 100 + n % 20000 END,
                   CASE WHEN n <= 500000 THEN 'PG' ELSE 'AB' END, current_date + n / 2000 - 400, 100,
                   CASE WHEN n <= 500000 THEN 0 ELSE 100 END, n / 3, 1
            FROM generate_series(1, 1000000) n;
            INSERT INTO recebido (codigo, codop, valor, dtquitado)
            SELECT codigo, codigo, valor, vencto FROM receber WHERE posicao = 'PG';
            ANALYZE receber, recebido)");
    }

    double medianaDoExtrato(int cliente, int abertas)
    {
        return Tempos(7,
                      [&](int) {
                          TFormFinancExtrato extrato(TipoFinanc::Receber, cliente);
                          tela::mostra(extrato);
                          // Half of each customer's receivables are open, hence 250 and 2,500; the
                          // paid ones must not appear in this grid.
                          EXPECT_EQ(tela::controle<GradeBase>("gridAB").quantidade(), abertas);
                      })
            .mediana();
    }
};

TEST_F(MuitosTitulos, Statement)
{
    const double pequeno = medianaDoExtrato(1, 250);
    const double grande = medianaDoExtrato(2, 2500);
    FiguraAte("statement_5000_receivables", grande, "ms", 2000);
    FiguraAte("statement_5000_over_500", grande / pequeno, "x", 15);
}

} // namespace
