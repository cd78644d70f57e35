#pragma once

#include "platform/Banco.h"

/// Where a sale's NFC-e stands: one row of `eventos_nfce`.
struct EventoNFCe {
    int venda = 0;
    QString registro; ///< See `RegistroDoCStat`.
    bool homologacao = false;
    QString chave; ///< Empty for a number voided without a note.
    QString nProt;
    QString cStat;
    QString xMotivo;
    int serie = 0;
    int numero = 0;
    QDateTime dataHora; ///< An invalid one is stored as now.
};

/// Makes this the one row of a central sale, under the logged user, and puts its key, when it has one, on the sale.
/// "Pending" never replaces an authorisation, cancellation or voiding. It joins the caller's transaction, if any.
void usp_IncEvento_Nfce(Banco& banco, const EventoNFCe& evento);

std::optional<EventoNFCe> EventoDaVenda(Banco& banco, int venda);
