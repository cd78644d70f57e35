/*
 * Checks that Protege turns each kind of failure into one message, returns false and unlocks the
 * keyboard. The keyboard is locked again before each case, so one release cannot hide a missing
 * one.
 */
#include "platform/Banco.h"
#include "support/Teste.h"

using Operacao = Teste;

TEST_F(Operacao, AFailureIsShownOnceAndFreesTheKeyboard)
{
    int quedas = 0;
    DefineReacaoAConexaoPerdida([&] { ++quedas; });
    // A server that is starting up gets the general connection message in either language, while a
    // password or channel binding problem keeps its own text. Only the four ConexaoPerdida cases
    // trigger the reaction.
    const std::function<void()> falhas[] = {
        [] { AbortaComMsg("Recusado."); },
        [] { throw Erro("Sem papel."); },
        [] { throw ConexaoPerdida("connection to server failed: FATAL: the database system is starting up"); },
        [] { throw ConexaoPerdida("connection to server failed: FATAL: o sistema de banco de dados está iniciando"); },
        [] { throw ConexaoPerdida("connection to server failed: fe_sendauth: no password supplied"); },
        [] { throw ConexaoPerdida("connection to server failed: channel binding required, but SSL not in use"); },
    };
    for (const auto& falha : falhas) {
        TravaTeclado(true);
        EXPECT_FALSE(Protege(falha));
        EXPECT_FALSE(operador.tecladoTravado);
    }
    EXPECT_THAT(operador.mensagens,
                testing::ElementsAre("Recusado.", "Sem papel.", "Falha na conexão com a Base de Dados.",
                                     "Falha na conexão com a Base de Dados.", Contem("no password supplied"),
                                     Contem("channel binding required")));
    EXPECT_EQ(quedas, 4);
}
