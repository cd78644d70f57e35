/*
 * Keeps the operation being closed in a single record of the off-line store, where marking another
 * replaces it and ending writes 0.
 */
#include "till_state/FechamentoEmCurso.h"

namespace {

constexpr auto registroDoFechamento = "FECHANDO";

} // namespace

int FechamentoEmCurso(BaseOffLine& dmECF)
{
    return dmECF.LeUltreg(registroDoFechamento);
}

void MarcaFechamentoEmCurso(BaseOffLine& dmECF, int operacao)
{
    dmECF.GravaUltreg(registroDoFechamento, operacao);
}

void EncerraFechamentoEmCurso(BaseOffLine& dmECF)
{
    MarcaFechamentoEmCurso(dmECF, 0);
}
