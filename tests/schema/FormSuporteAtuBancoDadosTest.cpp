/*
 * Drives the check made at program start through its upgrade form, with key presses and prepared
 * answers in place of an operator. ConfereBancoNaPartida returns true only when the program may go
 * on, which excludes the very run that upgraded the database. The tests therefore look at its
 * result together with the messages shown and the state in which the database is left.
 */
#include "schema/forms/FormSuporteAtuBancoDados.h"
#include "schema/Atualizacao.h"
#include "support/ServidorLocal.h"
#include "support/SoTeclaEnter.h"
#include "support/Tela.h"
#include "support/TesteComLoja.h"

namespace {

class Partida : public TesteComLoja {
protected:
    void aoAbrirAtualiza()
    {
        // The answer and the key press are set up before the check runs, so a test calls this
        // ahead of ConfereBancoNaPartida.
        operador.responde("Confirma a atualização", true);
        tela::aoAbrir<TFormSuporteAtuBancoDados>([](auto&) { tela::tecla(Qt::Key_F7); });
    }
};

} // namespace

TEST_F(Partida, AnOlderDatabaseIsUpgradedAndServesOnlyAfterARestart)
{
    AcessaFlagDB(banco, "VERSAO", "0");
    tela::aoAbrir<TFormSuporteAtuBancoDados>([](auto&) { tela::tecla(Qt::Key_Escape); });
    EXPECT_FALSE(ConfereBancoNaPartida(banco));
    // Escape leaves the form without upgrading, so the stamp is still 0 and the same database
    // serves for the second attempt.
    EXPECT_EQ(VersaoDoBanco(banco), 0);

    aoAbrirAtualiza();
    EXPECT_FALSE(ConfereBancoNaPartida(banco));
    EXPECT_TRUE(operador.viu("Abra-o novamente"));

    EXPECT_TRUE(ConfereBancoNaPartida(banco));
}

TEST_F(Partida, AnotherBuildOfTheSameVersionIsToldToCopyTheShopsPrograms)
{
    AcessaFlagDB(banco, "ESQUEMA", "another build's");
    SoTeclaEnter apressado;
    const UsaOperador emUso(apressado);
    tela::aoAbrir<TFormSuporteAtuBancoDados>([](auto&) {
        EXPECT_THAT(tela::texto("lblAviso"), Contem("copie os dois programas de um deles"));
        tela::fotografa(tela::atual(), "atualizacao-de-outro-programa");
        tela::tecla(Qt::Key_F7);
        tela::tecla(Qt::Key_Escape);
    });
    EXPECT_FALSE(ConfereBancoNaPartida(banco));
    // One question shows that F7 did ask for confirmation, and the state checked next shows that
    // Enter alone did not confirm it.
    EXPECT_THAT(apressado.perguntas, testing::SizeIs(1));
    EXPECT_EQ(VerificaEsquema(banco), EstadoDoBanco::Antigo);
}

TEST_F(Partida, ANewerDatabaseIsRefusedWithoutOfferingTheUpgrade)
{
    AcessaFlagDB(banco, "VERSAO", QString::number(versaoEsquema + 1));

    EXPECT_FALSE(ConfereBancoNaPartida(banco));
    EXPECT_TRUE(operador.viu("versão mais nova"));
}

TEST_F(Partida, AFailedRefreshOfTheTaxTablesIsShownAndTheUpgradeStands)
{
    const ServidorFtp internet;
    AcessaFlagDB(banco, "VERSAO", "0");

    aoAbrirAtualiza();
    // The function passed in fails after the schema is upgraded. Its message must reach the
    // operator, but the upgrade is not rolled back.
    EXPECT_FALSE(ConfereBancoNaPartida(banco, [] { throw Erro("Servidor fora do ar."); }));

    EXPECT_TRUE(operador.viu("Servidor fora do ar."));
    EXPECT_EQ(VerificaEsquema(banco), EstadoDoBanco::Atual);
}
