/*
 * Times label printing up to the PDF, comparing 10,000 labels with 1,000, and one label among
 * 200,000 products with one among 1,000. The large catalogue comes first, since the test then
 * deletes most of it to obtain the small one.
 */
#include "labels/support/TesteDeEtiquetas.h"
#include "support/Medicao.h"

namespace {

constexpr int poucos = 1'000;

class Etiquetas : public TesteComLoja {
protected:
    Etiquetas()
        : TesteComLoja(200'000)
    {
        CarregaLayoutsDeExemplo(banco);
    }

    /// The time to the PDF of one label of each of the first products.
    double mediana(int produtos, int vezes)
    {
        PedidoDeEtiquetas pedido{.layout = LayoutDeExemplo::gondola, .fonte = "P"};
        for (int codigo = 1; codigo <= produtos; ++codigo)
            pedido.registros << RegistroDeEtiqueta{codigo};
        return Tempos(vezes,
                      [&](int) {
                          etiq_ImprimeEtiquetas(banco, pedido);
                          // Taking the print out of the list keeps PDFs from piling up from run to
                          // run.
                          EXPECT_FALSE(impressos.registros.takeLast().impresso.pdf().isEmpty());
                      })
            .mediana();
    }
};

TEST_F(Etiquetas, ToPdf)
{
    const double entreMuitos = mediana(1, 21);
    const double mil = mediana(poucos, 3);
    const double dezMil = mediana(10 * poucos, 3);
    FiguraAte("labels_10000", dezMil / 1000, "s", 15);
    FiguraAte("labels_10000_over_1000", dezMil / mil, "x", 12);

    // Each entry carries a table and its code column. estoque goes last, after the tables that
    // refer to its codes.
    for (const char* tabela : {"estcod WHERE codigo", "estqt WHERE codprod", "estinc WHERE codigo",
                               "razaloja WHERE codigo", "estoque WHERE codigo"})
        banco.ExecutaSQL(Sql(QString("DELETE FROM %1 > $1").arg(tabela), {poucos}));
    // Deleted rows leave their space behind; FULL rewrites the tables, so the small catalogue is
    // small on disk too.
    banco.ExecutaSQL("VACUUM FULL ANALYZE estoque, estcod");
    FiguraAte("one_label_200000_over_1000_products", entreMuitos / mediana(1, 21), "x", 2);
}

} // namespace
