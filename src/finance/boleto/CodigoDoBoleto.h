#pragma once

#include "finance/boleto/ContaCobranca.h"

/// What the published bank layouts make of an account and an our-number.
struct IdentificacaoBancaria {
    QString nomeBanco;
    QString codigoBanco; ///< With its digit: "001-9".
    QString campoLivre;  ///< The barcode's last 25 digits.
    /// These three as the bank wants them printed.
    QString nossoNumero;
    QString agenciaCodigo;
    QString carteira;
};

/// For banks 001, 033, 104, 237 and 756. Another bank, or a number that is missing or too long, throws.
IdentificacaoBancaria IdentificaNoBanco(const ContaCobranca& conta, const QString& nossoNumero);

/// The due date in four digits: 1000 on 3 July 2000, and again every 9000 days, as on 22 February 2025.
int FatorVencimento(QDate vencto);

/// The 44 digits.
QString CodigoDeBarrasDoBoleto(const QString& nBanco, QDate vencto, Currency valor, const QString& campoLivre);

/// The 47 digits that a person types instead, with their points and blanks.
QString LinhaDigitavel(const QString& codigoDeBarras);
