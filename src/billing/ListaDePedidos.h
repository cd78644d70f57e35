#pragma once

#include "core/Campos.h"
#include "core/FiltroDeLista.h"

FiltrosDeLista FiltrosDosPedidos();

/// Which orders to list. A letter left empty takes any.
struct FiltroDePedidos {
    static inline const QString entregaVazia = "-";

    QDate inicio;
    QDate fim;
    bool pelaEntrega = false; ///< The period is of the delivery date instead of the issue.
    QString posicao;
    QString entrega; ///< `at_pedido.entrega`, or `entregaVazia`.
    QString natureza;
    QString modalidade;
    FiltroEscolhido escolhido;
};

/// One row an order. `codpk` is its sale code, and `codigo` the number that people see.
Sql ConsultaDePedidos(const FiltroDePedidos& filtro);
void DescreveListaDePedidos(DescricoesDeCampos& campos);
