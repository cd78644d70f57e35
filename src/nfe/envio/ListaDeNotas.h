#pragma once

#include "core/FiltroDeLista.h"

FiltrosDeLista FiltrosDasNotas();

struct FiltroDeNotas {
    QDate inicio;
    QDate fim;
    FiltroEscolhido escolhido;
    QString posicao;                 ///< Empty for any.
    std::optional<QString> situacao; ///< None for any; empty for those never processed.
};

/// The invoices issued in a period, by number. Dates or amounts the wrong way round end the operation.
Resultado ListaDeNotas(Banco& banco, const FiltroDeNotas& filtro);

/// Books again those of the invoices that are finished or authorised. It stops at the first that fails, keeping those
/// before it.
void RecompoeRegistroDeSaida(Banco& banco, const QList<int>& notas);

/// A moment before the invoice's issue ends the operation.
void AtualizaDataDeSaida(Banco& banco, int nota, const QDateTime& saida);
