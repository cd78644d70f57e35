#pragma once

#include "platform/Banco.h"

/// A card payment, which the card's administrator now owes the shop.
struct VendaCartao {
    int numero = 0; ///< The sale; the settlement when the condition is "R".
    int lote = 0;   ///< The administrator's batch; 0 takes the date, as yymmdd.
    QString autorizacao;
    QDate data;
    int admc = 0;
    Currency total;
    QString condicao; ///< 1 or V at sight, 2 or P in instalments, R paying a customer's instalments.
    int parcelas = 1;
    int vendor = 0;
    int codUser = 0;
};

/// Records each instalment as a card item and adds it to the batch's receivable. The last takes the rounding.
/// An unknown administrator warns and ends the operation. It joins the caller's transaction.
void LancaVendaCartao(Banco& banco, const VendaCartao& venda);

/// The bearer of what card administrators owe.
int PortadorDoCartao();

struct ParcelaCartao {
    QString lote; ///< yymmdd, which gives the issue date.
    int admc = 0;
    int parcela = 1;
    QDate vencto;
    Currency valor;
};

/// Adds the value to this store's open receivable of that batch and instalment, or opens one; gives its code.
int LancaReceberCartao(Banco& banco, const ParcelaCartao& parcela);
