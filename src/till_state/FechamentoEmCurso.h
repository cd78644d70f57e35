#pragma once

#include "offline/BaseOffLine.h"

/// The operation that is saved but whose fiscal document or card payment may still be open; 0 for none.
int FechamentoEmCurso(BaseOffLine& dmECF);
void MarcaFechamentoEmCurso(BaseOffLine& dmECF, int operacao);
void EncerraFechamentoEmCurso(BaseOffLine& dmECF);
