#pragma once

#include "platform/Banco.h"

/// One line of the inventory register.
struct tEst_Inventario {
    int codigo = 0;
    bool ativo = false;
    QString un;
    QDateTime data; ///< Its last movement until the register's date.
    Currency qtl;   ///< In the store.
    Currency qtd;   ///< In the deposit.
    Currency qt;    ///< In both.
    Currency ct;    ///< The unit cost.
    int grade = 0;
    int cor = 0;
    int lote = 0;
};

struct PedidoDeInventario {
    QDate data;
    bool porGradeCor = false;        ///< With grids on, a line for each size, colour and lot.
    bool incluiNaoPositivos = false; ///< A line's negative balance stands, instead of counting as nothing.
    bool agrupTipo = false;          ///< The store and the deposit are one balance, given in `qtl`.
    bool soDaFilialAtual = false;    ///< Also when lists cover all stores, as a tax file needs.
};

/// The stock at the end of a day, in product order: of the current store, or of all when lists cover all.
QList<tEst_Inventario> est_GeraInventario(Banco& banco, const PedidoDeInventario& pedido);
