/*
 * Times the till's offline base: lookups by barcode, opening, a search by name, saving and purging
 * sales, and publishing and installing a package of products. The steps of a test build on one
 * another: the small catalogue is measured before the large one is registered, the purge works on
 * the sales just written, and installing follows publishing.
 */
#include "offline/support/MuitosProdutos.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "support/Medicao.h"
#include "till_state/Manutencao.h"
#include "till_state/support/TesteComCaixa.h"

#include <malloc.h>

namespace {

class BaseGrande : public TesteComCaixaSemBanco {
protected:
    /// In microseconds, for products taken at random.
    double custoDaBusca(int produtos)
    {
        // A sample covers 100 lookups, so a median of 0.5 ms becomes 0.5 * 1000 / 100 = 5
        // microseconds for one. The seed is the same on each call.
        constexpr int porAmostra = 100;
        QRandomGenerator sorteio(1);
        const Tempos tempos(300, [&](int) {
            for (int i = 0; i < porAmostra; ++i)
                ASSERT_TRUE(
                    base.estcod.localiza(&EstcodDbf::ean, CodigoDeBarrasDeTeste(1 + sorteio.bounded(produtos))));
        });
        return tempos.mediana() * 1000 / porAmostra;
    }

    void vende(int venda)
    {
        GrupoDeGravacao grupo(base);
        base.venda.inclui({.codigo = venda});
        // Sales are stamped further back as their number grows: sale 3000 is 50 minutes old when
        // written.
        base.movpdv.inclui({.chavepri = venda, .codigo = venda, .dtstatus = Agora().addSecs(-venda)});
        for (int item = 1; item <= 10; ++item)
            base.itens.inclui({.nvenda = venda, .item = item, .codigo = item});
        grupo.confirma();
    }
};

TEST_F(BaseGrande, ProductLookup)
{
    CadastraProdutosOffLine(base, 1'000);
    const double entreMil = custoDaBusca(1'000);
    CadastraProdutosOffLine(base, 200'000);

    // Returns freed heap memory to the system first, so that reusing it does not hide part of what
    // the opening takes.
    malloc_trim(0);
    const double memoriaAntes = MemoriaResidenteMB();
    // Lives outside the lambda, so what was opened still occupies memory when the second reading
    // is taken.
    std::optional<Caixa> aberto;
    const Tempos abertura(1, [&](int) { AtualizaBaseOffLine(aberto.emplace(BancoCentral()), true); });
    FiguraAte("offline.open_200k_products", abertura.mediana(), "ms", 1000);
    FiguraAte("offline.open_200k_products_memory", MemoriaResidenteMB() - memoriaAntes, "MB", 150);

    const double entreMuitos = custoDaBusca(200'000);
    Figura("offline.barcode_lookup_200k", entreMuitos, "us");
    FiguraAte("offline.barcode_lookup_200k_over_1k", entreMuitos / entreMil, "x", 2);

    const Tempos porNome(1, [&](int) { base.estcod.ordenados(base.estcod.coluna("NOME"), base.estcod.registros()); });
    Figura("offline.first_search_by_name_200k", porNome.mediana(), "ms");
}

TEST_F(BaseGrande, Writing)
{
    Figura("offline.save_ten_item_sale_p99", Tempos(3'000, [&](int vez) { vende(vez + 1); }).percentil(99), "ms");
    Figura("offline.purge_over_3000_sales", Tempos(5, [&](int) { LimpaBaseOffLine(base); }).mediana(), "ms");
}

class PacoteGrande : public TesteComCaixa {
protected:
    PacoteGrande()
        : TesteComCaixa(200'000)
    {
        // The folder and its config.ini are in place, and the variable points there, before a test
        // publishes.
        GravaArquivo(pasta + "servidor/config.ini", "");
        qputenv("PATHSERVIDOR", (pasta + "servidor").toUtf8());
    }
};

TEST_F(PacoteGrande, PublishingAndInstalling)
{
    Figura("offline.publish_200k_products", Tempos(1, [&](int) { publica(); }).mediana(), "ms");
    Figura("offline.install_200k_products", Tempos(1, [&](int) { VerificaAtualizacaoOffLine(caixa); }).mediana(), "ms");
    EXPECT_THAT(operador.mensagens, testing::IsEmpty());
}

} // namespace
