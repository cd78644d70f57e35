#pragma once

#include "sales/Carga.h"
#include "sales/Itens.h"
#include "support/TesteComLoja.h"

/// A line of a product at its catalogue price.
inline NovoItem ItemDe(int produto, Currency quant, Currency preco, DescAcres descAcres = {})
{
    return {.codProd = produto,
            .nome = "PRODUTO",
            .un = "UN",
            .quant = quant,
            .unitarioTab = preco,
            .unitario = preco,
            .descAcres = descAcres};
}

/// The demonstration shop, with documents of its first customer.
class TesteDeVendas : public TesteComLoja {
protected:
    /// Totalled, and not yet saved.
    tve_Venda documento(const QString& operacao, const QList<NovoItem>& itens)
    {
        tve_Venda venda = vnd_NovaVenda();
        venda.operacao = operacao;
        vnd_CarregaCliente(banco, venda, 1);
        vnd_CarregaDavOp(banco, venda, operacao == "DAV" ? 2 : 0);
        for (const NovoItem& item : itens)
            vnd_IncluiItem(venda, item);
        vnd_TotalizaVenda(venda);
        return venda;
    }
};
