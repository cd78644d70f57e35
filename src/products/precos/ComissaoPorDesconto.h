#pragma once

#include "platform/Banco.h"

/// The seller's commission on an item sold with a discount. Both are percentages.
struct FaixaDeComissao {
    Currency desconto;
    Currency comissao;

    bool operator==(const FaixaDeComissao&) const = default;
};

using FaixasDeComissao = std::vector<FaixaDeComissao>;

inline const QString descontoRepetido = "Percentual de Desconto já informado!";

FaixasDeComissao CarregaComissoes(Banco& banco, int produto);
/// Writes what changed in the table that was read.
void GravaComissoes(Banco& banco, int produto, const FaixasDeComissao& lidas, const FaixasDeComissao& faixas);
/// Gives the products the stored table of the first one, in place of theirs.
void CopiaComissoes(Banco& banco, int origem, QList<int> produtos);
