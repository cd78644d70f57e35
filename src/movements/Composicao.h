#pragma once

#include "platform/Banco.h"

struct MaterialDaComposicao {
    int codigo = 0;
    QString nome;
    QString un;
    Currency quant; ///< What one batch takes.
    Currency custoUnitario;

    Currency custo() const { return RoundToCurr(2, custoUnitario * quant); }
    bool operator==(const MaterialDaComposicao&) const = default;
};

/// What one batch of a product is made of.
struct Composicao {
    int produto = 0;
    Currency rendimento; ///< How much of the product the batch yields.
    Currency custoOperacional;
    std::vector<MaterialDaComposicao> materiais;

    Currency custoDosMateriais() const;
    Currency custoTotal() const { return custoDosMateriais() + custoOperacional; }
    /// What one of the product costs; 0 without a yield.
    Currency custoUnitario() const;
    /// Ends the operation with a warning when the material may not be added.
    void confereMaterial(int material) const;
};

/// With no materials when the product has no composition.
Composicao CarregaComposicao(Banco& banco, int produto);

/// Writes what changed in the composition that was read. The product then costs what one takes, unless it was given
/// another cost.
void GravaComposicao(Banco& banco, const Composicao& lida, const Composicao& composicao);
/// Leaves the product without one, whatever is in it by now, and without the cost that it gave.
void DesfazComposicao(Banco& banco, int produto);
