/*
 * Converts between values and Brazilian text, with a comma for decimals and a point for thousands.
 * Writing starts from `Currency::texto` and swaps its point for a comma, and `comMilhares` then
 * groups the thousands; reading removes the marks and goes back through `Currency::deTexto`. Dates
 * use fixed patterns.
 */
#include "platform/Formatos.h"

#include "platform/Erro.h"

#include <QStringList>

namespace {

QString comMilhares(Currency valor, int decimais)
{
    // The swap comes before the thousands marks, which it would otherwise turn into commas too.
    QString texto = valor.texto(decimais).replace(u'.', u',');
    const qsizetype primeiroDigito = texto.startsWith(u'-') ? 1 : 0;
    const qsizetype fimDosInteiros = decimais > 0 ? texto.indexOf(u',') : texto.size();
    // Going leftwards keeps the positions still to come valid. In "-123456,00" the comma is at 7:
    // a mark goes in at 4, and the loop stops at 1, so none follows the minus.
    for (qsizetype posicao = fimDosInteiros - 3; posicao > primeiroDigito; posicao -= 3)
        texto.insert(posicao, u'.');
    return texto;
}

} // namespace

QString CurrToStr2(Currency valor, int decimais, bool truncar)
{
    if (decimais <= 0)
        decimais = 2;
    return comMilhares(truncar ? TruncToCurr(decimais, valor) : valor, decimais);
}

QString fCurrStr(int decimais, Currency valor)
{
    // The exact value decides, not the rounded one: 2.999 with 2 decimals gives "3,00", while 3
    // gives "3".
    return valor == TruncToCurr(0, valor) ? comMilhares(valor, 0) : CurrToStr2(valor, decimais);
}

QString CurrToStr(Currency valor)
{
    int decimais = 0;
    // Ends at 4 at the latest, as a `Currency` has no further decimals.
    while (valor != TruncToCurr(decimais, valor))
        ++decimais;
    return valor.texto(decimais).replace(u'.', u',');
}

Currency StrToCurr2(const QString& texto)
{
    return TentaStrToCurr(texto).value_or(0);
}

std::optional<Currency> TentaStrToCurr(const QString& texto)
{
    // Points count as thousands marks wherever they stand, so "12.5" reads as 125.
    return Currency::deTexto(QString(texto).remove(u'.').remove(u'%').replace(u',', u'.'));
}

int StrToInt2(QStringView texto)
{
    return texto.trimmed().toInt();
}

int StrToIntEstrito(QStringView texto)
{
    bool valido = false;
    const int numero = texto.trimmed().toInt(&valido);
    if (!valido && !texto.trimmed().isEmpty())
        throw Erro(QString("\"%1\" não é um número inteiro válido.").arg(texto));
    return numero;
}

QString FormataData(QDate data)
{
    return data.toString(u"dd/MM/yyyy");
}

QString FormataHora(QTime hora)
{
    return hora.toString(u"HH:mm:ss");
}

QString FormataDataHora(const QDateTime& momento)
{
    return momento.toString(u"dd/MM/yyyy HH:mm:ss");
}

QDate LeData(const QString& texto)
{
    // The single letters also accept a leading zero: "1/2/2026" and "01/02/2026" are the same day.
    return QDate::fromString(texto.trimmed(), u"d/M/yyyy");
}

QString RetornarMes(int mes)
{
    static const QStringList meses = {"Janeiro", "Fevereiro", "Março",    "Abril",   "Maio",     "Junho",
                                      "Julho",   "Agosto",    "Setembro", "Outubro", "Novembro", "Dezembro"};
    // Outside 1 to 12, `value` gives an empty text instead of failing.
    return meses.value(mes - 1);
}

QString RetornarSemana(int dia)
{
    static const QStringList dias = {"Domingo",      "Segunda-feira", "Terça-feira", "Quarta-feira",
                                     "Quinta-feira", "Sexta-feira",   "Sábado"};
    return dias.value(dia - 1);
}
