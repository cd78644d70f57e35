#pragma once

#include "core/forms/FormPadraoECF.h"
#include "pos/itens/TelasDeItens.h"

/// A discount or a surcharge on one item: as a percentage, as an amount, or by typing the price agreed.
class TFormDescontoItem : public TFormPadraoECF {
public:
    explicit TFormDescontoItem(const TelaDescontoItem& pedido);

    Currency resposta() const;

private:
    void FormShow() override { Foca(edtPercentual); }
    Currency bruto() const { return RoundToCurr(2, m_pedido.valores.quant * m_pedido.valores.precoCad); }
    /// What was typed last counts; the other two entries go back to nothing.
    void digitou(TEditNum* entrada);

    const TelaDescontoItem m_pedido;
    Currency m_total = bruto();
    TEditNum* edtPercentual = cria<TEditNum>("edtPercentual", {.percentual = true, .maximo = 100});
    TEditNum* edtValor = cria<TEditNum>("edtValor");
    TEditNum* edtUnitario = cria<TEditNum>("edtUnitario");
    TVisor* lblTotal = cria<TVisor>("lblTotal", Qt::AlignRight);
};
