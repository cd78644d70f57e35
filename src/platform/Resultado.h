#pragma once

#include "platform/Currency.h"

#include <QDateTime>
#include <QStringList>

#include <memory>
#include <optional>

struct pg_result;

enum class TipoColuna { Texto, Inteiro, Decimal, Data, DataHora, Logico, Bytes };

/// One value of a query. NULL reads as 0, an empty text, an invalid date or false.
class Celula {
public:
    explicit Celula(std::optional<QByteArray> bruto = std::nullopt)
        : m_bruto(std::move(bruto))
    {
    }

    bool nulo() const { return !m_bruto; }
    QString texto() const;
    int inteiro() const;
    qint64 inteiroLongo() const;
    Currency valor() const;
    QDate data() const;
    QDateTime dataHora() const;
    bool logico() const; ///< True for a true boolean and for the flag "1".

private:
    std::optional<QByteArray> m_bruto;
};

/// One row of a query; it stays good after its `Resultado` is gone.
class Linha {
public:
    /// By column name, case ignored. An unknown name throws.
    Celula operator[](const QString& coluna) const;
    Celula operator[](int coluna) const;
    bool tem(const QString& coluna) const;
    TipoColuna tipo(const QString& coluna) const;

private:
    friend class Resultado;
    struct Tabela;

    Linha(std::shared_ptr<const Tabela> tabela, int indice);

    std::shared_ptr<const Tabela> m_tabela;
    int m_indice;
};

/// The rows of a query, owned by whoever asked for them and cheap to copy.
class Resultado {
public:
    class Iterador {
    public:
        using value_type = Linha;
        using difference_type = int;

        Linha operator*() const { return (*resultado)[indice]; }
        Iterador& operator++();
        Iterador operator++(int) { return {resultado, indice++}; }
        bool operator==(const Iterador&) const = default;

        const Resultado* resultado = nullptr;
        int indice = 0;
    };

    /// Takes the server's answer over; without one, there are no rows and no columns.
    explicit Resultado(pg_result* resposta = nullptr);

    int tamanho() const;
    bool vazio() const { return tamanho() == 0; }
    Linha operator[](int indice) const;
    std::optional<Linha> primeira() const;
    Iterador begin() const { return {this, 0}; }
    Iterador end() const { return {this, tamanho()}; }

    /// The column names, in lower case.
    QStringList colunas() const;
    TipoColuna tipo(int coluna) const;

    /// How many rows the statement wrote.
    int afetadas() const;

private:
    std::shared_ptr<const Linha::Tabela> m_tabela;
};
