#pragma once

#include <QList>
#include <QString>

/// One of the SQL files built into the program.
struct Roteiro {
    QString nome; ///< Its path under resources/sql, such as "tabelas/10_nucleo.sql".
    QString texto;
};

Roteiro LeRoteiro(const QString& nome);

/// Every file of a folder of resources/sql, in name order.
QList<Roteiro> RoteirosDaPasta(const QString& pasta);
