#pragma once

#include <QString>

/// An XML amount in Brazilian form, with the decimals it has: "7654321.098" gives "7.654.321,098"; "150" is kept.
QString FormatarValor(const QString& valor);

/// The same, filled or cut (not rounded) to that many decimals; empty stays empty.
QString FormatarValor(const QString& valor, int decimais);

/// Additional information as it fits its box; every line ends with CR LF.
struct InfCplQuebrada {
    QString caixa;
    QString continuacao; ///< What did not fit, under a heading; empty when all did.
};

InfCplQuebrada QuebrarInfCpl(const QString& texto, int colunas, int linhas);

/// A line ends at CR LF, CR or LF.
QStringList LinhasDoTexto(QString texto);
