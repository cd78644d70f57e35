#pragma once

#include "core/fiscal/GeracaoNfe.h"
#include "sales/Venda.h"

/// The invoice that a loaded order asks for, its transport aside, with every price lowered by that percentage.
/// The issuing branch's state and regime decide its CFOPs and taxes.
tNfeNota NotaDoPedido(Banco& banco, const tve_Venda& pedido, Currency reducao = 0);

/// Makes the order's invoice: in the invoice form, or unseen and without sending it. Answers the finished invoice that
/// the order then has, or 0. A customer who cannot be invoiced ends the operation; a failure of the form is only shown.
int GerarNfe(Banco& banco, int venda, bool exibir, Currency reducao = 0);
