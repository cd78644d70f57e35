#pragma once

#include "core/forms/FormRegLancto.h"
#include "finance/Cheque.h"

/// The entry of the cheques that pay a settlement.
class Tf_CtrlChequeReg : public TFormRegLancto<tCheque> {
public:
    /// Starts from the cheques typed before. They must add up to the amount, unless that is 0.
    Tf_CtrlChequeReg(const QList<tCheque>& cheques, Currency valor);

    tCtrlCheque lancados() const { return {{grid->linhas().begin(), grid->linhas().end()}}; }

private:
    void FormShow() override { LimpaGets(); }
    void procAposExcluir() override { LimpaGets(); }
    void processaF7() override;

    Currency vlInfo() const { return lancados().GetTotal(); }
    void LimpaGets();
    void btnIncClick();

    const Currency m_valor;
    TAlignEdit* edtBanco = cria<TAlignEdit>("edtBanco", {.maximo = 3, .numerico = true});
    TAlignEdit* edtAgencia = cria<TAlignEdit>("edtAgencia", {.maximo = tCheque::digitosDaAgencia, .numerico = true});
    TAlignEdit* edtConta = cria<TAlignEdit>("edtConta", {.maximo = tCheque::digitosDaConta, .numerico = true});
    TAlignEdit* edtContaDig = cria<TAlignEdit>("edtContaDig", {.maximo = 2, .maiusculas = true});
    TAlignEdit* edtNumero = cria<TAlignEdit>("edtNumero", {.maximo = 6, .numerico = true});
    TEditDate* edtEmissao = cria<TEditDate>("edtEmissao");
    TEditDate* edtVencto = cria<TEditDate>("edtVencto", TEditDate::Vencimento);
    TEditNum* edtValor = cria<TEditNum>("edtValor");
    TEditCPFCGC* edtCpfCgc = cria<TEditCPFCGC>("edtCpfCgc");
    TAlignEdit* edtRefcia = cria<TAlignEdit>("edtRefcia", {.maximo = 30, .maiusculas = true});
    TAlignEdit* edtObs = cria<TAlignEdit>("edtObs");
};

/// Asks for a cheque's magnetic line; nothing when the operator gave up.
std::optional<tFinanc_CMC7> InformaCMC7();
