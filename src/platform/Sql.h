#pragma once

#include "platform/Currency.h"

#include <QDateTime>
#include <QList>
#include <QStringList>

#include <optional>
#include <vector>

/// A value bound to a statement. An invalid date and `std::nullopt` are NULL; an empty text is not.
class Parametro {
public:
    Parametro(std::nullopt_t) {}
    Parametro(std::integral auto numero) ///< A bool goes as 1 or 0, which suits flag columns and booleans alike.
        : m_texto(QByteArray::number(static_cast<qlonglong>(numero)))
    {
    }
    Parametro(char) = delete;
    Parametro(const Exato auto& valor)
        : Parametro(Currency(valor).texto())
    {
    }
    Parametro(const QString& texto);
    Parametro(const char* texto);
    Parametro(QChar letra);
    Parametro(QDate data);
    Parametro(QTime hora);
    Parametro(const QDateTime& momento);  ///< As local time.
    Parametro(const QByteArray& bytes);   ///< For a `bytea` column.
    Parametro(const QList<int>& numeros); ///< An array, for `codigo = ANY($1)`.
    Parametro(const QStringList& textos);
    template <class T>
    Parametro(const std::optional<T>& valor)
        : Parametro(valor ? Parametro(*valor) : Parametro(std::nullopt))
    {
    }

    /// As the server reads it; a null pointer for NULL.
    const char* dados() const { return m_texto ? m_texto->constData() : nullptr; }

private:
    std::optional<QByteArray> m_texto;
};

using Parametros = std::vector<Parametro>;

/// A statement, or a piece of one, with the values of its `$1`, `$2`... Pieces join with their numbers shifted:
///
///     Sql consulta("SELECT nome FROM cliente WHERE codfil = $1", {filial});
///     if (!nome.isEmpty())
///         consulta += Sql("AND nome ILIKE $1", {Contendo(nome)});
class Sql {
public:
    Sql() = default;
    Sql(const char* texto, Parametros parametros = {});
    explicit Sql(QString texto, Parametros parametros = {});

    /// Appends the piece after a blank.
    Sql& operator+=(const Sql& trecho);
    friend Sql operator+(Sql a, const Sql& b) { return a += b; }

    /// Adds a condition to this one with AND; either may be empty.
    Sql& e(const Sql& condicao);

    /// This condition as a WHERE clause; nothing when it is empty.
    Sql comoWhere() const;

    bool vazio() const { return m_texto.isEmpty(); }
    const QString& texto() const { return m_texto; }
    const Parametros& parametros() const { return m_parametros; }

private:
    QString m_texto;
    Parametros m_parametros;
};

/// A column and the value to write in it.
struct Atribuicao {
    QString coluna;
    Parametro valor;
};

using Atribuicoes = std::vector<Atribuicao>;

Sql SqlInsere(const QString& tabela, const Atribuicoes& valores);
Sql SqlAtualiza(const QString& tabela, const Atribuicoes& valores, const Sql& condicao);

/// The name of a table or column, quoted, for the rare statement where it varies.
QString Identificador(const QString& nome);

/// LIKE patterns in which the text stands for itself, "%" and "_" included.
QString Contendo(const QString& texto);
QString ComecandoCom(const QString& texto);
