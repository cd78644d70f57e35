/*
 * Filters, pads and converts text for fixed-width, digits-only, ASCII or Windows-1252 use. The two
 * Windows-1252 conversions share one table, whose position plus 0x80 is the byte, so they mirror
 * each other.
 */
#include "platform/Texto.h"

#include <algorithm>

namespace {

/// Where Windows-1252 departs from Latin-1: bytes 0x80 to 0x9F.
constexpr char16_t primeiroEspecial = 0x80;
// The five bytes without a character stand for themselves, which keeps the positions aligned: "€"
// at 0 is 0x80 and "Ÿ" at 31 is 0x9F.
constexpr QStringView especiais1252 = u"€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8DŽ\x8F\x90‘’“”•–—˜™š›œ\x9DžŸ";

bool ehEspecial(char16_t codigo)
{
    return codigo >= primeiroEspecial && codigo < primeiroEspecial + especiais1252.size();
}

bool ehDigito(QChar letra)
{
    // `QChar::isDigit` would also accept the digits of other scripts.
    return letra >= u'0' && letra <= u'9';
}

} // namespace

QString soNumero(QStringView texto)
{
    QString digitos;
    std::ranges::copy_if(texto, std::back_inserter(digitos), ehDigito);
    return digitos;
}

bool SoTemDigitos(QStringView texto)
{
    // `all_of` is true for an empty range, hence the first test.
    return !texto.isEmpty() && std::ranges::all_of(texto, ehDigito);
}

QString rStr(int largura, const QString& texto, QChar enchimento)
{
    return texto.leftJustified(std::max(largura, 0), enchimento, true);
}

QString lStr(int largura, const QString& texto, QChar enchimento)
{
    return texto.rightJustified(std::max(largura, 0), enchimento, true);
}

QString ComZeros(int largura, qint64 numero)
{
    return QStringLiteral("%1").arg(numero, largura, 10, QChar(u'0'));
}

QString RetiraAcentos(const QString& texto)
{
    QString simples;
    // Decomposition splits "ç" into "c" and a mark that the range below drops, so "Ação & Cia"
    // gives "Acao E Cia".
    for (const QChar letra : texto.normalized(QString::NormalizationForm_KD)) {
        if (letra == u'&')
            simples += u'E';
        else if (letra >= u' ' && letra <= u'~')
            simples += letra;
    }
    return simples;
}

QStringList QuebraTexto(const QString& texto, const QString& separador)
{
    return texto.isEmpty() ? QStringList() : texto.split(separador);
}

QByteArray Para1252(QStringView texto)
{
    QByteArray bytes;
    bytes.reserve(texto.size());
    for (const QChar letra : texto) {
        if (letra.unicode() <= 0xFF && !ehEspecial(letra.unicode())) {
            bytes += static_cast<char>(letra.unicode());
        } else {
            // The loop goes by UTF-16 unit, so a character outside the basic plane gives two "?".
            const qsizetype posicao = especiais1252.indexOf(letra);
            bytes += posicao < 0 ? '?' : static_cast<char>(primeiroEspecial + posicao);
        }
    }
    return bytes;
}

QString De1252(QByteArrayView bytes)
{
    QString texto = QString::fromLatin1(bytes);
    for (QChar& letra : texto) {
        if (ehEspecial(letra.unicode()))
            letra = especiais1252[letra.unicode() - primeiroEspecial];
    }
    return texto;
}
