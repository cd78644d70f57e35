/*
 * Gives typed access to a PostgreSQL answer whose values arrive as text. `Resultado` takes over
 * the answer, indexes its column names and hands out `Linha` objects that share the same table. A
 * `Linha` copies one field into a `Celula`, which converts it only when asked. The answer is freed
 * when the last result or row that holds it goes.
 */
#include "platform/Resultado.h"

#include "platform/Erro.h"

#include <QHash>

#include <libpq-fe.h>

struct Linha::Tabela {
    std::unique_ptr<PGresult, decltype(&PQclear)> resposta;
    QStringList colunas;
    // Keys are in lower case, so every lookup must lower its name first.
    QHash<QString, int> posicoes;

    TipoColuna tipo(int coluna) const;
};

TipoColuna Linha::Tabela::tipo(int coluna) const
{
    // The identifiers of PostgreSQL's built-in types, which never change.
    static const QHash<Oid, TipoColuna> tipos = {
        {16, TipoColuna::Logico},     {17, TipoColuna::Bytes},      {20, TipoColuna::Inteiro},
        {21, TipoColuna::Inteiro},    {23, TipoColuna::Inteiro},    {1082, TipoColuna::Data},
        {1114, TipoColuna::DataHora}, {1184, TipoColuna::DataHora}, {1700, TipoColuna::Decimal},
    };
    // For a position outside the answer, such as the -1 that `Linha::tipo` passes for an unknown
    // name, libpq gives type 0, which ends as `Texto`.
    return tipos.value(PQftype(resposta.get(), coluna), TipoColuna::Texto);
}

QString Celula::texto() const
{
    return m_bruto ? QString::fromUtf8(*m_bruto) : QString();
}

int Celula::inteiro() const
{
    const qint64 numero = inteiroLongo();
    if (!std::in_range<int>(numero))
        throw Erro(QString("O número %1 está fora dos limites.").arg(numero));
    return static_cast<int>(numero);
}

qint64 Celula::inteiroLongo() const
{
    bool exato = false;
    const qint64 numero = m_bruto.value_or(QByteArray()).toLongLong(&exato);
    // NULL, blank text and decimals such as "5.00" fail the integer parse and go through `valor`,
    // which gives 0 for the first two and throws for text that is no number.
    return exato ? numero : valor().inteiro();
}

Currency Celula::valor() const
{
    const QString escrito = texto().trimmed();
    if (escrito.isEmpty())
        return 0;
    if (const auto lido = Currency::deTexto(escrito))
        return *lido;
    throw Erro(QString("\"%1\" não é um valor numérico válido.").arg(escrito));
}

QDate Celula::data() const
{
    // The first ten characters are the date in a timestamp as well: "2024-05-31 10:20:00" gives
    // "2024-05-31".
    return QDate::fromString(texto().left(10), Qt::ISODate);
}

QDateTime Celula::dataHora() const
{
    // A text with an offset is converted to local time; one without is already taken as local.
    return QDateTime::fromString(texto(), Qt::ISODateWithMs).toLocalTime();
}

bool Celula::logico() const
{
    // PostgreSQL writes a true boolean as "t". NULL equals neither text, so it reads as false.
    return m_bruto == QByteArray("t") || m_bruto == QByteArray("1");
}

Linha::Linha(std::shared_ptr<const Tabela> tabela, int indice)
    : m_tabela(std::move(tabela))
    , m_indice(indice)
{
}

Celula Linha::operator[](const QString& coluna) const
{
    const int posicao = m_tabela->posicoes.value(coluna.toLower(), -1);
    if (posicao < 0)
        throw Erro(QString("Campo \"%1\" não encontrado.").arg(coluna));
    return (*this)[posicao];
}

Celula Linha::operator[](int coluna) const
{
    if (coluna < 0 || coluna >= m_tabela->colunas.size())
        throw Erro(QString("Campo %1 não encontrado.").arg(coluna));
    const PGresult* resposta = m_tabela->resposta.get();
    // libpq returns an empty text for NULL too, so only this test tells the two apart.
    if (PQgetisnull(resposta, m_indice, coluna))
        return Celula();
    return Celula(QByteArray(PQgetvalue(resposta, m_indice, coluna), PQgetlength(resposta, m_indice, coluna)));
}

bool Linha::tem(const QString& coluna) const
{
    return m_tabela->posicoes.contains(coluna.toLower());
}

TipoColuna Linha::tipo(const QString& coluna) const
{
    return m_tabela->tipo(m_tabela->posicoes.value(coluna.toLower(), -1));
}

Resultado::Iterador& Resultado::Iterador::operator++()
{
    ++indice;
    return *this;
}

Resultado::Resultado(pg_result* resposta)
{
    // From here on the table owns the answer, so the caller must not clear it. A null answer needs
    // no branch, because libpq counts no columns or rows in it.
    auto tabela = std::make_shared<Linha::Tabela>(Linha::Tabela{.resposta = {resposta, &PQclear}});
    for (int coluna = 0; coluna < PQnfields(resposta); ++coluna) {
        const QString nome = QString::fromUtf8(PQfname(resposta, coluna)).toLower();
        tabela->colunas << nome;
        // Of columns that share a name, the first answers to it; the others can be reached by
        // position.
        if (!tabela->posicoes.contains(nome))
            tabela->posicoes.insert(nome, coluna);
    }
    m_tabela = std::move(tabela);
}

int Resultado::tamanho() const
{
    return PQntuples(m_tabela->resposta.get());
}

Linha Resultado::operator[](int indice) const
{
    if (indice < 0 || indice >= tamanho())
        throw Erro("Registro não encontrado.");
    return {m_tabela, indice};
}

std::optional<Linha> Resultado::primeira() const
{
    return vazio() ? std::nullopt : std::optional((*this)[0]);
}

QStringList Resultado::colunas() const
{
    return m_tabela->colunas;
}

TipoColuna Resultado::tipo(int coluna) const
{
    return m_tabela->tipo(coluna);
}

int Resultado::afetadas() const
{
    // libpq gives the count as text, empty for a statement that has none, which `atoi` turns into
    // 0.
    return std::atoi(PQcmdTuples(m_tabela->resposta.get()));
}
