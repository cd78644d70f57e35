/*
 * Keeps an entry's shares and lot quantities in maps, where `[]` creates a key that is missing.
 */
#include "stock/ListasDeLancamento.h"

#include "core/Configuracao.h"

b_ItensLancSeq* est_IndiceItemLancSeq(ListasDeLancamento& listas, int seq)
{
    return tConfig::EstLote() || tConfig::EstGradeCor() ? &listas.ListaItensLancSeq[seq] : nullptr;
}

Currency est_AcumulaLoteItem(ListasDeLancamento& listas, const QuantDoLote& item)
{
    return listas.ListaLotesProduto[item.codigo][item.lote] += item.quant;
}

void est_RetiraLoteItem(ListasDeLancamento& listas, const QuantDoLote& item)
{
    // `value` looks without creating, where `[]` would add an empty product.
    if (listas.ListaLotesProduto.value(item.codigo).contains(item.lote))
        listas.ListaLotesProduto[item.codigo][item.lote] -= item.quant;
}
