#pragma once

#include "platform/Resultado.h"

// How free text and amounts go into a field of a request.

/// The text with a blank for each "|", line break and character that the schema refuses, cut to the length.
QString TextoNFeComBrancos(const QString& texto, int maximo);
/// The same, with no blanks around it.
QString TextoNFe(const QString& texto, int maximo);
/// The same, in plain ASCII.
QString TextoNFeSemAcentos(const QString& texto, int maximo);

/// A column's amount with two decimals.
QString CampoNFe(const Celula& valor);

/// "1.CAFE", by which a refusal names the product of one of the invoice's items.
QString ProdutoDoItem(const Linha& item);
