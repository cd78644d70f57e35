#pragma once

#include "core/Especie.h"
#include "platform/Currency.h"

#include <QDate>
#include <QList>

struct ChequeVenda {
    int banco = 0;
    QString agencia;
    QString conta; ///< With its check digit: "12345-6".
    int numero = 0;
    Currency valor;
    QDate vencimento;
    QString cpfcgc;
};

struct ParcelaCarteira {
    QDate vencimento;
    Currency valor;
};

/// A store credit: one chosen to pay with, or what is left on the last one used.
struct CreditoVenda {
    int numero = 0;
    int cliente = 0;
    QString nomeCliente;
    Currency valor;
};

/// One card payment.
struct tParcelasCt {
    int administradora = 0;
    int parcelas = 1;
    QString nomeAdministradora;
    QString autorizacao;
    Currency valor;
};

/// What the card client approved for the sale and has yet to confirm or undo.
struct AprovadoTef {
    Currency cartao;
    Currency cheque;
    Currency desconto; ///< Granted by the card network.
    QList<tParcelasCt> cartoes;
    QList<ChequeVenda> cheques;
};

/// What the customer has paid so far.
struct EstadoPagamento {
    Currency ValorDN; ///< The cash handed over, which may exceed what is owed.
    Currency ValorTK;
    Currency ValorCR;
    Currency ValorCH;
    Currency ValorCT;
    Currency ValorCC;
    Currency TrocoVenda;     ///< Worked out by the closing, and cleared once booked.
    Currency TrocoEfetivado; ///< As booked.

    QList<ChequeVenda> ChequesVenda;
    QList<ParcelaCarteira> ParcelasCarteira;
    QList<CreditoVenda> CreditosVenda;
    QList<tParcelasCt> ParcelasCt;
    CreditoVenda saldoCredito;

    std::optional<AprovadoTef> aprovadoTef;
    std::optional<int> SessaoCapptaPendente; ///< The number of the multi-card session still to be confirmed.
    bool TefManual = false;                  ///< Cards are typed in, not sent to the card client.
};

/// Where that amount is, by species.
inline const auto ValorPagoEm = PorEspecie<Currency EstadoPagamento::*>::completo(
    &EstadoPagamento::ValorDN, &EstadoPagamento::ValorTK, &EstadoPagamento::ValorCR, &EstadoPagamento::ValorCH,
    &EstadoPagamento::ValorCT, &EstadoPagamento::ValorCC);

/// In one means of payment.
inline Currency ValorPago(const EstadoPagamento& pago, const QString& especie)
{
    return pago.**ValorPagoEm.de(especie);
}

/// In all of them.
inline Currency TotalEspeciesPagto(const EstadoPagamento& pago)
{
    Currency soma;
    for (const QString& especie : Especie::dePagamento)
        soma += ValorPago(pago, especie);
    return soma;
}
