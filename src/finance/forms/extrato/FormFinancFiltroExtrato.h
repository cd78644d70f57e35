/*
 * Declares a dialog whose answer the caller reads through filtro() after exibe() reports
 * confirmation.
 */
#pragma once

#include "core/forms/DataDoPeriodo.h"
#include "core/forms/FormConfRelat2.h"
#include "finance/extrato/Extrato.h"

/// Asks for the period and the document that narrow a person's statement.
class TFormFinancFiltroExtrato : public TFormConfRelat2 {
public:
    TFormFinancFiltroExtrato(TipoFinanc tipo, int pessoa);

    // Takes the document from edtNumeroDocto, the one found by the lookup, and not from the text
    // typed in edtDocto.
    FiltroDoExtrato filtro() const;

private:
    void ProcessarRelat() override;
    void ajustaCampos();
    void completaHoras();

    // The position of each item is cast to FiltroDoExtrato::Periodo, so items and enumerators must
    // keep the same order.
    TCombo* boxPeriodo = cria<TCombo>("boxPeriodo", {"Emissão", "Vencimento", "Quitação", "Dt.Status", "Nenhuma"});
    TEditDataDoPeriodo* edtDt1 = cria<TEditDataDoPeriodo>("edtDt1");
    TEditHora* edtH1 = cria<TEditHora>("edtH1");
    TEditDataDoPeriodo* edtDt2 = cria<TEditDataDoPeriodo>("edtDt2");
    TEditHora* edtH2 = cria<TEditHora>("edtH2");
    TCombo* cbFiltro = cria<TCombo>("cbFiltro", {"Nenhum", "Nº Documento"});
    TEditNota* edtDocto = cria<TEditNota>("edtDocto");
    TVisor* edtNumeroDocto = cria<TVisor>("edtNumeroDocto");
};
