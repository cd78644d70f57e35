#pragma once

#include "platform/Banco.h"

/// One instalment of a purchase.
struct ParcelaAPagar {
    QString docto;
    int parcela = 0;
    QDate vencto;
    QString refcia;
    Currency valor;
    Currency descAcres; ///< A discount is negative.
    int fornecedor = 0;

    Currency total() const { return valor + descAcres; }
};

/// What all the instalments are filed under.
struct DestinoDasParcelas {
    int portador = 0;
    int grConta = 0;
    int centroCusto = 0;
    QString obs;
};

/// A saved purchase being split into payables. What it refuses gets a warning and ends the operation.
struct ParcelamentoDaCompra {
    ParcelamentoDaCompra(Banco& banco, int codigo);

    int compra;
    QString refcia;
    QDate emissao, dtEntrada;
    int fornecedor = 0; ///< 0 for the operator to say, as whoever billed that freight.
    Currency valorCompra;
    Currency variacao; ///< Added to the purchase's total. Paid at sight, one starts with its separate freight alone.
    QList<ParcelaAPagar> parcelas;

    /// The model and the last six digits of the number.
    QString docto() const { return refcia.left(3) + refcia.mid(6, 6); }
    Currency valorFinal() const { return valorCompra + variacao; }
    Currency lancado() const;
    Currency restante() const { return valorFinal() - lancado(); }

    void inclui(const ParcelaAPagar& parcela);
    /// Asks, and writes the instalments, which must add up to the final value.
    void grava(Banco& banco, const DestinoDasParcelas& destino) const;
};

/// A purchase's payables, by due date.
Resultado ContasAPagarDaCompra(Banco& banco, int compra);
