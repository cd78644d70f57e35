#pragma once

#include "fiscal_devices/tef/scope/BibliotecaScope.h"

// The pages that the interaction window shows of the library's data.

QString TextoDoChequeScope(BibliotecaScope& scope);
QString TextoDosValoresDeRecarga(BibliotecaScope& scope);
QString TextoDasOperadorasDeRecarga(BibliotecaScope& scope);
QString TextoDoCupomScope(const scope::Cupom& cupom);
