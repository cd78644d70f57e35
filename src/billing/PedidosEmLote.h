#pragma once

#include "sales/pedido/Pedidos.h"

// What the routines that work through many orders share.

/// An order as a run lists it.
struct PedidoDoLote {
    int codigo = 0;
    int numero = 0;
    QDateTime emissao;
    QString posicao;
    QString tipo;
    QString cliente;
    QString plano;
    Currency total; ///< Less the down payment.

    bool semMercadorias = false; ///< It has only services, or all its goods came back.

    // Its finished invoice, if it has one.
    int nota = 0;
    int numeroNota = 0;
    QString situacaoNota;
    QString chave;
    bool alemDaNota = false;      ///< The order has more goods than it states,
    bool cobraAlemDaNota = false; ///< or charges more,
    bool aquemDaNota = false;     ///< or has less, and it is not authorised yet.

    bool faltaBoleto = false;     ///< Billed or closed by boleto, it has an open instalment without one.
    bool debitoCancelado = false; ///< A supervisor cancelled all that it charged, in the customer's statement.
    bool semDebito = false;       ///< On account, by cheque, card or credit: billed, and charged only as it closes.

    VersaoDeDocumento versao;

    bool faturavel() const { return posicao == PosicaoPedido::aberto || posicao == PosicaoPedido::faturado; }
    /// Whether billing gives it an NF-e.
    bool levaNFe() const;
    bool nfeAutorizada() const;
    bool faltaNFe() const { return levaNFe() && !nfeAutorizada(); }
    /// Whether it is left as it is until it fits its invoice again.
    bool retidoPelaNota() const { return alemDaNota || cobraAlemDaNota || aquemDaNota; }
};

/// Those orders as they stand now, in the given order.
QList<PedidoDoLote> LePedidosDoLote(Banco& banco, const QList<int>& vendas);
PedidoDoLote LePedidoDoLote(Banco& banco, int venda);

/// Waits for whoever is changing the order, and keeps it until the caller's transaction ends. What is read of it from
/// then on stays true.
void ReservaPedido(Banco& banco, int venda);

/// Writes the instalments of an order reserved by `ReservaPedido`, unless it has receivables already, or a supervisor
/// cancelled those that it had.
void GravaReceberSeFaltar(Banco& banco, const tve_Venda& pedido);

/// "Faturamento", "Bonificação" or "Outros".
QString TextoDaNatureza(const QString& tipo);

/// The title, an empty line, and a line for each order; empty for no orders.
QString RelacaoDePedidos(const QString& titulo, const QList<PedidoDoLote>& pedidos, bool comPosicao = false);

// What a run tells at its end. A text is empty where no order is concerned.

/// Those that do not fit their invoice.
QStringList RelacoesAlemDaNota(const QList<PedidoDoLote>& pedidos);
/// Those whose debt was agreed anew in the statement.
QString RelacaoDeDebitosCancelados(QList<PedidoDoLote> pedidos);
/// Closed orders that need an NF-e and have none authorised, with the keys that mend it.
QStringList RelacoesSemNFe(QList<PedidoDoLote> fechados);
