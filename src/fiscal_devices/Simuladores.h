#pragma once

#include <QStringList>

/// The devices that key `Simuladores` of `prn_conf.ini` replaces by simulators, in capitals: "TEF", "CHEQUE",
/// "TECLADO", "ECF". The till screen shows them; a real shop has none.
QStringList SimuladoresEmUso();

bool SimuladorLigado(const QString& dispositivo);

/// Where the simulators keep their state and what they print: the program folder's `simuladores/`.
QString PastaDosSimuladores();
