#pragma once

#include "till_state/Caixa.h"

// The management reports in which the program describes itself.

bool ImprimeIdentificacaoPaf(Caixa& caixa);
bool ImprimeParametrosConfiguracao(Caixa& caixa);
