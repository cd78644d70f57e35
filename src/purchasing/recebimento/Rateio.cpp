/*
 * Spreads the totals declared for a purchase over its lines, to the cent. Each public operation
 * checks its total or asks the user, then gets the shares from `RateiaEmCentavos`, writes them
 * into the lines by index and has the totals filled in again. Shares and lines correspond by
 * position, so the lines must not be reordered in between.
 */
#include "purchasing/recebimento/Rateio.h"

#include "core/Operador.h"
#include "purchasing/recebimento/Item.h"

#include <numeric>

namespace {

// The empty check comes first, so that the user is not asked about nothing. A "no" throws and
// leaves the purchase as it was.
void confirma(const Recebimento& compra, const QString& pergunta)
{
    if (compra.itens.empty())
        AbortaComMsg("Registro de itens vazio.");
    if (!PerguntaSimNao(pergunta))
        throw Abortado();
}

QList<Currency> pesosDe(const Recebimento& compra, const std::function<Currency(const ItemDeCompra&)>& peso)
{
    QList<Currency> pesos;
    std::ranges::transform(compra.itens, std::back_inserter(pesos), peso);
    return pesos;
}

// The change is made on a copy, because `ComBaseAtualizada` needs the line before and after it to
// tell whether the ICMS base was following the line's value.
void rateia(Recebimento& compra, Currency valor, Currency ItemDeCompra::*campo, bool porQuantidade = false)
{
    const QList<Currency> partes = RateiaEmCentavos(
        valor, porQuantidade ? pesosDe(compra, &ItemDeCompra::quant) : pesosDe(compra, &ItemDeCompra::bruto));
    for (qsizetype i = 0; i < partes.size(); ++i) {
        ItemDeCompra item = compra.itens[i];
        item.*campo = partes[i];
        compra.itens[i] = ComBaseAtualizada(compra.itens[i], item);
    }
    compra.declaraSomas();
}

} // namespace

// 10,00 over three equal weights gives 3,33 each and leaves 0,01, which goes to the last: 3,33,
// 3,33, 3,34.
QList<Currency> RateiaEmCentavos(Currency valor, const QList<Currency>& pesos)
{
    const Currency total = std::accumulate(pesos.begin(), pesos.end(), Currency());
    if (total <= 0)
        AbortaComMsg("Não é possível ratear: os itens lançados somam zero.");

    // The remainders stay exact fractions; rounded ones could tie or change places.
    QList<Currency> partes;
    std::vector<Fracao> restos;
    Currency sobra = RoundToCurr(2, valor);
    for (const Currency peso : pesos) {
        const Fracao exata = RoundToCurr(2, valor) * peso / total;
        partes << TruncToCurr(2, exata);
        restos.push_back(exata - partes.last());
        sobra -= partes.last();
    }
    // Filled backwards, as 2, 1, 0 for three weights. The stable sort keeps that order among equal
    // remainders, which is what favours the later line.
    std::vector<int> ordem(pesos.size());
    std::iota(ordem.rbegin(), ordem.rend(), 0);
    std::ranges::stable_sort(ordem, [&](int a, int b) { return restos[a].compara(restos[b]) > 0; });
    // Each cut loses less than a cent, so with no negative weight there are fewer cents left than
    // lines and the index stays in range.
    for (qsizetype i = 0; i < sobra.paraInteiro(2); ++i)
        partes[ordem[i]] += 0.01_rs;
    return partes;
}

void RateiaDesconto(Recebimento& compra)
{
    const Currency desconto = compra.declarado.desconto;
    if (desconto == 0)
        AbortaComMsg("Desconto não informado.");
    confirma(compra,
             "Este procedimento rateará o desconto informado nos itens.\nDeseja continuar?\n\nO uso indevido deste "
             "procedimento poderá implicar na dedução exata do valor do custo dos itens.");
    // The goods must be worth more than the discount; an equal one is refused too.
    if (compra.somas().itens <= desconto) {
        AbortaComMsg(
            "O valor do desconto informado é superior ao total de itens.\nNão é possível atender a solicitação.");
    }
    const QList<Currency> partes = RateiaEmCentavos(desconto, pesosDe(compra, &ItemDeCompra::valorProdutos));
    for (qsizetype i = 0; i < partes.size(); ++i) {
        ItemDeCompra& item = compra.itens[i];
        // A line that already has this very amount from the invoice is left untouched.
        if (item.daNota.vDesc != partes[i])
            item = ComBaseAtualizada(item, ComDesconto(item, partes[i]));
    }
    compra.declaraSomas();
}

void RateiaFrete(Recebimento& compra)
{
    if (compra.declarado.frete == 0)
        AbortaComMsg("Frete não informado.");
    confirma(compra, "Este procedimento rateará o frete informado nos itens.\nDeseja continuar?");
    rateia(compra, compra.declarado.frete, &ItemDeCompra::frete, compra.rateioFrete == RateioFrete::quantidade);
}

// A declared zero is not refused here: it gives each line a share of zero and so clears the
// insurance they had.
void RateiaSeguro(Recebimento& compra)
{
    confirma(compra, "Este procedimento rateará o seguro informado nos itens.\nDeseja continuar?");
    rateia(compra, compra.declarado.seguro, &ItemDeCompra::seguro);
}

void RateiaOutros(Recebimento& compra)
{
    if (compra.declarado.outros == 0)
        AbortaComMsg("Valor em Outros não informado.");
    confirma(compra, "Este procedimento rateará o valor em Outros informado nos itens.\nDeseja continuar?");
    rateia(compra, compra.declarado.outros, &ItemDeCompra::outros);
}
