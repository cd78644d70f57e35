/*
 * Shares one amount among the invoice rows by their subtotals and then brings each row's taxes
 * into line. The subtotals and tax rates are gathered for all rows first, so the shares, the rates
 * and the rows must keep the same order and are matched by index.
 */
#include "nfe/nota/RateioDaNota.h"

#include "core/Operador.h"
#include "core/fiscal/Rateio.h"
#include "nfe/nota/Aliquotas.h"

namespace {

/// A base that was typed otherwise stays, as the item dialog leaves it.
void atualizaTributos(ItemFaturado& item, bool baseSegueOValor, const AliquotasDoItem& aliquotas,
                      const PartesDaNota& partes)
{
    if (baseSegueOValor) {
        item.baseIcms = item.baseReduzida();
        item.valorDiferimento = 0;
        if (item.desoneraPelaReducao())
            item.valorIcmsDeson = item.icmsDaReducao();
    }
    // Not tied to baseSegueOValor: the substitution tax is recalculated even for a row whose ICMS
    // base was typed.
    if (item.mvaSt > 0 && item.cobraSt(partes.simples()))
        CalculaSt(item, aliquotas, partes);
    item = CompletaItem(item, partes);
}

} // namespace

void RateioDesconto(Banco& banco, ItensDaNota& itens, const PartesDaNota& partes, Currency valor)
{
    QList<int> produtos;
    QList<Currency> subtotais;
    Currency soma;
    for (const ItemFaturado& item : itens) {
        produtos << item.codigo;
        subtotais << item.subtotal();
        soma += item.subtotal();
    }
    // A discount equal to the sum is refused too: on rows totalling 100.00, -99.99 passes and
    // -100.00 ends the operation before any row changes.
    if (valor < 0 && -valor >= soma)
        AbortaComMsg("O valor do desconto não pode ser maior do que o total dos itens.");

    const QList<AliquotasDoItem> aliquotas = AliquotasDosItens(banco, produtos, partes);
    const QList<Currency> partesDoValor = RateiaPelasLinhas(valor, subtotais);
    for (qsizetype indice = 0; indice < partesDoValor.size(); ++indice) {
        ItemFaturado& item = itens[indice];
        // Must be decided before descto or outros change, because the comparison is with the base
        // at the old value.
        const bool baseSegueOValor = item.baseIcms != 0 && item.baseIcms == item.baseReduzida();
        if (valor == 0)
            item.descto = item.outros = 0;
        else if (valor < 0)
            item.descto -= partesDoValor[indice];
        else
            item.outros += partesDoValor[indice];
        atualizaTributos(item, baseSegueOValor, aliquotas[indice], partes);
    }
}
