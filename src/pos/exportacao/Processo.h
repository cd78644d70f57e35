#pragma once

#include "offline/BaseOffLine.h"

/// All that the off-line store holds of one sale, return, receipt or cash operation.
struct tProcesso {
    std::vector<MovpdvDbf> movimentos; ///< Never empty.
    std::optional<VendaDbf> venda;     ///< Of a sale or a return.
    std::vector<ItemDbf> itens;
    std::vector<ItemFuncionarioDbf> funcionarios;
    std::optional<EntregaDbf> entrega;
    std::vector<ReceberDbf> parcelas;
    std::vector<RecCtDbf> cartoes;
    std::vector<CreditoDbf> creditos;

    /// The first movement row, whose date, kind, till, user and reason are the process's.
    const MovpdvDbf& origem() const { return movimentos.front(); }

    bool ehVenda() const { return origem().movto.startsWith(MovtoCaixa::venda); }
    /// It was begun and never brought to its end.
    bool naoFinalizado() const;
    /// A sale that was cancelled, or never finished.
    bool vendaCancelada() const;
};

/// Throws when the code has no movement row.
tProcesso CarregaProcessoOffLine(BaseOffLine& base, int codigo);
