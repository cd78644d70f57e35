/*
 * Sets a purchase against the order it came from. One query works out what is still to be
 * received, for starting a receipt from the order, while the analysis compares a receipt in memory
 * with the order's lines. Both bring quantities and prices to the stock unit first, since order
 * and invoice may use different packages. The supervisor's release is kept in the purchase itself,
 * which is why it is asked once.
 */
#include "purchasing/recebimento/Pedido.h"

#include "core/Operador.h"
#include "platform/Formatos.h"

namespace {

// Empty when both agree. Prices are compared per stock unit and in cents: a box of 12 at 120,00
// equals a unit at 10,00, and 10,004 does not differ from 10,00.
QString diferencas(const ItemDeCompra& item, const tItemDeCesta_PedidoCo& pedido)
{
    QString texto;
    if (item.unidades() != pedido.unidades())
        texto += "Quantidade (Ped." + CurrToStr(pedido.unidades()) + " / Rec." + CurrToStr(item.unidades()) + "). ";
    const Currency precoPedido = RoundToCurr(2, pedido.custo / pedido.fator);
    const Currency precoRecebido = RoundToCurr(2, item.unitario / FatorDaEmbalagem(item.fator));
    if (precoPedido != precoRecebido)
        texto += "Preço (Ped." + CurrToStr2(precoPedido) + " / Rec." + CurrToStr2(precoRecebido) + "). ";
    return texto;
}

} // namespace

SaldoDoPedido ItensAReceber(Banco& banco, int pedido)
{
    SaldoDoPedido saldo{banco.escalar("SELECT fornec FROM pedido WHERE codigo = $1", {pedido}).inteiro()};
    // Ordered lines of one product are added up, at the highest of their unit prices. What was
    // received counts from purchases in any state but 'C', so 3 boxes of 12 with 24 units received
    // leave 12. A product received in full or in excess drops out, and `greatest` skips the null
    // of one never received.
    const Resultado linhas = banco.AbreSQL(R"(
        SELECT p.codprod, e.nome, p.quant - coalesce(r.quant, 0) AS quant, round(p.custo, 4) AS custo
        FROM (SELECT codprod, sum(quant * fator_da_embalagem(fator)) AS quant,
                     max(custo / fator_da_embalagem(fator)) AS custo
              FROM ipedido WHERE codigo = $1 GROUP BY codprod) p
        JOIN estoque e ON e.codigo = p.codprod
        LEFT JOIN (SELECT i.codprod, sum(i.quant * fator_da_embalagem(i.fator)) AS quant
                   FROM compra c JOIN icompra i ON i.codigo = c.codigo
                   WHERE c.npedido = $1 AND c.posicao <> 'C' GROUP BY i.codprod) r ON r.codprod = p.codprod
        WHERE p.quant > greatest(r.quant, 0)
        ORDER BY e.busca, p.codprod)",
                                           {pedido});
    for (const Linha& linha : linhas) {
        saldo.itens.push_back({.codprod = linha["codprod"].inteiro(),
                               .nome = linha["nome"].texto().trimmed(),
                               .quant = linha["quant"].valor(),
                               .unitario = linha["custo"].valor(),
                               .emUnidades = true});
    }
    return saldo;
}

// Nothing is asked without an order, for the same supplier, or once a supervisor is on record. The
// supervisor is stored in the purchase, so a reload does not ask again.
void LiberaFornecedorDiferente(Recebimento& compra, const tPedidoCoDao& pedido)
{
    if (compra.supervisorFornec != 0 || pedido.codigo == 0 || compra.fornecedor.codigo == pedido.fornecedor.codigo)
        return;
    const auto quem = [](const tPessoa& pessoa) {
        return QString::number(pessoa.codigo) + "." + pessoa.nome.trimmed();
    };
    compra.supervisorFornec = SolicitaLiberacaoSupervisor("Pedido de " + quem(pedido.fornecedor) + "|" + "Alterar para "
                                                          + quem(compra.fornecedor));
    if (compra.supervisorFornec == 0)
        throw Abortado();
}

QList<RestricaoDoPedido> AnalisaPedido(const Recebimento& compra, const tPedidoCoDao& pedido)
{
    if (pedido.codigo == 0)
        return {};
    // An order may have a product on several lines, so each product maps to a list.
    QHash<int, QList<tItemDeCesta_PedidoCo>> pedidos;
    for (const auto& item : pedido.cesta.itens)
        pedidos[item.produto] << item;

    QList<RestricaoDoPedido> restricoes;
    QSet<int> recebidos;
    for (const ItemDeCompra& item : compra.itens) {
        recebidos << item.codprod;
        QString restricao = pedidos.contains(item.codprod) ? "" : "Item não consta em Pedido.";
        // A received line is compared with each order line of its product, one by one and not with
        // their sum. For a product that was not ordered the list is empty, and just the text above
        // remains.
        for (const auto& linha : pedidos.value(item.codprod))
            restricao += diferencas(item, linha);
        if (!restricao.isEmpty())
            restricoes << RestricaoDoPedido{item.codprod, item.nome, restricao};
    }
    // The way back: order lines whose product no received line has.
    for (const auto& item : pedido.cesta.itens) {
        if (!recebidos.contains(item.produto)) {
            restricoes << RestricaoDoPedido{item.produto, item.nome,
                                            "Item consta no pedido mas não foi encontrado referência na Nota."};
        }
    }
    return restricoes;
}
