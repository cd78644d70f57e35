/*
 * Finds numbers in text with regular expressions and settles whether a point separates thousands
 * or starts the decimals. Typed text is searched for its first number, whereas the two readers for
 * files demand that the whole trimmed text be one.
 */
#include "platform/NumeroDigitado.h"

#include "platform/Formatos.h"

#include <QRegularExpression>

QString ComVirgula(QString numero, int decimais)
{
    const qsizetype ponto = numero.lastIndexOf(u'.');
    // With two decimals, "1.500" has three digits after the point and no zero before it, so it
    // becomes "1500"; in "0.500" all that precedes the point is zeros, so it becomes "0,500".
    const qsizetype depois = numero.size() - ponto - 1;
    // Thousands do not begin with a zero.
    const bool milhares = depois == 3 && decimais < 3 && numero.left(ponto).count(u'0') < ponto;
    if (ponto >= 0 && !numero.contains(u',') && !milhares)
        numero[ponto] = u',';
    return numero.remove(u'.');
}

QString NumeroNoTexto(const QString& texto, int decimais)
{
    // A blank may stand between thousands. What follows a letter is no sign or point of the number: "CAIXA-3", "Cx.3".
    static const QRegularExpression numero(R"(((?<!\w)-)?((?<!\w)[.,])?\d([\d.,]| (?=\d{3}(\D|$)))*)");
    return ComVirgula(numero.match(texto.simplified()).captured().remove(u' '), decimais);
}

int InteiroNoTexto(const QString& texto)
{
    return StrToInt2(NumeroNoTexto(texto, 0).section(u',', 0, 0));
}

std::optional<Currency> QuantidadeDeArquivo(const QString& texto)
{
    static const QRegularExpression forma(R"(^(\d+|[1-9]\d{0,2}(\.\d{3})+(?=,))([.,]\d*)?$)");
    constexpr Currency maior = 999'999.999_rs;
    const QString numero = texto.trimmed();
    if (!forma.match(numero).hasMatch())
        return std::nullopt;
    // Without a comma the point starts the decimals: "1.500" is one and a half here, but 1500 in
    // `PrecoDeArquivo`.
    const auto quant = numero.contains(u',') ? TentaStrToCurr(numero) : Currency::deTexto(numero);
    // An empty optional compares as less than any value, so it passes this test and is returned
    // empty.
    return quant > maior ? std::nullopt : quant;
}

std::optional<Currency> PrecoDeArquivo(const QString& texto)
{
    constexpr int decimaisDoPreco = 2;
    static const QRegularExpression forma(R"(^(\d+([.,]\d*)?|[1-9]\d{0,2}(\.\d{3})+(,\d*)?)$)");
    const QString numero = texto.trimmed();
    return forma.match(numero).hasMatch() ? TentaStrToCurr(ComVirgula(numero, decimaisDoPreco)) : std::nullopt;
}
