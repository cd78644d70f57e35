#include "stock/CodBarras.h"

#include "platform/Texto.h"

QStringList CodBarrasEquivalentes(const QString& codBarras)
{
    constexpr qsizetype digitosDoCurto = 8, menosDigitos = 12, maisDigitos = 14;
    QStringList codigos{codBarras};
    if (!SoTemDigitos(codBarras) || codBarras.size() < menosDigitos || codBarras.size() > maisDigitos)
        return codigos;
    static const QRegularExpression zerosNaFrente("^0+");
    const QString semZeros = QString(codBarras).remove(zerosNaFrente);
    for (qsizetype digitos = std::max(menosDigitos, semZeros.size()); digitos <= maisDigitos; ++digitos) {
        if (digitos != codBarras.size())
            codigos << semZeros.rightJustified(digitos, u'0');
    }
    // A label prints a short barcode in the bars of a long one.
    if (semZeros.size() <= digitosDoCurto)
        codigos << semZeros.rightJustified(digitosDoCurto, u'0');
    return codigos;
}

QString est_CodBarrasRegistrado(Banco& banco, const QString& texto)
{
    const QStringList codigos = CodBarrasEquivalentes(texto);
    if (codigos.size() == 1)
        return texto;
    const Celula registrado = banco.escalar(
        "SELECT ean FROM estcod WHERE ean = ANY ($1) ORDER BY array_position($1, ean::text) LIMIT 1", {codigos});
    return registrado.nulo() ? texto : registrado.texto();
}
