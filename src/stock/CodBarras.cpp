/*
 * Finds the registered form of a barcode by trying versions with more or fewer leading zeros.
 */
#include "stock/CodBarras.h"

#include "platform/Texto.h"

QStringList CodBarrasEquivalentes(const QString& codBarras)
{
    // The lengths that barcodes are printed in come before what a spreadsheet left of one.
    constexpr qsizetype tamanhos[] = {12, 13, 14, 8, 11, 10, 9, 7};
    QStringList codigos{codBarras};
    if (!SoTemDigitos(codBarras) || std::ranges::count(tamanhos, codBarras.size()) == 0)
        return codigos;
    static const QRegularExpression zerosNaFrente("^0+");
    const QString semZeros = QString(codBarras).remove(zerosNaFrente);
    for (const qsizetype digitos : tamanhos) {
        // The text's own length is skipped, as it is already first. "012345678905" has 11
        // significant digits, so it also gives the forms of 13, 14 and 11 digits, and shorter ones
        // would cut digits off.
        if (digitos >= semZeros.size() && digitos != codBarras.size())
            codigos << semZeros.rightJustified(digitos, u'0');
    }
    return codigos;
}

QString est_CodBarrasRegistrado(Banco& banco, const QString& texto)
{
    const QStringList codigos = CodBarrasEquivalentes(texto);
    if (codigos.size() == 1)
        return texto;
    // array_position prefers an exact match, then follows the order of the list.
    const Celula registrado = banco.escalar(
        "SELECT ean FROM estcod WHERE ean = ANY ($1) ORDER BY array_position($1, ean::text) LIMIT 1", {codigos});
    return registrado.nulo() ? texto : registrado.texto();
}
