#pragma once

#include "platform/Banco.h"

/// Opens the invoice form with the movement's items and its type's taxes. It writes nothing itself.
void GeraNotaMovInterna(Banco& banco, int numero);

/// Offers that invoice for a finished movement whose type asks for one, while it has lines and no invoice that stands.
void OfereceNotaMovInterna(Banco& banco, int numero);
