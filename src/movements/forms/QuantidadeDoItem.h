#pragma once

#include "core/forms/Edits.h"
#include "stock/Produtos.h"

/// Gives the entry the decimals of the unit. A fraction typed for another product does not stay hidden behind them.
inline void AjustaAUnidade(TEditNum* quant, const QString& unidade)
{
    quant->SetDecimais(est_CasasDecimaisUnidade(unidade));
    quant->SetValor(RoundToCurr(quant->Decimais(), quant->Valor()));
}
