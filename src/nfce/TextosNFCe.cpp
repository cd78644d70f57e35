/*
 * Converts text, amounts and times to the forms that the note uses, and reads its times back. The
 * functions keep no changing state and do not depend on one another.
 */
#include "nfce/TextosNFCe.h"

#include "nfce/document/IDfeUtilitarios.h"
#include "platform/Texto.h"

QString ExtraiTag(const QString& texto, const QString& abertura, const QString& fecho)
{
    const qsizetype posicao = texto.indexOf(abertura.trimmed(), 0, Qt::CaseInsensitive);
    const qsizetype fim = texto.indexOf(fecho.trimmed(), 0, Qt::CaseInsensitive);
    // The extra 1 skips the character after the opening: in "<a>12</a>", "<a" and "</a>" give
    // start 3 and end 5, hence "12".
    const qsizetype inicio = posicao + abertura.trimmed().size() + 1;
    return posicao < 0 || fim <= inicio ? QString() : texto.mid(inicio, fim - inicio);
}

QString RemoveCaracteresInvalidos(const QString& texto)
{
    static const QRegularExpression invalidos("[^ \\-./0-9A-Za-z_]");
    return IDfeUtilitarios::StripAccents(texto).remove(invalidos).trimmed();
}

QString NomeDoProdutoNaNota(const QString& nome)
{
    static const QHash<QChar, QString> fracoes{{u'½', "1/2"}, {u'¼', "1/4"}, {u'¾', "3/4"}};
    static const QRegularExpression invalidos("[^ \\-./0-9A-Za-z_,+%*:()]");
    QString porExtenso;
    for (const QChar letra : nome) {
        // Keeps a whole number apart from its fraction: "1½" becomes "1 1/2" and not "11/2".
        if (fracoes.contains(letra) && !porExtenso.isEmpty() && porExtenso.back().isDigit())
            porExtenso += u' ';
        porExtenso += fracoes.value(letra, letra);
    }
    return IDfeUtilitarios::StripAccents(porExtenso).remove(invalidos).trimmed();
}

QString TextoDaNota(const QString& texto)
{
    QString limpo;
    for (const QChar letra : texto) {
        if (letra.isSpace())
            limpo += u' ';
        else if (letra.unicode() > 0xFF)
            limpo += RetiraAcentos(letra);
        else if (letra.isPrint())
            limpo += letra;
    }
    return limpo.trimmed();
}

QString FormataDecimalXml(int decimais, Currency valor)
{
    // Zero decimals means two.
    return valor.texto(decimais == 0 ? 2 : decimais);
}

QString GeraCodigoNumerico(QTime hora)
{
    const QString digitos = QString("%1%2%3%4").arg(hora.hour()).arg(hora.minute()).arg(hora.second()).arg(hora.msec());
    // At 09:05:07.045 the digits are "95745", filled up to "95745123". Midnight gives "01234567",
    // so the result has eight digits at any valid time.
    return (QString::number(digitos.toLongLong()) + "12345678").left(8);
}

QString DataHoraXml(const QDateTime& momento)
{
    // Fixing the offset makes Qt write it out in the text; for a zero offset it writes "Z", which
    // is replaced.
    return momento.toLocalTime()
        .toOffsetFromUtc(momento.toLocalTime().offsetFromUtc())
        .toString(Qt::ISODate)
        .replace("Z", "+00:00");
}

QDateTime LeDataHoraXml(const QString& texto)
{
    // An unreadable text gives an invalid moment, so callers test `isValid()`.
    return QDateTime::fromString(texto.trimmed(), Qt::ISODate).toLocalTime();
}
