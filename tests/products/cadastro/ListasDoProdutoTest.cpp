/*
 * Calls the save functions directly, with no screen, to show that work done from an outdated
 * reading does not undo somebody else's. Most of them take what was read and what is wanted, write
 * the difference between the two, and check limits and repeats against the table as it is now. The
 * last two tests follow prices by store: which stores get a new price date, and which ones see a
 * changed box price. They depend on the store in the session and on the clock set by
 * AjustaRelogio.
 */
#include "core/Configuracao.h"
#include "platform/Relogio.h"
#include "products/cadastro/CodigosDeBarras.h"
#include "products/cadastro/TributosDoProduto.h"
#include "products/cadastro/VariacoesDoProduto.h"
#include "products/precos/ComissaoPorDesconto.h"
#include "products/precos/PrecificacaoDoItem.h"
#include "products/precos/PrecosPorQuantidade.h"
#include "products/precos/Promocoes.h"
#include "support/ProdutosDaLoja.h"
#include "support/TesteComLoja.h"

using namespace ProdutosDaLoja;
using testing::ElementsAre;

namespace {

/// Two people open the same list of the coffee. The second one saves after the first.
using ListasDoProduto = TesteComLoja;

// Copies the list before adding, so the one that was read stays intact to be passed as the earlier
// state.
template <class Item>
std::vector<Item> mais(const auto& lista, const Item& novo)
{
    std::vector<Item> itens(lista.begin(), lista.end());
    itens.push_back(novo);
    return itens;
}

} // namespace

TEST_F(ListasDoProduto, EachKeepsWhatTheOtherChanged)
{
    banco.executaRoteiro("INSERT INTO itp VALUES (1, 5, 1); INSERT INTO estsit VALUES (1, 'AMASSADO', -10);"
                         "INSERT INTO est_comissaopordesc VALUES (1, 5, 3);"
                         "INSERT INTO esticmsinteruf (codigo, uf, aliqicms) VALUES (1, 'BA', 7)");
    const auto componentes = CarregaComponentes(banco, cafe);
    GravaComponentes(banco, cafe, componentes, mais<ComponenteDoKit>(componentes, {.codProd = 6, .quant = 2}));
    // This reading knows just component 5, so the save removes 5 and adds 7. Component 6, added
    // meanwhile, is not in the reading and therefore survives.
    GravaComponentes(banco, cafe, componentes, {{.codProd = 7, .quant = 3}});
    EXPECT_THAT(linhas("SELECT codprod, quant FROM itp WHERE codigo = 1 ORDER BY 1"), ElementsAre("6|2", "7|3"));

    const auto situacoes = CarregaSituacoes(banco, cafe, 10);
    GravaSituacoes(banco, cafe, 10, situacoes, mais<SituacaoDoProduto>(situacoes, {"VENCENDO", 5}));
    // At a price of 10, the stored -10% was read as 9; 8 is written as -20.
    GravaSituacoes(banco, cafe, 10, situacoes, {{"AMASSADO", 8}});
    EXPECT_THAT(linhas("SELECT nome, fatorvnd FROM estsit WHERE codigo = 1 ORDER BY 1"),
                ElementsAre("AMASSADO|-20", "VENCENDO|-50"));
    // The limit is four and counts the rows in the table, not the caller's list: the two already
    // there plus these three make five.
    EXPECT_THAT(falhaDe([&] {
                    GravaSituacoes(banco, cafe, 10, {}, {{"A", 1}, {"B", 1}, {"C", 1}});
                }),
                Contem("Limite de cadastro"));

    const auto comissoes = CarregaComissoes(banco, cafe);
    GravaComissoes(banco, cafe, comissoes, mais<FaixaDeComissao>(comissoes, {10, 2}));
    GravaComissoes(banco, cafe, comissoes, mais<FaixaDeComissao>(comissoes, {20, 1}));
    EXPECT_THAT(linhas("SELECT percdesc, perccomissao FROM est_comissaopordesc WHERE codprod = 1 ORDER BY 1"),
                ElementsAre("5|3", "10|2", "20|1"));

    const auto impostos = CarregaImpostosInterUF(banco, cafe);
    GravaImpostosInterUF(banco, cafe, impostos, {{.uf = "BA", .aliqIcms = 12}});
    // BA is still 7 in this reading, but it is equal on both sides, so the 12 saved just before is
    // left alone and CE is added.
    GravaImpostosInterUF(banco, cafe, impostos, mais<ImpostoInterUF>(impostos, {.uf = "CE", .aliqIcms = 7}));
    EXPECT_THAT(linhas("SELECT uf, aliqicms FROM esticmsinteruf WHERE codigo = 1 ORDER BY 1"),
                ElementsAre("BA|12", "CE|7"));
}

TEST_F(ListasDoProduto, ALineThatSomebodyElseHasJustAddedIsRefused)
{
    const std::function<void()> inclusoes[] = {
        [&] { GravaComponentes(banco, cafe, {}, {{.codProd = 6, .quant = 2}}); },
        [&] {
            GravaSituacoes(banco, cafe, 10, {}, {{"AMASSADO", 8}});
        },
        [&] {
            GravaComissoes(banco, cafe, {}, {{10, 2}});
        },
        [&] { GravaImpostosInterUF(banco, cafe, {}, {{.uf = "BA", .aliqIcms = 12}}); },
    };
    // Run twice, each save claims to have read an empty list. The first call finds that true; the
    // second meets the line added by the first and must fail rather than double or overwrite it.
    for (const auto& inclui : inclusoes) {
        EXPECT_NO_THROW(inclui());
        EXPECT_THAT(falhaDe(inclui), Contem(" já "));
    }
}

TEST_F(ListasDoProduto, QuantityPricesStayAtMostSixAndDifferent)
{
    // All three are built before any of them saves, so none knows of the others' lines. Quantity 6
    // is new to jose and is caught as a repeat in grava, not in inclui.
    PrecosPorQuantidade maria(banco, cafe, 10), jose(banco, cafe, 10), ana(banco, cafe, 10);
    for (int i = 2; i < 7; ++i)
        maria.inclui({.quant = i, .valor = 10 - i});
    maria.grava();
    jose.inclui({.quant = 6, .valor = 3});
    EXPECT_THAT(falhaDe([&] { jose.grava(); }), Contem("já lançada"));
    // Five lines exist, so 8 would fit and 9 would be the seventh. The refusal covers the whole
    // save: the count stays at 5, without 8.
    ana.inclui({.quant = 8, .valor = 2});
    ana.inclui({.quant = 9, .valor = 1});
    EXPECT_THAT(falhaDe([&] { ana.grava(); }), Contem("Limite de cadastro"));
    EXPECT_THAT(linhas("SELECT count(*) FROM est_precoporquant WHERE codprod = 1"), ElementsAre("5"));
}

TEST_F(ListasDoProduto, ADialogWritesOnlyTheFiguresThatWereTyped)
{
    const CfopDeAtacado inicial{.cfopTribE = 102, .cfopStE = 405, .cfopTribI = 102, .cfopStI = 403, .cst = "000"};
    GravaCfopDeAtacado(banco, cafe, std::nullopt, inicial);
    const auto lido = CarregaCfopDeAtacado(banco, cafe);
    CfopDeAtacado maria = *lido, jose = *lido;
    maria.cst = "020";
    jose.cfopTribE = 101;
    GravaCfopDeAtacado(banco, cafe, lido, maria);
    // jose still holds cst 000 as read, but did not change it, so maria's 020 stays and just his
    // CFOP is written.
    GravaCfopDeAtacado(banco, cafe, lido, jose);
    EXPECT_THAT(linhas("SELECT cst, cfoptribe, cfopste FROM estcfop WHERE codigo = 1"), ElementsAre("020|101|405"));

    const PrecoNaTabela inicialNaTabela{.tabela = 4, .proprio = 10};
    PrecoNaTabela novoPreco = inicialNaTabela, emPromocao = inicialNaTabela;
    novoPreco.proprio = 12;
    emPromocao.promocao = {8, Agora(), Agora().addDays(1)};
    GravaPrecoNaTabela(banco, cafe, {}, inicialNaTabela);
    GravaPrecoNaTabela(banco, cafe, inicialNaTabela, novoPreco);
    // emPromocao still carries the old price of 10. As this equals the reading, the promotion is
    // written and the 12 remains.
    GravaPrecoNaTabela(banco, cafe, inicialNaTabela, emPromocao);
    EXPECT_THAT(linhas("SELECT venda, promocv FROM at_preco WHERE codprod = 1 AND planove = 4"), ElementsAre("12|8"));
    PrecoNaTabela seguinte = emPromocao;
    seguinte.promocao = {7, Agora().addDays(2), Agora().addDays(3)};
    // Another promotion is still in force, so replacing it needs a yes. The no raises Abortado
    // before anything is written, and the log below has no line for it.
    operador.responde("de R$ 8,00 até", false);
    EXPECT_THROW(GravaPrecoNaTabela(banco, cafe, emPromocao, seguinte), Abortado);
    EXPECT_THAT(linhas("SELECT promocv FROM at_preco WHERE codprod = 1 AND planove = 4"), ElementsAre("8"));
    TornaPrecoAutomatico(banco, cafe, 4);
    EXPECT_THAT(linhas("SELECT campo, vant, vatu, coduser FROM logcad WHERE tabela = 'ESTOQUE' AND pk = 1 ORDER BY id"),
                ElementsAre("Tabela 4: preço||10,00|2", "Tabela 4: preço|10,00|12,00|2",
                            Contem("Tabela 4: promoção||8,00, de "), "Tabela 4: preço|12,00||2"));

    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean, un, fator) VALUES (1, '17899900000018', 'CX', 12)");
    const CodigoDoProduto caixa{.ean = "17899900000018", .un = "CX", .fator = 12};
    CodigoDoProduto inativa = caixa, maior = caixa;
    inativa.inativoNoCaixa = true;
    maior.fator = 24;
    GravaEmbalagem(banco, cafe, caixa, inativa);
    GravaEmbalagem(banco, cafe, caixa, maior);
    EXPECT_THAT(linhas("SELECT fator, emb_inativarcaixa FROM estcod WHERE ean = '17899900000018'"),
                ElementsAre("24|1"));

    tPrecificacao calculo(banco);
    calculo.CalculaPorUltimaCompra(cafe);
    PrecificacaoDoItem novaMargem = PrecificacaoLida(calculo);
    novaMargem.margem = 77;
    // The cost and price change after the calculation was read. Saving the new margin must write
    // lucro alone, even though 77 does not match 9 and 19.
    banco.ExecutaSQL("UPDATE estoque SET custo = 9, venda = 19 WHERE codigo = 1");
    GravaPrecificacao(banco, calculo, novaMargem);
    EXPECT_THAT(linhas("SELECT custo, venda, lucro FROM estoque WHERE codigo = 1"), ElementsAre("9|19|77"));

    GravaConfig("CompraCustoPorFilial", "TRUE");
    // The unit price of 10 is the same in both, so it counts as not typed and venda stays empty;
    // just the difference of -5 is written.
    CodigoDoProduto antiga = maior, maisBarata = maior;
    antiga.unitario = maisBarata.unitario = 10;
    maisBarata.difVenda = -5;
    GravaEmbalagem(banco, cafe, antiga, maisBarata);
    EXPECT_THAT(linhas("SELECT venda, difvenda FROM estcodemb"), ElementsAre("|-5")) << "the store's price of then";
}

TEST_F(ListasDoProduto, AChangedPriceIsDatedAtTheStoresThatChargeIt)
{
    GravaConfig("CompraCustoPorFilial", "TRUE");
    const auto datas = [&] {
        QStringList filiais;
        for (const int filial : {1, 2})
            filiais << linhas({"SELECT dtultvnd::date FROM function_estoque_auxiliar($1) WHERE codigo = 1", {filial}});
        return filiais;
    };
    // With no dtultvnd the function falls back to the registration date, which gives store 2 a
    // known value to keep.
    banco.executaRoteiro("INSERT INTO filiais (codigo, nome) VALUES (2, 'FILIAL');"
                         "UPDATE estoque SET dtultvnd = NULL, cadastro = '2026-01-05' WHERE codigo = 1");
    AjustaRelogio(QDateTime({2026, 6, 1}, {8, 0}));
    // The price update is compared with the database's own date, the saves further down with the
    // date given to AjustaRelogio.
    const QString hoje = linhas("SELECT current_date").first();
    est_AtualizaPrecoVenda(banco, {.codigo = cafe, .venda = 11});
    EXPECT_THAT(datas(), ElementsAre(hoje, "2026-01-05")) << "the other store keeps its price";
    EXPECT_THAT(linhas("SELECT vant, vatu FROM logcad WHERE campo = 'VENDA'"), ElementsAre("10,00|11,00 na loja 1"));

    GravaPrecoNaTabela(banco, cafe, {}, {.tabela = 4, .proprio = 9});
    EXPECT_THAT(datas(), ElementsAre("2026-06-01", "2026-06-01")) << "a table's is every store's";

    AjustaRelogio(QDateTime({2026, 6, 2}, {8, 0}));
    PrecosPorQuantidade precos(banco, cafe, 11);
    // Nothing was added, so this save must not renew the date although the clock has moved on a
    // day.
    precos.grava();
    EXPECT_THAT(datas(), ElementsAre("2026-06-01", "2026-06-01"));
    precos.inclui({.quant = 6, .valor = 8});
    precos.grava();
    EXPECT_THAT(datas(), ElementsAre("2026-06-02", "2026-06-02"));
}

TEST_F(ListasDoProduto, AStoreThatChangesItsBoxsPriceLeavesTheOthersTheirs)
{
    GravaConfig("CompraCustoPorFilial", "TRUE");
    banco.executaRoteiro("INSERT INTO filiais (codigo, nome) VALUES (2, 'FILIAL');"
                         "INSERT INTO estcod (codigo, ean) VALUES (8, '555')");
    // Switches the session to the given store and leaves it there, so a later grava writes for the
    // store last asked about.
    const auto precoNaLoja = [&](int loja, const QString& ean) {
        SessaoAtual().filial.codigo = loja;
        return CodigoExistente(banco, 8, ean).preco();
    };
    // Reads the stored code and changes three fields on a copy, so the save sees a difference in
    // those alone.
    const auto grava = [&](const QString& ean, const CodigoDoProduto& mudanca) {
        CodigoDoProduto nova = CodigoExistente(banco, 8, ean);
        const CodigoDoProduto lida = nova;
        std::tie(nova.un, nova.fator, nova.difVenda) = std::tie(mudanca.un, mudanca.fator, mudanca.difVenda);
        GravaEmbalagem(banco, 8, lida, nova);
    };
    const QString caixa = "17899900000087";
    EXPECT_EQ(precoNaLoja(2, caixa), 43.2_rs);
    // The line above left the session at store 2, so this is its price: 48,00 x 0,80 = 38,40,
    // while store 1 stays at 43,20. The replica CX2 must carry both.
    grava(caixa, {.un = "CX", .fator = 12, .difVenda = -20});
    ReplicaCodBarras(banco, 8, caixa, "CX2");
    ReplicaCodBarras(banco, 8, "555", "556");
    // These codes were not packages before, so no store has a price to protect. Though saved at
    // store 2, the 6 x 4,00 x 0,95 = 22,80 applies to store 1 too.
    for (const char* ean : {"555", "556"})
        grava(ean, {.un = "FD", .fator = 6, .difVenda = -5});
    for (const QString& ean : {caixa, QString("CX2")})
        EXPECT_EQ(std::pair(precoNaLoja(2, ean), precoNaLoja(1, ean)), std::pair(38.4_rs, 43.2_rs));
    for (const char* ean : {"555", "556"})
        EXPECT_EQ(precoNaLoja(1, ean), 22.8_rs) << "a new package's price is every store's";
}
