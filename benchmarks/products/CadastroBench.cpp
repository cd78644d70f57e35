/*
 * Times the product registry on 200000 products and again after cutting the catalogue to 1000, and
 * compares the two. medianas drives the forms for moving to the next product, saving a price and
 * opening the history; it must run once before the deletion and once after.
 */
#include "products/forms/consultas/FormEstHistorico.h"
#include "products/support/TesteDoCadastro.h"
#include "support/Medicao.h"

namespace {

constexpr int poucos = 1'000;
constexpr int muitos = 200'000;

class CadastroGrande : public TesteDoCadastro {
protected:
    CadastroGrande()
        : TesteDoCadastro(muitos)
    {
        // Gives each product nine movements, dated from nine days ago to yesterday.
        banco.ExecutaSQL("INSERT INTO razaloja (codigo, codfil, data, movto, processo, quant) SELECT codigo, 1, "
                         "current_date - 10 + vez, 'VE', vez, -1 FROM generate_series(1, 9) vez, estoque");
        banco.ExecutaSQL("VACUUM ANALYZE");
    }

    QMap<QString, double> medianas()
    {
        abre(100);
        Tempos gravacao;
        const Tempos proximo(40, [](int) { tela::tecla(Qt::Key_PageDown); });
        for (int vez = 0; vez < 20; ++vez) {
            tela::tecla(Qt::Key_F4);
            tela::preenche("edtVenda", QString::number(50 + vez));
            gravacao.mede([this] { salva(); });
        }
        form.reset();
        const Tempos historico(20, [](int vez) {
            TFormEstHistorico historico({.produto = 100 + vez, .filial = 1});
            tela::mostra(historico);
            // One row more than the nine that the constructor inserted.
            EXPECT_EQ(tela::controle<GradeBase>("dbGrid").quantidade(), 10);
        });
        return {{"next_product", proximo.mediana()},
                {"save_product", gravacao.mediana()},
                {"product_history", historico.mediana()}};
    }
};

TEST_F(CadastroGrande, Registry)
{
    const QMap<QString, double> comMuitos = medianas();
    // The products that medianas uses, such as 100 to 119 for the history, lie below the cut.
    for (const char* tabela : {"estcod WHERE codigo", "estqt WHERE codprod", "estinc WHERE codigo",
                               "razaloja WHERE codigo", "estoque WHERE codigo"})
        banco.ExecutaSQL(Sql(QString("DELETE FROM %1 > $1").arg(tabela), {poucos}));
    // FULL rewrites the tables, so they shrink on disk instead of keeping the space of the deleted
    // rows.
    banco.ExecutaSQL("VACUUM FULL ANALYZE estoque, estcod, estqt, estinc, razaloja");
    for (const auto& [nome, comPoucos] : medianas().toStdMap()) {
        FiguraAte(nome + "_median", comMuitos[nome], "ms", 200);
        FiguraAte(nome + "_200k_over_1k", comMuitos[nome] / comPoucos, "times", 2);
    }
    EXPECT_TRUE(operador.mensagens.isEmpty());
}

} // namespace
