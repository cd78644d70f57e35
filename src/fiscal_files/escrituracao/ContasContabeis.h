#pragma once

#include "platform/Banco.h"

#include <QHash>

/// The accountant's account for a group of operations such as "50"; 0 for none. The store's own comes before one that
/// serves every store.
int Escrit_ContaContabil(Banco& banco, const QString& operacaoRef, int filial);

/// The account of the group that a CFOP belongs to; 0 when it is in none.
int Escrit_GrupoCfop(Banco& banco, int cfop, int filial);

/// The accounts of a store's groups, read once for many CFOPs.
using ContasDosGrupos = QHash<QString, int>;
/// The query for `LeContasDosGrupos`; the expression gives the store.
Sql SqlContasDosGrupos(const Sql& filial);
ContasDosGrupos LeContasDosGrupos(const Resultado& contas);
int Escrit_GrupoCfop(const ContasDosGrupos& contas, int cfop);
