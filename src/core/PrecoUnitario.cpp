/*
 * Writes a unit price with the decimals it needs: 0,035 gets four, 0,05 and 0,125 get two.
 */
#include "core/PrecoUnitario.h"

#include "platform/Formatos.h"

int CasasDoUnitario(Currency unitario)
{
    return unitario.abs() < 0.10_rs && unitario != RoundToCurr(2, unitario) ? 4 : 2;
}

QString TextoDoUnitario(Currency unitario)
{
    return CurrToStr2(unitario, CasasDoUnitario(unitario));
}
