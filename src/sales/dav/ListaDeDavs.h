#pragma once

#include "core/FiltroDeLista.h"

FiltrosDeLista FiltrosDosDavs();

struct PesquisaDeDavs {
    QDate inicio;
    QDate fim;
    QString posicao; ///< Empty for all.
    FiltroEscolhido filtro;
};

/// The current store's DAVs, oldest first. A user bound to a seller sees only that seller's.
Sql ConsultaDeDavs(const PesquisaDeDavs& pesquisa);

/// What the totals count a DAV under: "Cancelados", "Replicados", or nothing for one that stands.
QString DavsApartados(const QString& posicao);

// What the list does to a DAV. Each asks what it needs, and ends the operation when refused.

/// Moves it between open, pending and returned.
void MudaPosicaoDoDav(Banco& banco, int dav, const QString& posicao);

/// Cancels it with a supervisor's release and a reason.
void SolicitaCancelamentoDoDav(Banco& banco, int dav);

/// The DAV's sale was cancelled: it can't be changed, but replicated.
bool SomenteReplica(Banco& banco, int dav);

/// This store's newest DAV with the number that its paper shows. Without any it ends the operation.
int DavDoNumero(Banco& banco, int numero);
/// The supervisor's release to replicate, where the shop asks for one.
void AutorizaReplicacao();
void ConfirmaReplicacao(Banco& banco, int dav);
