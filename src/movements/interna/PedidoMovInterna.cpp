/*
 * Fills a movement from a purchase order, compares the two and updates the order's position after
 * receipt. Import and comparison share the same reckoning of what is still to come, but the import
 * drops lines with nothing left while the comparison keeps them. The order's number stored in the
 * movement links the three operations.
 */
#include "movements/interna/PedidoMovInterna.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "movements/interna/ImportacaoMovInterna.h"
#include "platform/Formatos.h"
#include "purchasing/PedidoCompra.h"

namespace {

// Deliveries made by purchases and by internal movements both count, so the remainder is right
// whichever way the goods came in.
tPedidoCoDao carregaPedido(Banco& banco, int numero)
{
    tPedidoCoDao pedido;
    if (!pedido.Carrega(banco, numero, {.entregas = EntregasDoPedido::ComprasEMovimentos}))
        AbortaComMsg("Pedido nº " + QString::number(numero) + " não encontrado.");
    return pedido;
}

/// A line for each of the order's, with what it has still to receive, which may be nothing.
ItensMovInterna aReceber(Banco& banco, const TipoMovInterna& tipo, const tPedidoCoDao& pedido)
{
    ItensMovInterna itens;
    for (const tItemDeCesta_PedidoCo& item : pedido.cesta.itens) {
        // Counted in base units, with the factor left at 1. Of 120 units ordered, 100 delivered
        // leave 20; 130 delivered leave 0 and not -10.
        itens << ItemMovInterna{.codigo = item.produto,
                                .nome = item.nome,
                                .un = item.un,
                                .quant = std::max(item.unidades() - item.quantEntregue, Currency()),
                                .unitario = item.custoDaUnidade(),
                                .grade = item.grade,
                                .cor = item.cor,
                                .nomeGrade = item.nomeGrade,
                                .nomeCor = item.nomeCor};
    }
    AplicaPrecoDeImportacao(banco, tipo, itens);
    return itens;
}

// One product in common is enough. A movement without an order answers false without a query.
bool temProdutoDoPedido(Banco& banco, const MovInterna& movimento)
{
    return movimento.pedido != 0
        && banco.linha("SELECT 1 FROM ipedido WHERE codigo = $1 AND codprod = ANY($2) LIMIT 1",
                       {movimento.pedido, ProdutosDe(movimento.itens)});
}

using PorVariacao = std::map<std::tuple<int, int, int>, ItemMovInterna>;

/// The lines of each product, size and colour as one, at the price of the first that has a quantity.
PorVariacao somaPorVariacao(const ItensMovInterna& itens)
{
    // With sizes and colours switched off, both sides are keyed by product alone, so stray codes
    // cannot keep them from matching.
    const bool comGrades = tConfig::EstGradeCor();
    PorVariacao somas;
    for (const ItemMovInterna& item : itens) {
        ItemMovInterna& soma = somas[{item.codigo, comGrades ? item.grade : 0, comGrades ? item.cor : 0}];
        // A new entry starts at zero and is replaced whole, and so is one whose lines so far had
        // no quantity. Two packages of 12 followed by 6 loose units give 24, then 30.
        if (soma.quant == 0)
            soma = item.emUnidades();
        else
            soma.quant += item.unidades();
    }
    return somas;
}

QString diferenca(const ItemMovInterna& pedido, const ItemMovInterna& recebido)
{
    if (pedido.quant == recebido.quant)
        return {};
    QString texto = "Quantidade (Ped." + CurrToStr2(pedido.quant) + " / Rec." + CurrToStr2(recebido.quant) + "). ";
    if (RoundToCurr(2, pedido.unitario) != RoundToCurr(2, recebido.unitario))
        texto += "Preço (Ped." + CurrToStr2(pedido.unitario) + " / Rec." + CurrToStr2(recebido.unitario) + "). ";
    return texto;
}

// The first pass covers what was received, whether different or not ordered; the second adds what
// was ordered and did not come.
QList<RestricaoDoPedido> restricoesEntre(const PorVariacao& pedidos, const PorVariacao& recebidos)
{
    QList<RestricaoDoPedido> restricoes;
    const auto anota = [&](const ItemMovInterna& item, const QString& restricao) {
        if (!restricao.isEmpty())
            restricoes << RestricaoDoPedido{item.codigo, item.nome + item.tamanho(), restricao};
    };
    for (const auto& [variacao, item] : recebidos)
        anota(item, pedidos.contains(variacao) ? diferenca(pedidos.at(variacao), item) : "Item não consta em Pedido.");
    for (const auto& [variacao, item] : pedidos) {
        // Lines already fully delivered stay at 0 in the order's map. They are not missed here,
        // yet if 3 more arrive the first pass reports a difference and not an unknown item.
        if (item.quant > 0 && !recebidos.contains(variacao))
            anota(item, "Item consta no pedido mas não foi encontrado na movimentação interna.");
    }
    return restricoes;
}

} // namespace

void ImportaPedidoDeCompra(Banco& banco, MovInterna& movimento, int numero)
{
    const tPedidoCoDao pedido = carregaPedido(banco, numero);
    // Refused before the movement is touched, so its lines and order number stay as they were.
    if (pedido.posicao != PosicaoPedidoCompra::aberto && pedido.posicao != PosicaoPedidoCompra::parcial)
        AbortaComMsg("Esse Pedido não ne encontra aberto ou pendente!");
    ItensMovInterna itens = aReceber(banco, movimento.tipo, pedido);
    itens.removeIf([](const ItemMovInterna& item) { return item.quant == 0; });
    SubstituiItens(movimento, itens);
    movimento.pedido = numero;
}

void AnalisaPedido(Banco& banco, const MovInterna& movimento)
{
    if (movimento.pedido == 0)
        return;
    // Loaded before the products are compared, so an order that cannot be found ends the operation
    // even when they have none in common.
    const tPedidoCoDao pedido = carregaPedido(banco, movimento.pedido);
    if (!temProdutoDoPedido(banco, movimento))
        return;
    ConfirmaRestricoesDoPedido(
        pedido,
        restricoesEntre(somaPorVariacao(aReceber(banco, movimento.tipo, pedido)), somaPorVariacao(movimento.itens)));
}

void AtualizaPedidoRecebido(Banco& banco, const MovInterna& movimento)
{
    // Also covers a movement without an order. One whose lines share no product with the order
    // leaves its position alone.
    if (!temProdutoDoPedido(banco, movimento))
        return;
    MsgStatus("Atualizando status do Pedido...");
    AtualizaPosicaoPedidoCompra(banco, movimento.pedido, EntregasDoPedido::ComprasEMovimentos);
}
