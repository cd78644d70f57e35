#pragma once

#include "platform/Resultado.h"

#include <variant>

/// What a cell of a list holds. It is sorted and added up by its type, and becomes text only to be shown.
using ValorExibido = std::variant<QString, int, qint64, Currency, QDate, QDateTime, bool>;

/// For a quantity: no decimals when it is whole, else three.
inline constexpr int decimaisDeQuantidade = -1;

/// "1.234,56", "31/12/2026", "Sim". The decimals matter only to a `Currency`.
QString TextoExibido(const ValorExibido& valor, int decimais = 2);

/// Numbers stand on the right of their column.
bool EhNumero(const ValorExibido& valor);

/// The order of a list: texts as in a dictionary, ignoring case and accents.
bool VemAntes(const ValorExibido& a, const ValorExibido& b);

/// NULL becomes an empty text.
ValorExibido ValorParaExibir(const Celula& celula, TipoColuna tipo);
