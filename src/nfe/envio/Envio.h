#pragma once

#include "platform/Banco.h"

// Issuing a stored invoice through the transmitter. Call these outside any transaction: they wait, and speak to the
// operator. They answer whether the exchange ran to its last step; `fc_nf.nfe_sit` tells the outcome.

struct OpcoesDeEnvio {
    bool imprimeDanfe = false;     ///< Tells when the note is authorised, and shows its DANFE.
    bool visualizaBoletos = false; ///< `ProcessaNFe` previews the order's boletos instead of printing them.
    /// Called when the transmitter or the authority is not at work, so that the next note would fare no better.
    std::function<void(const QString& motivo)> semServico;
};

/// Ends the operation when the invoice, as it stands now, may not be sent.
void ExigeNotaEnviavel(Banco& banco, int nota);

/// Sends the file that `GeraArquivoNFeTxt` wrote, and records each answer. An invoice that was sent before is first
/// looked for at the authority, and goes again only when it is not there.
bool EnviaNFeUniNFe(Banco& banco, int nota, const QString& arquivo, const OpcoesDeEnvio& opcoes = {});

/// Writes the file and sends it, with nobody able to change the invoice in between; then prints its boletos.
bool ProcessaNFe(Banco& banco, int nota, const OpcoesDeEnvio& opcoes = {});
