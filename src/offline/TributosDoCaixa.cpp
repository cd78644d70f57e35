/*
 * Works out the taxes of a sold line from what the line itself recorded and writes the result back
 * on it, without consulting the product again.
 */
#include "offline/TributosDoCaixa.h"

IcmsDoProduto IcmsDoCaixa(const ItemDbf& item)
{
    return {.letra = item.cst,
            .origem = item.origem,
            .aliquota = item.icms,
            .aliqFcp = item.aliqfcp,
            .reducao = item.reducaobasecalculo};
}

// The PIS/COFINS fields are both input and output, so a second call starts from the first one's
// results.
void TributaItem(ItemDbf& item, bool simples)
{
    const TributosDaVenda tributos =
        fisco_TributosDaVenda({.tipo = item.tipo,
                               .un = item.un,
                               .base = item.basenfce,
                               .icms = IcmsDoCaixa(item),
                               .pisCofins = {item.cstsaida, item.aliqpis, item.aliqcofins}},
                              simples);
    item.codtrib = tributos.codigo;
    item.cfop = tributos.servico() ? QString() : QString::number(tributos.cfop);
    item.cstsaida = tributos.pisCofins.cst;
    item.aliqpis = tributos.pisCofins.aliqPis;
    item.aliqcofins = tributos.pisCofins.aliqCofins;
}

// An empty code is normal for a service, so it counts as missing only on other lines.
bool SemTributosGravados(const ItemDbf& item)
{
    return item.codtrib.isEmpty() && !ServicoForaDaNota(item.tipo, item.un, item.basenfce);
}
