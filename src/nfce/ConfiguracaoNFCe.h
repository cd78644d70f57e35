#pragma once

#include <QString>

// The till's NFC-e settings, which manual/detalhes/ajustes.md lists. Reading them never fails and opens no certificate.

/// A key of nfce.ini: "Ambiente", "Serie" or "COO". Empty when absent.
QString LeNfceIni(const QString& chave);
void GravaNfceIni(const QString& chave, const QString& valor);

/// "1" production, "2" homologation; empty when nfce.ini names neither.
QString TpAmbConfigurado();

/// The address of the simulator that stands in for the tax authority; empty in a real shop.
QString EnderecoSefazSimulada();
/// The till screen must say so while this holds.
bool SefazSimulada();

/// Whether the series is left out of all NFC-e work.
bool SerieForaDaNFCe(int serie);

/// The program folder's "NFC-e/".
QString PastaNFCe();
