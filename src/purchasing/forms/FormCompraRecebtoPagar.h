/*
 * Declares the window that divides one stored purchase into instalments. The constructor receives
 * the purchase's code, m_parcelamento holds the division being built, and the grid is typed to
 * list ParcelaAPagar rows. The controls are created by member initializers, so they already exist
 * when the constructor's body runs, in the order in which they are declared here.
 */
#pragma once

#include "core/forms/FormPadrao.h"
#include "core/forms/Grade.h"
#include "finance/forms/gerencial/EditConta.h"
#include "purchasing/ContasAPagar.h"

/// Splits a saved purchase into payables. Nothing is written until they add up to its total and are confirmed.
class TFormCompraRecebtoPagar : public TFormPadrao {
public:
    // The receipt form passes the code returned by saving, so the purchase is stored before this
    // window opens. Being explicit, it keeps a plain number from turning into a form by accident.
    explicit TFormCompraRecebtoPagar(int compra);

private:
    void FormShow() override;
    bool FormCloseQuery() override;

    void Totalizar();
    void Limp();
    void edtValorExit();
    void edtGrContaExit();
    void edtCentroCustoExit();
    void btnIncluirClick();
    void btnF3Click();
    void btnF7Click();

    ParcelamentoDaCompra m_parcelamento;
    int m_grConta = 0;

    TVisor* edtEmissao = cria<TVisor>("edtEmissao");
    TVisor* edtDtEntrada = cria<TVisor>("edtDtEntrada");
    TVisor* edtValorOp = cria<TVisor>("edtValorOp", Qt::AlignRight);
    // Carries the negativo option, as edtDescAcres does; edtValor goes without it.
    TEditNum* edtFator = cria<TEditNum>("edtFator", {.negativo = true});
    TVisor* edtValorFinal = cria<TVisor>("edtValorFinal", Qt::AlignRight);
    TVisor* edtVlLancto = cria<TVisor>("edtVlLancto", Qt::AlignRight);

    TAlignEdit* edtResp = cria<TAlignEdit>("edtResp", {.maximo = 6, .numerico = true, .codigo = true});
    TVisor* getFornecNome = cria<TVisor>("getFornecNome");
    TAlignEdit* getPort = cria<TAlignEdit>("getPort", {.maximo = 6, .numerico = true, .codigo = true});
    TVisor* getPortNome = cria<TVisor>("getPortNome");
    TEditConta* edtGrConta = cria<TEditConta>("edtGrConta");
    TVisor* edtNomeConta = cria<TVisor>("edtNomeConta");
    TAlignEdit* edtCentroCusto = cria<TAlignEdit>("edtCentroCusto", {.maximo = 4, .numerico = true, .codigo = true});
    TVisor* edtNomeCentroCusto = cria<TVisor>("edtNomeCentroCusto");
    TEditNota* edtDocto = cria<TEditNota>("edtDocto");
    TAlignEdit* edtRefcia = cria<TAlignEdit>("edtRefcia", {.maximo = 30});
    TAlignEdit* edtObs = cria<TAlignEdit>("edtObs", {.maximo = 199});
    // Holds at most two digits, so 99 is the highest number that can be typed.
    TAlignEdit* edtParcela = cria<TAlignEdit>("edtParcela", {.maximo = 2, .numerico = true});
    TEditDate* edtVencto = cria<TEditDate>("edtVencto", TEditDate::Vencimento);
    TEditNum* edtValor = cria<TEditNum>("edtValor", {.moeda = true});
    TEditNum* edtDescAcres = cria<TEditNum>("edtDescAcres", {.negativo = true});
    TVisor* getTotal = cria<TVisor>("getTotal", Qt::AlignRight);
    tGrade<ParcelaAPagar>* grid = cria<tGrade<ParcelaAPagar>>("grid");
};
