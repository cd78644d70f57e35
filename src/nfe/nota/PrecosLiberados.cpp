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

struct Mercadoria {
    Currency antes, agora;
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
        mercadoria.antes += RoundToCurr(2, valorDe(item) * ficou / unidadesDe(item));
    }
    for (const ItemFaturado& item : itens)
        mercadoria.agora += produtos.contains(item.codigo) ? valorDe(item) : Currency();
    return mercadoria;
}

/// A bonus is never charged.
bool temPedidoPorFechar(Banco& banco, const NotaFiscal& nota)
{
    QList<int> vendas;
    for (const tCodAnexo& anexo : nota.anexos) {
        if (anexo.tipo == TipoDeAnexo::venda)
            vendas << anexo.codigo;
    }
    return banco
        .linha(
            "SELECT FROM at_pedido WHERE posicao NOT IN ($3, $4) AND tipo IS DISTINCT FROM $5 AND (codigo = ANY ($1) "
            "OR codigo IN (SELECT codvnd FROM fc_nfref WHERE codnf = $2 AND tipo = $6)) LIMIT 1",
            {vendas, nota.codigo, PosicaoPedido::fechado, PosicaoPedido::cancelado, TipoPedido::bonificacao,
             TipoDeAnexo::venda})
        .has_value();
}

} // namespace

void LiberaPrecosDaNota(Banco& banco, const NotaFiscal& nota, ItensDaNota& liberados, const ItensDaNota& itens)
{
    const auto [antes, agora] = mercadoriaDe(liberados, itens);
    const Currency folga = 0.01_rs * static_cast<int>(itens.size());
    if (antes - agora <= DescontoMaximo(antes, LimitesDescontoDaLoja().LimiteDescVndPdv) + folga
        || !temPedidoPorFechar(banco, nota))
        return;
    if (SolicitaLiberacaoSupervisor("NF-e de R$ " + CurrToStr2(agora) + " para mercadoria de R$ " + CurrToStr2(antes)
                                    + ".")
        == 0)
        AbortaComMsg("Solicitação não confirmada.");
    liberados = itens;
}
