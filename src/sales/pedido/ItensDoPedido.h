#pragma once

#include "sales/Itens.h"
#include "stock/ProdutoAtual.h"

#include <functional>

// The lines of an order being entered. A refusal warns, ends the operation and leaves the order as it was.

/// A line as it stands in the entry's fields.
struct ItemDoPedido {
    Currency quant;
    Currency unitario;
    Currency tabelado;   ///< The price that was shown for it: the product's, or its price by quantity.
    DescAcres descAcres; ///< Negative for a discount.
    QString volume;
    QString local;     ///< The place that it leaves, as offered: "Loja", "Depósito" or "03.NAME".
    Currency variacao; ///< How far the price lay from the product's, as a percentage.

    Currency total() const;
    /// Turns a price other than that one into money off it, or on top of it.
    void voltaAoPreco(Currency preco);
};

/// The places that a line may leave, the store first.
QStringList LocaisDeBaixa(Banco& banco);
/// Where the lines of an order go out from when that place is chosen: its `estoque`.
QString CodigoDoLocal(const QString& local);
/// The one of those places that a line or a return names; the store when it names none.
QString NomeDoLocal(const QStringList& locais, const QString& local);

/// Gives the line its price by quantity, or makes a price typed over it money off it, or on top of it.
ItemDoPedido CalculaItemDoPedido(Banco& banco, const tve_Venda& pedido, const b_CheckCadEstoque& produto,
                                 ItemDoPedido item);
/// Checks a calculated line against multiples, cost, lots, stock and the other lines, asks for its size and colour, and
/// adds it. Answers its index. One that the order has already is refused, once `aoRepetir` has got that line.
int IncluiItemNoPedido(Banco& banco, tve_Venda& pedido, b_CheckCadEstoque produto, const ItemDoPedido& item,
                       const std::function<void(int seq)>& aoRepetir = {});
/// The indexes of the lines not yet posted that lack the size that their product is kept by.
QList<int> ItensSemGrade(Banco& banco, const tve_Venda& pedido);
/// Asks the size and colour of each line that came without them, as a quote's and an outside seller's do.
void PedeGradesQueFaltam(Banco& banco, tve_Venda& pedido);
/// Changes a line of an external order.
void AlteraItemDoPedido(tve_Venda& pedido, int seq, const ItemDoPedido& item);
void ExigeQuantidade(Currency quant);

/// What the order's store has of each of its products, where orders take their goods from.
QMap<int, Currency> SaldosDoPedido(Banco& banco, const tve_Venda& pedido);

/// The support server's folder that holds the customers' purchase requests.
QString PastaDeRequisicoes();
/// The lines of a customer's purchase request with that number.
QStringList RecebeRequisicao(const tve_Pessoa& cliente, const QString& numero);
/// Adds a line "our code;name;quantity;unit" of a request at the product's price, by the unit. Answers its index.
int ImportaItemDaRequisicao(Banco& banco, tve_Venda& pedido, const QString& linha);
