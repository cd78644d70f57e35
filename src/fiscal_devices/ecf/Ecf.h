#pragma once

#include "fiscal_devices/ecf/ImpressoraFiscal.h"
#include "till_state/Caixa.h"

/// The till's fiscal printer; one that refuses everything when it has none.
ImpressoraFiscal& Ecf(Caixa& caixa);

/// Gives the till its printer, and the printer's clock with it.
void UsaImpressoraFiscal(Caixa& caixa, std::shared_ptr<ImpressoraFiscal> impressora);

/// Whether the till's printer is a simulated one, which its screen must say.
bool EcfSimulado(const Caixa& caixa);

/// Decides whether sales go without the printer: in NFC-e mode, or with `EcfOFF` when the program's first argument is
/// "0".
void DefineEcfDesligado(Caixa& caixa, const QString& primeiroArgumento);

/// What the till says, also while idle, when its printer does not answer.
inline const QString falhaDeComunicacaoEcf = "Falha na comunicação com ECF.";
/// Tells the operator so. A sale under way can go on as soon as the printer answers again.
void AvisaFalhaDoEcf(Caixa& caixa);

/// Whether the printer answers, also when the program has just started. It says nothing if not.
bool EcfResponde(Caixa& caixa);

/// Has a till left on across midnight start its printer again before its next document, and so learn that it owes a
/// reduction.
void PercebeReducaoPendente(Caixa& caixa);

/// Starts and recognises the printer. True also when only a Z reduction is due, though `EcfDisponivel` then stays
/// false. A failure is shown and ends the operation. Outside a sale it returns the till to idle.
bool InicializaEcf(Caixa& caixa);

bool LeNumeroSerialEcf(Caixa& caixa);

/// A value that the printer's last query left in the return file.
QString LeRetornoEcf(const Caixa& caixa, const QString& chave);

/// The shop's code for the printer of that serial number, from the off-line package; 0 when it is not registered.
int CodigoDoEcf(const QString& numeroDeSerie);
