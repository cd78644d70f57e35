/*
 * Finds the packages a product can be sold in, lets the operator pick one and writes the result
 * into the caller's product. There are two kinds: packagings from `embalagem`, whose price is
 * added to that of the goods, and barcode packages from `estcod`, whose price replaces it. Both
 * become `Embalagem` lists and go through the same choice, and then `embala` or `vendeNaEmbalagem`
 * changes the product.
 */
#include "stock/Embalagens.h"

#include "core/Sessao.h"
#include "stock/LinhasDeProduto.h"
#include "stock/PrecoDoCodBarras.h"
#include "stock/TelasDeEstoque.h"

namespace {

QList<Embalagem> embalagensDoAcabado(Banco& banco, const Sql& condicao)
{
    QList<Embalagem> embalagens;
    for (const Linha& linha : banco.AbreSQL(
             "SELECT m.codigo, m.nome, m.quant, m.fatorprod, e.venda FROM embalagem m JOIN" + SqlTabelaEstoqueFilial()
             + "e ON e.codigo = m.codprod" + condicao.comoWhere() + "ORDER BY m.codigo")) {
        // A packaging is itself a product: 2 units selling at 0.50 add 1.00.
        embalagens << Embalagem{.codigo = linha["codigo"].inteiro(),
                                .nome = linha["nome"].texto().trimmed(),
                                .quant = linha["quant"].valor(),
                                .preco = linha["venda"].valor() * linha["quant"].valor(),
                                .fatorProd = FatorDaEmbalagem(linha["fatorprod"].valor())};
    }
    return embalagens;
}

/// Those that orders offer, at the prices that their barcodes have everywhere.
QList<Embalagem> embalagensPorCodBarras(Banco& banco, int produto, int tabelaPreco)
{
    QList<Embalagem> embalagens;
    QList<ChaveDeProduto> chaves;
    for (const Linha& linha : banco.AbreSQL(
             "SELECT s.ean, s.un, s.fator, concat_ws(' ', e.nome, s.obs) AS nome "
             "FROM estcod s JOIN estoque e ON e.codigo = s.codigo "
             "WHERE s.codigo = $1 AND s.fator > 0 AND s.un <> '' AND s.inativo IS DISTINCT FROM '1' ORDER BY s.ean",
             {produto})) {
        // Both lists grow together, so that position n of one matches position n of the other when
        // the prices come back.
        chaves << ChaveDeProduto{produto, linha["ean"].texto()};
        embalagens << Embalagem{.codigo = produto,
                                .nome = linha["nome"].texto().trimmed(),
                                .quant = linha["fator"].valor(),
                                .un = linha["un"].texto().trimmed(),
                                .ean = linha["ean"].texto().trimmed()};
    }
    if (embalagens.isEmpty())
        return embalagens;
    // `ordem` counts the keys from 1, hence the subtraction; prices are matched by position and
    // not by barcode.
    for (const Linha& linha :
         banco.AbreSQL(SqlLinhasDeProduto(chaves, {.tabela = TabelaEmVigor(banco, tabelaPreco), .comEan = true})))
        embalagens[linha["ordem"].inteiro() - 1].preco = linha["venda"].valor();
    return embalagens;
}

std::optional<Embalagem> escolheEntre(const QList<Embalagem>& embalagens)
{
    // An empty list opens no screen and gives the same answer as a choice given up.
    const auto escolhida = embalagens.isEmpty() ? std::nullopt : AbreTela(TelaEscolheEmbalagem{embalagens});
    return escolhida ? std::optional(embalagens.at(*escolhida)) : std::nullopt;
}

void vendeNaEmbalagem(b_CheckCadEstoque& produto, const Embalagem& embalagem)
{
    produto.nome = embalagem.nome;
    produto.un = embalagem.un;
    produto.ean = embalagem.ean;
    produto.fatorEan = embalagem.quant;
    produto.venda = embalagem.preco;
}

void embala(b_CheckCadEstoque& produto, const Embalagem& embalagem)
{
    produto.codEmbalagem = embalagem.codigo;
    // Each price is read and overwritten, so a second call would add the packaging again. A price
    // of 10.00 with fatorProd 6 and a packaging of 1.50 becomes 61.50.
    for (Currency* preco : {&produto.venda, &produto.vendaPadrao})
        *preco = *preco * embalagem.fatorProd + embalagem.preco;
}

} // namespace

void EscolheEmbalagemDoAcabado(Banco& banco, b_CheckCadEstoque& produto)
{
    // A packaging whose emblink is null or blank is offered for any product; the others need the
    // product's own embLink.
    const Sql dele("trim(coalesce(m.emblink, '')) IN ('', $1)", {produto.embLink});
    if (const auto embalagem = escolheEntre(embalagensDoAcabado(banco, dele))) {
        produto.nome += " - " + embalagem->nome;
        embala(produto, *embalagem);
    }
}

void PrecificaNaEmbalagem(Banco& banco, b_CheckCadEstoque& produto, int embalagem)
{
    // A code that matches no row leaves the prices as they were.
    for (const Embalagem& escolhida : embalagensDoAcabado(banco, {"m.codigo = $1", {embalagem}}))
        embala(produto, escolhida);
}

bool EscolheEmbalagemPorCodBarras(Banco& banco, b_CheckCadEstoque& produto, const QString& digitado, int tabelaPreco)
{
    const QList<Embalagem> embalagens = embalagensPorCodBarras(banco, produto.codigo, tabelaPreco);
    // A typed package barcode settles the matter without opening the screen.
    if (const auto lida = std::ranges::find(embalagens, digitado, &Embalagem::ean); lida != embalagens.end()) {
        vendeNaEmbalagem(produto, *lida);
        return true;
    }
    // Weighed goods have their code for a barcode, which says nothing of packages.
    const bool peloCodBarras =
        produto.fatorEan == 1 && !produto.ean.isEmpty() && produto.ean != QString::number(produto.codigo);
    // A size or colour already set means that the label named the exact piece, so packages are not
    // offered.
    const bool pelaEtiquetaDeTamanho = produto.grade > 0 || produto.cor > 0;
    if (peloCodBarras || pelaEtiquetaDeTamanho)
        return true;
    const auto escolhida = escolheEntre(embalagens);
    if (!escolhida)
        return false;
    vendeNaEmbalagem(produto, *escolhida);
    produto.codEmbalagem = escolhida->codigo;
    produto.vendaPadrao = escolhida->preco;
    return true;
}
