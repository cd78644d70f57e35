/*
 * Gives the till the virtual fiscal printer when the trimmed FABRICANTE setting equals the
 * simulator's maker, and a null driver for any other value.
 */
#include "app/ImpressoraConfigurada.h"

#include "fiscal_devices/ecf/ArquivoAuxiliar.h"
#include "fiscal_devices/ecf/Ecf.h"
#include "simulators/devices/ecf/EcfVirtual.h"

void InstalaImpressoraFiscal(Caixa& caixa)
{
    const bool simulada = LeGravaIniUsoEcf("FABRICANTE").trimmed() == EcfVirtual::fabricante;
    UsaImpressoraFiscal(caixa, simulada ? std::make_shared<EcfVirtual>() : nullptr);
}
