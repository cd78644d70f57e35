#pragma once

#include "platform/Banco.h"
#include "pos/exportacao/Processo.h"
#include "sales/Cancelamento.h"
#include "till_state/ConfiguracaoCaixa.h"

/// Writes a till sale as the central sale of that key, with its items, stock postings, credits, instalments, delivery
/// and production, inside the caller's transaction. A cancelled one is written and then cancelled, so that it ends just
/// as a sale cancelled later does.
/// Answers what a cancelled sale leaves to give back.
ValoresAEstornar ExportaDadosVenda(Banco& banco, const ConfiguracaoCaixa& config, const tProcesso& processo, int chave);

/// Has the central sale, just cancelled, say when the till did that: its export may come a day later. One that was
/// given up before its payment has only its own moment.
void GravaMomentoDoCancelamento(Banco& banco, const VendaDbf& venda, int chave);
