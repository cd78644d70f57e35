#pragma once

#include "platform/Currency.h"

#include <QDateTime>
#include <QList>

#include <variant>
#include <vector>

/// The base of every typed row: it remembers where the row was read from, so that it can be changed or deleted.
struct LinhaDbf {
    int registro = -1; ///< Its place in the table, from 0; -1 for a row not yet written.
    int geracao = 0;   ///< Tells a place that a pack, or an undone group, has since given to another row.
};

using ValorDbf = std::variant<int, Currency, QString, bool, QDate, QDateTime, QList<int>>;
using MembroDbf = std::variant<int LinhaDbf::*, Currency LinhaDbf::*, QString LinhaDbf::*, bool LinhaDbf::*,
                               QDate LinhaDbf::*, QDateTime LinhaDbf::*, QList<int> LinhaDbf::*>;

template <class L, class T>
MembroDbf ComoMembroDbf(T L::*membro)
{
    return static_cast<T LinhaDbf::*>(membro);
}

/// A column and the member of the row that holds it. The member's type says how it is stored: numbers as N, dates as
/// D, and as C a text, a flag, a list of numbers (";1;2") and a moment ("31/12/2026 23:59:59").
class ColunaDbf {
public:
    /// Only texts and lists need a width. One wider than dBASE's 254 goes on in the fields NAME_2, NAME_3...
    template <class L, class T>
    ColunaDbf(const char* nomeColuna, T L::*membroLinha, int larguraColuna = 0)
        : nome(nomeColuna)
        , nomeNoArquivo(nomeColuna)
        , membro(ComoMembroDbf(membroLinha))
        , largura(larguraColuna)
    {
        defineFormato();
    }

    /// A number kept in a C field.
    ColunaDbf comoTexto() const;
    /// A flag written "S" or "N" instead of "1" or "0".
    ColunaDbf simNao() const;
    /// A text that is refused, instead of cut, when it does not fit: half a key or a hash is of no use.
    ColunaDbf semCorte() const;
    /// Offered in browse windows under this title; `pesquisavel` lets the operator order and search by it too.
    ColunaDbf exibida(const QString& texto) const;
    ColunaDbf pesquisavel(const QString& texto) const;

    ValorDbf de(const LinhaDbf& linha) const;
    void atribui(LinhaDbf& linha, ValorDbf valor) const;

    /// The value as the file holds it, unpadded.
    QByteArray codifica(const ValorDbf& valor) const;
    /// Nothing when the bytes are no value of this column.
    std::optional<ValorDbf> decodifica(QByteArrayView bytes) const;

    QString nome;
    QByteArray nomeNoArquivo; ///< At most 10 characters.
    MembroDbf membro;
    char tipo = 'C';
    int largura;
    int decimais = 0;
    bool cortavel = false;
    const char* marcas = "10"; ///< A flag's true and false.
    QString titulo;
    bool indexada = false;

private:
    void defineFormato();
};

using ColunasDbf = std::vector<ColunaDbf>;
