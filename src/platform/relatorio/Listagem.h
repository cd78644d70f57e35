#pragma once

#include "platform/Resultado.h"
#include "platform/relatorio/Relatorio.h"

/// A cell of a listing. Amounts and whole numbers can be totalled; a text is printed as it is.
using ValorListagem = std::variant<std::monostate, QString, qint64, Currency, QDate, QDateTime>;

struct ColunaListagem {
    QString titulo;
    TipoColuna tipo = TipoColuna::Texto; ///< Numbers go to the right.
    int decimais = 2;
    bool totaliza = false;
    bool agrupa = false; ///< Shown as a group's header instead of as a column; the leftmost is the outermost.
    bool separa = false; ///< Not shown: rows in which it has a text, such as "Cancelados", have a total of their own.
};

/// A plain table to print. Rows keep their order, so sort them by the grouping columns.
struct Listagem {
    QList<ColunaListagem> colunas;
    QList<QList<ValorListagem>> linhas;
    bool contaRegistros = true; ///< Whether totals say "3 Registro(s)".
    /// Says that count another way. The grand total has no group, and most rows nothing that sets them apart.
    std::function<QString(qsizetype registros, const std::optional<QString>& grupo, const QString& aparte)> contagem;

    /// The width that it needs at the usual letter size, with nothing wrapped.
    double larguraNatural() const;
};

/// A query's value as a cell.
ValorListagem ValorDaCelula(const Celula& celula, TipoColuna tipo);

/// Adds the table across the report's width: titles on every page, group headers and totals, then the grand totals.
/// When room is short the letters get a little smaller and long texts wrap, and then the last columns go below the
/// first ones. Numbers, dates and words stay whole.
void AdicionaListagem(Relatorio& relatorio, const Listagem& listagem);
