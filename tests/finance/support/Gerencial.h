#pragma once

#include "platform/Banco.h"

/// A small chart, cost centre 1, and the posting to the ledger switched on, without its question.
///
///     1 1.00.00.00.00 ATIVO         3 1.01.01.00.00 CAIXA    5 2.01.00.00.00 FORNECEDORES    7 3.02.00.00.00 ENCARGOS
///     2 1.01.00.00.00 DISPONIVEL    4 1.01.02.00.00 BANCO    6 3.01.00.00.00 VENDAS          8 3.03.00.00.00 ATRASO
void PreparaGerencial(Banco& banco);

/// Opens a day file for today and gives its code.
int AbreArquivoDoDia(Banco& banco, const QString& contaFixa = "1.01.01.00.00");
