#include "pos/forms/cliente/FormPagtoDesc.h"

#include "core/forms/Estilo.h"
#include "platform/Formatos.h"
#include "pos/cliente/CondicoesDaVenda.h"
#include "sales/Descontos.h"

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
    if (!acrescimo)
        Status((SupervisorDaMaisDesconto(pdv.caixa.venda) ? "Sem supervisor, até R$ " : "Desconto máximo: R$ ")
               + CurrToStr2(DescontoDisponivel(pdv)) + '.');
    edtValor->SetValor(std::max<Currency>(pdv.caixa.venda.descAcres * m_sinal, 0));
    acompanhaValor();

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
    return valor == 0 && m_sinal < 0 ? m_pdv.caixa.venda.encargos : valor * m_sinal;
}

void TFormPagtoDesc::acompanhaValor()
{
    const Currency valor = edtValor->Valor();
    edtPercentual->SetValor(m_subtotal > 0 ? std::min<Currency>(valor * 100 / m_subtotal, 100) : 0);
    mostraTotal();
}

void TFormPagtoDesc::mostraTotal()
{
    lblTotal->setText(CurrToStr2(m_subtotal + descAcres()));
}
