#pragma once

#include "core/forms/FormReg.h"
#include "finance/forms/gerencial/EditConta.h"
#include "finance/gerencial/ArquivoGerencial.h"

/// Opens, edits and cancels the day files of the management ledger.
class TFormGr_MovtoArqReg : public TFormReg {
public:
    TFormGr_MovtoArqReg();

private:
    void cliDtSetAfterScroll() override;
    void ProcIns() override;
    void ProcAfterEdit() override;
    void ProcSetValueFields() override;
    void ProcBeforePost() override;
    void mF3Click() override;

    bool aberto() const;
    void ajustaContaFixa();
    /// Where settlements are posted to the file, its account must be one that they can use.
    void edtCntFixoExit();

    const bool m_exigeContaFixa;
    TEditCodigo* edtCodigo = cria<TEditCodigo>("edtCodigo");
    TEditDate* edtDiario = cria<TEditDate>("edtDiario");
    TAlignEdit* edtObs = cria<TAlignEdit>("edtObs");
    TVisor* edtPosicao = cria<TVisor>("edtPosicao");
    TVisor* edtOperador = cria<TVisor>("edtOperador");
    TVisor* edtDtStatus = cria<TVisor>("edtDtStatus");
    QCheckBox* boxCntFixo =
        cria<QCheckBox>("boxCntFixo", "Desejo estabelecer uma conta fixa inicial para movimentação de todo lote.");
    TRotulo* lblInfoCntFixo =
        cria<TRotulo>("lblInfoCntFixo", "É necessário informar uma conta fixa para a movimentação de todo o lote.");
    TEditConta* edtCntFixo = cria<TEditConta>("edtCntFixo");
    TVisor* edtCntFixo_Nome = cria<TVisor>("edtCntFixo_Nome");
};
