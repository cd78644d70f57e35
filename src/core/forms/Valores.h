#pragma once

#include "platform/Resultado.h"

class QWidget;

// What a control holds, whatever its kind.

/// Blank text, zero, no item chosen or an unticked box.
bool ControleVazio(const QWidget* controle);

void LimpaControle(QWidget* controle);

/// The value as the database writes it: "12.5000", "2026-12-31", "1" for a ticked box, a combo's code, the index of
/// a radio button; NULL for a blank date or time.
Celula ValorDoControle(const QWidget* controle);

/// The reverse of `ValorDoControle`. The type says how a plain text control shows an amount or a date.
void PreencheControle(QWidget* controle, const Celula& valor, TipoColuna tipo = TipoColuna::Texto);
