/*
 * Exercises how sale lines are priced, discounted and checked against stock. The tests under
 * `ItensSemBanco` work on structures in memory, those under `Itens` also read tables through
 * `banco`. Supervisor releases and answers are queued with `operador.liberara` and
 * `operador.responde` before the call that asks for them, and `operador.viu` looks back at what
 * was shown. A refusal comes either as a failure, whose text `falhaDe` returns, or as a plain
 * false.
 */
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "sales/ClienteDaVenda.h"
#include "sales/TelasDeVendas.h"
#include "sales/TrocaDePlano.h"
#include "sales/support/TesteDeVendas.h"

using ItensSemBanco = Teste;

TEST_F(ItensSemBanco, ATypedPriceBecomesADiscountAndCancelledLinesCountInNoTotal)
{
    GravaConfig({{"PdvDescMaxVnd", "10"}, {"PdvDescMaxItem", "10"}});
    tve_Venda venda = vnd_NovaVenda();
    NovoItem item = ItemDe(1, 3, 10);
    // A price typed below the listed 10 becomes a discount: the unit price returns to 10, 3 x 1
    // gives -3, and -3 of 30 is the -10% that both limits still admit. The cancelled 20 enters
    // neither figure.
    item.unitario = 9;
    EXPECT_EQ(vnd_CheckItem(venda, item), 0);
    venda.itens[vnd_CheckItem(venda, ItemDe(2, 1, 20))].cancelado = true;
    EXPECT_EQ(vnd_TotalizaVenda(venda), 27_rs);
    EXPECT_EQ(std::tuple(venda.itens[0].unitario, venda.itens[0].descAcres, venda.percDescItens),
              std::tuple(10_rs, -3_rs, -10_rs));

    item.descAcres = {-1};
    EXPECT_THAT(falhaDe([&] { vnd_CheckItem(venda, item); }), Contem("simultaneamente"));
    EXPECT_THAT(falhaDe([&] { vnd_CheckItem(venda, ItemDe(1, 1, 0)); }), Contem("sem preço"));
}

TEST_F(ItensSemBanco, ALinesDiscountMeetsTheLimitThatAppliesToIt)
{
    // A line of 2 x 50 is worth 100, so each percentage is also the change in reais. A plan's
    // limit replaces the general 15, hence -20 passes under a plan of 20, yet a subgroup's 10
    // refuses -11 there. A supervisor can release -8 over a plan of 5, but not -16. An external
    // line at -90 passes, and a 100% surcharge is refused except in a PE.
    const struct {
        int percentual;
        std::optional<int> plano;
        int subgrupo = 0;
        const char* recusa = nullptr;
        bool supervisor = false;
        const char* operacao = "";
        const char* posicao = "A";
    } casos[] = {
        {.percentual = -15},
        {.percentual = -16, .recusa = "Estabelecimento"},
        {.percentual = -11, .plano = 20, .subgrupo = 10, .recusa = "Subgrupo"},
        {.percentual = -20, .plano = 20},
        {.percentual = -8, .plano = 5, .subgrupo = 10, .supervisor = true},
        {.percentual = -1, .plano = 0, .supervisor = true},
        {.percentual = -16, .plano = 5, .recusa = "Plano de Venda"},
        {.percentual = -90, .posicao = "X"},
        {.percentual = 100, .recusa = "dobro"},
        {.percentual = 100, .operacao = "PE"},
    };
    for (const auto& caso : casos) {
        SCOPED_TRACE(caso.percentual);
        GravaConfig({{"PdvDescMaxVnd", "15"}, {"PdvDescMaxItem", "15"}, {"AtTabPreco", caso.plano ? "TRUE" : ""}});
        // The optional keeps a plan whose limit is 0, where even -1 needs a supervisor, apart from
        // having no plan.
        tve_Venda venda{.plano = {.codigo = caso.plano ? 1 : 0, .descMaxI = caso.plano.value_or(0)},
                        .posicao = caso.posicao,
                        .operacao = caso.operacao};
        NovoItem item = ItemDe(1, 2, 50, {caso.percentual, true});
        item.limDescSubgrupo = -caso.subgrupo;
        if (caso.supervisor)
            operador.liberara("Desconto do item", 7);
        if (caso.recusa)
            EXPECT_THAT(falhaDe([&] { vnd_CheckItem(venda, item); }), Contem(caso.recusa));
        else
            EXPECT_EQ(venda.itens[vnd_CheckItem(venda, item)].total, Currency(100 + caso.percentual));
        EXPECT_EQ(venda.codSup, caso.supervisor ? 7 : 0);
    }
}

TEST_F(ItensSemBanco, TheEntryFieldsGiveTheLineTotalAndTheDiscountStillAvailable)
{
    // The typed 9 wins over the surcharge: 3 x 9 is 27 and the difference to 10 becomes a discount
    // of 3. Where discounts are not accepted the price returns to 10 and the 5% counts: 30 x 1.05
    // = 31.50.
    ValoresDoItem valores{.quant = 3, .unitario = 9, .precoCad = 10, .acrescimo = {5, true}};
    EXPECT_EQ(CalculaDescAcresItem(valores), 27_rs);
    EXPECT_EQ(valores.desconto, DescAcres{3});
    valores = {.quant = 3, .unitario = 9, .precoCad = 10, .acrescimo = {5, true}, .aceitaDesconto = false};
    EXPECT_EQ(CalculaDescAcresItem(valores), 31.50_rs);
    EXPECT_TRUE(operador.viu("desativado"));
    // 10% of 2 x 50 allows 10, of which 4 went into the 96, so 6 remain; the flagged line adds
    // nothing, or the answer would be 13.
    EXPECT_EQ(TotalizaDescontoPlanoGrade({{2, 50, 96}, {1, 70, 70, true}}, 10), 6_rs);
}

TEST_F(ItensSemBanco, ACustomerCardIsReadOnlyAtItsOwnStore)
{
    SessaoAtual().filial.codigo = 7;
    // The store's 007 is part of the card code. The same function turns a number into a card and a
    // card back into its number, even without the first digit.
    EXPECT_EQ(CodBarrasCliente("1234").left(12), "280070001234");
    EXPECT_EQ(CodBarrasCliente(CodBarrasCliente("1234")), "1234");
    EXPECT_EQ(CodBarrasCliente(CodBarrasCliente("1231").mid(1)), "1231");
    const QString cartao = CodBarrasCliente("1234");
    SessaoAtual().filial.codigo = 8;
    EXPECT_EQ(CodBarrasCliente(cartao), "0");
    EXPECT_TRUE(operador.viu("não pertencente"));
}

using Itens = TesteDeVendas;

TEST_F(Itens, ADiscountOverThePlansLimitNeedsASupervisorWhoHoldsThatRight)
{
    GravaConfig("PdvDescMaxVnd", "40");
    Usuario semDireito = NovoUsuario(7, "GERENTE", "1", true);
    semDireito.direitos.proibe("nSuperPermiteDescAcimaPlano");
    GravaUsuario(banco, semDireito);
    tve_Venda venda = documento("DAV", {ItemDe(1, 10, 10)});
    vnd_CarregaPlano(banco, venda, 1); // 10%, or 30% with a supervisor.

    EXPECT_TRUE(vnd_CheckDescTotal(venda, {-10, true}));
    // User 7 lacks the right for this limit, so the call fails and leaves total and `codSup`
    // alone; a release by 0 merely returns false.
    operador.liberara("pelo Plano.|Desc. Aplicado: 20%", 7);
    EXPECT_THAT(falhaDe([&] { (void)vnd_CheckDescTotal(venda, {-20}); }), Contem("Supervisor não autorizado"));
    EXPECT_EQ(std::tuple(venda.total, venda.codSup), std::tuple(100_rs, 0));
    operador.liberara("pelo Plano.", 0);
    EXPECT_FALSE(vnd_CheckDescTotal(venda, {-20}));
    operador.liberara("pelo Plano.", 1);
    EXPECT_TRUE(vnd_CheckDescTotal(venda, {-20}));
    EXPECT_EQ(std::tuple(venda.total, venda.codSup), std::tuple(80_rs, 1));
    // 35% exceeds even the plan's 30% and raises another question, which the right missing from
    // user 7 does not affect. Each call replaces the former discount, since 20 and 35 together
    // would break the general 40.
    operador.liberara("pelo Supervisor no Plano.", 7);
    EXPECT_TRUE(vnd_CheckDescTotal(venda, {-35}));
    EXPECT_FALSE(vnd_CheckDescTotal(venda, {-41}));

    // 1.00 off 9.95 is 10% once rounded, but six such lines give 6.00 against 5.97 for the whole
    // 59.70, and a total that adds no discount must still pass. With a supervisor, 40% of 59.70 is
    // 23.88; less the 6.00 in the lines, 17.88 fit.
    NovoItem noLimite = ItemDe(1, 1, 9.95_rs);
    noLimite.descAcres = {-1};
    venda.itens.clear();
    for (int i = 0; i < 6; ++i)
        vnd_IncluiItem(venda, noLimite);
    for (const Currency& acrescimo : {0_rs, 0.01_rs})
        EXPECT_TRUE(vnd_CheckDescTotal(venda, {acrescimo})) << "each line is within the limit";
    EXPECT_FALSE(vnd_CheckDescTotal(venda, {-20}));
    EXPECT_TRUE(operador.viu("até R$ 23,88 (40%).\nJá há R$ 6,00: aqui cabem R$ 17,88."));
    operador.liberara("pelo Supervisor no Plano.", 1);
    EXPECT_TRUE(vnd_CheckDescTotal(venda, {-17.88_rs})) << "what was named";
}

TEST_F(Itens, QuantityBreaksAndInterstateRatesComeFromTheShopsTables)
{
    GravaConfig("ECFPRECODIFERENCIADO", "TRUE");
    const b_CheckCadEstoque agua{.codigo = 12, .venda = 3};
    NovoItem lancada = ItemDe(12, 8, 3);
    EXPECT_EQ(ve_PrecoPorQuantidade(banco, documento("PE", {lancada}), agua, 5), 3_rs) << "an agreed price";
    lancada.precoAntes = 3;
    EXPECT_EQ(ve_PrecoPorQuantidade(banco, documento("PE", {lancada}), agua, 5), 2.40_rs);

    banco.ExecutaSQL("INSERT INTO aliquota (codigo, estado, interuf) VALUES (900, 'BA', 27), (901, 'SP', 28)");
    EXPECT_EQ(PegaAliqInterUF(banco, 5), 27_rs);
    EXPECT_EQ(PegaAliqInterUF(banco, 1), 0_rs);
}

TEST_F(Itens, ChangingToAStricterPriceTableRepricesTheLinesAndDropsTheirDiscounts)
{
    GravaConfig({{"AtTabPreco", "TRUE"}, {"AtCodDefaultTabela", "1"}});
    RegistraTela<TelaEscolhePlano>([](const auto&) { return 4; });
    tve_Venda venda = vnd_NovaVenda(banco);
    // Worth 18 under the old table; under plan 4 it becomes 2 x 11 = 22, without the discount.
    vnd_IncluiItem(venda, ItemDe(1, 2, 10, {-2}));
    operador.responde("perda dos descontos", true);
    vnd_AlteraPlano(banco, venda, false);
    EXPECT_EQ(std::tuple(venda.total, venda.condicao), std::tuple(22_rs, "P"));
}

TEST_F(Itens, StockIsCheckedInBaseUnitsAndAnAppliedBalanceComesInPackages)
{
    banco.ExecutaSQL("UPDATE estqt SET qtl = 30, qtd = 0 WHERE codprod IN (1, 8)");
    // 3 boxes of 12 need 36 units against 30. The balance makes them 30 / 12 = 2.5 boxes and cuts
    // the discount in proportion, 12 x 2.5 / 3 = 10, so the sale ends at 100 - 10 + 15 = 105.
    NovoItem caixas = ItemDe(8, 3, 40, {-12});
    caixas.fator = 12;
    tve_Venda venda = documento("PE", {caixas, ItemDe(1, 31, 10), ItemDe(16, 1, 15)});
    EXPECT_FALSE(ve_CheckEstoqueDoDavPre(banco, venda, LugarDoEstoque::Ambos, false));
    EXPECT_TRUE(venda.itens[0].semEstoque && !venda.itens[2].semEstoque);

    ItensSemEstoque faltas(banco, venda);
    operador.responde("utilizar o saldo", true);
    faltas.aplicaSaldo(0);
    EXPECT_THAT(falhaDe([&] { faltas.finaliza(); }), Contem("Ainda há item"));
    faltas.apaga(1);
    operador.liberara("Saldo em estoque", 1);
    faltas.finaliza();
    EXPECT_EQ(std::tuple(venda.itens[0].quant, venda.itens[0].descAcres, venda.total),
              std::tuple(2.5_rs, -10_rs, 105_rs));
    EXPECT_TRUE(vnd_ChecaLiberacaoItensFinal(banco, venda));
}

TEST_F(Itens, LinesOfOneProductShareItsStock)
{
    banco.ExecutaSQL("UPDATE estqt SET qtl = 30, qtd = 0 WHERE codprod = 1");
    tve_Venda venda = documento("PE", {ItemDe(1, 31, 10), ItemDe(1, 20, 10), ItemDe(1, 15, 10)});
    EXPECT_FALSE(ve_CheckEstoqueDoDavPre(banco, venda, LugarDoEstoque::Ambos, false));
    EXPECT_TRUE(venda.itens[1].semEstoque);

    ItensSemEstoque faltas(banco, venda);
    ASSERT_EQ(faltas.linhas().size(), 3);
    EXPECT_THAT(falhaDe([&] { faltas.aplicaSaldo(1); }), Contem("mairo que 0"));
    // Indexes are positions in the list of short lines, which shrinks here: without the 31, the 20
    // fits and 10 remain for the 15, now at index 0. Positions in `venda.itens` do not move.
    faltas.apaga(0);
    ASSERT_EQ(faltas.linhas().size(), 1) << "the second line fits now";
    operador.responde("utilizar o saldo", true);
    faltas.aplicaSaldo(0);
    operador.liberara("Saldo em estoque", 1);
    faltas.finaliza();
    EXPECT_EQ(std::tuple(venda.itens[1].quant, venda.itens[2].quant, venda.total), std::tuple(20_rs, 10_rs, 300_rs));
    EXPECT_TRUE(vnd_ChecaLiberacaoItensFinal(banco, venda));
}
