#pragma once

#include "pos/exportacao/Processo.h"
#include "till_state/Caixa.h"

/// Takes one process a step further: writes it to the central database when it is not there, cancels there a sale that
/// was cancelled since, or, when the two already agree, confirms its off-line rows.
void ExportaVenda(Caixa& caixa, const tProcesso& processo);

/// Confirms the off-line rows of a process that an earlier run has sent, without waiting for anybody. False when there
/// is more to do, or the server lacks it.
bool ConfirmaEnviado(Caixa& caixa, const tProcesso& processo);

/// Of those processes, each of which has its movement rows and a sale its header, the ones that the server lacks, or
/// holds as standing although the till cancelled them since.
std::vector<tProcesso> FaltamNoServidor(Banco& banco, std::vector<tProcesso> processos);

/// A sale that stands at the till, and that the office has cancelled.
struct CanceladaNoEscritorio {
    int numero = 0;
    Currency valor;
};
/// Those of the open cash period; none off-line.
std::vector<CanceladaNoEscritorio> CanceladasNoEscritorio(Caixa& caixa);

/// The central key of this till's sale of that number; 0 until it is exported, and off-line.
int VendaExportada(Caixa& caixa, int numero);
