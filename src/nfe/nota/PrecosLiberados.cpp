#include "nfe/nota/PrecosLiberados.h"

#include "core/Operador.h"
#include "platform/Formatos.h"
#include "sales/Descontos.h"

namespace {

Currency valorDe(const ItemFaturado& item)
{
    return item.subtotal() + item.outros;
}

Currency unidadesDe(const ItemFaturado& item)
{
    return item.quant * item.fator;
}

/// What is still on the invoice: before any discount, as it was released, and as it is now.
struct Mercadoria {
    Currency bruto, antes, agora;
};

/// Of a product that came at several prices, the dearest are taken for those that are no longer there.
Mercadoria mercadoriaDe(ItensDaNota liberados, const ItensDaNota& itens)
{
    QHash<int, Currency> unidades;
    for (const ItemFaturado& item : itens)
        unidades[item.codigo] += unidadesDe(item);
    std::erase_if(liberados, [](const ItemFaturado& item) { return unidadesDe(item) <= 0; });
    std::ranges::sort(liberados, {},
                      [](const ItemFaturado& item) -> Currency { return valorDe(item) / unidadesDe(item); });

    Mercadoria mercadoria;
    QSet<int> produtos;
    for (const ItemFaturado& item : liberados) {
        produtos << item.codigo;
        const Currency ficou = std::min(unidadesDe(item), unidades[item.codigo]);
        unidades[item.codigo] -= ficou;
        mercadoria.bruto += RoundToCurr(2, item.bruto() * ficou / unidadesDe(item));
        mercadoria.antes += RoundToCurr(2, valorDe(item) * ficou / unidadesDe(item));
    }
    for (const ItemFaturado& item : itens)
        mercadoria.agora += produtos.contains(item.codigo) ? valorDe(item) : Currency();
    return mercadoria;
}

/// The largest discount, as a percentage, that nobody has to release.
struct LimiteDoDesconto {
    Currency percentual;
    bool doPlano = false;
};

/// The smallest of those of the invoice's orders that are yet to be closed; none without such an order. A bonus is
/// never charged.
std::optional<LimiteDoDesconto> limiteDosPedidosPorFechar(Banco& banco, const NotaFiscal& nota)
{
    QList<int> vendas;
    for (const tCodAnexo& anexo : nota.anexos) {
        if (anexo.tipo == TipoDeAnexo::venda)
            vendas << anexo.codigo;
    }
    std::optional<LimiteDoDesconto> menor;
    for (const Linha& pedido : banco.AbreSQL(
             R"(SELECT DISTINCT l.codigo IS NOT NULL AS doplano, abs(l.descmaxp) AS descmaxp
                FROM at_pedido p LEFT JOIN at_planove l ON l.codigo = p.planove
                WHERE p.posicao NOT IN ($3, $4) AND p.tipo IS DISTINCT FROM $5
                  AND (p.codigo = ANY ($1) OR p.codigo IN (SELECT codvnd FROM fc_nfref WHERE codnf = $2 AND tipo = $6))
                ORDER BY 1 DESC, 2)",
             {vendas, nota.codigo, PosicaoPedido::fechado, PosicaoPedido::cancelado, TipoPedido::bonificacao,
              TipoDeAnexo::venda})) {
        const bool doPlano = pedido["doplano"].logico();
        const Currency percentual = doPlano ? pedido["descmaxp"].valor() : LimitesDescontoDaLoja().LimiteDescVndPdv;
        if (!menor || percentual < menor->percentual)
            menor = {percentual, doPlano};
    }
    return menor;
}

} // namespace

void LiberaPrecosDaNota(Banco& banco, const NotaFiscal& nota, ItensDaNota& liberados, const ItensDaNota& itens)
{
    const auto [bruto, antes, agora] = mercadoriaDe(liberados, itens);
    const Currency folga = 0.01_rs * static_cast<int>(itens.size());
    if (antes - agora <= folga)
        return;
    // The order's own discount counts too, as it does at the closing.
    const auto limite = limiteDosPedidosPorFechar(banco, nota);
    if (!limite || bruto - agora <= DescontoMaximo(bruto, limite->percentual) + folga)
        return;
    const int supervisor = SolicitaLiberacaoSupervisor("NF-e de R$ " + CurrToStr2(agora) + " para mercadoria de R$ "
                                                       + CurrToStr2(antes) + ".");
    if (supervisor == 0)
        AbortaComMsg("Solicitação não confirmada.");
    if (limite->doPlano)
        acimaDoPlano.exige(supervisor);
    liberados = itens;
}
