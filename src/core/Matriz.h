#pragma once

#include <QString>

/// Whether this store may change a registry that a chain keeps at its head office: "PESSOAS", "ESTOQUE", "VENDOR" or
/// "USUARIO". The head office is the store whose CNPJ is `QuorCgcOrigem`; without one, every store may.
bool checkCadDescart(const QString& cadastro);
