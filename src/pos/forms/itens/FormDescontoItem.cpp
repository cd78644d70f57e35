/*
 * Offers three ways to change the price of an item: a percentage, an amount or a new unit price.
 * Leaving an entry recalculates the total from the values of the request, never from an earlier
 * result, so corrections do not pile up.
 */
#include "pos/forms/itens/FormDescontoItem.h"

#include "core/PrecoUnitario.h"
#include "platform/Formatos.h"

TFormDescontoItem::TFormDescontoItem(const TelaDescontoItem& pedido)
    : TFormPadraoECF(
        pedido.acrescimo ? "Acréscimo no Item" : "Desconto no Item",
        QString("%1   %2 x %3")
            .arg(pedido.produto, fCurrStr(3, pedido.valores.quant), TextoDoUnitario(pedido.valores.precoCad)))
    , m_pedido(pedido)
{
    paf_DesativaMenuFiscal();
    edtUnitario->SetDecimais(CasasDoUnitario(pedido.valores.precoCad));
    edtUnitario->SetValor(pedido.valores.unitario);
    DefinePapel(lblTotal, "total");
    lblTotal->setText(CurrToStr2(m_total));
    monta({EmLinha({{"Percentual:", edtPercentual}, {"ou Valor:", edtValor}, {"ou Preço unitário:", edtUnitario}}),
           {"Total do item:", lblTotal}});
    for (TEditNum* entrada : {edtPercentual, edtValor, edtUnitario}) {
        aoSair(entrada, [this, entrada] { digitou(entrada); });
    }
}

Currency TFormDescontoItem::resposta() const
{
    // The answer is signed: 2 units at 10.00 brought down to 18.00 give -2.00.
    return m_total - bruto();
}

void TFormDescontoItem::digitou(TEditNum* entrada)
{
    ValoresDoItem valores = m_pedido.valores;
    // "Nothing entered" is 0 for the percentage and the amount, but the registered price for the
    // unit price.
    const auto neutro = [&](const TEditNum* edit) { return edit == edtUnitario ? valores.precoCad : 0; };
    for (TEditNum* outra : {edtPercentual, edtValor, edtUnitario}) {
        // An entry left at its neutral value does not reset the others, so the cursor can pass
        // through the fields without losing what was typed.
        if (outra != entrada && entrada->Valor() != neutro(entrada))
            outra->SetValor(neutro(outra));
    }
    const bool percentual = edtPercentual->Valor() != 0;
    DescAcres& pedido = m_pedido.acrescimo ? valores.acrescimo : valores.desconto;
    pedido = {percentual ? edtPercentual->Valor() : edtValor->Valor(), percentual};
    valores.unitario = edtUnitario->Valor();
    m_total = CalculaDescAcresItem(valores);
    if (!valores.precoAlterado)
        edtUnitario->SetValor(valores.precoCad);
    lblTotal->setText(CurrToStr2(m_total));
}
