/*
 * Takes a discount or surcharge on the whole subtotal and hands it to DefineDescAcresDaVenda on
 * F7. The amount is what counts: a typed percentage becomes an amount at once, and descAcres()
 * reads only that, giving it the sign of the dialog.
 */
#include "pos/forms/cliente/FormPagtoDesc.h"

#include "core/Caminhos.h"
#include "core/forms/Estilo.h"
#include "platform/Formatos.h"
#include "pos/cliente/CondicoesDaVenda.h"
#include "sales/Descontos.h"

namespace {

/// A discount typed in a receipt comes off the bills, and replaces the fine and interest.
QString noRecebimento(const EstadoVenda& venda, Currency disponivel)
{
    if (!venda.modoRecebimento)
        return {};
    return venda.encargos > 0 && disponivel > 0 ? " Para só tirar multa e juros, digite 0 em \"Acréscimo\" (8)."
                                                : " Para dar mais: " + Caminho::quitacaoAReceber + '.';
}

} // namespace

TFormPagtoDesc::TFormPagtoDesc(Pdv& pdv, bool acrescimo)
    : TFormPadraoECF(acrescimo ? "Acréscimo" : "Desconto", "Subtotal: R$ " + CurrToStr2(pdv.caixa.venda.subtotal))
    , m_pdv(pdv)
    , m_sinal(acrescimo ? 1 : -1)
    , m_subtotal(pdv.caixa.venda.subtotal)
{
    paf_DesativaMenuFiscal();
    btnF7->SetRotulo("Confirmar");
    DefinePapel(lblTotal, "total");
    monta({EmLinha({{"Percentual:", edtPercentual}, {"ou Valor:", edtValor}, {"Total:", lblTotal}})});
    if (!acrescimo) {
        const Currency disponivel = DescontoDisponivel(pdv);
        Status((SupervisorDaMaisDesconto(pdv.caixa.venda) ? "Sem supervisor, até R$ " : "Desconto máximo: R$ ")
               + CurrToStr2(disponivel) + '.' + noRecebimento(pdv.caixa.venda, disponivel));
    }
    // descAcres is negative for a discount. With a surcharge of 5.00 in force, the discount dialog
    // gets -5.00 here and opens at 0.
    edtValor->SetValor(std::max<Currency>(pdv.caixa.venda.descAcres * m_sinal, 0));
    acompanhaValor();

    // textEdited comes from typing and not from setText, so the two fields can fill each other
    // without a loop.
    aoSinal(edtPercentual, &QLineEdit::textEdited, [this] {
        edtValor->SetValor(DescAcres{edtPercentual->Valor(), true}.sobre(m_subtotal));
        mostraTotal();
    });
    aoSinal(edtValor, &QLineEdit::textEdited, [this] { acompanhaValor(); });
    aoTeclar(edtValor, Qt::Key_Return, [this] { btnF7->click(); });
}

void TFormPagtoDesc::btnF7Click()
{
    DefineDescAcresDaVenda(m_pdv, descAcres());
    conclui();
}

Currency TFormPagtoDesc::descAcres() const
{
    const Currency valor = edtValor->Valor();
    // With charges of 3.00, an empty discount gives 3.00, a discount of 10.00 gives -10.00 and a
    // surcharge of 0 gives 0.
    return valor == 0 && m_sinal < 0 ? m_pdv.caixa.venda.encargos : valor * m_sinal;
}

void TFormPagtoDesc::acompanhaValor()
{
    const Currency valor = edtValor->Valor();
    // An amount of 5.00 on 20.00 shows 25%. A subtotal of 0 would divide by zero.
    edtPercentual->SetValor(m_subtotal > 0 ? std::min<Currency>(valor * 100 / m_subtotal, 100) : 0);
    mostraTotal();
}

void TFormPagtoDesc::mostraTotal()
{
    lblTotal->setText(CurrToStr2(m_subtotal + descAcres()));
}
