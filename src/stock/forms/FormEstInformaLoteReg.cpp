#include "stock/forms/FormEstInformaLoteReg.h"

TFormEstInformaLoteReg::TFormEstInformaLoteReg(DistribuicaoDeLotes& lotes)
    : TFormConfRelat2("Cadastramento de Lote", lotes.produto().nome)
    , m_lotes(lotes)
{
    setWindowTitle("Atenção");
    monta({EmLinha({{"Descrição:", edtNome, 36}, {"Validade:", edtDtValid}}), edtFlagBloqVenda});
}

void TFormEstInformaLoteReg::ProcessarRelat()
{
    VerificaEdits({edtNome});
    m_lotes.cadastra(
        {.nome = edtNome->texto(), .dtValid = edtDtValid->Data(), .bloqueado = edtFlagBloqVenda->isChecked()});
    conclui();
}
