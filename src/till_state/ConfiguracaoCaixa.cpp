/*
 * Collects the till's settings into one structure, taking the terminal's own keys through the
 * `IniPDV` readers and the shared ones through the `Config` readers.
 */
#include "till_state/ConfiguracaoCaixa.h"

#include "core/Configuracao.h"
#include "platform/NumeroDigitado.h"

namespace {

/// From "hh:mm".
std::chrono::seconds duracao(const QString& texto)
{
    // What precedes the colon counts as hours and what follows as minutes: "01:30" gives 3600 +
    // 1800 = 5400 seconds.
    return std::chrono::hours(InteiroNoTexto(texto.section(':', 0, 0)))
        + std::chrono::minutes(InteiroNoTexto(texto.section(':', 1, 1)));
}

} // namespace

ConfiguracaoCaixa LeConfiguracaoCaixa()
{
    // Designated initialisers must follow the order in which the structure declares its fields, so
    // a new setting goes in the same place in both. A field left out keeps its declared default.
    return {
        .NCAIXA = IniPDVInteira("NCAIXA"),
        .TEF = IniPDVLigada("TEF"),
        .tecladoComVisor = LeGravaIniPDV("PDVTECLADO").trimmed().toUpper() == "GERTEC 44 DIS",
        .AlterarDataMovto = IniPDVLigada("AlterarDataMovto"),
        .TabPrecoPadrao = IniPDVInteira("TabPrecoPadrao"),
        .Ecf_ExportarAuto = ConfigLigada("Ecf_ExportarAuto"),
        .PdvTempoOciosoTransfOffLine = duracao(LerConfig("PdvTempoOciosoTransfOffLine")),
        .PDVPACIMALIMITE = ConfigValor("PDVPACIMALIMITE"),
        .PdvDescVista = ConfigValor("PdvDescVista"),
        .PdvMaxNDias = ConfigInteira("PdvMaxNDias"),
        .Ecf_Entrega = ConfigLigada("Ecf_Entrega"),
        .Ecf_ProdAuto = ConfigLigada("Ecf_ProdAuto"),
        .Ecf_HabilitarCadCli = ConfigLigada("Ecf_HabilitarCadCli"),
        .Ecf_ObsFinalVnd = ConfigLigada("Ecf_ObsFinalVnd"),
        .Ecf_SolicitarMotivoCancelamento = ConfigLigada("Ecf_SolicitarMotivoCancelamento"),
        .Ecf_SupOpEstInsuficiente = ConfigLigada("Ecf_SupOpEstInsuficiente"),
        .Ecf_SupOpInformarQuant = ConfigLigada("Ecf_SupOpInformarQuant"),
    };
}
