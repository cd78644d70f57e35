#pragma once

#include "core/Sessao.h"
#include "finance/Pessoa.h"
#include "platform/Relogio.h"

// Purchase orders are entered elsewhere. Here they are read, compared with what arrives, and given their position.

/// `pedido.posicao`.
namespace PosicaoPedidoCompra {
inline const QString aberto = "A", parcial = "P", recebido = "F", cancelado = "C";
}

/// One line of an order.
struct tItemDeCesta_PedidoCo {
    int produto = 0;
    QString nome, un; ///< Empty when the product is gone.
    int grade = 0;
    int cor = 0;
    QString nomeGrade, nomeCor;
    Currency quant;     ///< In ordered units, such as boxes.
    Currency fator = 1; ///< Stock units in an ordered unit; never 0.
    Currency custo;     ///< Of an ordered unit.
    Currency valorDescAcres;
    /// In stock units. What arrived of a product fills its lines in order, and the last takes any excess.
    Currency quantEntregue;
    bool excluido = false; ///< It counts in no total and is not saved.

    Currency unidades() const { return quant * fator; }
    Currency custoDaUnidade() const { return custo / fator; }
    Currency GetTotal() const { return RoundToCurr(2, custo * quant); }
};

struct tCestaDeItens {
    QList<tItemDeCesta_PedidoCo> itens;

    Currency GetTotal() const;
    Currency GetTotalDescAcres() const;
};

/// What counts as received against an order.
enum class EntregasDoPedido {
    Compras,            ///< Its finished purchases.
    ComprasEMovimentos, ///< And its finished internal movements.
};

struct LeituraDePedido {
    bool comoCopia = false; ///< The code stays 0, so saving makes a new order.
    EntregasDoPedido entregas = EntregasDoPedido::Compras;
};

struct tPedidoCoDao {
    int codigo = 0; ///< 0 when none is loaded, or it was never saved.
    QDate emissao = Hoje();
    QDate entrega;
    QString posicao;
    QString observacao;
    tPessoa fornecedor;
    Usuario usuario = SessaoAtual().usuario;
    tMdlFilial filial = PegaFilialAtual();
    tCestaDeItens cesta; ///< By product name.

    void Limpa() { *this = {}; }
    /// False, and cleared, when there is no such order. An unknown supplier warns and ends the operation.
    bool Carrega(Banco& banco, int numero, const LeituraDePedido& leitura = {});
    /// Writes it as not authorised, under its code or a new one, which it answers. The basket is left empty.
    int Grava(Banco& banco);
};

/// Sets the order's position by what it has received; a cancelled one stays so. With movements, and grids on, each size
/// and colour must have arrived. Call it last in the document's transaction: it locks the order.
void AtualizaPosicaoPedidoCompra(Banco& banco, int pedido, EntregasDoPedido entregas);

/// One way in which what arrived differs from its order.
struct RestricaoDoPedido {
    int codigo = 0; ///< The product.
    QString descricao;
    QString restricao;
};

/// Lists the differences, to be read or printed.
struct TelaChecaPedido {
    using Resposta = void;
    const tPedidoCoDao& pedido;
    QList<RestricaoDoPedido> restricoes;
};

/// Shows the differences, when there are any, and asks whether to go on; No ends the operation in silence.
void ConfirmaRestricoesDoPedido(const tPedidoCoDao& pedido, const QList<RestricaoDoPedido>& restricoes);

/// The orders that may still receive something, as a condition on `pedido`.
Sql PedidosPendentes();

struct BuscaDePedidos {
    QDate inicio, fim;
    int fornecedor = 0; ///< 0 for all.
};

/// The orders issued in the period that may still receive something. Bad dates, or no order, end the operation.
Resultado PedidosEmAberto(Banco& banco, const BuscaDePedidos& busca);
/// An order's lines, in stock units, to be shown.
Resultado ItensDoPedido(Banco& banco, int pedido);
