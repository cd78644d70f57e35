/*
 * Answers what is shown about a product beyond its own fields: stock, promotion, group, last price
 * change, price indicators and the products that share an auxiliary code with it. The functions
 * keep no state between them and can be called in any order. Stock and the last price change are
 * those of the current store, and the shop's settings decide where promotions are looked for and
 * which tax credits lower the cost. The indicators are worked out from the numbers handed in, not
 * from a product read here.
 */
#include "products/cadastro/PainelDoProduto.h"

#include "core/Configuracao.h"
#include "core/Exibicao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/TipoDeItem.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "products/cadastro/CadastroDeProdutos.h"
#include "stock/PrecoDeVenda.h"
#include "stock/PrecoDoCodBarras.h"

namespace {

// Leaves the price unset, since several tables may be in promotion at once; the caller fills it
// in.
PromocaoDoProduto promocaoNasTabelas(Banco& banco, int produto)
{
    QStringList tabelas;
    for (const Linha& linha : banco.AbreSQL("SELECT planove FROM at_preco WHERE codprod = $1 "
                                            "AND promocao_em_curso(promocv, promocdt1, promocdt2, $2) IS NOT NULL "
                                            "ORDER BY planove",
                                            {produto, Agora()}))
        tabelas << linha["planove"].texto();
    if (tabelas.isEmpty())
        return {.texto = "Nenhum preço de tabelamento em promoção."};
    return {.ativa = true, .texto = "Código do(s) tabelamento(s) em Promoção:  " + tabelas.join(" | ")};
}

} // namespace

SaldoDoProduto SaldoNoCadastro(Banco& banco, int produto)
{
    // Only raw material brings a factor; for other types the `CASE` gives NULL. A sum without
    // grouping answers one row even when the store has no stock rows, so the result is missing
    // only when the product is.
    const auto saldo = banco.linha(
        Sql("SELECT q.qtl, q.qtd, CASE e.tipo WHEN $1 THEN e.fatorc END AS fator FROM", {TipoDeItem::materiaPrima})
        + SqlTabelaEstoqueFilial()
        + Sql("e, (SELECT sum(qtl) AS qtl, sum(qtd) AS qtd FROM estqt WHERE codprod = $1 AND codfil = $2) q "
              "WHERE e.codigo = $1",
              {produto, CodFilialAtual()}));
    if (!saldo)
        return {};
    const Currency fator = FatorDaEmbalagem((*saldo)["fator"].valor());
    // Both balances go from units to packages: with a divisor of 25, a `qtl` of 100 is shown as 4.
    return {.qtl = (*saldo)["qtl"].valor() / fator, .qtd = (*saldo)["qtd"].valor() / fator};
}

PromocaoDoProduto PromocaoNoCadastro(Banco& banco, int produto)
{
    // A new product has no code yet, so there is nothing to look up.
    if (produto == 0)
        return {};
    const auto vigente =
        banco.linha("SELECT ip.* FROM estoque e" + SqlPromocaoDaLoja() + Sql("WHERE e.codigo = $1", {produto}));
    const Currency preco = vigente ? (*vigente)["promocv"].valor() : 0;
    // With price tables in use, the text and `ativa` speak of the tables, while the price is still
    // that of the product's own promotion. One can therefore be there without the other.
    if (tConfig::AtTabPreco()) {
        PromocaoDoProduto nasTabelas = promocaoNasTabelas(banco, produto);
        nasTabelas.preco = preco;
        return nasTabelas;
    }
    if (preco == 0)
        return {.texto = "Item não se encontra em Promoção."};
    // `vigente` has a value here, because without it the price would be 0 and the function would
    // have returned above.
    return {.ativa = true,
            .texto = "Item em Promoção: " + FormataData((*vigente)["data1"].data()) + " a "
                + FormataData((*vigente)["data2"].data()) + " por R$" + CurrToStr2(preco),
            .preco = preco};
}

QString TextoDoGrupo(Banco& banco, int subgrupo)
{
    // Gives a text such as "Grupo: 3.BEBIDAS", from the group that the subgroup belongs to.
    return banco
        .escalar("SELECT 'Grupo: ' || g.codigo || '.' || g.nome FROM subgrupo s JOIN grupo g ON g.codigo = s.grupo "
                 "WHERE s.codigo = $1",
                 {subgrupo})
        .texto();
}

QString TextoDaUltimaMudancaDePreco(Banco& banco, int produto)
{
    // The left join keeps the answer when the user who changed the price is no longer registered;
    // only the name is then missing.
    const auto preco =
        banco.linha("SELECT e.venda, e.ultvenda, e.dtultvnd, e.usrultvnd, u.nome FROM" + SqlTabelaEstoqueFilial()
                    + Sql("e LEFT JOIN usuario u ON u.codigo = e.usrultvnd WHERE e.codigo = $1", {produto}));
    // A previous price of zero counts as no change on record.
    if (!preco || (*preco)["ultvenda"].valor() == 0)
        AbortaComMsg("Dados do último preço de venda não encontrado.");
    const Linha& linha = *preco;
    return "Posição atual do Preço de Venda: \n\n    - Preço Atual de R$" + CurrToStr2(linha["venda"].valor())
        + " desde " + TextoExibido(linha["dtultvnd"].dataHora()) + " por " + linha["usrultvnd"].texto() + u'.'
        + linha["nome"].texto() + "\n    - Preço Anterior:  R$" + CurrToStr2(linha["ultvenda"].valor());
}

IndicadoresDePreco CalculaIndicadores(Banco& banco, const NumerosDoProduto& produto)
{
    Currency custo = produto.materiaPrima ? Currency(produto.custo * produto.fatorC) : produto.custo;
    const Currency icms = produto.tributado ? produto.icms + produto.fcp : 0;
    // The rates are percentages, added up before they are taken off the cost. With 18 of ICMS, 2
    // of FCP, 1.65 of PIS and 7.60 of COFINS, and both settings on, a cost of 100 falls by 29.25
    // to 70.75. An untaxed product has neither an ICMS credit nor ICMS in the price.
    const Currency creditos = (tPrecificacao::DeduzCreditoIcms() ? icms : Currency())
        + (tPrecificacao::DeduzCreditoPisCofins() ? produto.pis + produto.cofins : Currency());
    custo -= custo * creditos / 100;

    tPrecificacao precificacao(banco);
    // A promotion's price takes the place of the normal one, so the current margin and expenses
    // are those of what is really charged. The two results below are read only after this call.
    precificacao.Calcula({.custo = custo,
                          .despesaOp = produto.despesaOp,
                          .icms = icms,
                          .pis = produto.pis,
                          .cofins = produto.cofins,
                          .margem = produto.margem,
                          .venda = produto.promocao > 0 ? produto.promocao : produto.venda});
    const ComposicaoDePreco& atual = precificacao.PegaPrecoAtual();
    return {.sugerido = precificacao.PegaPrecoSugerido().preco,
            .despesas = atual.despesaOp + atual.icms + atual.pis + atual.cofins,
            .atual = atual};
}

QList<ProdutoResumido> ProdutosComCodAux(Banco& banco, int produto, int qual, const QString& codAux)
{
    QList<ProdutoResumido> produtos;
    // Without this, an empty code would match every product whose own is empty.
    if (codAux.isEmpty())
        return produtos;
    // A column name can't be a query parameter, so the number goes into the text; it must be that
    // of an existing `codaux` column. The code itself goes as a parameter, and upper case on both
    // sides makes the match ignore case.
    const QString consulta = QString("SELECT codigo, nome, un FROM estoque "
                                     "WHERE codigo <> $1 AND upper(codaux%1) = upper($2) ORDER BY busca, codigo")
                                 .arg(qual);
    for (const Linha& linha : banco.AbreSQL(Sql(consulta, {produto, codAux})))
        produtos << ProdutoResumido{linha["codigo"].inteiro(), linha["nome"].texto().trimmed(),
                                    linha["un"].texto().trimmed()};
    return produtos;
}
