#pragma once

#include "platform/Banco.h"
#include "platform/relatorio/Listagem.h"

// What is checked of the current store before its SPED file is written. Trial NFC-e that the file leaves out never
// count.

/// Marks as handled the period's unanswered NFC-e of the series that `SeriesForaNFCe` lists.
void VerificaSerieExclusa(Banco& banco, QDate inicio, QDate fim);

/// Lists the tills' failed jobs and counts the period's unsettled NFC-e; with any, it ends the operation.
void fisco_ChecaPendenciasSped(Banco& banco, QDate inicio, QDate fim);

/// The numbers missing from the period's NF-e and NFC-e in the book of exits, by model and series: "3", or "6/8".
Listagem QuebrasDeSequencia(Banco& banco, QDate inicio, QDate fim);
