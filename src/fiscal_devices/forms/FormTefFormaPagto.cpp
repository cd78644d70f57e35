/*
 * Asks for the amount and the kind of card, starting from the highest amount allowed and no kind
 * chosen, so that the operator has to pick one.
 */
#include "fiscal_devices/forms/FormTefFormaPagto.h"

TFormTefFormaPagto::TFormTefFormaPagto(Currency maximo)
    : TFormPadraoECF("Pagamento TEF")
    , m_maximo(maximo)
{
    monta({{"Valor R$", edtTefPagValor}, {"Forma de Pagamento ", rGroupTefDebCred}});
    edtTefPagValor->SetValor(maximo);
    rGroupTefDebCred->SetIndice(TGrupoOpcoes::nenhuma);
}

FormaPagtoTef TFormTefFormaPagto::escolha() const
{
    // Index 1 is "2 - Crédito".
    return {.valor = edtTefPagValor->Valor(), .credito = rGroupTefDebCred->indice() == 1};
}

void TFormTefFormaPagto::FormShow()
{
    TravaTeclado(false);
    Foca(rGroupTefDebCred);
}

void TFormTefFormaPagto::btnF7Click()
{
    if (edtTefPagValor->texto().isEmpty())
        VerificaEdits({{edtTefPagValor, "Valor"}});
    if (rGroupTefDebCred->indice() == TGrupoOpcoes::nenhuma)
        recusa(rGroupTefDebCred, "Selecione se a transação é Débito ou Crédito.");
    const Currency valor = edtTefPagValor->Valor();
    // Typing 80 with a maximum of 50 puts 50 in the field, but the check below still sees 80, so
    // the operator gets to confirm the lowered amount.
    if (valor > m_maximo)
        edtTefPagValor->SetValor(m_maximo);
    if (const QString motivo = RecusaValorTef(valor, m_maximo); !motivo.isEmpty())
        recusa(edtTefPagValor, motivo);
    conclui();
}
