/*
 * Times the Sintegra file of a month with 3,000 coupons and of one with 30,000, in a shop of
 * 200,000 products. mesCom() inserts a month's coupons and then writes that month's file, so April
 * is measured with March already in the tables. Tenfold coupons may cost at most twelve times as
 * much.
 */
#include "fiscal_files/sintegra/Sintegra.h"
#include "support/Medicao.h"
#include "support/TesteComLoja.h"

class VelocidadeDoSintegra : public TesteComLoja {
protected:
    VelocidadeDoSintegra()
        : TesteComLoja(200'000)
    {
        banco.ExecutaSQL("INSERT INTO fc_ecf (codigo, serial, ncaixa) VALUES (1, 'BENCH', 1)");
    }

    /// Milliseconds to write the file of that month, of so many ten-item coupons.
    double mesCom(int mes, int cupons)
    {
        const QDate inicio(2025, mes, 1);
        // Keeps the months' codes apart: March starts at 300,001 and April at 400,001, as long as
        // a month stays below 100,000 coupons.
        const int base = 100'000 * mes;
        // The first 30 coupons fall on 30 different dates, so the rows limited to them supply one
        // per day. Ten items of 10, less 5, make the coupon's 95.
        banco.ExecutaSQL(R"(
            WITH cupom AS (SELECT $1::integer + n AS n, $2::date + n % 30 AS dia FROM generate_series(1, $3) n),
            v AS (INSERT INTO venda (codigo, flagvnd, data, valor, descacres, codfil) SELECT n, 'CF', dia, 95, -5, 1 FROM cupom),
            d AS (INSERT INTO fc_ecfops (ecfcod, coo, codvnd) SELECT 1, n, n FROM cupom),
            r AS (INSERT INTO fc_regs (codigo, especie, serie, numero, codfil) SELECT n, '2D', 'ECF', n, 1 FROM cupom WHERE n <= $1 + 30),
            z AS (INSERT INTO fc_regsecf (codigo, codecf, ecfdtmovto) SELECT n, 1, dia FROM cupom WHERE n <= $1 + 30)
            INSERT INTO vendai (nvenda, seq, codprod, quant, unitario, subtotal, aliquota)
            SELECT n, s, 1 + (n * 10 + s) % 200000, 1, 10, 10, 'T1800' FROM cupom, generate_series(1, 10) s)",
                         {base, inicio, cupons});
        banco.ExecutaSQL("ANALYZE");
        return Tempos(3,
                      [&](int) {
                          GeraSintegra(
                              banco, {.arquivo = pasta + "sintegra.txt", .inicio = inicio, .fim = inicio.addDays(29)});
                      })
            .mediana();
    }
};

TEST_F(VelocidadeDoSintegra, ABusyMonth)
{
    const double pequeno = mesCom(3, 3'000);
    const double grande = mesCom(4, 30'000);
    // Medians are in milliseconds; dividing by 1000 suits the limit in seconds.
    FiguraAte("sintegra.30000_coupons", grande / 1000, "s", 15);
    FiguraAte("sintegra.cost_30000_over_3000", grande / pequeno, "times", 12);
}
