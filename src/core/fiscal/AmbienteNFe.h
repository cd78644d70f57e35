#pragma once

#include <QString>

/// `ambiente` of `fc_nf` and `eventos_nfce`, and `nfce_amb` of a till's sale.
namespace AmbienteGravado {
inline const QString producao = "P", homologacao = "H";
}

/// The environment in which this installation's NF-e are issued: 1 production, 2 homologation.
int NfeTipoAmbiente();
inline bool NfeEmProducao()
{
    return NfeTipoAmbiente() == 1;
}
