#pragma once

#include "nfe/envio/Troca.h"
#include "platform/Banco.h"

// Each is recorded, and answers true, exactly when the authority agreed or already shows it; a refusal is shown.
// The reason is asked of the operator.

bool CancelaNFe(Banco& banco, const QString& chave, const QString& protocolo, const PerguntaDeTexto& pergunta);

/// Whether the note was sent on trial, and the installation has gone into production since: the authority does not know
/// it.
bool NotaDeEnsaio(Banco& banco, int nota);
/// Cancels such a note here, so that what it documents can be invoiced.
void CancelaNotaDeEnsaio(Banco& banco, int nota);

/// Voids the number of an invoice that was never authorised.
bool InutilizaNumeracaoNFe(Banco& banco, int nota, const PerguntaDeTexto& pergunta);

/// Those of the invoices that are NF-e, and rejected or never processed.
QList<int> NFePorProcessar(Banco& banco, const QList<int>& notas);
/// Voids these. It asks nothing.
void InutilizaNFeEmLote(Banco& banco, const QList<int>& notas);
