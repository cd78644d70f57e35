/*
 * Decides what a product sells for, under the store's usual price or a price table, with
 * promotions, packing and quantity ranges. The same choice exists as plain functions over values
 * already read and as SQL pieces that a larger query joins. Those pieces expect the product's row
 * under the alias e. Quantity ranges are applied afterwards to the unit price, and can only lower
 * it.
 */
#include "stock/PrecoDeVenda.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "platform/Relogio.h"
#include "stock/Produtos.h"

namespace {

// A plan not marked as a price table is the kind that also takes the store's promotions.
tTabela tabelaDe(const Linha& plano)
{
    return {plano["codigo"].inteiro(), plano["nome"].texto().trimmed(), TaxaDaTabela(plano["descacresi"].valor()),
            !plano["tabpreco"].logico()};
}

QDateTime ouAgora(const QDateTime& momento)
{
    return momento.isValid() ? momento : Agora();
}

/// Joined under that name. Plan 0 stands for none.
Sql promocaoDaLoja(const QString& apelido, const QDateTime& momento, int plano)
{
    // The store is 0 unless stores have their own costs. ON true keeps products that have no
    // promotion, with nulls in its columns.
    return Sql("LEFT JOIN LATERAL promocao_da_loja(e.codigo, $1, $2, $3)",
               {tConfig::CompraCustoPorFilial() ? CodFilialAtual() : 0, ouAgora(momento), plano})
        + Sql(apelido + " ON true");
}

} // namespace

tTabela TabelaEmVigor(Banco& banco, int plano)
{
    return tConfig::AtTabPreco() && plano > 0 ? LeTabela(banco, plano) : tTabela();
}

tTabela LeTabela(Banco& banco, int plano)
{
    const auto linha =
        banco.linha("SELECT codigo, nome, descacresi, tabpreco FROM at_planove WHERE codigo = $1", {plano});
    // A plan that is not found keeps its code and takes the store's promotions.
    return linha ? tabelaDe(*linha) : tTabela{.codigo = plano, .comPromocoesDaLoja = true};
}

QList<tTabela> TabelasPreco(Banco& banco)
{
    QList<tTabela> tabelas;
    for (const Linha& plano : banco.AbreSQL(
             "SELECT codigo, nome, descacresi, tabpreco FROM at_planove WHERE tabpreco = '1' ORDER BY codigo"))
        tabelas << tabelaDe(plano);
    return tabelas;
}

// A negative rate is a discount and counts only while est_MarcaDeDescontoAtiva holds: otherwise -5
// becomes 0, while 5 stays 5.
Currency TaxaDaTabela(Currency descAcres)
{
    return descAcres < 0 && !est_MarcaDeDescontoAtiva() ? Currency() : descAcres;
}

bool PromocaoEmCurso(Currency preco, const QDateTime& inicio, const QDateTime& fim)
{
    // Read once, so both ends are tested against the same moment. Both ends belong to the
    // promotion, and both dates must be set.
    const QDateTime agora = Agora();
    return preco > 0 && inicio.isValid() && fim.isValid() && inicio <= agora && agora <= fim;
}

// The first price above 0 wins: the promotion, then the table's own price. Only the standard price
// takes the rate, so 50.00 at -10 gives 45.00.
Currency PrecoEmVigor(const BasesDoPreco& bases)
{
    if (bases.promocao > 0)
        return bases.promocao;
    if (bases.proprio > 0)
        return bases.proprio;
    return bases.taxa != 0 ? RoundToCurr(2, bases.padrao * (100 + bases.taxa) / 100) : bases.padrao;
}

// Rounds once, after the factor. 1.99 with -5% in a pack of 12 gives 22.69; rounding the unit to
// 1.89 first would give 22.68.
Currency PrecoDaEmbalagem(Currency unitario, Currency difVenda, Currency fator)
{
    return RoundToCurr(2, unitario * (1 + difVenda / 100) * fator);
}

SqlDoPreco SqlPrecoEmVigor(const tTabela& tabela, const Sql& padrao, const QDateTime& momento)
{
    if (tabela.codigo == 0)
        return {SqlPromocaoDaLoja(momento), "ip.promocv", "coalesce(ip.promocv," + padrao + ")"};
    const QString codigo = QString::number(tabela.codigo);
    // The code is part of the aliases, so the pieces of several tables can stand in one query.
    const QString propria = "t" + codigo;
    Sql juncao(QString("LEFT JOIN at_preco %1 ON %1.codprod = e.codigo AND %1.planove = %2").arg(propria, codigo));
    Sql promocao(QString("promocao_em_curso(%1.promocv, %1.promocdt1, %1.promocdt2, $1)").arg(propria),
                 {ouAgora(momento)});
    // The table's own running promotion comes before the store's.
    if (tabela.comPromocoesDaLoja) {
        const QString daLoja = "ip" + codigo;
        juncao += promocaoDaLoja(daLoja, momento, tabela.codigo);
        promocao = "coalesce(" + promocao + Sql(", " + daLoja + ".promocv)");
    }
    // The rate reaches only products whose descplano is '1'; for the others it is null.
    return {juncao, promocao,
            "preco_em_vigor(" + padrao + "," + promocao
                + Sql(", " + propria + ".venda, CASE e.descplano WHEN '1' THEN $1::numeric END)", {tabela.descAcresI})};
}

Currency PrecoDoProduto(Banco& banco, int produto, const tTabela& tabela)
{
    const SqlDoPreco preco = SqlPrecoEmVigor(tabela);
    return banco
        .escalar("SELECT" + preco.unitario + "FROM" + SqlTabelaEstoqueFilial() + "e" + preco.juncao
                 + Sql("WHERE e.codigo = $1", {produto}))
        .valor();
}

Sql SqlPromocaoDaLoja(const QDateTime& momento)
{
    return promocaoDaLoja("ip", momento, 0);
}

bool VendePorQuantidade()
{
    return ConfigLigada("ECFPRECODIFERENCIADO");
}

QList<FaixaDePreco> FaixasDePreco(Banco& banco, int produto)
{
    QList<FaixaDePreco> faixas;
    if (!VendePorQuantidade())
        return faixas;
    for (const Linha& faixa : banco.AbreSQL(
             "SELECT quant, valor, percdesc FROM est_precoporquant WHERE codprod = $1 ORDER BY quant", {produto}))
        faixas << FaixaDePreco{faixa["quant"].valor(), faixa["valor"].valor(), faixa["percdesc"].valor()};
    return faixas;
}

// Takes the lowest price among the ranges that the quantity reaches. Each percentage applies to
// the original unit price, so ranges do not add up, and it overrides the range's fixed value. At
// 10.00, with 9.50 from 5 units and 8% off from 10, 6 units cost 9.50 each and 12 cost 9.20.
Currency PrecoNaQuantidade(const QList<FaixaDePreco>& faixas, Currency quant, Currency unitario)
{
    Currency preco = unitario;
    for (const FaixaDePreco& faixa : faixas) {
        const Currency daFaixa =
            faixa.percDesc != 0 ? RoundToCurr(2, unitario * (100 - faixa.percDesc) / 100) : faixa.valor;
        if (faixa.quant <= quant && daFaixa > 0)
            preco = std::min(preco, daFaixa);
    }
    return preco;
}

Currency PrecoDaLinha::na(const QList<FaixaDePreco>& faixas, Currency quant, MudancaDeQuantidade mudanca) const
{
    // Starts from the price before any range, so an earlier reduction is not applied twice. An
    // increase never raises the present price, while another change may bring it back up.
    const Currency preco = PrecoNaQuantidade(faixas, quant, antes);
    return mudanca == MudancaDeQuantidade::Aumento ? std::min(atual, preco) : preco;
}

QList<FaixaDePreco> FaixasAplicadas(const QList<FaixaDePreco>& faixas, Currency unitario)
{
    QList<FaixaDePreco> aplicadas = faixas;
    // Reads the untouched list while changing the copy. A range dearer than an earlier one thus
    // shows the earlier price, and those that do not lower the unit price are dropped.
    for (FaixaDePreco& faixa : aplicadas)
        faixa.valor = PrecoNaQuantidade(faixas, faixa.quant, unitario);
    aplicadas.removeIf([unitario](const FaixaDePreco& faixa) { return faixa.valor >= unitario; });
    return aplicadas;
}
