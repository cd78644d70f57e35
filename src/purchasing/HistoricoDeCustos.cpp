/*
 * Gathers what a product cost in its finished purchases, and when and how much of it was sold.
 * HistoricoDeCustos takes the purchases from one query, passes their codes to est_CustosDasLinhas
 * for the breakdown of the product's lines, groups those by purchase and folds each group into one
 * row, in the query's order. CarregaVendasDoProduto stands apart and reads the stock ledger.
 */
#include "purchasing/HistoricoDeCustos.h"

#include "stock/Precificacao.h"

namespace {

Resultado comprasDe(Banco& banco, const TelaHistoricoCustos& pedido)
{
    // A product entered on several lines of a purchase is summed into one row. The LEFT JOINs keep
    // a purchase whose supplier or store is gone, and a supplier with no city loses the whole " -
    // MG" ending, because concat skips a null.
    Sql consulta(R"(
        WITH comprado AS (
            SELECT c.codigo, c.codfil, max(ordem_do_custo(c, i)) AS ordem,
                   sum(i.quant * fator_da_embalagem(i.fator) * i.custo) AS subtotal
            FROM icompra i JOIN compra c ON c.codigo = i.codigo
            WHERE i.codprod = $1 AND c.posicao = 'F' GROUP BY c.codigo)
        SELECT c.codigo, c.refcia, c.emissao, c.dtentrada, round(i.subtotal, 4) AS subtotal,
               concat(c.fornec, '.', f.nome, ' - ' || m.uf) AS fornecedor, concat(c.codfil, '.', l.nome) AS filial
        FROM comprado i
        JOIN compra c ON c.codigo = i.codigo
        LEFT JOIN cliente f ON f.codigo = c.fornec
        LEFT JOIN cidades m ON m.codigo = f.municipio
        LEFT JOIN filiais l ON l.codigo = c.codfil)",
                 {pedido.produto});
    Sql condicao;
    // DISTINCT ON keeps the first row of each store in this order, so equal ordem values go to the
    // higher code. The choice is made among all finished purchases, and the month below then
    // filters it.
    if (pedido.porFilial)
        condicao.e("c.codigo IN (SELECT DISTINCT ON (codfil) codigo FROM comprado "
                   "ORDER BY codfil, ordem DESC, codigo DESC)");
    if (pedido.mes.isValid())
        condicao.e({"c.emissao >= $1 AND c.emissao < $2", {pedido.mes, pedido.mes.addMonths(1)}});
    return banco.AbreSQL(consulta + condicao.comoWhere()
                         + (pedido.porFilial ? "ORDER BY c.codfil" : "ORDER BY c.emissao DESC, c.codigo DESC"));
}

CustoNaCompra resume(const Linha& compra, const QList<tCompra>& linhas)
{
    const auto soma = [&](const std::function<Currency(const tCompra&)>& parte) {
        Currency total;
        for (const tCompra& linha : linhas)
            total += parte(linha);
        return total;
    };
    const Currency unidades = soma([](const tCompra& linha) { return linha.quant * linha.fator; });
    // The divisor is in stock units: 2 boxes of 12 and 6 loose units make 30. At 24.00 a box and
    // 3.00 a unit, preco is (48 + 18) / 30 = 2.20. With no units the sums stay undivided.
    const auto porUnidade = [&](Currency total) { return total / (unidades == 0 ? 1 : unidades); };
    return {.compra = compra["codigo"].inteiro(),
            .refcia = compra["refcia"].texto(),
            .emissao = compra["emissao"].data(),
            .dtEntrada = compra["dtentrada"].data(),
            .fornecedor = compra["fornecedor"].texto(),
            .filial = compra["filial"].texto(),
            .quant = unidades,
            .preco = porUnidade(soma([](const tCompra& linha) { return linha.quant * linha.unitario; })),
            .outros = RoundToCurr(2, porUnidade(soma(&tCompra::outros))),
            .desconto = porUnidade(soma(&tCompra::desconto)),
            .seguro = porUnidade(soma(&tCompra::seguro)),
            .frete = porUnidade(soma(&tCompra::frete)),
            .ipi = porUnidade(soma(&tCompra::ipi)),
            .st = RoundToCurr(2, porUnidade(soma(&tCompra::st))),
            .custo = porUnidade(compra["subtotal"].valor()),
            .subtotal = compra["subtotal"].valor()};
}

} // namespace

std::vector<CustoNaCompra> HistoricoDeCustos(Banco& banco, const TelaHistoricoCustos& pedido)
{
    const Resultado compras = comprasDe(banco, pedido);
    QList<int> codigos;
    for (const Linha& compra : compras)
        codigos << compra["codigo"].inteiro();
    QHash<int, QList<tCompra>> linhas;
    for (const LinhaCustada& linha : est_CustosDasLinhas(banco, codigos, pedido.produto))
        linhas[linha.compra] << linha.custo;

    std::vector<CustoNaCompra> historico;
    // A purchase without a breakdown gets an empty list: its custo and subtotal still come from
    // the query.
    for (const Linha& compra : compras)
        historico.push_back(resume(compra, linhas.value(compra["codigo"].inteiro())));
    return historico;
}

VendasDoProduto CarregaVendasDoProduto(Banco& banco, int produto, QDate mes)
{
    // Only a processo of 1 to 9 digits is cast, so the integer cannot overflow. With any other, no
    // sale is found and the line stands.
    const Sql emPe = R"(linha_de_venda(r) AND (SELECT cancelado FROM venda
        WHERE codigo = substring(r.processo FROM '^[0-9]{1,9}$')::integer) IS NULL)";
    // Each store's lines are read from the last posted one back until one stands: a product may have sold many thousand
    // times. Only what was posted since that one's sale can have been sold after it.
    const Linha vendas =
        *banco.linha(Sql(R"(
        SELECT (SELECT max(s.saida) FROM filiais f CROSS JOIN LATERAL (
                    SELECT coalesce(r.ocorrido, r.data) AS saida FROM razaloja r
                    WHERE r.codigo = $1 AND r.codfil = f.codigo AND)",
                         {produto})
                     + emPe
                     + Sql(R"(ORDER BY r.data DESC LIMIT 1) u CROSS JOIN LATERAL (
                    SELECT max(coalesce(r.ocorrido, r.data)) AS saida FROM razaloja r
                    WHERE r.codigo = $1 AND r.codfil = f.codigo AND r.data >= u.saida AND)",
                           {produto})
                     + emPe + ") s) AS ultima,"
                     + Sql("(SELECT -sum(r.quant) FROM razaloja r "
                           "WHERE r.codigo = $1 AND r.data >= $2 AND coalesce(r.ocorrido, r.data) >= $2 "
                           "  AND coalesce(r.ocorrido, r.data) < $3 AND",
                           {produto, mes, mes.addMonths(1)})
                     + emPe + ") AS quant");
    // Without a FROM of its own the query answers one row even for a product never sold. The
    // ledger sum is negated: lines of -3 and -2 give 5.
    return {vendas["ultima"].dataHora(), vendas["quant"].valor()};
}
