#pragma once

#include "core/Tabelas.h"
#include "finance/gerencial/PlanoDeContas.h"

// A day file collects one store's management entries of one day. Its messages call it a "lote".

/// `gr_arq.posicao`.
namespace PosicaoArquivo {
inline const QString aberto = "A", fechado = "F", cancelado = "C";
}

/// `gr_arqi.movto`.
namespace MovtoGerencial {
inline const QString credito = "C", debito = "D";
}

namespace Dados {
extern const TabelaDeDados tGr_Arq;
}

/// An open day file, and the account that its entries start from.
struct MovimentoGerencial {
    int codigo = 0;
    QDate diario;
    QString obs;
    ContaGerencial contaInicial; ///< Its number is empty when the file has no fixed account.
};

/// Those of the current store on that day.
QList<MovimentoGerencial> MovimentosAbertos(Banco& banco, QDate dia);

/// Warns and ends the operation when the starting account is neither a debit nor a credit one.
void ExigeContaComMovimento(const MovimentoGerencial& movimento);

/// Warns and ends the operation when the store has a closed file of a later day.
void ExigeDiarioAposOsFechados(Banco& banco, QDate diario);

/// Whether the file is still open. Nobody else posts to it or cancels it until the caller's transaction ends.
[[nodiscard]] bool TravaArquivoAberto(Banco& banco, int arquivo);

[[noreturn]] void RecusaCancelamentoDoLote();

/// Cancels an open file and reopens what its entries settled, all or nothing. It refuses when a cheque taken by one of
/// its settlements was paid outside the file.
void CancelaLoteGerencial(Banco& banco, int arquivo);
