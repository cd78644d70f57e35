/*
 * Turns two configured texts into a range of label digits, judging each end alone and accepting 1
 * to 12, not the 13th.
 */
#include "stock/CodigoNaEtiqueta.h"

#include "platform/Formatos.h"

TrechoDaEtiqueta TrechoConfigurado(const QString& primeira, const QString& ultima, const TrechoDaEtiqueta& usual)
{
    const auto posicao = [](const QString& configurada, int habitual) {
        const int lida = StrToInt2(configurada.trimmed());
        return lida >= 1 && lida < digitosDaEtiqueta ? lida : habitual;
    };
    return {posicao(primeira, usual.primeira), posicao(ultima, usual.ultima)};
}
