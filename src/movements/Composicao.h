#pragma once

#include "platform/Banco.h"

struct MaterialDaComposicao {
    int codigo = 0;
    QString nome;
    QString un;
    Currency quant; ///< What one batch takes.
    Currency custoUnitario;

    Currency custo() const { return RoundToCurr(2, custoUnitario * quant); }
};

/// What one batch of a product is made of.
struct Composicao {
    int produto = 0;
    Currency rendimento; ///< How much of the product the batch yields.
    Currency custoOperacional;
    std::vector<MaterialDaComposicao> materiais;

    Currency custoDosMateriais() const;
    Currency custoTotal() const { return custoDosMateriais() + custoOperacional; }
    /// Ends the operation with a warning when the material may not be added.
    void confereMaterial(int material) const;
};

/// With no materials when the product has no composition.
Composicao CarregaComposicao(Banco& banco, int produto);

/// Replaces the product's composition, whole. An empty one undoes it.
void GravaComposicao(Banco& banco, const Composicao& composicao);
