#pragma once

#include "platform/Resultado.h"

struct ItemComparado {
    int produto = 0;
    QString nome;
    QString un;
    Currency quant;
    Currency unitario;
    Currency descAcres;
    Currency subtotal; ///< After the line's own discount.
    Currency custo;    ///< Of one unit.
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

/// Previews what each line earns over its cost, after every discount.
void VisualizaComparativoDeCusto(const ComparativoDeCusto& comparativo);
