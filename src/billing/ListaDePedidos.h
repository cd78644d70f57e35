#pragma once

#include "core/Campos.h"
#include "platform/Banco.h"

enum class FiltroDoPedido {
    Nenhum,
    Cliente,
    Vendedor,
    FaixaDeValores,
    Romaneio,
    NotaFiscal,
    Numero,
    Usuario,
    Supervisor,
    Item,
    DescricaoDoItem,
    Fabricante,
    Bairro,
    PlanoDeVenda,
    Representante,
};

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

    FiltroDoPedido tipo = FiltroDoPedido::Nenhum;
    int codigo = 0;
    QString descricao;
    Currency valorInicial;
    Currency valorFinal;
};

/// One row an order. `codpk` is its sale code, and `codigo` the number that people see.
Sql ConsultaDePedidos(const FiltroDePedidos& filtro);
void DescreveListaDePedidos(DescricoesDeCampos& campos);

/// A condition on the table that a filter's code is looked up in; empty when any record will do.
Sql CadastrosDoFiltro(FiltroDoPedido tipo);
/// " Rota: CENTRO | Obs.: SAI ÀS 8H"
QString TextoDoRomaneio(Banco& banco, int romaneio);
