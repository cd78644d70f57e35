#pragma once

#include "purchasing/recebimento/Recebimento.h"

// What a receipt must meet to be saved. The first fault gets a warning and ends the operation.

/// Told which line is at fault, from 0, before the warning.
using ApontaItem = std::function<void(int indice)>;

/// To archive or to finish: the supplier's record, the dates, and lines that all have a product.
void ConfereRecebimento(const Recebimento& compra, const ApontaItem& aponta = {});

/// No other purchase, unless cancelled, may have this supplier, model, number and series.
void ConfereDuplicidade(Banco& banco, const Recebimento& compra);

/// To finish: the series and the access key, which are left with their digits only; each line's tax code, subtotal,
/// lots and sizes; and, but for model 99, each line's CFOP and ICMS and the declared totals against the lines' sums.
void ConfereParaFinalizar(Banco& banco, Recebimento& compra, const ApontaItem& aponta = {});

/// The first 25 digits of the access key, from the header; empty while it lacks something.
QString InicioDaChave(const Recebimento& compra);
