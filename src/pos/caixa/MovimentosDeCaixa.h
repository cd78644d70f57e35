#pragma once

#include "pos/pagamento/TotaisFechamento.h"

#include "till_state/Caixa.h"

// Money that enters or leaves the drawer outside a sale. Each operation is on disk before it is printed; a refusal
// ends it with a warning and writes nothing. The caller returns the till to idle afterwards.

void ExigeCaixaAberto(Caixa& caixa);
/// Refuses while a sale, return or receipt is under way.
void ExigeCaixaOcioso(Caixa& caixa);
/// Refuses while the fiscal printer in use takes no documents.
void ExigeEcfParaOperacao(Caixa& caixa);
/// In a shop that wants one for the cashier's operations (`ECF_SUPOP`), asks for a supervisor and answers who came.
int ExigeSupervisorDaOperacao(Caixa& caixa, const QString& mensagem);

struct ValorDeCaixa {
    Currency valor;
    QString motivo;
};

/// Starts a cash period, with a float that may be zero.
void AbreCaixa(Caixa& caixa, const ValorDeCaixa& fundo);
/// When the open cash period was started; invalid if the till no longer knows.
QDateTime AberturaDoCaixa(Caixa& caixa);
void EfetuaSuprimento(Caixa& caixa, const ValorDeCaixa& entrada);
/// Taking out more than the drawer should hold is asked about first.
void EfetuaSangria(Caixa& caixa, const ValorDeCaixa& retirada);

/// Opens the drawer and records it. During a sale the record waits for the sale's end.
void AbreGaveta(Caixa& caixa, const QString& motivo);

/// Ends the cash period. Its rows hold what was counted of each species; its report, the totals before them. The report
/// says so when nobody counted the cash.
void FechaCaixa(Caixa& caixa, const PorEspecie<Currency>& contado, bool dinheiroContado = true);

/// The day that movement is written under from now on, at a till that allows it. It may not be in the future.
/// Any other than today's holds until it is changed or the program ends; today's makes the date follow the calendar.
void DefineDataMovimento(Caixa& caixa, QDate data);
