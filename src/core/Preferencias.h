#pragma once

#include "platform/Banco.h"

#include <QColor>

// How each user, and the shop, want their lists to look.

struct ColunaSalva {
    QString campo;
    int largura; ///< In pixels; 0 for the column's own.

    bool operator==(const ColunaSalva&) const = default;
};

/// Whose columns they are: a screen's grid, or a table's lookup.
enum class DonoDasColunas { Grade, Tabela };

/// The columns that the logged user keeps showing, from left to right; none when nothing was saved.
QList<ColunaSalva> LeColunasSalvas(Banco& banco, DonoDasColunas dono, const QString& id);
void GravaColunasSalvas(Banco& banco, DonoDasColunas dono, const QString& id, const QList<ColunaSalva>& colunas);

/// Whether the logged user may choose which columns show.
bool PodeEscolherColunas();

/// Rows whose column compares so with the value are written in this colour.
struct RegraDeCor {
    QString campo;
    QString operador; ///< =, <>, <, <=, > or >=
    QString valor;
    QColor cor;
};

QList<RegraDeCor> CarregaCorCondicional(Banco& banco, const QString& tabela);

/// The colour of the first rule that the row meets; invalid when it meets none.
QColor AplicaCorCondicional(const QList<RegraDeCor>& regras, const Linha& linha);
