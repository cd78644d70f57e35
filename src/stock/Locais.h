#pragma once

#include "platform/Banco.h"

// The numbered locations of the current store's deposit, written "03.CAMARA FRIA". Location 0 is the store itself.
// With `EST_QUANTLOC` off there are none.

/// Which of a store's stocks: `razaloja.tipo`, and the documents' `estoque` and `est`.
namespace Estoque {
inline const QString loja = "L", deposito = "D";
}

/// The deposit's locations, in code order. Store 0 is the current one.
QStringList est_CarregaListaLocais(Banco& banco, int filial = 0);

/// "00.INTERNO" and then the deposit's locations: what a choice of place offers.
QStringList est_CarregaLocaisEstoque(Banco& banco, int filial = 0);

/// The text of the location with that code; empty when there is none.
QString est_PegaLocalEstoque(Banco& banco, const QString& codigo);

/// The number before the first "." of a location's text; 0 when there is none.
int NumeroDoLocal(const QString& texto);

/// Lets the operator choose a location by the product's balances. Answers it as a posting's place, such as "03.", or
/// an empty text.
QString est_SelecionaLocalEstoque(int produto);
