#pragma once

#include "platform/Resultado.h"

struct ItemComparado {
    /// As percentages of the price and of the cost.
    struct Margens {
        Currency venda;
        Currency custo;
    };

    int produto = 0;
    QString nome;
    QString un;
    Currency quant;
    Currency unitario;
    Currency descAcres;
    Currency subtotal;              ///< After the line's own discount.
    Currency custo;                 ///< Of one unit.
    std::optional<Margens> margens; ///< When not given, those of the line after every discount.
};

/// From the columns codprod, un, quant, unitario, descacresitem, subtotal and custo.
ItemComparado ItemComparadoDe(const Linha& linha, const QString& nome);

/// A DAV or a sale, with at least one line.
struct ComparativoDeCusto {
    QString titulo;
    QList<ItemComparado> itens;
    Currency descAcres; ///< The document's own, which is shared among the lines.
    Currency total;
};

/// Previews what each line earns over its cost.
void VisualizaComparativoDeCusto(const ComparativoDeCusto& comparativo);
