/*
 * Checks that a purchase comes to the same total wherever it is entered: at the till on-line, at
 * the till off-line, in a DAV and in an order. An entry of compras carries the SQL that sets up
 * the shop, what is typed and the total expected. preparaLoja writes the shop into the database
 * and publishes it, noCaixa and noDocumento enter the same text by their own routes, and the
 * parameterised test compares the results. A last test leaves that table aside and mixes a saved
 * DAV with newly typed lines in one sale.
 */
#include "stock/PrecoDeVenda.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "offline/Publicacao.h"
#include "pos/Reinicio.h"
#include "pos/itens/Cancelamentos.h"
#include "pos/itens/DavPreVenda.h"
#include "pos/support/TesteComPdv.h"
#include "sales/Carga.h"
#include "sales/Itens.h"
#include "sales/dav/Dav.h"
#include "sales/dav/LancamentoDav.h"
#include "sales/pedido/ItensDoPedido.h"
#include "stock/TelasDeEstoque.h"
#include "till_state/Modo.h"
#include "till_state/RotinasCaixa.h"

namespace {

/// What somebody buys, and what it must come to wherever it is entered.
struct Compra {
    const char* nome;
    const char* loja; ///< What the shop has set up.
    // One text per line of the sale: a code or a barcode, with an optional quantity before an
    // asterisk, so "3*11" is three of product 11.
    QStringList digitados;
    Currency total;
    // Zero means no plan, and preparaLoja then leaves AtTabPreco empty.
    int tabela = 0;
    int filial = 1;
    // Lines count from 1, so 0 cancels nothing.
    int cancelada = 0; ///< The line that is cancelled at the end.
    // False leaves ECFPRECODIFERENCIADO empty, and 6*12 stays at 6 x 3.00 = 18.00 instead of
    // 16.20.
    bool porQuantidade = true;
};

// Has to stand above compras, whose entries copy it: objects of one file that are built at
// start-up are built in the order of their definition.
const QString eanDaAgua = "7899900000127";

const Compra compras[] = {
    {.nome = "a promotion beats the price by quantity",
     .loja = "INSERT INTO est_precoporquant VALUES (11, 3, 7.60, 5)",
     .digitados = {"3*11"},
     .total = 19.47_rs},
    {.nome = "a table's discount and then the quantity's",
     .loja = "UPDATE at_planove SET descacresi = -20 WHERE codigo = 4",
     .digitados = {"6*12"},
     .total = 12.96_rs,
     .tabela = 4},
    {.nome = "a promotion of the table's own",
     .loja = "INSERT INTO at_preco VALUES (12, 4, 2.90, 2.50, current_date - 1, current_date + 1)",
     .digitados = {"6*12"},
     .total = 15_rs,
     .tabela = 4},
    {.nome = "the shop's promotion, under a plan that is no price table",
     .loja = "INSERT INTO at_preco VALUES (11, 1, 7)",
     .digitados = {"3*11"},
     .total = 19.47_rs,
     .tabela = 1},
    {.nome = "such a plan's own promotion, and its rate",
     .loja = "INSERT INTO at_preco VALUES (11, 1, 0, 6, current_date - 1, current_date + 1);"
             "UPDATE at_planove SET descacresi = 10 WHERE codigo = 1",
     .digitados = {"3*11", "1"},
     .total = 29_rs,
     .tabela = 1},
    {.nome = "without a plan: no price table's promotion, but a plan at sight's, after the shop's own",
     .loja = "INSERT INTO ipromoc (codprod, cod_atpreco, promocv, data1, data2) VALUES"
             "  (1, 4, 8, current_date - 1, current_date + 1), (1, 2, 7, current_date - 1, current_date + 1),"
             "  (2, 4, 8, current_date - 1, current_date + 1), (2, 1, 15, current_date - 1, current_date + 1),"
             "  (11, 1, 5, current_date - 1, current_date + 1)",
     .digitados = {"1", "2", "11"},
     .total = 31.49_rs},
    {.nome = "under a plan: no other plan's promotion",
     .loja = "INSERT INTO ipromoc (codprod, cod_atpreco, promocv, data1, data2) VALUES"
             "  (1, 1, 8, current_date - 1, current_date + 1), (1, 4, 7, current_date - 1, current_date + 1),"
             "  (11, 1, 5, current_date - 1, current_date + 1)",
     .digitados = {"1", "11"},
     .total = 16.49_rs,
     .tabela = 2},
    {.nome = "a table without a promotion of that product",
     .loja = "SELECT 1",
     .digitados = {"3*11"},
     .total = 26.40_rs,
     .tabela = 4},
    {.nome = "a box on promotion, beside loose units",
     .loja = "INSERT INTO ipromoc (codprod, codfil, promocv, data1, data2) "
             "VALUES (8, 1, 2, current_date - 1, current_date + 1)",
     .digitados = {"17899900000087", "2*8"},
     .total = 25.60_rs},
    {.nome = "a box of 500 screws",
     .loja = "UPDATE estqt SET qtl = 1000 WHERE codprod = 8;"
             "UPDATE estoque SET venda = 0.02 WHERE codigo = 8;"
             "UPDATE estcod SET fator = 500, difvenda = -25.5 WHERE ean = '17899900000087'",
     .digitados = {"17899900000087", "2*8"},
     .total = 7.49_rs},
    {.nome = "a box does not count for the price of units",
     .loja = "INSERT INTO est_precoporquant VALUES (8, 6, 3, 0)",
     .digitados = {"17899900000087", "5*8"},
     .total = 63.20_rs},
    {.nome = "the difference of a unit's own barcode is for those who scan it",
     .loja = "UPDATE estcod SET difvenda = -10 WHERE ean = '7899900000011'",
     .digitados = {"1", "7899900000011"},
     .total = 19_rs},
    {.nome = "and so it is beside a barcode that costs no more",
     .loja = "INSERT INTO estcod (codigo, ean, difvenda) VALUES (1, '7899900000004', 20)",
     .digitados = {"1", "7899900000004", "7899900000011"},
     .total = 32_rs},
    {.nome = "a product whose only barcode is half of its unit",
     .loja = "UPDATE estcod SET un = 'PC', fator = 0.5 WHERE codigo = 1",
     .digitados = {"2*1"},
     .total = 20_rs},
    {.nome = "a store with its own price",
     .loja = "INSERT INTO estoque_aux (codigo, codfil, venda) VALUES (12, 1, 2), (12, 2, 5)",
     .digitados = {"6*12"},
     .total = 10.80_rs},
    {.nome = "another store with its own price",
     .loja = "INSERT INTO estoque_aux (codigo, codfil, venda) VALUES (12, 1, 2), (12, 2, 5)",
     .digitados = {"6*12"},
     .total = 27_rs,
     .filial = 2},
    {.nome = "a package's price of the time when stores had their own",
     .loja = "INSERT INTO estcodemb VALUES ('17899900000087', 1, 8, 2, 0)",
     .digitados = {"17899900000087"},
     .total = 43.20_rs},
    {.nome = "prices by quantity switched off",
     .loja = "SELECT 1",
     .digitados = {"6*12"},
     .total = 18_rs,
     .porQuantidade = false},
    {.nome = "two lines reach the quantity together",
     .loja = "SELECT 1",
     .digitados = {"5*12", eanDaAgua},
     .total = 16.20_rs},
    {.nome = "the price goes back with a cancelled line",
     .loja = "SELECT 1",
     .digitados = {"5*12", eanDaAgua},
     .total = 15_rs,
     .cancelada = 2},
    {.nome = "a dearer price from a larger quantity on is no use",
     .loja = "INSERT INTO est_precoporquant VALUES (12, 18, 2.90, 0)",
     .digitados = {"18*12"},
     .total = 43.20_rs},
};

// GoogleTest prints the parameter of a failed case with this; without it the report would show the
// bytes of the struct.
std::ostream& operator<<(std::ostream& saida, const Compra& compra)
{
    return saida << compra.nome;
}

class PrecoDeVenda : public TesteComPdv, public testing::WithParamInterface<Compra> {
protected:
    PrecoDeVenda() { GravaConfig("EstEmbalagemPorItem", "TRUE"); }

    // Publishing comes last because the package is made from banco: whatever the script, the stock
    // or the settings changed afterwards would be missing from it, and the off-line total would
    // differ from the on-line one.
    void preparaLoja(const Compra& compra)
    {
        banco.executaRoteiro(compra.loja);
        // There is no WHERE on purpose: all the stock moves to the branch that sells.
        banco.ExecutaSQL("UPDATE estqt SET codfil = $1", {compra.filial});
        // CompraCustoPorFilial follows from the script's text, so an entry gets prices by branch
        // just by naming estoque_aux. With 2.00 for branch 1 and 5.00 for branch 2, 6*12 gives
        // 10.80 or 27.00, each after the 10% for quantity.
        GravaConfig({{"AtTabPreco", compra.tabela > 0 ? "TRUE" : ""},
                     {"ECFPRECODIFERENCIADO", compra.porQuantidade ? "TRUE" : ""},
                     {"CompraCustoPorFilial", QString(compra.loja).contains("estoque_aux") ? "TRUE" : ""},
                     {"AtPermiteItemCustoMaiorVenda", "TRUE"},
                     {"PdvDescMaxVnd", "1"},
                     {"PdvDescMaxItem", "1"}});
        SessaoAtual().filial.codigo = compra.filial;
        base.GravaTabelasDbf();
        PublicaPacoteOffLine(banco, compra.filial);
    }

    // Runs twice for one purchase, on-line and off-line, so it restarts the till first: the
    // subtotal must hold the lines of this run alone. Cancelling comes before the subtotal is
    // read, as it can change other lines: 5*12 and the barcode make 16.20, and without the second
    // line the first goes back to 5 x 3.00 = 15.00.
    Currency noCaixa(const Compra& compra)
    {
        ReiniciaPDV(pdv);
        DefineTabelaPrecoPDV(caixa, compra.tabela);
        vende(compra.digitados);
        if (compra.cancelada != 0)
            CancelaItem(pdv, compra.cancelada);
        return caixa.venda.subtotal;
    }

    /// A document in which the routine enters each product.
    Currency noDocumento(const Compra& compra, const QString& operacao, EscolhaDeEmbalagem embalagem,
                         void (*inclui)(Banco&, tve_Venda&, const b_CheckCadEstoque&))
    {
        // The operation and the plan go into the sale before the first product, because the search
        // below takes its price table from venda.
        tve_Venda venda = vnd_NovaVenda();
        venda.operacao = operacao;
        vnd_CarregaDavOp(banco, venda, operacao == "DAV" ? 2 : 0);
        vnd_CarregaPlano(banco, venda, compra.tabela);
        for (const QString& digitado : compra.digitados) {
            const auto produto = est_PesquisaProduto(
                banco, {.texto = digitado, .tabelaPreco = venda.limitesPdv.PlanoTabelaPreco, .embalagem = embalagem});
            // The price handed over was found for this text alone, 3.00 for "5*12"; the 2.70 that
            // a later line brings about has to come from the inclusion or from the totalling. A
            // text that finds no product ends the test at value().
            inclui(banco, venda, produto.value());
        }
        if (compra.cancelada != 0)
            vnd_CancelaItem(banco, venda, compra.cancelada, false);
        return vnd_TotalizaVenda(venda);
    }
};

// The off-line run follows the on-line one on the same shop. The documents are entered in banco,
// so the connection is restored before their turn. Their lambdas capture nothing, as noDocumento
// takes a plain function pointer.
TEST_P(PrecoDeVenda, IsTheSameAtTheTillInADavAndInAnOrder)
{
    const Compra& compra = GetParam();
    preparaLoja(compra);
    EXPECT_EQ(noCaixa(compra), compra.total) << "on-line";
    AtivaModoOffLine(caixa);
    EXPECT_EQ(noCaixa(compra), compra.total) << "off-line";
    banco.reconecta();
    DefineStatusConexao(Conexao::OnLine);

    EXPECT_EQ(noDocumento(compra, "DAV", EscolhaDeEmbalagem::Nenhuma,
                          [](Banco& banco, tve_Venda& dav, const b_CheckCadEstoque& produto) {
                              IncluiItemNoDav(
                                  banco, dav, produto,
                                  {.quant = produto.quant, .unitario = produto.venda, .precoCad = produto.venda});
                          }),
              compra.total)
        << "DAV";
    // An order searches with EscolhaDeEmbalagem::Todas and may ask for a package; the answer here
    // is that none was chosen, which leaves what was typed.
    RegistraTela<TelaEscolheEmbalagem>([](const auto&) { return std::nullopt; });
    EXPECT_EQ(noDocumento(compra, "PE", EscolhaDeEmbalagem::Todas,
                          [](Banco& banco, tve_Venda& pedido, const b_CheckCadEstoque& produto) {
                              const ItemDoPedido item{.quant = produto.quant,
                                                      .unitario = produto.venda,
                                                      .tabelado = produto.venda,
                                                      .local = "Loja"};
                              IncluiItemNoPedido(banco, pedido, produto,
                                                 CalculaItemDoPedido(banco, pedido, produto, item));
                          }),
              compra.total)
        << "order";
}

// With an empty prefix the cases are told apart by their index in compras, so an entry put in the
// middle renumbers those after it.
INSTANTIATE_TEST_SUITE_P(, PrecoDeVenda, testing::ValuesIn(compras));

using PrecosDaLoja = PrecoDeVenda;

// Has no parameter, so it must not call GetParam(); it hands preparaLoja a Compra of its own,
// whose "SELECT 1" changes nothing.
TEST_F(PrecosDaLoja, ADavsLinesKeepTheirPriceWhateverIsScannedBesideThem)
{
    preparaLoja({.loja = "SELECT 1"});
    tve_Venda dav = vnd_NovaVenda();
    dav.operacao = "DAV";
    vnd_CarregaDavOp(banco, dav, 2);
    vnd_CarregaCliente(banco, dav, 1);
    IncluiItemNoDav(banco, dav, *est_PesquisaProduto(banco, {.texto = "12"}),
                    {.quant = 5, .unitario = 3, .precoCad = 3});
    vnd_TotalizaVenda(dav);
    vnd_GravaDav(banco, dav);

    ASSERT_TRUE(CarregaDavPreNaTela(pdv, vnd_CarregaDavPre(banco, dav.codigo)));
    vende({"1*12"});
    // Five from the DAV and one typed make six, but they are not counted together: 15.00 + 3.00,
    // not 16.20.
    EXPECT_EQ(caixa.venda.subtotal, 18_rs);
    vende({"5*12"});
    // The two typed lines do count together, 1 + 5 = 6 at 2.70, while the DAV's five stay at 3.00.
    EXPECT_EQ(caixa.venda.subtotal, Currency(15 + 16.20_rs));
}

} // namespace
