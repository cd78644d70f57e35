/*
 * Builds a fixed-width record by appending fields to one string, in the order of the calls.
 * Amounts and quantities pass through numero, which drops the sign and caps the width, while fixo
 * appends its text unchanged. Each call returns the record itself, so a whole line can be written
 * as one chain.
 */
#include "fiscal_devices/paf/RegistroPaf.h"

#include "platform/Texto.h"

RegistroPaf& RegistroPaf::fixo(const QString& texto)
{
    m_texto += texto;
    return *this;
}

RegistroPaf& RegistroPaf::texto(int largura, const QString& texto, bool marcado)
{
    // Through the file's encoding first, where a character may count differently; a line break would end the record.
    QString limpo = De1252(Para1252(texto.trimmed()));
    std::replace_if(
        limpo.begin(), limpo.end(), [](QChar letra) { return letra < u' '; }, u' ');
    // A text that fills its field gives up its last character, or the mark would not show.
    return fixo(marcado ? rStr(largura, limpo.left(largura - 1), u'?') : rStr(largura, limpo));
}

RegistroPaf& RegistroPaf::digitos(int largura, const QString& texto)
{
    // A text with too many digits keeps the last ones.
    return fixo(lStr(largura, soNumero(texto).right(largura), u'0'));
}

RegistroPaf& RegistroPaf::numero(int largura, qint64 numero)
{
    const QString digitos = ComZeros(largura, std::abs(numero));
    return fixo(digitos.size() > largura ? QString(largura, u'9') : digitos);
}

RegistroPaf& RegistroPaf::valor(int largura, Currency valor)
{
    // An amount of 12.349 is written as 1234, not rounded up.
    return numero(largura, TruncToCurr(2, valor).paraInteiro(2));
}

RegistroPaf& RegistroPaf::preco(Currency quant, Currency unitario, Currency descAcres)
{
    // For 3 units at 0.333 the line is worth 1.00, but 3 at 0.33 make 0.99; the missing 0.01 is
    // added to the adjustment as a surcharge.
    const Currency emCentavos = RoundToCurr(2, unitario);
    const Currency diferenca = RoundToCurr(2, quant * unitario) - RoundToCurr(2, quant * emCentavos);
    return valor(8, emCentavos).descontoEAcrescimo(8, descAcres + diferenca);
}

RegistroPaf& RegistroPaf::quantidade(int largura, Currency quant)
{
    return numero(largura, TruncToCurr(3, quant).paraInteiro(3));
}

RegistroPaf& RegistroPaf::data(QDate data)
{
    return fixo(DataPaf(data));
}

RegistroPaf& RegistroPaf::dataHora(const QDateTime& momento)
{
    return data(momento.date()).fixo(HoraPaf(momento.time()));
}

RegistroPaf& RegistroPaf::simNao(bool sim)
{
    return fixo(sim ? "S" : "N");
}

RegistroPaf& RegistroPaf::descontoEAcrescimo(int largura, Currency descAcres, const QString& depoisDeCada)
{
    // One of the two fields is zero; the minus of the discount is dropped by numero.
    valor(largura, std::min(descAcres, Currency())).fixo(depoisDeCada);
    return valor(largura, std::max(descAcres, Currency())).fixo(depoisDeCada);
}

QString DataPaf(QDate data)
{
    return rStr(8, data.toString("yyyyMMdd"));
}

QString HoraPaf(QTime hora)
{
    return rStr(6, hora.toString("HHmmss"));
}
