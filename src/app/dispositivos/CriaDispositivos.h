#pragma once

#include "fiscal_devices/Dispositivos.h"
#include "fiscal_devices/tef/DialogosTef.h"
#include "simulators/card_manager/RedeDeCartoes.h"

/// Sets up the receipt printer and the keyboard display, and makes the till's other devices and its card client, all as
/// configured. A simulator stands in only where `SimuladorLigado` says so. For after the operator's login.
Dispositivos CriaDispositivos(Caixa& caixa, DialogosTef& dialogos);

/// The card client alone; null with `TEF` off or a provider that we do not know.
std::unique_ptr<ClienteTef> CriaClienteTef(Caixa& caixa, DialogosTef& dialogos);

/// The folder of this till's simulated card network, which `pdv-card-manager` may be given too.
QString PastaDaRedeSimulada();
