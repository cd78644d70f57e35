#pragma once

#include "offline/BaseOffLine.h"
#include "platform/Banco.h"

// An on-line till finishes a sale's DAVs as it saves the sale, so that no other till picks them up. They learn the
// sale's central number only at its export.

QList<int> DavsDaVenda(const VendaDbf& venda);

struct CupomDoDav {
    int ecfcod = 0;
    int coo = 0; ///< The sale's number, on a till without a fiscal printer.
    int ccf = 0;
};

void FinalizaDavs(Banco& banco, const QList<int>& davs, const CupomDoDav& cupom);

/// At the export; it also finishes those that the closing could not.
void VinculaDavsAVenda(Banco& banco, const VendaDbf& venda, const MovpdvDbf& movimento, int chave);

/// Gives the DAVs of a sale that was cancelled before its export the position that they had.
void ReabreDavs(Banco& banco, const VendaDbf& venda, const MovpdvDbf& movimento);
