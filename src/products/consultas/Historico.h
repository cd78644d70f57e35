#pragma once

#include "platform/Banco.h"
#include "stock/Locais.h"

/// Which of a product's postings to list. A lot, size or colour of 0 stands for all.
struct FiltroDoHistorico {
    int produto = 0;
    int filial = 0;
    QDate inicio, fim;
    QString tipo = Estoque::loja; ///< "L" the store, "D" the deposit.
    QString movto;                ///< With what undoes it; empty for all.
    int grade = 0, cor = 0, lote = 0;
};

/// Postings, each with the balance after it.
struct LancamentosDoProduto {
    Resultado linhas;
    QDateTime desde; ///< The oldest one's moment when older ones were left out; else null.
};

/// The latest 800.
LancamentosDoProduto HistoricoDoProduto(Banco& banco, const FiltroDoHistorico& filtro);

/// Opens the document that caused one of those rows.
void AbreDocumentoDoLancamento(Banco& banco, const Linha& lancamento);
