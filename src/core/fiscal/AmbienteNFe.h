#pragma once

/// The environment in which this installation's NF-e are issued: 1 production, 2 homologation.
int NfeTipoAmbiente();
inline bool NfeEmProducao()
{
    return NfeTipoAmbiente() == 1;
}
