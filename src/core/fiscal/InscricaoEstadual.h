#pragma once

#include <QString>

/// Whether a state registration has the length, prefix and check digits that its state asks for. Punctuation is
/// ignored, and "ISENTO" is accepted for any state.
bool fisco_ValidaInscEstadual(const QString& inscricao, const QString& uf);
