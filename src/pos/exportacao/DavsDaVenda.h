#pragma once

#include "platform/Banco.h"
#include "till_state/Caixa.h"

// An on-line till finishes a sale's DAVs as it saves the sale, so that no other till picks them up. They learn the
// sale's central number only at its export. A DAV belongs to the first sale that finished it.

/// Of the DAVs picked up into a sale, those that still have a line in it. The others were picked up by mistake, and
/// stay open.
QList<int> DavsComItem(const QList<int>& davs, const std::vector<ItemDbf>& itens);

/// Those of the sale being rung up.
QList<int> DavsDaVendaAberta(Caixa& caixa);

QList<int> DavsDaVenda(const VendaDbf& venda);

/// The vehicles or animals that they name; the last is the sale's.
QList<int> ItensSeDosDavs(const EstadoVenda& venda);
int ItemSeDosDavs(const EstadoVenda& venda);
/// Who released the last of them that needed it; 0 for nobody.
int SupervisorDosDavs(const EstadoVenda& venda);

/// Ends the operation, with a warning, when a DAV of the sale being rung up was sold elsewhere, cancelled or replaced,
/// or sells something else by now. Off-line nobody knows, and nothing is said.
void ConfereDavsDaVenda(Caixa& caixa);

/// The till's sale that finishes a DAV.
struct VendaDoDav {
    int codfil = 0;
    int ncaixa = 0;
    int numero = 0;
    int ecfcod = 0;
    int coo = 0; ///< The sale's number, on a till without a fiscal printer.
};

VendaDoDav VendaDoMovimento(const MovpdvDbf& movimento);

/// A DAV as the sale found it.
struct DavFinalizado {
    int codigo = 0;
    int numero = 0;
    QString posicao; ///< Before that.
    Currency total;
    int resumo = 0;
};

QList<DavFinalizado> FinalizaDavs(Banco& banco, const QList<int>& davs, const VendaDoDav& venda, int ccf);

/// What the cashier has to know of those that the office changed or replaced since they were picked up; empty for
/// nothing.
QString AvisoDosDavs(const EstadoVenda& venda, const QList<DavFinalizado>& davs);

/// At the export; it also finishes those that the closing could not. A sale one of whose DAVs had been sold before is
/// marked so.
void VinculaDavsAVenda(Banco& banco, const VendaDbf& venda, const MovpdvDbf& movimento, int chave);

/// Gives the DAVs of a sale cancelled at the till the position that they had, and what is not yet delivered of them
/// waits again.
void ReabreDavs(Banco& banco, const VendaDbf& venda, const MovpdvDbf& movimento);
