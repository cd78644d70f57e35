/*
 * Turns the till's configuration into its devices. The receipt printer and the keyboard display
 * are set up as side effects, while the scale, the cheque printer and the card client are returned
 * together. Simulators are built through one helper that answers null when their setting is off,
 * so callers must expect a missing device.
 */
#include "app/dispositivos/CriaDispositivos.h"

#include "core/Configuracao.h"
#include "devices/ImpressoraComprovante.h"
#include "fiscal_devices/Simuladores.h"
#include "fiscal_devices/tef/cappta/TefCappta.h"
#include "fiscal_devices/tef/discado/TefDiscado.h"
#include "fiscal_devices/tef/scope/TefScope.h"
#include "simulators/devices/CapptaSimulado.h"
#include "simulators/devices/ImpressoraChequeSimulada.h"
#include "simulators/devices/ScopeSimulado.h"
#include "simulators/devices/VisorTecladoSimulado.h"
#include "till_state/RotinasCaixa.h"

namespace {

/// Null unless the setting asks for it: these makers have no driver for this system.
template <class Simulador>
std::unique_ptr<Simulador> seSimulado(const QString& dispositivo, const auto& argumento)
{
    return SimuladorLigado(dispositivo) ? std::make_unique<Simulador>(argumento) : nullptr;
}

} // namespace

Dispositivos CriaDispositivos(Caixa& caixa, DialogosTef& dialogos)
{
    ConfiguraImpressoraComprovante();
    if (caixa.config.tecladoComVisor)
        caixa.visor = seSimulado<VisorTecladoSimulado>("TECLADO", PastaDosSimuladores() + "visor.txt");
    // When ConfiguraBalanca has nothing to give, a default-constructed scale configuration takes
    // its place.
    return {
        .balanca = ConfiguraBalanca().value_or(ConfigBalanca()),
        .impressoraCheque = seSimulado<ImpressoraChequeSimulada>("CHEQUE", PastaDosSimuladores() + "cheques.txt"),
        .tef = CriaClienteTef(caixa, dialogos),
    };
}

std::unique_ptr<ClienteTef> CriaClienteTef(Caixa& caixa, DialogosTef& dialogos)
{
    if (!caixa.config.TEF)
        return nullptr;
    const RedeDeCartoes rede(PastaDaRedeSimulada());
    switch (tConfig::EcfTefOperadora()) {
    // Providers 0 and 1 share the dial-up client.
    case 0:
    case 1:
        MostraMensagemPDV(caixa, "CONFIGURANDO TEF...");
        return std::make_unique<TefDiscado>(caixa);
    case operadoraCappta:
        // This client gets a function that makes the simulator, not the simulator itself. It
        // captures the card network by copy, because the local one is gone once this method
        // returns. The Scope client below receives its simulator, or null, at once.
        return std::make_unique<TefCappta>(
            caixa, [rede] { return seSimulado<CapptaSimulado>("TEF", rede); }, dialogos);
    case operadoraScope:
        return std::make_unique<TefScope>(caixa, seSimulado<ScopeSimulado>("TEF", rede), dialogos);
    default:
        return nullptr;
    }
}

QString PastaDaRedeSimulada()
{
    return PastaDosSimuladores() + "cartoes/";
}
