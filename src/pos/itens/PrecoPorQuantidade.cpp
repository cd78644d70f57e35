#include "pos/itens/PrecoPorQuantidade.h"

#include "till_state/Modo.h"

void TotalizaItem(ItemDbf& item, Currency ibpt, bool truncando)
{
    const Fracao bruto = item.quant * item.venda;
    item.subtotal = (truncando ? TruncToCurr(2, bruto) : RoundToCurr(2, bruto)) + item.descto;
    item.basenfce = item.subtotal;
    item.ibpt_aprox = RoundToCurr(2, item.subtotal * ibpt / 100);
}

std::vector<PrecoPorQuantDbf> FaixasDePreco(Caixa& caixa, int produto)
{
    if (UsaBaseOffLine())
        return caixa.dmECF.est_precoporquant.onde(&PrecoPorQuantDbf::codprod, produto);
    std::vector<PrecoPorQuantDbf> faixas;
    for (const Linha& faixa :
         caixa.banco.AbreSQL("SELECT quant, valor FROM est_precoporquant WHERE codprod = $1 ORDER BY quant", {produto}))
        faixas.push_back({.codprod = produto, .quant = faixa["quant"].valor(), .valor = faixa["valor"].valor()});
    return faixas;
}

std::optional<Currency> PrecoDaFaixa(const std::vector<PrecoPorQuantDbf>& faixas, Currency quant)
{
    std::optional<Currency> preco;
    for (const PrecoPorQuantDbf& faixa : faixas) {
        if (faixa.quant <= quant && faixa.valor > 0)
            preco = faixa.valor;
    }
    return preco;
}

std::vector<ItemDbf> ItensDoProduto(Caixa& caixa, int produto)
{
    if (caixa.venda.numero == 0)
        return {};
    std::vector<ItemDbf> itens = caixa.dmECF.itens.onde(&ItemDbf::nvenda, caixa.venda.numero);
    std::erase_if(itens, [&](const ItemDbf& item) { return item.codigo != produto || item.cancelado(); });
    return itens;
}

Currency QuantidadeDe(const std::vector<ItemDbf>& itens)
{
    Currency quant;
    for (const ItemDbf& item : itens)
        quant += item.quant;
    return quant;
}

std::vector<ItemDbf> AplicaPrecoPorQuantidade(const Caixa& caixa, std::vector<ItemDbf> itens, Currency preco,
                                              Currency ibpt)
{
    if (!caixa.ecf.EcfDesligado)
        return {};
    // A line whose discount would swallow the new price stays as it was agreed.
    std::erase_if(itens, [&](const ItemDbf& item) {
        return item.venda == preco || RoundToCurr(2, item.quant * preco) + item.descto <= 0;
    });
    for (ItemDbf& item : itens) {
        item.venda = preco;
        TotalizaItem(item, ibpt);
    }
    return itens;
}
