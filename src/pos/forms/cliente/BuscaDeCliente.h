#pragma once

#include "core/forms/Edits.h"
#include "pos/cliente/ClienteDoCaixa.h"

/// Room for a customer's code, the barcode of a card or a CNPJ.
inline constexpr OpcoesTexto entradaDeCliente{.maximo = 14, .numerico = true, .codigo = true};

/// The customer that a typed code, a scanned card or the list of a typed name or, on-line, CPF or CNPJ gives. An
/// unknown one ends the operation with a warning, and a list given up ends it silently.
ClienteDoCaixa ClienteDigitado(Caixa& caixa, const QString& texto);

/// The list of customers, on-line or off-line; 0 when it is given up. It opens on those whose name has each word typed;
/// on-line, another column may be searched.
int EscolheCliente(Caixa& caixa, const QString& procurado = {}, const QString& coluna = {});
