/*
 * Loads 5,000 authorised ten-item sales with SQL, then times the booking of 500 of them and
 * reports the median without a limit.
 */
#include "fiscal_files/Escrituracao.h"
#include "support/Medicao.h"
#include "support/TesteComLoja.h"

namespace {

class Escrituracao : public TesteComLoja {
protected:
    Escrituracao()
        : TesteComLoja(20'000)
    {
    }
};

} // namespace

TEST_F(Escrituracao, BookingATenItemNfce)
{
    // Sale 1 takes products 22 to 31 and sale 5,000 ends at 5,030, within the 20,000 created.
    banco.executaRoteiro(
        "INSERT INTO venda (codigo, resp, valor, nfce_num, nfce_ser, codfil) SELECT n, 1, 100, n, 1, 1 FROM generate_series(1, 5000) n;"
        "INSERT INTO eventos_nfce (codvnd, cstat) SELECT codigo, '100' FROM venda;"
        "INSERT INTO vendai (nvenda, seq, codprod, quant, subtotal, basenfce, cst, aliqicm)"
        " SELECT codigo, s, 20 + codigo + s, 1, 10, 10, CASE WHEN s > 7 THEN 'F' ELSE 'T' END, 18 FROM venda, generate_series(1, 10) s;"
        "ANALYZE");
    // vez starts at 0 and sale codes at 1; a different sale is booked each time.
    const Tempos tempos(500, [&](int vez) { Escrit_EscrituraNFCe(banco, vez + 1); });
    Figura("fiscal.book_nfce.median", tempos.mediana(), "ms");
}
