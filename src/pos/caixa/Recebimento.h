#pragma once

#include "pos/Pdv.h"

// "Recebimento de Títulos": a customer pays instalments at the till. They are chosen in `pdv.ControleRecebimento`.

/// Lists the customer's open instalments with what they have accrued today, none of them chosen.
void CarregaTitulosDoCliente(Pdv& pdv, int cliente);

/// What all those listed come to today, chosen or not.
Currency DebitoTotal(const tCtrlFinanc& controle);
/// The part of it that the customer has already given in cheques.
Currency ChequesNoDebito(const tCtrlFinanc& controle);

/// What a receipt leaves unpaid of the instalments chosen; 0 for any other operation.
Currency FaltaDoRecebimento(const EstadoVenda& venda);

/// Makes the chosen instalments the till's operation, ready for the payment form. A refusal ends with a warning.
void IniciaRecebimento(Pdv& pdv);
