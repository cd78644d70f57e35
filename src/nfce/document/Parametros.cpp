/*
 * Looks up values by name in "name=value" lists and by position in delimited texts. Both name
 * lookups split their text and share `valorEntre`, where the first match wins.
 */
#include "nfce/document/Parametros.h"

#include <QRegularExpression>

namespace {

QString valorEntre(const QStringList& entradas, const QString& nome)
{
    for (const QString& entrada : entradas) {
        const qsizetype igual = entrada.indexOf('=');
        // An entry with nothing before "=" is skipped. Only the first "=" separates, so "a=b=c"
        // gives "b=c".
        if (igual > 0 && entrada.left(igual).trimmed().compare(nome, Qt::CaseInsensitive) == 0)
            return entrada.mid(igual + 1);
    }
    return {};
}

} // namespace

QString ParamValue(const QString& linhas, const QString& nome)
{
    static const QRegularExpression quebra("[\r\n]");
    return valorEntre(linhas.split(quebra), nome);
}

QString ParametroAvancado(const QString& entradas, const QString& nome)
{
    return valorEntre(entradas.split(';'), nome).trimmed();
}

void TDfeStringParse::SetTexto(const QString& texto)
{
    // The closing delimiter makes the delimiter count equal the field count: "a;b" becomes "a;b;",
    // two of each.
    m_texto = texto.endsWith(Delimitador) ? texto : texto + Delimitador;
}

int TDfeStringParse::ContaDelimitadores() const
{
    return m_texto.count(Delimitador);
}

QString TDfeStringParse::Campo(int numero) const
{
    return CampoDe(Delimitador, m_texto, numero);
}

QString TDfeStringParse::CampoDe(const QString& delimitador, const QString& texto, int numero)
{
    return texto.split(delimitador).value(numero - 1);
}
