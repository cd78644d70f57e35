#pragma once

#include "offline/Caixa.h"

// The management reports in which the program describes itself.

bool ImprimeIdentificacaoPaf(Caixa& caixa);
bool ImprimeParametrosConfiguracao(Caixa& caixa);
