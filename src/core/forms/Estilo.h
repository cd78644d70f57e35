#pragma once

#include <QColor>

class QWidget;

/// Gives the application its font, colours and style sheet, and puts Qt's own texts in Portuguese.
void AplicaEstilo();

/// Marks a control with one of the looks that the style sheet names: "destaque", "total", "dica", "alerta", "sucesso".
/// A `TVisor` that holds several values is marked "valores".
void DefinePapel(QWidget* controle, const char* papel);

/// Sets a property that the style sheet selects on, and redraws the control.
void DefineEstado(QWidget* controle, const char* propriedade, const QVariant& valor);

/// The width of that many characters of the control's font, with the room that an entry or a cell keeps around them.
int LarguraDe(const QWidget* controle, int caracteres);

/// The text colours of list rows, all readable on white.
namespace Cores {
inline constexpr QColor vermelho{0xb4, 0x23, 0x18};
inline constexpr QColor verde{0x06, 0x76, 0x47};
inline constexpr QColor azul{0x1d, 0x5b, 0xbf};
inline constexpr QColor laranja{0xb5, 0x47, 0x08};
inline constexpr QColor cinza{0x7a, 0x84, 0x94};
} // namespace Cores
