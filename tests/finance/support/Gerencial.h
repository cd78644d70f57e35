#pragma once

#include "platform/Banco.h"

/// The ledger of manual/loja/gerencial.sql, and the posting to it switched on, without its question.
void PreparaGerencial(Banco& banco);

/// Opens a day file for today and gives its code.
int AbreArquivoDoDia(Banco& banco, const QString& contaFixa = "1.01.01.00.00");
