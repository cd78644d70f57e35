#pragma once

#include "purchasing/forms/xml/FormCompraRecebimentoXML.h"
#include "stock/TelasDeCompras.h"

/// Links the item codes of a partner's order to our products, as those of an invoice are.
class TFormEstAssociaCodProd : public TFormCompraRecebimentoXML {
public:
    explicit TFormEstAssociaCodProd(const TelaAssociaProdutos& pedido);

    /// Once it was confirmed, the lines with our codes and names.
    const QStringList& associadas() const { return m_associadas; }

private:
    void CarregaItens();
    bool confereFornecedor() override { return true; }
    Sql produtosOferecidos() const override { return {}; }
    void btnF7Click() override;

    const QStringList m_linhas;
    QStringList m_associadas;
};
