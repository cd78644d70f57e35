#pragma once

#include "platform/Banco.h"
#include "sales/Venda.h"

// Orders keyed in by outside sellers, which move no stock until the office confirms them.

/// What keeps a loaded order from being confirmed; empty for a clean one.
QStringList checaRestricao(Banco& banco, tve_Venda pedido);

/// The list of the orders that the last run found restricted.
QString ArquivoDeRestricoes();

/// Asks, then checks each external order and, unless `soVerifica`, opens the clean ones. Shows the restrictions found.
void ConfirmaExternos(Banco& banco, const QList<int>& vendas, bool soVerifica);

/// A condition on `filiais`.
Sql FiliaisDePedido();
/// Asks, then moves the order to that store if it is still external, and tells the outcome.
void AlteraFilialPedExterno(Banco& banco, int venda, int filial);
