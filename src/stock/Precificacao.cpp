/*
 * Works out what purchase lines cost per stock unit and, from a cost, a product's minimum,
 * suggested and current prices. One query reads the lines together with their purchase's totals,
 * and each row becomes a tCompra. The lookups by purchase and by last cost both build on those
 * rows and keep the dearest line of each key. The class loads a product, passes its figures
 * through the price formulas and holds the results in its members. The store's tax regime and the
 * settings decide which taxes enter a price and which credits come off a cost.
 */
#include "stock/Precificacao.h"

#include "core/CodigosDaCompra.h"
#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/Cfop.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "platform/Formatos.h"
#include "stock/Precos.h"

namespace {

// Multiplies before it divides and leaves the rounding to the caller. A whole of 0 gives 0, so a
// purchase without weights or a product without a cost does not divide by zero.
Fracao parteDe(Currency valor, const Fracao& parte, Currency todo)
{
    return todo == 0 ? Fracao(0) : valor * parte / todo;
}

/// The line's share of the purchase's expenses and of the freight that came on its own document.
Currency rateioDe(const Linha& linha, const tCompra& item)
{
    const QString rateio = linha["ratfretec"].texto();
    const Currency frete = linha["fretec"].valor();
    const Currency peso = linha["peso"].valor();
    // Freight shared by weight falls back to the line's value when the line weighs nothing, as its
    // weight could earn it no share.
    const bool fretePorValor = rateio == RateioFrete::valor || (rateio == RateioFrete::peso && peso == 0);
    const Currency despesas = linha["outroscustos"].valor() + (fretePorValor ? frete : Currency());

    Currency parte;
    // With 50.00 of expenses, a line of 200.00 in a purchase of 1000.00 takes 10.00.
    if (despesas > 0)
        parte += RoundToCurr(2, parteDe(despesas, item.quant * item.unitario, linha["totitens"].valor()));
    if (rateio == RateioFrete::peso && frete > 0 && peso > 0)
        parte += parteDe(frete, Fracao(peso), linha["pesototal"].valor());
    // Counted in stock units, because quanttotal is summed after the packing factor too.
    if (rateio == RateioFrete::quantidade)
        parte += parteDe(frete, item.quant * item.fator, linha["quanttotal"].valor());
    return parte;
}

// Builds the line's amounts first, then its total, and divides that by the stock units. Ten boxes
// of 12 at 24.00 with 12.00 of freight make 252.00 over 120 units, a cost of 2.10.
tCompra custoDaLinha(const Linha& linha)
{
    // An amount recorded in the line's own column wins, even when it is 0; only a null falls back
    // to the calculated one.
    const auto daNotaOu = [&](const char* coluna, const Fracao& calculado) {
        return linha[coluna].nulo() ? calculado : Fracao(linha[coluna].valor());
    };
    tCompra item{.numero = StrToInt2(linha["refcia"].texto().mid(3).trimmed()),
                 .dtEntrada = linha["dtentrada"].dataHora(),
                 .fornecedor = linha["fornec"].texto().trimmed(),
                 .quant = linha["quant"].valor(),
                 .fator = linha["unidades"].valor(),
                 .unitario = linha["unitario"].valor(),
                 .seguro = linha["seguro"].valor(),
                 .frete = linha["frete"].valor(),
                 .ipi = linha["vipi"].valor(),
                 .st = daNotaOu("vst_nf", linha["basest"].valor() * linha["aliqst"].valor() / 100),
                 .fcp = linha["valorfcp"].valor(),
                 .icmsDeson = linha["valor_icmsdeson"].valor()};
    const Fracao produtos = daNotaOu("vprod_nf", item.quant * item.unitario);
    // The discount and the shared expenses are filled in after the initialiser because they need
    // the goods' value and the item's quantity, factor and unit price.
    item.desconto = daNotaOu("vdesc_nf", produtos * linha["desconto"].valor() / 100);
    item.outros = linha["outros"].valor() + rateioDe(linha, item);

    const Currency total = produtos - item.desconto + item.outros + item.seguro + item.frete + item.ipi + item.st
        + item.fcp - item.icmsDeson;
    // ICMS gives a credit only when the product is taxed on its way out, whatever was charged on
    // the purchase.
    if (tPrecificacao::DeduzCreditoIcms() && linha["icms_sai"].texto() == SituacaoTributaria::tributada)
        item.creditoIcms = linha["icmscobrado"].valor();
    if (tPrecificacao::DeduzCreditoPisCofins()) {
        item.creditoPis = RoundToCurr(2, total * linha["aliqpis"].valor() / 100);
        item.creditoCofins = RoundToCurr(2, total * linha["aliqcofins"].valor() / 100);
    }
    // The query leaves out lines of quantity 0, which would make this divisor 0.
    const Fracao unidades = item.quant * item.fator;
    item.custo = est_CustoUnitario(total / unidades);
    item.custoLiquido = est_CustoUnitario((total - item.creditoIcms - item.creditoPis - item.creditoCofins) / unidades);
    return item;
}

// Works on its own copy, so the caller's rates stay as they were. The operating expense and the
// margin are not touched.
FormacaoDePreco comImpostosEmVigor(FormacaoDePreco formacao)
{
    if (!tPrecificacao::ImpostosNoPreco())
        formacao.icms = formacao.pis = formacao.cofins = 0;
    return formacao;
}

// The profit is what remains, so it can be negative. A price of 100 with a cost of 60, 10% of
// expense and 18% of ICMS leaves 12: a markup of 20% on the cost and 12% of the price.
ComposicaoDePreco composicaoDe(Currency preco, const FormacaoDePreco& formacao)
{
    ComposicaoDePreco partes{.custo = formacao.custo,
                             .preco = preco,
                             .despesaOp = preco * formacao.despesaOp / 100,
                             .icms = preco * formacao.icms / 100,
                             .pis = preco * formacao.pis / 100,
                             .cofins = preco * formacao.cofins / 100};
    partes.lucro = preco - partes.despesaOp - partes.icms - partes.pis - partes.cofins - partes.custo;
    partes.markup = parteDe(100, Fracao(partes.lucro), partes.custo);
    partes.lucroSobrePreco = parteDe(100, Fracao(partes.lucro), preco);
    return partes;
}

// A missing key reads as a default tCompra, so a line must cost more than that to be stored at
// all. Between equal costs the first line stays, which makes the order of the query matter.
template <class Chave>
void guardaMaisCara(QHash<Chave, tCompra>& maisCaras, const Chave& chave, const tCompra& linha)
{
    if (linha.custo > maisCaras.value(chave).custo)
        maisCaras[chave] = linha;
}

/// The lines `i` of the finished purchases `c` that may have given the products `p.produto` their cost: their own, and
/// those of carcasses that they were cut from. Where stores have their own costs they are the current store's.
Sql comprasPara(const QList<int>& produtos)
{
    // This is the inside of a FROM clause, so callers put FROM before it and may go on with JOIN
    // or WHERE. In p, produto is what was asked for and codigo what was bought; they differ only
    // for carcasses. A carcass's purchase counts only if it gave a cost and has a slaughter
    // movement.
    return {R"((
        SELECT codigo AS produto, codigo, false AS carcaca FROM unnest($1::integer[]) codigo
        UNION ALL
        SELECT codparte, codigo, true FROM est_rendimento_abate WHERE codparte = ANY($1) AND flagatucusto = '1') p
        JOIN icompra i ON i.codprod = p.codigo
        JOIN compra c ON c.codigo = i.codigo AND c.posicao = 'F' AND (NOT $2 OR c.codfil = $3)
          AND (NOT p.carcaca OR deu_custo(c, i) AND EXISTS (SELECT FROM est_mov_abate m WHERE m.processo = c.codigo)))",
            {produtos, tConfig::CompraCustoPorFilial(), CodFilialAtual()}};
}

} // namespace

// A tCompra without a purchase has no units, and then the total comes back undivided.
Currency tCompra::porUnidade(Currency total) const
{
    const Fracao unidades = quant * fator;
    return unidades == 0 ? total : Currency(total / unidades);
}

QList<LinhaCustada> est_CustosDasLinhas(Banco& banco, const QList<int>& compras, int produto)
{
    // The totals cover all the lines of each purchase, even when a single product is asked for;
    // filtering them too would give that product the whole freight. The product filter comes at
    // the end, where 0 lets every line through.
    Sql consulta(R"(
        WITH totais AS MATERIALIZED (
            SELECT codigo AS compra, sum(quant * fator_da_embalagem(fator)) AS quanttotal,
                   sum((SELECT pesob FROM estoque WHERE codigo = o.codprod) * quant * fator_da_embalagem(fator)) AS pesototal
            FROM icompra o WHERE codigo = ANY($1) GROUP BY codigo)
        SELECT i.*, fator_da_embalagem(i.fator) AS unidades, icms_cobrado(i) AS icmscobrado, c.refcia, c.dtentrada,
               f.nome AS fornec, c.valor AS totitens, c.outroscustos, c.fretec, c.ratfretec,
               e.pesob * i.quant * fator_da_embalagem(i.fator) AS peso, e.icms_sai, p.aliqpis, p.aliqcofins, t.*
        FROM totais t
        JOIN compra c ON c.codigo = t.compra
        JOIN icompra i ON i.codigo = t.compra
        LEFT JOIN cliente f ON f.codigo = c.fornec
        JOIN)",
                 {compras});
    consulta += SqlTabelaEstoqueFilial()
        + Sql("e ON e.codigo = i.codprod LEFT JOIN piscof p ON p.codigo = e.piscof "
              "WHERE i.quant <> 0 AND $1 IN (0, i.codprod) ORDER BY i.codigo, i.seq",
              {produto});
    QList<LinhaCustada> linhas;
    for (const Linha& linha : banco.AbreSQL(consulta))
        linhas << LinhaCustada{linha["compra"].inteiro(), linha["codprod"].inteiro(), custoDaLinha(linha)};
    return linhas;
}

// A product may appear on several lines of the purchase, and they compete here by unit cost.
QHash<int, tCompra> est_CustosDaCompra(Banco& banco, int compra, int produto)
{
    QHash<int, tCompra> maisCaras;
    for (const LinhaCustada& linha : est_CustosDasLinhas(banco, {compra}, produto))
        guardaMaisCara(maisCaras, linha.produto, linha.custo);
    return maisCaras;
}

// Goes in two steps: first it picks one purchase for each product, then it costs the lines of
// those purchases. A product without a fitting purchase is absent from the result.
QHash<int, tCompra> est_UltimosCustos(Banco& banco, const QList<int>& produtos)
{
    using Comprado = std::pair<int, int>; // The purchase, and what was bought.
    QHash<int, Comprado> ultimos;
    QList<int> compras;
    // An earlier version took the cost from the one with the latest day of entry, which may not be the newest.
    const Sql aUltima(R"(
        e ON e.codigo = p.produto
        WHERE c.pagto IS DISTINCT FROM 'B' AND coalesce(i.cfop, 0) % 1000 <> ALL($1::integer[])
        ORDER BY p.produto,
                 (i.custo = e.custo
                  AND c.dtentrada = max(c.dtentrada) FILTER (WHERE deu_custo(c, i) AND i.deucusto IS DISTINCT FROM '2')
                                    OVER (PARTITION BY p.produto)) IS TRUE DESC,
                 ordem_do_custo(c, i) DESC, c.codigo DESC)",
                      {CfopsDeCompraDevolvida()});
    // DISTINCT ON keeps the first row of each product, so the ORDER BY makes the choice. Ahead of
    // the rest comes a line whose cost equals the product's present one and whose entry date is
    // the latest that gave a cost. IS TRUE turns nulls into false, since PostgreSQL puts nulls
    // first in descending order. The remainder by 1000 drops the CFOP's first digit, so 1202 and
    // 2202 both compare as 202.
    for (const Linha& linha :
         banco.AbreSQL("SELECT DISTINCT ON (p.produto) p.produto, p.codigo, c.codigo AS compra FROM"
                       + comprasPara(produtos) + "JOIN" + SqlTabelaEstoqueFilial() + aUltima)) {
        compras << linha["compra"].inteiro();
        // What was bought may be a carcass, so its code is kept to find the line again under the
        // product that was asked for.
        ultimos[linha["produto"].inteiro()] = {compras.last(), linha["codigo"].inteiro()};
    }
    // Keyed by purchase and item together, because the same item may be in several of these
    // purchases at different costs.
    QHash<Comprado, tCompra> maisCaras;
    // For one product only its item's lines are read; for several, 0 reads all the lines and the
    // lookup below picks out the right ones.
    for (const LinhaCustada& linha :
         est_CustosDasLinhas(banco, compras, ultimos.size() == 1 ? ultimos.begin()->second : 0))
        guardaMaisCara(maisCaras, {linha.compra, linha.produto}, linha.custo);
    QHash<int, tCompra> custos;
    for (const auto& [produto, comprado] : ultimos.asKeyValueRange()) {
        if (maisCaras.contains(comprado))
            custos[produto] = maisCaras[comprado];
    }
    return custos;
}

QList<int> est_ComCustoMaisNovo(Banco& banco, const DatasDaCompra& datas, const QList<int>& produtos)
{
    QList<int> comMaisNovo;
    // The arrival is an array, which PostgreSQL compares element by element, so the first
    // difference decides. The comparison is strict: a purchase with an equal arrival is not newer.
    // DISTINCT is needed because several lines may match one product.
    for (const Linha& produto :
         banco.AbreSQL("SELECT DISTINCT p.produto FROM" + comprasPara(produtos)
                       + Sql("WHERE deu_custo(c, i) AND c.dtentrada >= (chegada_da_compra($1, $2))[1] "
                             "AND chegada_da_compra(c.emissao, c.dtentrada) > chegada_da_compra($1, $2)",
                             {datas.emissao, datas.entrada})))
        comMaisNovo << produto[0].inteiro();
    return comMaisNovo;
}

FormacaoDePreco FormacaoDoProduto(const tEstoque& produto)
{
    return {.custo = produto.custo,
            .despesaOp = produto.custoFixo,
            .icms = produto.icmsSai == SituacaoTributaria::tributada ? produto.vIcms : Currency(),
            .pis = produto.pisCof.aliqPis,
            .cofins = produto.pisCof.aliqCofins,
            .margem = produto.lucro,
            .venda = produto.venda};
}

bool tPrecificacao::ImpostosNoPreco()
{
    return !PegaFilialAtual().isSimplesNacional() && tConfig::CompraFormarPrecoVendaComImpostos();
}

bool tPrecificacao::DeduzCreditoIcms()
{
    return !PegaFilialAtual().isSimplesNacional() && tConfig::CompraDeduzCreditoPrecific();
}

// Asks for the normal regime, where the ICMS credit only rules out Simples Nacional. Both hang on
// the same setting.
bool tPrecificacao::DeduzCreditoPisCofins()
{
    return PegaFilialAtual().isRegimeNormal() && tConfig::CompraDeduzCreditoPrecific();
}

// Loading comes first, as it stops on an unknown product. Without a purchase m_compra becomes a
// default tCompra, which clears the one of the product before. The current price's composition is
// left alone; only Calcula fills it.
void tPrecificacao::CalculaPorUltimaCompra(int produto)
{
    carrega(produto);
    m_compra = est_UltimosCustos(m_banco, {produto}).value(produto);
}

void tPrecificacao::carrega(int produto)
{
    if (!m_banco.linha("SELECT 1 FROM estoque WHERE codigo = $1", {produto})) {
        AbortaComMsg("Registro de item código " + QString::number(produto)
                     + " não encontrado.\nNão é possível efetuar o cálculo da precificação.");
    }
    m_estoque = CarregaEstoque(m_banco, produto);
    CalculaPrecoSugerido(FormacaoDoProduto(m_estoque));
}

void tPrecificacao::CalculaPrecoSugerido(const FormacaoDePreco& formacao)
{
    const FormacaoDePreco taxas = comImpostosEmVigor(formacao);
    // The rates are percentages of the price, not of the cost, so the cost is divided by what they
    // leave. With rates of 25 in all, a cost of 60 and a margin of 20, the minimum is 60 * 100 /
    // 75 = 80 and the suggested price 72 * 100 / 75 = 96, which keeps a profit of 12.
    const Currency sobra = 100 - (taxas.despesaOp + taxas.icms + taxas.pis + taxas.cofins);
    Currency minimo, sugerido;
    if (sobra > 0) {
        minimo = est_CustoUnitario(taxas.custo * 100 / sobra);
        sugerido = est_CustoUnitario(taxas.custo * (1 + taxas.margem / 100)) * 100 / sobra;
    }
    // Only the suggested price is rounded; the minimum stays exact. It must happen before the
    // composition, so that the parts add up to the rounded price.
    if (ConfigLigada("Compra_PrecificArredondamento"))
        sugerido = ArredondaPreco(sugerido);
    m_minimo = composicaoDe(minimo, taxas);
    m_sugerido = composicaoDe(sugerido, taxas);
}

void tPrecificacao::Calcula(const FormacaoDePreco& formacao)
{
    CalculaPrecoSugerido(formacao);
    m_atual = composicaoDe(formacao.venda, comImpostosEmVigor(formacao));
}

Currency tPrecificacao::ArredondaPreco(Currency preco) const
{
    // The last digit of the cents, 7 for 12.37. If the table turns 7 into 9, the price becomes
    // 12.39.
    const int digito = static_cast<int>(preco.abs().paraInteiro(2) % 10);
    if (digito == 0)
        return preco;
    const int novo = StrToInt2(
        m_banco.escalar("SELECT valor_arredondado FROM sys_arredondapreco WHERE valor = $1", {digito}).texto());
    // A final 9 always moves up into the next ten cents.
    return preco + Currency::deInteiro(digito == 9 ? novo + 1 : novo - digito, 2);
}
