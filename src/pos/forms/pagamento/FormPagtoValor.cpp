#include "pos/forms/pagamento/FormPagtoValor.h"

#include "platform/Formatos.h"
#include "pos/pagamento/Especies.h"
#include "till_state/RotinasCaixa.h"

TFormPagtoValor::TFormPagtoValor(const QString& titulo, Caixa& caixa)
    : TFormPadraoECF(titulo)
    , m_caixa(caixa)
{
    DefinePapel(edtValor, "quantia");
    monta({{"Valor:", edtValor}});
}

void TFormPagtoValor::propoe(Currency& especie, Currency minimo)
{
    const Currency anterior = std::exchange(especie, minimo) - minimo;
    edtValor->SetValor(anterior != 0 ? anterior : ValorRestante(m_caixa));
    avisaQueSubstitui(anterior);
}

void TFormPagtoValor::avisaQueSubstitui(Currency anterior)
{
    const QString especie = windowTitle();
    if (anterior != 0)
        SetTitulo(especie, "Já informado: " + CurrToStr2(anterior) + ". Digite o total em " + especie.toLower() + '.');
}

TFormPagtoDN::TFormPagtoDN(Caixa& caixa)
    : TFormPagtoValor("DINHEIRO", caixa)
{
    DefinePapel(lblTroco, "troco");
    lblTroco->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    monta({EmLinha({new TRotulo("Troco:"), ItemDeTela::folga(), lblTroco})});
    aoMudar(edtValor, [this] { lblTroco->setText(CurrToStr2(TrocoCom(m_caixa, edtValor->Valor()))); });
    aoSair(edtValor, [this] { anunciaTroco(); });
}

void TFormPagtoDN::FormShow()
{
    avisaQueSubstitui(m_caixa.pagamento.ValorDN);
    edtValor->SetValor(IniciaDinheiro(m_caixa));
}

void TFormPagtoDN::FormClose()
{
    MostraLetreiro(m_caixa, m_letreiro);
}

void TFormPagtoDN::btnF7Click()
{
    RecebeDinheiro(m_caixa, edtValor->Valor());
    conclui();
}

void TFormPagtoDN::anunciaTroco()
{
    const Currency troco = TrocoCom(m_caixa, edtValor->Valor());
    troco > 0 ? MostraMensagemPDV(m_caixa, "TROCO:  R$ " + CurrToStr2(troco)) : MostraLetreiro(m_caixa, m_letreiro);
}

TFormPagtoTK::TFormPagtoTK(Caixa& caixa)
    : TFormPagtoValor("TICKET", caixa)
{
}

void TFormPagtoTK::FormShow()
{
    propoe(m_caixa.pagamento.ValorTK);
}

void TFormPagtoTK::btnF7Click()
{
    m_caixa.pagamento.ValorTK = edtValor->Valor();
    conclui();
}

TFormPagtoCHSimples::TFormPagtoCHSimples(Caixa& caixa)
    : TFormPagtoValor("CHEQUE", caixa)
{
}

void TFormPagtoCHSimples::FormShow()
{
    propoe(m_caixa.pagamento.ValorCH, AprovadoNoTef(m_caixa).cheque);
}

void TFormPagtoCHSimples::btnF7Click()
{
    m_caixa.pagamento.ValorCH += edtValor->Valor();
    conclui();
}
