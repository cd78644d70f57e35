#pragma once

#include "platform/Banco.h"

/// A fiscal printer as the shop registers it.
struct CadastroEcf {
    QString fabricante; ///< Chooses the driver.
    QString numeroDeSerie;
    int ncaixa = 0;
    QString tipo;
    QString marca;
    QString modelo;
    Currency grandeTotal;
};

/// Gives the printer its `fc_ecf` row, with check code and shadow, and answers its code; a printer already registered
/// keeps the one it has. Tills learn of it with the next off-line package.
int CadastraEcf(Banco& banco, const CadastroEcf& ecf);

/// Ties this program folder to the printer: writes `ecf_uso.ini` and, when missing, the key that signs the files.
void VinculaEcf(const CadastroEcf& ecf);
