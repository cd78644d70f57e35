/*
 * Builds SQL statements as a text plus a list of values, in which `$n` stands for the nth value. A
 * Parametro holds its value as the text that PostgreSQL reads, or nothing at all for NULL. Pieces
 * meet in `operator+=`, which renumbers the incoming text and then takes over its values, so marks
 * and list stay in step. The conditions, the WHERE clause and the UPDATE are put together through
 * that operator.
 */
#include "platform/Sql.h"

namespace {

/// The text with each `$n` outside quotes raised by the shift.
QString renumerado(const QString& texto, size_t deslocamento)
{
    // Shifted by 2, `a = $1 AND b = '$1'` becomes `a = $3 AND b = '$1'`.
    QString resultado;
    bool entreAspas = false;
    for (qsizetype i = 0; i < texto.size(); ++i) {
        resultado += texto[i];
        // A doubled quote inside a literal flips this twice, so the literal goes on.
        entreAspas ^= texto[i] == u'\'';
        if (entreAspas || texto[i] != u'$')
            continue;
        size_t numero = 0;
        while (i + 1 < texto.size() && texto[i + 1].isDigit())
            numero = numero * 10 + texto[++i].digitValue();
        if (numero > 0)
            resultado += QString::number(numero + deslocamento);
    }
    return resultado;
}

QString semCuringas(QString texto)
{
    // The backslash goes first, or those added for "%" and "_" would be doubled too.
    return texto.replace("\\", "\\\\").replace("%", "\\%").replace("_", "\\_");
}

} // namespace

// `dados()` hands out a C string, which a null character would cut short.
Parametro::Parametro(const QString& texto)
    : m_texto(QString(texto).remove(QChar::Null).toUtf8())
{
}

Parametro::Parametro(const char* texto)
    : m_texto(texto)
{
}

Parametro::Parametro(QChar letra)
    : Parametro(QString(letra))
{
}

Parametro::Parametro(QDate data)
{
    // The ISO form stops at the year 9999, and a period is sought up to the day after its last.
    if (data.isValid())
        m_texto = (data.year() > 9999 ? data.toString("yyyy-MM-dd") : data.toString(Qt::ISODate)).toLatin1();
}

Parametro::Parametro(QTime hora)
{
    if (hora.isValid())
        m_texto = hora.toString(Qt::ISODateWithMs).toLatin1();
}

Parametro::Parametro(const QDateTime& momento)
{
    if (momento.isValid())
        m_texto = momento.toLocalTime().toString(Qt::ISODateWithMs).toLatin1();
}

Parametro::Parametro(const QByteArray& bytes)
    : m_texto("\\x" + bytes.toHex())
{
}

Parametro::Parametro(const QList<int>& numeros)
{
    // An empty list gives "{}", an array that `= ANY` matches with nothing.
    QByteArrayList itens;
    for (const int numero : numeros)
        itens << QByteArray::number(numero);
    m_texto = '{' + itens.join(',') + '}';
}

Parametro::Parametro(const QStringList& textos)
{
    // Quotes keep commas, braces and the word NULL inside an item from being read as array syntax.
    QByteArrayList itens;
    for (QString texto : textos)
        itens << '"' + texto.remove(QChar::Null).replace("\\", "\\\\").replace("\"", "\\\"").toUtf8() + '"';
    m_texto = '{' + itens.join(',') + '}';
}

Sql::Sql(const char* texto, Parametros parametros)
    : Sql(QString::fromUtf8(texto), std::move(parametros))
{
}

Sql::Sql(QString texto, Parametros parametros)
    : m_texto(std::move(texto))
    , m_parametros(std::move(parametros))
{
}

Sql& Sql::operator+=(const Sql& trecho)
{
    if (!vazio() && !trecho.vazio())
        m_texto += u' ';
    // The shift is the count before the insert below: after two values, the piece's `$1` becomes
    // `$3`.
    m_texto += renumerado(trecho.m_texto, m_parametros.size());
    m_parametros.insert(m_parametros.end(), trecho.m_parametros.begin(), trecho.m_parametros.end());
    return *this;
}

Sql& Sql::e(const Sql& condicao)
{
    // The brackets keep an OR inside either side. `a = $1` joined with `b = $1` gives `( a = $1 )
    // AND ( b = $2 )`.
    if (!condicao.vazio())
        *this = (vazio() ? Sql("(") : "(" + *this + ") AND (") + condicao + ")";
    return *this;
}

Sql Sql::comoWhere() const
{
    return vazio() ? Sql() : "WHERE" + *this;
}

Sql SqlInsere(const QString& tabela, const Atribuicoes& valores)
{
    QStringList colunas;
    QStringList marcas;
    Parametros parametros;
    for (const auto& [coluna, valor] : valores) {
        parametros.push_back(valor);
        colunas << Identificador(coluna);
        marcas << u'$' + QString::number(parametros.size());
    }
    return Sql(
        QString("INSERT INTO %1 (%2) VALUES (%3)").arg(Identificador(tabela), colunas.join(", "), marcas.join(", ")),
        parametros);
}

Sql SqlAtualiza(const QString& tabela, const Atribuicoes& valores, const Sql& condicao)
{
    QStringList pares;
    Parametros parametros;
    for (const auto& [coluna, valor] : valores) {
        parametros.push_back(valor);
        pares << Identificador(coluna) + " = $" + QString::number(parametros.size());
    }
    // After two columns the condition's `$1` becomes `$3`. An empty condition leaves a bare WHERE,
    // which the server rejects instead of updating the whole table.
    return Sql(QString("UPDATE %1 SET %2 WHERE").arg(Identificador(tabela), pares.join(", ")), parametros) + condicao;
}

QString Identificador(const QString& nome)
{
    // Quoted names are case-sensitive, while the server folds unquoted ones to lower case.
    return u'"' + nome.toLower().replace("\"", "\"\"") + u'"';
}

QString Contendo(const QString& texto)
{
    return u'%' + semCuringas(texto) + u'%';
}

QString ComecandoCom(const QString& texto)
{
    return semCuringas(texto) + u'%';
}
