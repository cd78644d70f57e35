#pragma once

#include "core/Filial.h"
#include "core/fiscal/AmbienteNFe.h"

// The settings of the exchange with the outside NF-e transmitter.

int NfeTipoEmissao();

/// Who issues an invoice: its branch, or the installation itself when that branch no longer exists.
struct EmitenteNFe {
    tContribuinte dados;
    int regime = 3;
    bool mei = false;
    bool incompleto = false; ///< The branch's record lacks something that an NF-e must state.
};
/// Invoice 0 stands for the current branch.
EmitenteNFe EmitenteDaNota(Banco& banco, int nota);

/// The transmitter's folders for one issuer, each ending in "/".
struct PastasDoTransmissor {
    QString instalacao;
    QString envio;
    QString retorno;
    QString backup;

    /// Where the transmitter keeps an authorised note.
    QString xmlAutorizado(const QString& chave, QDate emissao) const;
};

/// Tells the operator which environment is in use, the first time in a run of the program.
void AvisaAmbienteNFe();

/// The folders of an invoice's branch, or of the current one for invoice 0, once the environment was told. One that
/// does not exist ends the operation.
PastasDoTransmissor ConfiguraUniNFe(Banco& banco, int nota);
