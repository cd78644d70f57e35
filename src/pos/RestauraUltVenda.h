#pragma once

#include "offline/BaseOffLine.h"
#include "platform/Banco.h"

/// The restore point, `UltVenda.ini`: while it exists, a sale has items and is neither saved nor given up.
class tRestauraUltVenda {
public:
    explicit tRestauraUltVenda(BaseOffLine& dmECF);

    void GravaPonto();
    void LimpaPonto();

    /// False when the last movement row is the "NN" of a sale that the program stopped in. A point with no such sale
    /// is deleted.
    bool SemVendaPendente();

private:
    BaseOffLine& m_dmECF;
    const QString m_arquivo;
};

/// Gives the supervisor and reason of an unfinished sale's "NN" row to the central copy, when it was already exported.
void MarcaVendaInterrompidaServidor(Banco& banco, const MovpdvDbf& marca);
