#pragma once

#include "devices/Balanca.h"
#include "fiscal_devices/cheque/ImpressoraCheque.h"
#include "fiscal_devices/tef/ClienteTef.h"

/// The devices around the till, made once at start-up. The receipt printer is reached through its own routines, and the
/// keyboard display is the till's `visor`.
struct Dispositivos {
    ConfigBalanca balanca;
    std::unique_ptr<ImpressoraCheque> impressoraCheque; ///< Null without a driver.
    std::unique_ptr<ClienteTef> tef;                    ///< Null with `TEF` off or a provider that we do not know.
};
