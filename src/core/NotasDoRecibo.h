#pragma once

#include "platform/Banco.h"

// Lines that receipts add to an amount which its holder would take for another one.

/// What a customer's open debt includes that he has paid by cheque, and only waits to clear: one line, or none.
QStringList NotaDosChequesACompensar(Banco& banco, int cliente);

/// What the customer may still spend of the store credits given to him.
Currency CreditoDaLojaEmAberto(Banco& banco, int cliente);

/// What change given as store credit is good for.
QString NotaDoCreditoDaLoja(Currency valor);
