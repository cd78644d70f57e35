/*
 * Splits an amount over lines in proportion to their values, in cents, so that rounding loses
 * nothing.
 */
#include "core/fiscal/Rateio.h"

#include <numeric>

QList<Currency> RateiaPelasLinhas(Currency valor, const QList<Currency>& linhas)
{
    const Currency soma = std::accumulate(linhas.begin(), linhas.end(), Currency());
    const Currency total = RoundToCurr(2, valor.abs());
    Currency resto = total;
    QList<Currency> partes;
    for (const Currency linha : linhas) {
        const Currency proporcional = soma > 0 ? RoundToCurr(2, total * linha / soma) : Currency();
        // The last line takes what is left: 1.00 over three equal lines gives 0.33, 0.33 and 0.34.
        // The clamp keeps earlier roundings from using more than remains.
        partes << (partes.size() + 1 == linhas.size() ? resto : std::clamp(proporcional, Currency(), resto));
        resto -= partes.last();
    }
    if (valor >= 0)
        return partes;

    // For a negative amount, what exceeds a line's value moves to the line before it.
    for (qsizetype indice = partes.size() - 1; indice > 0 && partes[indice] > linhas[indice]; --indice) {
        partes[indice - 1] += partes[indice] - linhas[indice];
        partes[indice] = linhas[indice];
    }
    for (Currency& parte : partes)
        parte = -parte;
    return partes;
}

QList<Currency> RateiaPeloAcumulado(Currency valor, const QList<Currency>& linhas)
{
    const Currency soma = std::accumulate(linhas.begin(), linhas.end(), Currency());
    Currency acumulado, rateado;
    QList<Currency> partes;
    for (const Currency linha : linhas) {
        acumulado += linha;
        const Currency ateAqui = soma == 0 ? Currency() : RoundToCurr(2, valor * acumulado / soma);
        // Each part is the growth of the rounded running total: 0.33, 0.67 and 1.00 give 0.33,
        // 0.34 and 0.33.
        partes << ateAqui - std::exchange(rateado, ateAqui);
    }
    return partes;
}
