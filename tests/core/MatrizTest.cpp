/*
 * Checks which registries a branch may change: everything while no origin is configured, then only
 * those released by a parameter. The origin itself keeps full access, recognised by digits despite
 * the different punctuation.
 */
#include "core/Matriz.h"
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "support/Teste.h"

using Matriz = Teste;

TEST_F(Matriz, ABranchChangesOnlyTheRegistriesLeftToIt)
{
    SessaoAtual().filial.cnpj = "11.222.333/0002-62";
    EXPECT_TRUE(checkCadDescart("ESTOQUE"));

    GravaConfig({{"QuorCgcOrigem", "11222333000181"}, {"QuorNoPessoas", "TRUE"}});
    EXPECT_FALSE(checkCadDescart("ESTOQUE"));
    EXPECT_TRUE(checkCadDescart("PESSOAS"));

    SessaoAtual().filial.cnpj = "11.222.333/0001-81";
    EXPECT_TRUE(checkCadDescart("ESTOQUE"));
    EXPECT_THAT(falhaDe([] { checkCadDescart("PLANOS"); }), Contem("Parâmetro inválido"));
}
