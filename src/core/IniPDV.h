#pragma once

#include <QString>

/// A key of section `PDV` of `prn_conf.ini`, this machine's own settings; empty when missing.
QString LeGravaIniPDV(const QString& chave);
void LeGravaIniPDV(const QString& chave, const QString& valor);
/// Whether that key says TRUE, SIM or S, whatever is noted behind it.
bool IniPDVLigada(const QString& chave);
/// Its first number.
int IniPDVInteira(const QString& chave);
