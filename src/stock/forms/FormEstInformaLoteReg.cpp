/*
 * Registers a lot for the distribution being made, requiring only its name. The validity field
 * completes a date typed without a year before the usual check of dates sees it.
 */
#include "stock/forms/FormEstInformaLoteReg.h"

#include "platform/Relogio.h"
#include "platform/Texto.h"

TEditValidade::TEditValidade()
    : TEditDate(Vencimento)
{
}

void TEditValidade::valida()
{
    const QStringList partes = text().split(u'/');
    if (partes.size() == 2) {
        const int mes = partes[1].toInt();
        // Typed in October, "5/3" becomes day 5 of month 03 of next year, while "5/10" stays in
        // this year, even if that day has passed.
        const int ano = Hoje().year() + (mes < Hoje().month() ? 1 : 0);
        setText(partes[0] + u'/' + ComZeros(2, mes) + u'/' + QString::number(ano));
    }
    TEditDate::valida();
}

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
    // Reached only if cadastra didn't throw, so a refused lot leaves the form open with what was
    // typed.
    conclui();
}
