#pragma once

#include "pos/Pdv.h"
#include "stock/PrecoDeVenda.h"

/// Enters what the cashier typed or scanned: a code, a barcode or part of a name, after an optional quantity and mark,
/// as in "3*D12". False when no product was found or chosen; any other refusal ends the operation with a warning.
/// Either way the sale is as it was. When the server goes away meanwhile, the till goes off-line and enters the item.
bool LancaProduto(Pdv& pdv, const QString& digitado);

/// What a price check shows.
struct PrecoConsultado {
    int codigo = 0;
    QString nome;
    QString un;
    Currency preco;
    bool promocao = false;
    QList<FaixaDePreco> faixas; ///< The prices by quantity that apply to it.
};

/// The price that the product would be sold at now. It works with the register closed.
std::optional<PrecoConsultado> ConsultaPreco(Pdv& pdv, const QString& digitado);

/// The price tables that the sale may take: those of the customer's segment, when it names any.
std::vector<PlanoveDbf> TabelasDePrecoDisponiveis(Caixa& caixa);
