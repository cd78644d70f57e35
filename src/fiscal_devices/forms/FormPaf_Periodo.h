/*
 * Declares the dialogs that start from a pair of dates. The base supplies the date fields, their
 * panel and the till; each derived form places the panel among its own fields in its constructor
 * and does its work in `btnF7Click`.
 */
#pragma once

#include "core/forms/Edits.h"
#include "core/forms/FormPadraoECF.h"
#include "fiscal_devices/paf/Periodo.h"
#include "till_state/Caixa.h"

// The fiscal menu's dialogs that ask for a period.

/// Their base: two dates, which start on today.
class TFormPaf_Periodo : public TFormPadraoECF {
protected:
    // Protected along with the rest of the class, as the form is meant to be derived from and not
    // shown by itself.
    TFormPaf_Periodo(Caixa& caixa, const QString& legenda, const QString& titulo);

    /// Ends the operation when a date is missing.
    PeriodoPaf periodo();

    Caixa& caixa;
    TEditDate* const edtDataIni = cria<TEditDate>("edtDataIni", TEditDate::Passado);
    TEditDate* const edtDataFim = cria<TEditDate>("edtDataFim", TEditDate::Passado);
    // Declared after the two dates because its initialiser puts them in the panel.
    QWidget* const pnlDatas =
        Bloco({EmLinha({{"Data Inicial", edtDataIni}, {"Data Final", edtDataFim}, ItemDeTela::folga()})});
};

class TFormPAF_MovimentoPorEcf : public TFormPaf_Periodo {
public:
    explicit TFormPAF_MovimentoPorEcf(Caixa& caixa);

private:
    void btnF7Click() override;

    // Starts empty; the constructor fills it with the serial numbers from `SeriesDeEcf`.
    TCombo* const boxEcf = cria<TCombo>("boxEcf");
};

class TFormPaf_MeiosPagto : public TFormPaf_Periodo {
public:
    explicit TFormPaf_MeiosPagto(Caixa& caixa);

private:
    void btnF7Click() override;
};

class TFormPaf_VendasPorPeriodo : public TFormPaf_Periodo {
public:
    explicit TFormPaf_VendasPorPeriodo(Caixa& caixa);

private:
    void btnF7Click() override;

    TCombo* const boxModelo = cria<TCombo>("boxModelo", {"Convênio 57/95 (Sintegra)", "Ato Cotepe/ICMS 09/08 (SPED)"});
};

class TFormPaf_DavEmitidos : public TFormPaf_Periodo {
public:
    explicit TFormPaf_DavEmitidos(Caixa& caixa);

private:
    void btnF7Click() override;

    // Index 0 prints the report and the other item makes the file.
    TCombo* const boxOpcao = cria<TCombo>("boxOpcao", {"1. Relatório Gerencial", "2. Arquivo Eletrônico"});
};
