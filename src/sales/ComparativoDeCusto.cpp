/*
 * Prints a comparison of what the lines of a document sold for with what they cost. The caller
 * turns its rows into items through ItemComparadoDe and passes them with the document's total and
 * discount. The discount is first spread over the lines, then each line's value, cost and margins
 * are worked out and summed for the closing paragraph. The list must hold at least one item, as
 * the last one takes the rounding remainder.
 */
#include "sales/ComparativoDeCusto.h"

#include "core/Relatorios.h"
#include "finance/QuadroImpresso.h"
#include "platform/Formatos.h"

namespace {

/// As percentages of the price and of the cost.
struct Margens {
    Currency venda;
    Currency custo;
};

Margens margensDe(Currency valor, Currency custo)
{
    // A base of 0 gives 0 instead of a division by zero. Sold for 100 at a cost of 80, the margins
    // are 20% of the price and 25% of the cost.
    const auto sobre = [&](Currency base) { return base == 0 ? Currency() : Currency((valor - custo) / base * 100); };
    return {.venda = sobre(valor), .custo = sobre(custo)};
}

/// Each line's share of the document's discount; the last takes what rounding leaves.
QList<Currency> rateia(const ComparativoDeCusto& comparativo)
{
    // The value before the document's discount: a total of 29 with a discount of -1 gives 30.
    const Currency subtotal = comparativo.total - comparativo.descAcres;
    QList<Currency> partes;
    Currency resto = comparativo.descAcres;
    for (const ItemComparado& item : comparativo.itens) {
        partes << (subtotal == 0 ? 0 : RoundToCurr(2, comparativo.descAcres * item.subtotal / subtotal));
        resto -= partes.last();
    }
    // Makes the shares add up exactly. A discount of -1.00 over three lines of 10.00 gives -0.33
    // each and leaves -0.01, so the last gets -0.34. With a subtotal of 0 the shares are 0 and the
    // last line takes the whole discount.
    partes.last() += resto;
    return partes;
}

} // namespace

ItemComparado ItemComparadoDe(const Linha& linha, const QString& nome)
{
    // The line's subtotal is taken from the row as it is, and the cost is that of one unit, which
    // the report multiplies by the quantity.
    return {.produto = linha["codprod"].inteiro(),
            .nome = nome,
            .un = linha["un"].texto(),
            .quant = linha["quant"].valor(),
            .unitario = linha["unitario"].valor(),
            .descAcres = linha["descacresitem"].valor(),
            .subtotal = linha["subtotal"].valor(),
            .custo = linha["custo"].valor()};
}

void VisualizaComparativoDeCusto(const ComparativoDeCusto& comparativo)
{
    using enum TipoColuna;
    Listagem listagem{.colunas = {{"Código", Inteiro},
                                  {"Nome"},
                                  {"Un."},
                                  {"Quant.", Decimal, 3, true},
                                  {"V. Unitário", Decimal},
                                  {"Desc./Acr.", Decimal, 2, true},
                                  {"V. Total", Decimal, 2, true},
                                  {"Custo", Decimal, 2, true},
                                  {"Dif. Total", Decimal, 2, true},
                                  {"Mrg. Venda %", Decimal},
                                  {"Mrg. Custo %", Decimal}}};
    listagem.contagem = [](qsizetype registros, const auto&, const auto&) {
        return QString("Total em %1 Registro(s)").arg(registros);
    };
    const QList<Currency> partes = rateia(comparativo);
    Currency vendido, custos;
    for (qsizetype i = 0; i < partes.size(); ++i) {
        const ItemComparado& item = comparativo.itens[i];
        const Currency valor = item.subtotal + partes[i];
        // Rounded line by line, so the total cost is the sum of the figures printed.
        const Currency custo = RoundToCurr(2, item.custo * item.quant);
        const Margens margens = margensDe(valor, custo);
        // The discount column joins the line's own discount with its share of the document's, to
        // agree with the value beside it.
        listagem.linhas << QList<ValorListagem>{qint64(item.produto),
                                                item.nome,
                                                item.un,
                                                item.quant,
                                                item.unitario,
                                                item.descAcres + partes[i],
                                                valor,
                                                custo,
                                                valor - custo,
                                                margens.venda,
                                                margens.custo};
        vendido += valor;
        custos += custo;
    }

    TFormRelat relatorio({.titulo = comparativo.titulo}, Papel::a4().paisagem());
    AdicionaListagem(relatorio, listagem);
    // Worked out from the sums, not as an average of the lines. Sales of 100 and 900 at costs of
    // 50 and 810 give 14% of the price, where the mean of 50% and 10% would say 30%.
    const Margens margens = margensDe(vendido, custos);
    relatorio.paragrafo("Mrg. Venda: " + CurrToStr2(margens.venda) + "%      Mrg. Custo: " + CurrToStr2(margens.custo)
                            + "%",
                        estiloEmDestaque);
    VisualizarRelatorio(relatorio.conclui());
}
