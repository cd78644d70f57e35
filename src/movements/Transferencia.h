#pragma once

#include "stock/ProdutoAtual.h"

/// In loose units, whatever package was scanned. Its places are written as `LugaresDoEstoque` gives them.
struct ItemTransferido {
    QString origem;
    QString destino;
    int codigo = 0;
    QString nome;
    QString un;
    Currency quant;
    int lote = 0;
    QString nomeLote;
};

/// Goods moved between places of one store.
struct Transferencia {
    QString requerente;
    QString obs;
    std::vector<ItemTransferido> itens;
    QDate emissao;   ///< Of a stored transfer.
    QString posicao; ///< Of a stored transfer, in words.
};

/// The lines that the item adds to those already entered: one, or one for each lot that the operator takes it from. It
/// may ask him more, and ends the operation when the item may not join them.
std::vector<ItemTransferido> LinhasDaTransferencia(Banco& banco, const ItemTransferido& item,
                                                   const b_CheckCadEstoque& produto,
                                                   const std::vector<ItemTransferido>& lancados);

/// Moves the goods, inside the caller's transaction. Answers the numbers of the transfers made: one, or one for each
/// origin where the shop groups them.
QList<int> GravaTransferencia(Banco& banco, const Transferencia& transferencia);

/// With the items as they were entered. A transfer that does not exist ends the operation with a warning.
Transferencia CarregaTransferencia(Banco& banco, int numero);

/// Previews a stored transfer.
void RelatSimples(Banco& banco, int numero);
