#pragma once

#include "platform/Currency.h"

/// An amount in words, as cheques and duplicatas carry it: "MIL E DUZENTOS REAIS E CINCO CENTAVOS."
QString ValorPorExtenso(Currency valor);
