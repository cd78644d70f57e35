/*
 * Follows a price from the office to the place where it counts: the sale at the till, on-line and
 * off-line, and the signed product file of the fiscal menu. Every change goes through the
 * program's own saving functions, except one row for a single store, and is then read back from a
 * fresh sale or a new file.
 */
#include "fiscal_devices/paf/ArquivosDeProdutos.h"
#include "fiscal_devices/paf/Ead.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"
#include "pos/Reinicio.h"
#include "pos/support/TesteComPdv.h"
#include "products/precos/Promocoes.h"
#include "products/precos/Reajuste.h"
#include "till_state/Modo.h"
#include "till_state/RotinasCaixa.h"

namespace {

/// The parameter says whether the till sells off-line, from the published package.
class PrecosNoCaixa : public TesteComPdv, public testing::WithParamInterface<bool> {
protected:
    PrecosNoCaixa() { configura("AtTabPreco", "TRUE"); }

    /// What coffee costs with no price table, and in table 4.
    std::pair<Currency, Currency> precosDoCafe()
    {
        // Off-line the till reads the package, so each call must publish again to see the latest
        // change.
        if (GetParam()) {
            publica();
            DefineStatusConexao(Conexao::OffLine);
        }
        ReiniciaPDV(pdv);
        vende({"1"});
        DefineTabelaPrecoPDV(caixa, 4);
        vende({"1"});
        // Back on-line before returning, because the caller goes on to write prices in the
        // database.
        banco.reconecta();
        DefineStatusConexao(Conexao::OnLine);
        return {itensDaVenda().at(0).venda, itensDaVenda().at(1).venda};
    }

    // A day to each side keeps the present moment inside the promotion at any hour.
    static Promocao por(Currency preco) { return {preco, Agora().addDays(-1), Agora().addDays(1)}; }
};

TEST_P(PrecosNoCaixa, TheTillChargesWhatWasSetAndStopsWhenItIsCleared)
{
    using Precos = std::pair<Currency, Currency>;
    // Coffee costs 10, and 11 in table 4. A promotion on the product leaves the table's price
    // alone, and a promotion at zero clears it.
    GravaPromocaoDoItem(banco, 1, {}, {.promocao = por(8.5_rs)});
    EXPECT_EQ(precosDoCafe(), Precos(8.5_rs, 11));
    GravaPromocaoDoItem(banco, 1, {}, {.promocao = por(0)});
    EXPECT_EQ(precosDoCafe(), Precos(10, 11));

    const PrecoNaTabela normal{.tabela = 4, .proprio = 10.5_rs};
    // Saving takes the row as it was and as it shall be, so the steps below must follow one
    // another: each one's new state is the next one's old.
    const PrecoNaTabela emPromocao{.tabela = 4, .proprio = 10.5_rs, .promocao = por(9)};
    GravaPrecoNaTabela(banco, 1, {}, normal);
    EXPECT_EQ(precosDoCafe(), Precos(10, 10.5_rs));
    GravaPrecoNaTabela(banco, 1, normal, emPromocao);
    EXPECT_EQ(precosDoCafe(), Precos(10, 9));
    GravaPrecoNaTabela(banco, 1, emPromocao, normal);
    EXPECT_EQ(precosDoCafe(), Precos(10, 10.5_rs));
}

INSTANTIATE_TEST_SUITE_P(, PrecosNoCaixa, testing::Bool(),
                         [](const auto& caso) { return caso.param ? "OffLine" : "OnLine"; });

using PrecosNoMenuFiscal = TesteComPdv;

TEST_F(PrecosNoMenuFiscal, RepricedProductsAreNotMarkedAsTamperedWith)
{
    GaranteChaveEAD();
    // Product 12 is changed twice, in price and then in tax, so the second change must not spoil
    // the mark left by the first.
    AplicaReajuste(banco, ListaProdutos(banco, {3, 12}), {.percentual = true, .venda = 10});
    AplicaReajuste(banco, ListaProdutos(banco, {12}), {.icmsSai = "T", .aliquota = 2});
    ASSERT_TRUE(GeraArquivoTabProd(banco));
    for (const char* nome : {"CERVEJA ARTESANAL", "AGUA MINERAL"}) {
        // A question mark is how the file flags a product altered outside the program. The single
        // matcher also requires exactly one line for each name.
        EXPECT_THAT(LeLinhas(pasta + "tabprod.txt").filter(nome), testing::ElementsAre(testing::Not(Contem("?"))));
    }

    configura("CompraCustoPorFilial", "TRUE");
    banco.ExecutaSQL("INSERT INTO estoque_aux (codigo, codfil, venda) VALUES (12, 1, 4.56)");
    ASSERT_TRUE(GeraArquivoTabProd(banco));
    EXPECT_THAT(LeLinhas(pasta + "tabprod.txt").filter("AGUA MINERAL"),
                testing::ElementsAre(testing::AllOf(Contem("000000000456"), testing::Not(Contem("?")))))
        << "the price that this store's tills charge";
}

} // namespace
