#include "pos/itens/PrecoPorQuantidade.h"

#include "till_state/Modo.h"

void TotalizaItem(ItemDbf& item, Currency ibpt, bool truncando)
{
    const Fracao bruto = item.quant * item.venda;
    item.subtotal = (truncando ? TruncToCurr(2, bruto) : RoundToCurr(2, bruto)) + item.descto;
    item.basenfce = item.subtotal;
    item.ibpt_aprox = RoundToCurr(2, item.subtotal * ibpt / 100);
}

QList<FaixaDePreco> FaixasDoCaixa(Caixa& caixa, int produto)
{
    if (!UsaBaseOffLine())
        return FaixasDePreco(caixa.banco, produto);
    QList<FaixaDePreco> faixas;
    if (VendePorQuantidade()) {
        for (const PrecoPorQuantDbf& faixa : caixa.dmECF.est_precoporquant.onde(&PrecoPorQuantDbf::codprod, produto))
            faixas << FaixaDePreco{faixa.quant, faixa.valor, faixa.percdesc};
    }
    return faixas;
}

std::vector<ItemDbf> ItensDoProduto(Caixa& caixa, int produto)
{
    if (caixa.venda.numero == 0)
        return {};
    std::vector<ItemDbf> itens = caixa.dmECF.itens.onde(&ItemDbf::nvenda, caixa.venda.numero);
    std::erase_if(itens, [&](const ItemDbf& item) { return item.codigo != produto || item.cancelado(); });
    return itens;
}

std::vector<ItemDbf> ItensPorQuantidade(Caixa& caixa, int produto)
{
    std::vector<ItemDbf> itens = ItensDoProduto(caixa, produto);
    std::erase_if(itens, [](const ItemDbf& item) { return item.precoantes == 0; });
    return itens;
}

Currency QuantidadeDe(const std::vector<ItemDbf>& itens)
{
    Currency quant;
    for (const ItemDbf& item : itens)
        quant += item.quant;
    return quant;
}

std::vector<ItemDbf> AplicaPrecoPorQuantidade(const Caixa& caixa, std::vector<ItemDbf> itens,
                                              const QList<FaixaDePreco>& faixas, const QuantidadeNaVenda& produto,
                                              Currency ibpt)
{
    if (!caixa.ecf.EcfDesligado)
        return {};
    std::vector<ItemDbf> mudados;
    for (ItemDbf& item : itens) {
        const Currency preco = PrecoDaLinha{item.venda, item.precoantes}.na(faixas, produto.quant, produto.mudanca);
        // A line whose discount would swallow the new price stays as it was agreed.
        if (preco == item.venda || RoundToCurr(2, item.quant * preco) + item.descto <= 0)
            continue;
        item.venda = preco;
        TotalizaItem(item, ibpt);
        mudados.push_back(item);
    }
    return mudados;
}
