#pragma once

#include "platform/Currency.h"

#include <QDateTime>

/// One fixed-width record of a PAF-ECF file, built field by field. No value changes a field's width.
class RegistroPaf {
public:
    explicit RegistroPaf(QString tipo)
        : m_texto(std::move(tipo))
    {
    }

    RegistroPaf& fixo(const QString& texto);
    /// On the left, cut to the width. A field that is `marcado` is filled with "?", which flags a tampered row.
    RegistroPaf& texto(int largura, const QString& texto, bool marcado = false);
    /// The digits of a text, on the right with zeros.
    RegistroPaf& digitos(int largura, const QString& texto);
    /// Without its sign. One that does not fit is written as all nines.
    RegistroPaf& numero(int largura, qint64 numero);
    /// In whole hundredths, and thousandths, truncated.
    RegistroPaf& valor(int largura, Currency valor);
    RegistroPaf& quantidade(int largura, Currency quant);
    RegistroPaf& data(QDate data);
    RegistroPaf& dataHora(const QDateTime& momento);
    RegistroPaf& simNao(bool sim);
    /// The discount and then the surcharge of an amount that is negative for a discount.
    RegistroPaf& descontoEAcrescimo(int largura, Currency descAcres, const QString& depoisDeCada = {});
    /// A line's unit price and its discount and surcharge, in cents as on the coupon: they take what a finer price
    /// misses.
    RegistroPaf& preco(Currency quant, Currency unitario, Currency descAcres);

    operator QString() const { return m_texto; }

private:
    QString m_texto;
};

/// "20261231" and "235959"; blanks when there is none.
QString DataPaf(QDate data);
QString HoraPaf(QTime hora);
