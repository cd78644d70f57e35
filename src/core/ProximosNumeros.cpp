/*
 * Draws the numbers in one query: generate_series gives a row for each, and usp_PegaNumero runs
 * per row. Asking for zero returns before any query.
 */
#include "core/ProximosNumeros.h"

QList<int> PegaProximosNumeros(Banco& banco, const QString& sequencia, qsizetype quantos)
{
    QList<int> numeros;
    if (quantos == 0)
        return numeros;
    for (const Linha& linha : banco.AbreSQL("SELECT usp_PegaNumero($1) AS numero FROM generate_series(1, $2::integer)",
                                            {sequencia.trimmed().toUpper(), quantos}))
        numeros << linha["numero"].inteiro();
    return numeros;
}
