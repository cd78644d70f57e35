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

/// What is still on the invoice, as it was and as it is now.
struct Mercadoria {
    Currency antes, agora;
};

/// Of a product that came at several prices, the dearest are taken for those that are no longer there.
Mercadoria mercadoriaDe(ItensDaNota anteriores, const ItensDaNota& itens, Currency (*valorAntes)(const ItemFaturado&))
{
    QHash<int, Currency> unidades;
    for (const ItemFaturado& item : itens)
        unidades[item.codigo] += unidadesDe(item);
    std::erase_if(anteriores, [](const ItemFaturado& item) { return unidadesDe(item) <= 0; });
    std::ranges::sort(anteriores, {},
                      [&](const ItemFaturado& item) -> Currency { return valorAntes(item) / unidadesDe(item); });

    Mercadoria mercadoria;
    QSet<int> produtos;
    for (const ItemFaturado& item : anteriores) {
        produtos << item.codigo;
        const Currency ficou = std::min(unidadesDe(item), unidades[item.codigo]);
        unidades[item.codigo] -= ficou;
        mercadoria.antes += RoundToCurr(2, valorAntes(item) * ficou / unidadesDe(item));
    }
    for (const ItemFaturado& item : itens)
        mercadoria.agora += produtos.contains(item.codigo) ? valorDe(item) : Currency();
    return mercadoria;
}

/// Adds what the others have of products that these lack.
ItensDaNota completados(ItensDaNota itens, const ItensDaNota& outros)
{
    QSet<int> produtos;
    for (const ItemFaturado& item : itens)
        produtos << item.codigo;
    std::ranges::copy_if(outros, std::back_inserter(itens),
                         [&](const ItemFaturado& item) { return !produtos.contains(item.codigo); });
    return itens;
}

/// A condition on `at_pedido p`: the invoice's orders.
Sql daNota(const NotaFiscal& nota)
{
    QList<int> vendas;
    for (const tCodAnexo& anexo : nota.anexos) {
        if (anexo.tipo == TipoDeAnexo::venda)
            vendas << anexo.codigo;
    }
    return {"p.codigo IN (SELECT unnest($1::integer[]) UNION ALL "
            "SELECT codvnd FROM fc_nfref WHERE codnf = $2 AND tipo = $3)",
            {vendas, nota.codigo, TipoDeAnexo::venda}};
}

/// The lines of its orders, as they were ordered.
ItensDaNota itensPedidos(Banco& banco, const NotaFiscal& nota)
{
    ItensDaNota itens;
    for (const Linha& linha :
         banco.AbreSQL(Sql("SELECT l.* FROM at_pedido p CROSS JOIN linhas_da_venda(p.codigo) l WHERE") + daNota(nota)
                       + "ORDER BY l.chavepri")) {
        ItemFaturado& item = itens.emplace_back();
        item.codigo = linha["codigo"].inteiro();
        item.quant = linha["quant"].valor();
        item.unitario = linha["unitario"].valor();
        item.descto = -linha["descacres"].valor();
    }
    return itens;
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
    std::optional<LimiteDoDesconto> menor;
    for (const Linha& pedido :
         banco.AbreSQL(Sql(R"(SELECT DISTINCT l.codigo IS NOT NULL AS doplano, abs(l.descmaxp) AS descmaxp
                              FROM at_pedido p LEFT JOIN at_planove l ON l.codigo = p.planove
                              WHERE p.posicao NOT IN ($1, $2) AND p.tipo IS DISTINCT FROM $3 AND)",
                           {PosicaoPedido::fechado, PosicaoPedido::cancelado, TipoPedido::bonificacao})
                       + daNota(nota) + "ORDER BY 1 DESC, 2")) {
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
    if (itens == liberados)
        return;
    const auto limite = limiteDosPedidosPorFechar(banco, nota);
    if (!limite)
        return;
    const ItensDaNota pedidos = itensPedidos(banco, nota);
    const auto [antes, agora] = mercadoriaDe(completados(liberados, pedidos), itens, valorDe);
    // The order's own discount counts too, as it does at the closing, and so does what an earlier change took off.
    const Currency bruto =
        mercadoriaDe(completados(pedidos, liberados), itens, [](const auto& item) { return item.bruto(); }).antes;
    const Currency folga = 0.01_rs * static_cast<int>(itens.size());
    if (antes - agora <= folga || bruto - agora <= DescontoMaximo(bruto, limite->percentual) + folga)
        return;
    const int supervisor = SolicitaLiberacaoSupervisor("NF-e de R$ " + CurrToStr2(agora) + " para mercadoria de R$ "
                                                       + CurrToStr2(antes) + ".");
    if (supervisor == 0)
        AbortaComMsg("Solicitação não confirmada.");
    if (limite->doPlano)
        acimaDoPlano.exige(supervisor);
    liberados = itens;
}
