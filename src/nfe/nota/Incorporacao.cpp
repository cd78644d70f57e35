/*
 * Builds invoice rows from two sources: the items another screen hands over, and the products sold
 * on fiscal coupons. For the first, one query brings the registry data of the requested items, and
 * each row then gets its PIS/COFINS class, packaging, tax codes, rates and bases in that order,
 * because later steps read what earlier ones set. For the second, the rows of the chosen sales are
 * summed by product, and the difference between gross and net goes into the row as discount or
 * other charges. Both paths end in cadGrade, which completes the row and may join it to a like
 * one.
 */
#include "nfe/nota/Incorporacao.h"

#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/Rateio.h"
#include "nfe/nota/Aliquotas.h"
#include "stock/Precos.h"

namespace {

const QString pisIsento = "07";

// Both mean "other": CSOSN 900 in the Simples Nacional, and elsewhere CST 90 after origin digit 0.
QString cstDeOutros(bool simples)
{
    return simples ? "900" : "090";
}

/// Only the last digit of an IPI situation is the product's: the first tells an entry from an exit.
QString situacaoDoIpi(const QString& codigo, bool entrada)
{
    // An empty code counts as 3, which gives "03" on an entry and "53" on an exit. A registry code
    // "50" becomes "00" on an entry.
    return (entrada ? "0" : "5") + (codigo.isEmpty() ? "3" : codigo.right(1));
}

// One query serves the whole list. WITH ORDINALITY numbers the items from 1 as ordem, which leads
// the caller back to the request and keeps repeated products apart. The inner join drops an
// unknown product, while a missing estout or piscof row just leaves its columns null.
Resultado leProdutos(Banco& banco, const QList<tNfeItens>& pedidos, int filial)
{
    // The three lists must grow together: unnest pairs them by position and would fill a shorter
    // one with nulls.
    QList<int> codigos, tabelas;
    QStringList eans;
    for (const tNfeItens& pedido : pedidos) {
        codigos << pedido.codigo;
        tabelas << pedido.codPisCof;
        eans << pedido.eanEmb.trimmed();
    }
    // A PIS/COFINS class that was asked for goes before the product's own: nullif turns 0 into
    // null, and coalesce then falls back to e.piscof.
    return banco.AbreSQL(Sql(R"(
        SELECT k.ordem, e.nome, e.un, e.tipo, e.icms_sai, e.origem, e.pesol, e.pesob, e.codncm, e.codcest, e.lote,
               o.cst, o.icmreduc, o.cstipi, o.calcipi,
               p.codigo AS piscof, p.entrada, p.saida, p.aliqpis, p.aliqcofins,
               (SELECT obs FROM estcod WHERE ean = nullif(k.ean, '') ORDER BY codigo LIMIT 1) AS obs
        FROM unnest($1::integer[], $2::integer[], $3::text[]) WITH ORDINALITY k (codigo, piscof, ean, ordem)
        JOIN)",
                             {codigos, tabelas, eans})
                         + SqlTabelaEstoqueDoEmitente(filial) + R"(e ON e.codigo = k.codigo
        LEFT JOIN estout o ON o.codigo = e.codigo
        LEFT JOIN piscof p ON p.codigo = coalesce(nullif(k.piscof, 0), e.piscof)
        ORDER BY k.ordem)");
}

// With packaging by item, the unit asked for stands unless empty, and the obs found for its EAN
// joins the description. Otherwise the registry's unit is used and the EAN is cleared. It appends
// to the description, so it must run after CopiaCadastro.
void resolveEmbalagem(ItemFaturado& item, const Linha& produto)
{
    const bool porItem = tConfig::EstEmbalagemPorItem();
    item.unEmb = (porItem && !item.unEmb.isEmpty() ? item.unEmb : produto["un"].texto()).trimmed();
    item.eanEmb = porItem ? item.eanEmb.trimmed() : QString();
    if (porItem)
        item.descricao = (item.descricao + " " + produto["obs"].texto()).trimmed();
}

void resolvePisCofins(ItemFaturado& item, const Linha& produto, const PartesDaNota& partes)
{
    // Replaces the code asked for, which may be 0, with the one the query found, so that the row
    // is stored with the class its rates came from.
    item.codPisCof = produto["piscof"].inteiro();
    if (item.codPisCof == 0) {
        Alo(QString("Código da Tabela de PIS/COFINS não informado ou inválido.\n"
                    "Verifique o cadastro do item \"%1.%2\" e tente novamente.")
                .arg(item.codigo)
                .arg(item.descricao));
        throw Abortado();
    }
    // A class has one situation for entries and another for exits, but a single pair of rates.
    DefinePisCofins(item,
                    {.cst = produto[partes.entrada ? "entrada" : "saida"].texto().trimmed(),
                     .aliqPis = produto["aliqpis"].valor(),
                     .aliqCofins = produto["aliqcofins"].valor()},
                    partes);
}

/// The coupon has paid the taxes already.
void resolveCupomDeContribuinte(ItemFaturado& item, const PartesDaNota& partes)
{
    item.cst = cstDeOutros(partes.simples());
    item.cstPis = item.cstCofins = pisIsento;
    // Gives "02" on an entry and "52" on an exit.
    item.cstIpi = situacaoDoIpi("2", partes.entrada);
    // Without a rate IncorporaItens leaves the ICMS base at 0, and without a margin it skips
    // CalculaSt.
    item.aliqIcms = item.mvaSt = 0;
}

// Settles the ICMS code by precedence: the one asked for, then the one in estout, then one worked
// out from the product's letter, origin and reduction. The base reduction comes after, since it
// depends on that code.
void resolveSituacoes(ItemFaturado& item, const Linha& produto, Currency reducao, const PartesDaNota& partes)
{
    // Must be read before the code is filled in: it tells a code that was asked for from one that
    // came from the registry.
    const bool pedida = !item.cst.isEmpty();
    if (!pedida)
        item.cst = produto["cst"].texto().trimmed();
    if (item.cst.isEmpty())
        item.cst = fisco_CodigoDoItem(
            {.letra = produto["icms_sai"].texto(), .origem = produto["origem"].texto(), .reducao = reducao},
            partes.simples());
    // A deferred item may have none.
    const bool reduzida = item.tributo(partes.simples()).tem(Icms::Reduzido) || (item.diferido() && !pedida);
    // A reduction already given stands. Otherwise the product's own goes before that of the rates:
    // with 0 in icmreduc and 33.33 in reducao, reducBC becomes 33.33.
    if (reduzida && item.reducBC == 0 && !item.icmsDado && !partes.simples()) {
        const Currency propria = produto["icmreduc"].valor();
        item.reducBC = propria > 0 ? propria : reducao;
    }
    // An IPI code handed over goes before the registry's, but it counts only for an industry.
    // Elsewhere the digit is 3.
    const QString ipi = (item.cstIpi.trimmed().isEmpty() ? produto["cstipi"].texto() : item.cstIpi).trimmed();
    item.cstIpi = situacaoDoIpi(tConfig::Industria() ? ipi : "3", partes.entrada);
}

/// A rate that was handed over stands, such as the one that a returned purchase had.
void resolveAliquotas(ItemFaturado& item, const AliquotasDoItem& aliquotas, const PartesDaNota& partes)
{
    const CodTributario& tributo = item.tributo(partes.simples());
    // Repairs, loans and returns go under these codes too, and come without a margin.
    const bool outrosComSt = item.mvaSt > 0 && tributo.tem(Icms::Outros);
    // The fund's rate is filled together with the ICMS rate, so a row that arrives with its own
    // rate keeps its own aliqFcp too.
    if ((tributo.tem(Icms::ComAliquota) || outrosComSt) && item.aliqIcms == 0 && !item.icmsDado) {
        item.aliqIcms = aliquotas.doCodigo(item.cst, partes);
        item.aliqFcp = partes.simples() ? 0 : aliquotas.fcp;
    }
    // Does not depend on aliqIcms: a row that keeps the rate it came with still gets the fund's
    // rate for substitution.
    if (!partes.simples() && (tributo.tem(Icms::ComSt) || outrosComSt))
        item.aliqFcpSt = aliquotas.fcp;
}

// A sale may match several rows of fc_ecfops, and DISTINCT ON keeps the one with the lowest coo.
// It requires sorting by v.codigo first, so the order by date has to be applied outside. The
// filter is appended after the last AND, and both pieces number their parameters from $1.
Resultado cupons(Banco& banco, const Sql& filtro)
{
    return banco.AbreSQL(Sql(R"(
        SELECT * FROM (
            SELECT DISTINCT ON (v.codigo) v.codigo, o.coo, ecf.serial, v.data, v.valor, v.descacres, c.nome
            FROM venda v
            JOIN fc_ecfops o ON o.codvnd = v.codigo
            LEFT JOIN fc_ecf ecf ON ecf.codigo = o.ecfcod
            LEFT JOIN cliente c ON c.codigo = v.resp
            WHERE v.cancelado IS NULL AND v.codfil = $1
              AND NOT EXISTS (SELECT FROM usp_NfVinculada(v.codigo))
              AND)",
                             {CodFilialAtual()})
                         + filtro + "ORDER BY v.codigo, o.coo) cupom ORDER BY data, codigo");
}

// One product summed over its rows in the chosen sales; cadastro is the first of those rows.
struct ProdutoVendido {
    Linha cadastro;
    Currency quant;
    Currency bruto;
    Currency liquido; ///< With its share of each sale's discount or surcharge.
};

// Goes over the rows twice: first to gather each sale's subtotals, then to give each row its share
// of descacres and sum by product. The query puts rows of the same product next to each other, so
// comparing with the last one is enough.
QList<ProdutoVendido> produtosVendidos(Banco& banco, const QList<int>& vendas, int filial)
{
    const Resultado linhas = banco.AbreSQL(
        "SELECT i.nvenda, v.descacres, i.codprod, i.quant, i.quant * i.unitario AS bruto, i.subtotal, i.basenfce, "
        "e.nome, e.un, e.tipo, e.icms_sai, e.origem, e.codncm, e.codcest, e.lote FROM vendai i JOIN venda v ON v.codigo = i.nvenda LEFT JOIN"
        + SqlTabelaEstoqueDoEmitente(filial)
        + Sql("e ON e.codigo = i.codprod WHERE i.nvenda = ANY ($1) AND i.aliquota <> 'CANC' "
              "ORDER BY e.busca, i.codprod, i.seq",
              {vendas}));

    QMap<int, QList<Currency>> subtotais, partes;
    for (const Linha& linha : linhas)
        subtotais[linha["nvenda"].inteiro()] << linha["subtotal"].valor();

    QList<ProdutoVendido> produtos;
    for (const Linha& linha : linhas) {
        const int venda = linha["nvenda"].inteiro();
        // descacres belongs to the sale and repeats on its rows, so it is shared out once, when
        // the sale first turns up.
        if (!partes.contains(venda))
            partes[venda] = RateiaPelasLinhas(linha["descacres"].valor(), subtotais[venda]);
        // Must come before the service test. A skipped row has a share as well, and leaving it in
        // the list would hand it to the sale's next row.
        const Currency parte = partes[venda].takeFirst();
        if (ServicoForaDaNota(linha["tipo"].texto(), linha["un"].texto(), linha["basenfce"].valor()))
            continue;
        if (produtos.isEmpty() || produtos.last().cadastro["codprod"].inteiro() != linha["codprod"].inteiro())
            produtos << ProdutoVendido{.cadastro = linha};
        produtos.last().quant += linha["quant"].valor();
        produtos.last().bruto += linha["bruto"].valor();
        produtos.last().liquido += linha["subtotal"].valor() + parte;
    }
    return produtos;
}

// Divides by the quantity, so the caller must leave out a product whose quantities sum to 0.
ItemFaturado itemDeCupom(const ProdutoVendido& produto, const PartesDaNota& partes)
{
    ItemFaturado item;
    CopiaCadastro(item, produto.cadastro);
    item.codigo = produto.cadastro["codprod"].inteiro();
    item.unEmb = produto.cadastro["un"].texto().trimmed();
    item.quant = produto.quant;
    item.unitario = est_CustoUnitario(produto.bruto / produto.quant);
    // Makes the row come to what was sold, including what rounding the unit price moved. With 3
    // units at 3.3333, bruto() is 10.00; a net of 9.50 puts 0.50 in descto, and one of 10.20 puts
    // 0.20 in outros. A net of 0 falls back to the gross.
    const Currency diferenca = RoundToCurr(2, produto.liquido == 0 ? produto.bruto : produto.liquido) - item.bruto();
    (diferenca > 0 ? item.outros : item.descto) = diferenca.abs();
    // cfopDeCupom holds just the last three digits; the thousands tell an exit to another state
    // from one within it.
    item.cfop = (partes.interestadual() ? 6000 : 5000) + cfopDeCupom;
    item.cst = partes.pessoa.naoContribuinte ? fisco_CodigoDoItem(
                   {.letra = produto.cadastro["icms_sai"].texto(), .origem = produto.cadastro["origem"].texto()},
                   partes.simples())
                                             : cstDeOutros(partes.simples());
    item.cstPis = item.cstCofins = pisIsento;
    item.cstIpi = "53";
    return item;
}

} // namespace

ItensDaNota IncorporaItens(Banco& banco, const QList<tNfeItens>& pedidos, const PartesDaNota& partes)
{
    QList<int> produtos;
    for (const tNfeItens& pedido : pedidos)
        produtos << pedido.codigo;
    // Worked out once for the whole list, and found again below by the position of the request.
    const QList<AliquotasDoItem> aliquotas = AliquotasDosItens(banco, produtos, partes);
    const bool aoConsumidorDeFora = partes.interestadual() && partes.paraNaoContribuinte();

    ItensDaNota itens;
    for (const Linha& produto : leProdutos(banco, pedidos, partes.filial.codigo)) {
        // ordem counts from 1: the row with ordem 3 belongs to pedidos[2] and aliquotas[2].
        const int indice = produto["ordem"].inteiro() - 1;
        ItemFaturado item{pedidos[indice]};
        if (ServicoForaDaNota(produto["tipo"].texto(), produto["un"].texto(), item.baseNfce))
            continue;
        item.cst = item.cst.trimmed();
        // Looked up before resolveSituacoes may fill an empty code, so the change to 6107 or 6108
        // below depends on the code that was asked for.
        const CodTributario& tributoPedido = item.tributo(partes.simples());
        CopiaCadastro(item, produto);
        resolvePisCofins(item, produto, partes);
        resolveEmbalagem(item, produto);
        item.pesoB = produto["pesob"].valor();
        item.pesoL = produto["pesol"].valor();
        item.calcIpi = produto["calcipi"].texto().trimmed() == CalculoIpi::porUnidade ? CalculoIpi::porUnidade
                                                                                      : CalculoIpi::percentual;

        // The CFOP still has its bare three digits here; cadGrade makes it whole at the end.
        if (item.cfop == cfopDeCupom && !partes.pessoa.naoContribuinte) {
            resolveCupomDeContribuinte(item, partes);
        } else {
            resolveSituacoes(item, produto, aliquotas[indice].reducao, partes);
            resolveAliquotas(item, aliquotas[indice], partes);
        }
        // 6107 is for goods of one's own production and 6108 for goods bought to resell, both sold
        // to a non-contributor of another state.
        if (aoConsumidorDeFora && tributoPedido.tem(Icms::Integral) && CfopDeVenda(item.cfop))
            item.cfop = tConfig::Industria() ? 6107 : 6108;
        // CSOSN 900 with a margin states only the substitution, as 202 does.
        const bool soSt = partes.simples() && item.tributo(true).tem(Icms::Outros) && item.mvaSt > 0;
        item.baseIcms = item.aliqIcms == 0 || soSt ? 0 : item.baseReduzida();
        // A product's margin may come with any code.
        if (item.mvaSt > 0 && item.cobraSt(partes.simples()))
            CalculaSt(item, aliquotas[indice], partes);
        // Both have served, and would keep equal goods apart.
        item.baseNfce = 0;
        item.icmsDado = false;
        cadGrade(itens, item, partes);
    }
    return itens;
}

Resultado CuponsDoPeriodo(Banco& banco, int pessoa, QDate inicio, QDate fim)
{
    // The end is exclusive and moved one day on, so a time of day in v.data does not drop the
    // sales of the last day.
    return cupons(banco, {"v.resp = $1 AND v.data >= $2 AND v.data < $3", {pessoa, inicio, fim.addDays(1)}});
}

Resultado CuponsDoCoo(Banco& banco, int pessoa, int coo)
{
    return cupons(banco, {"o.coo = $1 AND v.resp IN ($2, $3)", {coo, pessoa, consumidorSemCadastro}});
}

CupomReferenciado CupomDaLinha(const Linha& linha)
{
    return {.venda = linha["codigo"].inteiro(),
            .ecf = linha["serial"].texto().trimmed(),
            .emissao = linha["data"].data(),
            .coo = linha["coo"].inteiro(),
            .valor = linha["valor"].valor()};
}

ItensDaNota ItensDosCupons(Banco& banco, const QList<int>& vendas, const PartesDaNota& partes)
{
    ItensDaNota itens;
    for (const ProdutoVendido& produto : produtosVendidos(banco, vendas, partes.filial.codigo)) {
        // Quantities may cancel out to 0, and itemDeCupom divides by them.
        if (produto.quant != 0)
            cadGrade(itens, itemDeCupom(produto, partes), partes);
    }
    return itens;
}
