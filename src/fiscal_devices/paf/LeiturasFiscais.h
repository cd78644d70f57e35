#pragma once

#include "fiscal_devices/paf/Periodo.h"
#include "till_state/Caixa.h"

/// The fiscal memory, in full or simplified, and the printer's record of its tape (MFD), as printed or as records.
enum class ComandoFiscal { LMFC, LMFS, EspelhoMFD, ArqMFD };

enum class MetodoDeLeitura { Impressao, Arquivo, AtoCotepe1704 };

struct PedidoDeLeitura {
    ComandoFiscal comando = ComandoFiscal::LMFC;
    MetodoDeLeitura metodo = MetodoDeLeitura::Arquivo; ///< The MFD goes only to file.
    bool porNumero = false; ///< By reduction counter, or by COO for the MFD, instead of by date.
    int primeiro = 0;
    int ultimo = 0;
    PeriodoPaf periodo;
};

inline bool LeMemoriaFiscal(ComandoFiscal comando)
{
    return comando == ComandoFiscal::LMFC || comando == ComandoFiscal::LMFS;
}

/// Warns of limits that make no sense, and ends the operation.
void ValidaLeituraFiscal(const PedidoDeLeitura& pedido);

/// Has the printer print the reading, or write it to a file of the program folder, which is then signed. The operator
/// is told of the file, or of the failure.
void ExecutaLeituraFiscal(Caixa& caixa, const PedidoDeLeitura& pedido);
