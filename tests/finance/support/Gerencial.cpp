/*
 * Switches automatic posting on, loads the ledger script, and opens day files under numbers drawn
 * from the GR_ARQ sequence.
 */
#include "finance/support/Gerencial.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "platform/Relogio.h"
#include "schema/Roteiros.h"

void PreparaGerencial(Banco& banco)
{
    GravaConfig("GrBaixaAutomatizada", "TRUE");
    banco.executaRoteiro(LeRoteiro("loja/gerencial.sql").texto);
}

int AbreArquivoDoDia(Banco& banco, const QString& contaFixa)
{
    // Drawn before the insert, so that it can be returned.
    const int codigo = PegaProximoNumero(banco, "GR_ARQ");
    banco.insere("gr_arq", {{"codigo", codigo}, {"diario", Hoje()}, {"cntfixo", contaFixa}, {"codfil", 1}});
    return codigo;
}
