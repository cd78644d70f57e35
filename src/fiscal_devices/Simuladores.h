#pragma once

#include <QStringList>

class Caixa;

/// Whether key `Simuladores` of `prn_conf.ini` replaces that device by a simulator: "TEF", "CHEQUE" or "TECLADO".
bool SimuladorLigado(const QString& dispositivo);

/// Those, and "ECF" for a virtual fiscal printer. The till screen shows them; a real shop has none.
QStringList SimuladoresEmUso(const Caixa& caixa);

/// Where the simulators keep their state and what they print: the program folder's `simuladores/`.
QString PastaDosSimuladores();
