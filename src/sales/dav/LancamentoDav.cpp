/*
 * Puts items on a DAV, renews its validity, copies it to a new one and describes its lines. An
 * inclusion settles grade, colour and lot first, then checks multiples, discounts and stock, and
 * only then creates the line, so a refusal in those checks adds nothing. Stock is measured against
 * the lot held in the DAV's lists, which the caller gets back as they were when the inclusion
 * fails. Copying goes through the same renewal of validity as an expired DAV.
 */
#include "sales/dav/LancamentoDav.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/fiscal/TipoDeItem.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "sales/FaltaDeEstoque.h"
#include "sales/Itens.h"
#include "sales/ProducaoDaVenda.h"
#include "sales/TrocaDePlano.h"
#include "sales/dav/Dav.h"
#include "stock/GradeCor.h"
#include "stock/Lotes.h"
#include "stock/Produtos.h"

namespace {

bool saiDoDeposito()
{
    return tConfig::DavAtuEstDep();
}

void escolheGradeELote(Banco& banco, tve_Venda& dav, b_CheckCadEstoque& produto, Currency quant)
{
    // A lot left from an earlier item would make `faltaEstoque` measure that lot's balance instead
    // of the product's.
    if (!dav.davOp.lote)
        dav.listas.LoteAtual = {};
    if (!est_SolicitaGradeCorReferencia(banco, dav.listas, produto, 0, quant)
        || (dav.davOp.lote
            && !est_SolicitaLote(
                banco, dav.listas, produto,
                {.flagQt = saiDoDeposito() ? Estoque::deposito : Estoque::loja, .quant = -quant, .vende = true}))) {
        AbortaComMsg("Operação não confirmada.");
    }
}

bool faltaEstoque(const tve_Venda& dav, const b_CheckCadEstoque& produto, Currency quant)
{
    const b_LoteItem& lote = dav.listas.LoteAtual;
    const tve_Itens novo{.codProd = produto.codigo, .grade = produto.grade, .cor = produto.cor};
    // Without a lot, what the DAV already holds is discounted. With `qtd` 10, `qtl` 5 and 3
    // already entered, 12 are available, or 7 when goods leave from the deposit, as `qtl` then
    // doesn't count.
    const Currency disponivel =
        lote.lote != 0 ? lote.saldo : produto.qtd + (saiDoDeposito() ? 0 : produto.qtl) - QuantJaLancada(dav, novo);
    return produto.tipo != TipoDeItem::servico && quant > disponivel;
}

/// Answers the supervisor who let a short item in, where the operation asks for one.
int trataFalta(TratEstoque tratamento)
{
    const QString aviso = "Saldo em estoque indisponível.";
    if (tratamento == TratEstoque::Recusa)
        AbortaComMsg(aviso);
    // Other treatments let the item in with no supervisor; `inclui` flags the line when it is
    // `Marca`.
    if (tratamento != TratEstoque::Supervisor)
        return 0;
    const int supervisor = SolicitaLiberacaoSupervisor(aviso);
    if (supervisor == 0)
        AbortaComMsg("Operação não confirmada por Supervisor.");
    return supervisor;
}

NovoItem novoItem(const b_CheckCadEstoque& produto, const ValoresDoItem& valores)
{
    // `descAcres` carries both signs: a surcharge as it is, a discount negated. `inclui` has
    // already refused the two together.
    return {.codProd = produto.codigo,
            .nome = produto.nome,
            .un = produto.un,
            .icmsSai = produto.icmsSai,
            .quant = valores.quant,
            .fator = produto.fatorEan,
            .grade = produto.grade,
            .cor = produto.cor,
            .unitarioTab = valores.precoCad,
            .unitario = valores.unitario,
            .precoAntes = produto.porQuantidade() ? produto.venda : 0,
            .descAcres = valores.acrescimo.valor != 0 ? valores.acrescimo : -valores.desconto,
            .descPlano = produto.descPlano,
            .embalagem = produto.codEmbalagem,
            .limDescSubgrupo = produto.limDescItemSubgrupo()};
}

int inclui(Banco& banco, tve_Venda& dav, b_CheckCadEstoque& produto, const ValoresDoItem& valores)
{
    // Stock, lots and multiples are checked in base units, while the line keeps the typed quantity
    // and its factor: 3 packs with factor 12 are checked as 36.
    const Currency quantBase = valores.quant * produto.fatorEan;
    escolheGradeELote(banco, dav, produto, quantBase);
    est_ValidaQuantMultipla({.multiplo = produto.multiplo, .quant = quantBase, .avisa = true});
    if (valores.desconto.valor != 0 && valores.acrescimo.valor != 0)
        AbortaComMsg("Não é possível haver desconto e acréscimo simultâneo no lançamento do item.");
    // A product that `FeitosNaVenda` returns is not treated as short, whatever its balance.
    const bool emFalta = faltaEstoque(dav, produto, quantBase) && FeitosNaVenda(banco, {produto.codigo}).isEmpty();
    const int supervisor = emFalta ? trataFalta(dav.davOp.tratEstoque) : 0;

    const int indice = vnd_CheckItem(dav, novoItem(produto, valores));
    tve_Itens& item = dav.itens[indice];
    item.codSup = supervisor;
    item.semEstoque = emFalta && dav.davOp.tratEstoque == TratEstoque::Marca;
    item.tipoProd = produto.tipo;
    item.nomeGrade = produto.descGrade;
    item.nomeCor = produto.descCor;
    if (item.fator != 1)
        item.eanEmb = produto.ean;
    ve_ReprecificaPorQuantidade(banco, dav, produto.codigo, MudancaDeQuantidade::Aumento);
    return indice;
}

tve_Venda comPrecosDeHoje(Banco& banco, const tve_Venda& dav)
{
    tve_Venda atual = dav;
    ReajustaItens(banco, atual, false);
    // Lines are matched by index, so this relies on `ReajustaItens` keeping their number and
    // order.
    for (qsizetype i = 0; i < atual.itens.size(); ++i) {
        // No price today, or one that the line's discount would swallow.
        if (atual.itens[i].unitario <= 0 || atual.itens[i].total <= 0)
            atual.itens[i] = dav.itens[i];
    }
    vnd_TotalizaVenda(atual);
    // Keeps the old gap between subtotal and total: 100 and 95 before, with a subtotal of 110 now,
    // give 105.
    atual.total = atual.subtotal + dav.total - dav.subtotal;
    return atual;
}

} // namespace

void RenovaValidade(Banco& banco, tve_Venda& dav)
{
    // The last day still counts as valid.
    if (!dav.davOp.dtValid || dav.dtValid >= Hoje())
        return;
    // The new date is set before the copy below is made, so it stays whether the operator accepts
    // today's prices or not. A DAV without a date gets one here, but no question about prices.
    const QDate terminou = std::exchange(dav.dtValid, Hoje().addDays(dav.davOp.diasValid));
    // One that was sold keeps the prices of its sale.
    if (!terminou.isValid() || dav.posicao == PosicaoDav::finalizado)
        return;
    const tve_Venda atual = comPrecosDeHoje(banco, dav);
    if (atual.total != dav.total && atual.total > 0
        && PerguntaSimNao(QString("A validade terminou em %1. Hoje são %2, e não %3. Atualizar os preços?")
                              .arg(FormataData(terminou), CurrToStr2(atual.total), CurrToStr2(dav.total))))
        dav = atual;
}

tve_Venda ReplicaDoDav(Banco& banco, tve_Venda dav)
{
    dav.davReplicado = std::exchange(dav.codigo, 0);
    dav.codOff = 0;
    dav.data = Agora();
    // Must come before `RenovaValidade`, which would not offer today's prices to a copy still
    // marked as finished.
    dav.posicao = PosicaoDav::aberto;
    RenovaValidade(banco, dav);
    // A shortage was released for that day's balance. A cancelled line keeps who cancelled it.
    for (tve_Itens& item : dav.itens)
        item.codSup = item.cancelado ? item.codSup : 0;
    return dav;
}

int IncluiItemNoDav(Banco& banco, tve_Venda& dav, b_CheckCadEstoque produto, const ValoresDoItem& valores)
{
    // `inclui` may clear or change the current lot before it aborts. `produto` is a copy, so
    // choices made on it need no undoing.
    const ListasDeLancamento antes = dav.listas;
    try {
        return inclui(banco, dav, produto, valores);
    } catch (...) {
        dav.listas = antes;
        throw;
    }
}

QString ItemDoDav::descricao() const
{
    constexpr int trechoDaNota = 50;
    QString texto = item.descricao();
    // A note of 50 characters appears whole; one of 60 shows its first 50 and "...". One of blanks
    // only adds nothing.
    if (const QString nota = item.descricaoAux.simplified(); !nota.isEmpty())
        texto += " - " + nota.left(trechoDaNota).toUpper() + (nota.size() > trechoDaNota ? "..." : "");
    return item.cancelado ? "Item Cancelado :: " + texto : texto;
}

ItemDoDav DescreveItemDoDav(Banco& banco, const tve_Itens& item)
{
    // Skips the query when neither setting needs it. With either on, both texts are filled, and
    // the left join keeps products without a location.
    if (!tConfig::EstCodAux() && !tConfig::EstInfoLoc())
        return {item};
    const auto produto = banco.linha(
        "SELECT e.codaux1, l.nome FROM estoque e LEFT JOIN locais l ON l.codigo = e.local WHERE e.codigo = $1",
        {item.codProd});
    return produto ? ItemDoDav{item, (*produto)["codaux1"].texto(), (*produto)["nome"].texto()} : ItemDoDav{item};
}
