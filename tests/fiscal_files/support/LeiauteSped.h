#pragma once

#include <QHash>
#include <QStringList>

/// A record of a published SPED layout.
struct RegistroDoLeiaute {
    QString pai; ///< Empty for one that hangs from no other.
    /// After the type. "$" marks an amount, "*" a part of the key, and "@201901" the first month that has the field.
    QStringList campos;
};

const QHash<QString, RegistroDoLeiaute>& LeiauteSped(bool contribuicoes);
