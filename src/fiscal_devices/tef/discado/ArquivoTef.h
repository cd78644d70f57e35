#pragma once

#include "platform/Currency.h"

#include <QStringList>

/// A request, status or reply of the card manager: lines such as "003-000 = 1234".
struct ArquivoTef {
    QStringList linhas;

    /// A missing file has no lines. So has, after a warning, one that cannot be read.
    static ArquivoTef le(const QString& arquivo);

    /// The value as it stands; empty when the field is missing.
    QString campo(const QString& numero) const;
    int inteiro(const QString& numero) const;
    Currency centavos(const QString& numero) const;
    void poe(const QString& numero, const QString& valor);

    /// Whether its writer got to the last line.
    bool completo() const { return !campo("999-999").isEmpty(); }
    QString comando() const { return campo("000-000").trimmed().toUpper(); }
    int id() const { return inteiro("001-000"); }
    bool aprovada() const { return campo("009-000").trimmed() == "0"; }
    QString rede() const { return campo("010-000").trimmed(); }
    QString mensagem() const { return campo("030-000").trimmed(); }
    bool temComprovante() const { return !via(1, false).isEmpty() || !via(2, false).isEmpty(); }

    /// The lines of the receipt's first or second copy, without their quotes.
    QStringList via(int numero, bool resumida) const;
};

/// The next request number, from the program folder's `cont_tef.txt`.
int ProximoIdTef();
