/*
 * Reads the configured environment, and takes homologation when the setting is zero or negative.
 */
#include "core/fiscal/AmbienteNFe.h"

#include "core/Configuracao.h"

int NfeTipoAmbiente()
{
    const int configurado = ConfigInteira("nfeAmbiente");
    return configurado > 0 ? configurado : 2;
}
