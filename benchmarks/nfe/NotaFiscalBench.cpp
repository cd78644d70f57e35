/*
 * Opens an invoice through its form, finishes it and closes it, with 90 and then 900 items,
 * allowing twelve times the time for ten times the items. The request is prepared once per size,
 * outside the timing, and handed to the screen on each run.
 */
#include "core/Telas.h"
#include "nfe/forms/FormFisco_NfReg.h"
#include "nfe/support/TesteComNotas.h"
#include "support/Medicao.h"
#include "support/Tela.h"

class NotaFiscalMedida : public TesteComNotas {
protected:
    NotaFiscalMedida()
        : TesteComNotas(1000)
    {
    }

    double abreEFinaliza(int itens)
    {
        tNfeNota pedido{.resp = 1, .vlrAproxIbpt = true};
        // Skips codes up to 20 and takes the next ones in order; the fixture's 1,000 products
        // leave enough for 900 distinct items.
        for (const Linha& produto :
             banco.AbreSQL("SELECT codigo, icms_sai FROM estoque WHERE codigo > 20 ORDER BY 1 LIMIT $1", {itens})) {
            fisco_AdicionaItemNfe(pedido,
                                  {.codigo = produto[0].inteiro(),
                                   .cfop = produto[1].texto() == "F" ? 405 : 102,
                                   .quant = 3,
                                   .unitario = 9.99_rs});
        }
        const Tempos tempos(5, [&](int) {
            // Set before AbreTela, since these keys finish and close the form that it opens. The
            // number it returns is then used to check that all the items were stored.
            tela::aoAbrir<TFormFisco_NfReg>([](auto&) {
                tela::tecla(Qt::Key_F7);
                tela::tecla(Qt::Key_Escape);
            });
            const int nota = AbreTela(TelaNotaFiscal{.geracao = pedido});
            ASSERT_EQ(banco.escalar("SELECT count(*) FROM fc_nfi WHERE codigo = $1", {nota}).inteiro(), itens);
        });
        return tempos.mediana();
    }
};

TEST_F(NotaFiscalMedida, OpeningAndFinishingNineHundredItems)
{
    const double de90 = abreEFinaliza(90);
    const double de900 = abreEFinaliza(900);
    FiguraAte("invoice_of_900_items", de900, "ms", 5000);
    FiguraAte("invoice_of_900_items_over_90", de900 / de90, "times", 12);
}
