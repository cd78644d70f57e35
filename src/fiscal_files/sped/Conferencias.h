#pragma once

#include "platform/Banco.h"
#include "platform/relatorio/Listagem.h"

// What is checked of the stores before their SPED file is written. Trial NFC-e that the file leaves out never
// count.

/// The stores that a file covers, by CNPJ: all of the company's for EFD-Contribuições, else those of the same CNPJ.
QList<int> FiliaisDoSped(Banco& banco, bool contribuicoes);

/// Marks as handled the period's unanswered NFC-e of the series that `SeriesForaNFCe` lists.
void VerificaSerieExclusa(Banco& banco, QDate inicio, QDate fim);

/// What a period's tax file would lack, as the operator is told it. Each part is empty when there is nothing of it.
struct PendenciasFiscais {
    QString impedimentos; ///< The tills' failed jobs, the unsettled NFC-e, and the NF-e that have no answer.
    /// Of a past period: the tills that sold in it and may still hold sales of it, and its unfinished purchases.
    QString semExportar;
};

PendenciasFiscais fisco_PendenciasDoPeriodo(Banco& banco, const QList<int>& filiais, QDate inicio, QDate fim);

/// Ends the operation for the former, and warns of the latter.
void fisco_ChecaPendenciasSped(Banco& banco, const QList<int>& filiais, QDate inicio, QDate fim);

struct ListagemDeQuebras : Listagem {
    int porEnviar = 0; ///< How many NFC-e it leaves out, since they are to be sent and not voided: their sales stand.
};

/// The numbers missing before each of the period's NF-e and NFC-e in the book of exits, by model and series: "3", or
/// "6/8". Voided and denied ones are accounted for.
ListagemDeQuebras QuebrasDeSequencia(Banco& banco, QDate inicio, QDate fim);
