/*
 * Times the SPED file in two ways: for months of 3,000 and 30,000 notes, in both of its kinds, and
 * with inventory for 200,000 and then 20,000 products. vende() inserts the notes, and segundos()
 * refreshes the statistics, fills in the period and takes the median of three runs. Each pair
 * differs tenfold in size and may differ at most twelvefold in time.
 */
#include "fiscal_files/sped/Sped.h"
#include "support/Medicao.h"
#include "support/TesteComLoja.h"

class VelocidadeDoSped : public TesteComLoja {
protected:
    VelocidadeDoSped()
        : TesteComLoja(200'000)
    {
    }

    // The options come by value: callers choose the kind of file, and the path and the 30 dates
    // are set here. An empty result is what counts as success.
    double segundos(OpcoesSped opcoes, QDate inicio)
    {
        banco.ExecutaSQL("ANALYZE");
        opcoes.arquivo = pasta + "sped.txt";
        opcoes.inicio = inicio;
        opcoes.fim = inicio.addDays(29);
        return Tempos(3, [&](int) { EXPECT_TRUE(GeraSped(banco, opcoes).isEmpty()); }).mediana() / 1000;
    }

    void vende(QDate inicio, int notas)
    {
        // Steps of 7919 scatter a note's ten items over the catalogue, between products 21 and
        // 199,020. The base of 9.5 is the item's 10 less its tenth of the note's discount of 5.
        // Codes start at 100,000 times the month, so March and April do not clash.
        banco.ExecutaSQL(R"(
            WITH nota AS (SELECT $1::integer + n AS n, $2::date + n % 30 AS dia FROM generate_series(1, $3) n),
            v AS (INSERT INTO venda (codigo, data, valor, descacres, nfce_num, nfce_ser, codfil)
                  SELECT n, dia, 95, -5, n, 1 + n % 4, 1 FROM nota),
            e AS (INSERT INTO eventos_nfce (codvnd, codfil, ambiente, numero, serie, datahora, cstat)
                  SELECT n, 1, 'P', n, 1 + n % 4, dia, '100' FROM nota)
            INSERT INTO vendai (nvenda, seq, codprod, quant, unitario, subtotal, basenfce, cst, aliqicm)
            SELECT n, s, 21 + (n * 10 + s * 7919) % 199000, 1, 10, 10, 9.5, 'T', 18 FROM nota, generate_series(1, 10) s)",
                         {100'000 * inicio.month(), inicio, notas});
    }
};

TEST_F(VelocidadeDoSped, ABusyMonth)
{
    const QDate calmo(2019, 3, 1), cheio(2019, 4, 1);
    vende(calmo, 3'000);
    vende(cheio, 30'000);
    for (const bool contribuicoes : {false, true}) {
        const QString nome = contribuicoes ? "sped.contribuicoes" : "sped.icms";
        const double pequeno = segundos({.Contribuicoes = contribuicoes}, calmo);
        const double grande = segundos({.Contribuicoes = contribuicoes}, cheio);
        FiguraAte(nome + ".30000_nfce", grande, "s", 15);
        FiguraAte(nome + ".cost_30000_over_3000", grande / pequeno, "times", 12);
    }
}

TEST_F(VelocidadeDoSped, TheStockOfALargeShop)
{
    banco.ExecutaSQL("UPDATE filiais SET blocok = '1'");
    // Starts the period on the date of the latest stock movement.
    const QDate inicio = banco.escalar("SELECT max(data) FROM razaloja").data();
    const double grande = segundos({.motivoDoInventario = 5}, inicio);
    // The large shop is measured first because the small one is made by cutting it down. Movements
    // and stock above code 20,000 go, while the products themselves stay; segundos() then analyses
    // the tables again.
    banco.executaRoteiro("DELETE FROM razaloja WHERE codigo > 20000; DELETE FROM estqt WHERE codprod > 20000");
    const double pequeno = segundos({.motivoDoInventario = 5}, inicio);
    FiguraAte("sped.stock_of_200000", grande, "s", 25);
    FiguraAte("sped.stock.cost_200000_over_20000", grande / pequeno, "times", 12);
}
