#pragma once

#include "core/IniPDV.h"
#include "platform/Currency.h"

#include <chrono>

/// The till's settings, each under the name of its key. Other keys are read where they are used.
struct ConfiguracaoCaixa {
    // From prn_conf.ini
    int NCAIXA = 0;
    bool TEF = false;
    bool tecladoComVisor = false; ///< `PDVTECLADO`
    bool AlterarDataMovto = false;
    int TabPrecoPadrao = 0;

    // From config.ini
    bool Ecf_ExportarAuto = false;
    std::chrono::seconds PdvTempoOciosoTransfOffLine{}; ///< Idle time before an export; 0 for never.
    Currency PDVPACIMALIMITE;                           ///< Percent tolerated above a customer's limit.
    Currency PdvDescVista;                              ///< Percent off for paying in cash.
    int PdvMaxNDias = 0;                                ///< The latest due date, in days; 0 for any.
    bool Ecf_Entrega = false;
    bool Ecf_ProdAuto = false;
    bool Ecf_HabilitarCadCli = false;
    bool Ecf_ObsFinalVnd = false;
    bool Ecf_SolicitarMotivoCancelamento = false;
    bool Ecf_SupOpEstInsuficiente = false;
    bool Ecf_SupOpInformarQuant = false;
};

ConfiguracaoCaixa LeConfiguracaoCaixa();
