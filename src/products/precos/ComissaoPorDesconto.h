#pragma once

#include "platform/Banco.h"

/// The seller's commission on an item sold with a discount. Both are percentages.
struct FaixaDeComissao {
    Currency desconto;
    Currency comissao;
};

using FaixasDeComissao = std::vector<FaixaDeComissao>;

FaixasDeComissao CarregaComissoes(Banco& banco, int produto);
/// Replaces the product's table.
void GravaComissoes(Banco& banco, int produto, const FaixasDeComissao& faixas);
/// Gives the products the stored table of the first one, in place of theirs.
void CopiaComissoes(Banco& banco, int origem, QList<int> produtos);
