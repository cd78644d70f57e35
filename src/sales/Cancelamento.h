#pragma once

#include "platform/Banco.h"

/// What a cancellation leaves for people to give back.
struct ValoresAEstornar {
    Currency cartao;
    Currency cheques; ///< That the shop still holds.
    Currency tickets;
    Currency parcelasRecebidas;
    Currency dinheiroDoPedido; ///< Paid down or at its closing.
    Currency trocoUsado;       ///< Of the change that the customer took as store credit.
    Currency reembolsado;      ///< For returns of the sale, which its cancellation undoes.
    /// Cash that a till took, whether its register was closed since or not. Below 0 it is change that the customer
    /// took.
    Currency daGaveta;
    QStringList entregues; ///< The goods of its deliveries that the customer has, which are to be fetched.
    bool pedidoEntregue = false;
};

/// The sentence that asks for a card's reversal, after a line break; empty for 0.
QString AvisoDeEstornoDoCartao(Currency valor);
/// The same for the cheques and the tickets that the customer gets back.
QString AvisoDosPapeis(Currency cheques, Currency tickets);

/// Whether the open cash period counts a sale, and thus its cancellation too.
enum class CaixaDaVenda { Aberto, Outro };
/// The same for the cash that the customer gets back or, below 0, for the change that he gives back. Where the open
/// cash period never had the sale, it asks for a "Sangria" or a "Suprimento": nothing else would tell the closing.
QString AvisoDoDinheiro(int venda, Currency dinheiro, CaixaDaVenda caixa);

/// A sale or an order, by the number that its list shows.
struct DocumentoCancelado {
    int numero = 0;
    bool pedido = false;
};
DocumentoCancelado DocumentoDaVenda(Banco& banco, int venda);

/// For after the commit. It says nothing when there is nothing to give back.
void AvisaValoresAEstornar(const DocumentoCancelado& documento, const ValoresAEstornar& valores);

/// Tells whoever is about to cancel a sale or an order of its NF-e that will stand, and of goods that an internal
/// movement has brought back already, which would enter the stock once more. It ends the operation unless the operator
/// goes on all the same.
void ConfirmaCancelamentoApesarDaNfe(Banco& banco, int venda);

/// Locks the receivables of the card batches that hold the sale, and its products. A till's export adds to its batch
/// before it locks any product, so whoever needs both takes them in that order.
void TravaCartoesEProdutos(Banco& banco, int venda, const QList<int>& produtos);

/// Cancels a stored sale or order and undoes all that it did: cash, store credit, receivables, cards, stock,
/// returns, deliveries, ordered goods and manifests. A sale already cancelled is left alone.
///
/// It joins the caller's transaction and locks the sale's card batches, then its products. Its progress stays in the
/// status window, for the caller to close. A failure is told to the operator and thrown on.
ValoresAEstornar CancelaVenda(Banco& banco, int venda, int supervisor, const QString& motivo);

/// Whether an order and its sale both stand as cancelled; the status window says why not.
bool ChecaVendaCancelada(Banco& banco, int venda);
