/*
 * Times the product search in a store of 200000 products: a set of named questions, searches by
 * name, and lookups by barcode. The lookups run on the full catalogue and again after it is cut to
 * 1000 products, and the two medians are compared. The deletion therefore comes after the figures
 * that need the full store.
 */
#include "core/Configuracao.h"
#include "core/Documentos.h"
#include "platform/Texto.h"
#include "stock/PesquisaDeProdutos.h"
#include "support/Medicao.h"
#include "support/Perguntas.h"
#include "support/TesteComLoja.h"

namespace {

constexpr int poucos = 1'000;
constexpr int muitos = 200'000;

class LojaGrande : public TesteComLoja {
protected:
    LojaGrande()
        : TesteComLoja(muitos)
    {
        banco.ExecutaSQL("VACUUM ANALYZE");
    }

    double medianaPorCodBarras(int produtos)
    {
        return Tempos(500,
                      [&](int vez) {
                          // Stays within 21 to produtos - 1, so it works for both sizes: with 1000
                          // products, pass 1 gives 21 + 7919 % 979 = 108, and with 200000 it gives
                          // 7940.
                          const int codigo = 21 + vez * 7919 % (produtos - 21);
                          const auto produto =
                              est_PesquisaProduto(banco, {.texto = CompletaDigitoEan("789990" + ComZeros(6, codigo))});
                          EXPECT_EQ(produto->codigo, codigo);
                      })
            .mediana();
    }

    double p95DaPrimeiraPagina(const QStringList& textos)
    {
        return Tempos(200,
                      [&](int vez) {
                          PesquisaDeProdutos pesquisa(banco, {});
                          pesquisa.procura(textos[vez % textos.size()]);
                          // Reading the first row inside the timing makes its arrival part of the
                          // cost; the texts must therefore be ones that find a product with a
                          // name.
                          EXPECT_FALSE(pesquisa.linha(0)["nome"].nulo());
                      })
            .percentil(95);
    }
};

TEST_F(LojaGrande, Questions)
{
    for (const char* pergunta : {"cadastro", "codigos-fiscais", "comprar", "contagens", "fornecedor", "inventario",
                                 "leve-mais", "margem", "precos-mudados", "tamanhos", "validade"})
        FiguraAte(QString("question.") + pergunta,
                  Tempos(1, [&](int) { Pergunta(endereco, pergunta, {"fornecedor=7"}); }).mediana(), "ms", 5000);
}

TEST_F(LojaGrande, Search)
{
    FiguraAte("name_search_first_page_p95", p95DaPrimeiraPagina({"arroz", "vinho", "leite int", "sab", "xampu vale"}),
              "ms", 50);
    // Set between the two figures, so the first is taken before it and the second with it.
    GravaConfig("AtivaPesqRapidaConsModular", "TRUE");
    FiguraAte("quick_search_first_page_p95", p95DaPrimeiraPagina({"arroz", "tinto verde", "leite 1l", "xampu vale"}),
              "ms", 50);
    GravaConfig("AtivaPesqRapidaConsModular", "");

    const double comMuitos = medianaPorCodBarras(muitos);
    for (const char* tabela : {"estcod WHERE codigo", "estqt WHERE codprod", "estoque WHERE codigo"})
        banco.ExecutaSQL(Sql(QString("DELETE FROM %1 > $1").arg(tabela), {poucos}));
    // FULL rewrites the tables without the deleted rows; otherwise the small case could still pay
    // for the space of the large one.
    banco.ExecutaSQL("VACUUM FULL ANALYZE estoque, estcod, estqt");
    Figura("barcode_lookup_median", comMuitos, "ms");
    FiguraAte("barcode_lookup_200k_over_1k", comMuitos / medianaPorCodBarras(poucos), "times", 2);
}

} // namespace
