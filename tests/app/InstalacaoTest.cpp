/*
 * Checks the first start of a newly installed till in two situations. One test runs init as a
 * plain database owner and logs in with the password it was given. The other starts a till that
 * has no local data and must fetch it from the shared folder.
 */
#include "app/forms/Aplicacao.h"
#include "app/support/TesteComPrograma.h"
#include "core/Sessao.h"
#include "core/forms/FormIdentificacao.h"
#include "platform/Arquivos.h"
#include "support/Tela.h"
#include "support/TesteComBanco.h"

using LojaNova = TesteComBanco;

// The steps of the manual, under a database user who owns the database and has no other privilege.
TEST_F(LojaNova, ATillSetUpWithInitAloneLogsIn)
{
    const QString dono = endereco.nome + "_dono";
    banco.executaRoteiro(QString("CREATE ROLE %1 LOGIN; ALTER DATABASE %2 OWNER TO %1").arg(dono, endereco.nome));
    // The test's own session ends here, and init then connects as the new owner.
    banco.fecha();
    const QString linha = "init --host %1 --database %2 --db-user %3 --name EXEMPLO --cnpj 11.222.333/0001-81 "
                          "--ie 110042490114 --regime 1 --street FLORES --district CENTRO --cep 13010-000 "
                          "--city 3509502 --city-name CAMPINAS";
    const Execucao init =
        Executa(ProgramaNosso("pdv-admin"), linha.arg(endereco.servidor, endereco.nome, dono).split(u' '), "segredo\n");
    ASSERT_EQ(init.codigo, 0) << init.erros.toStdString();

    Aplicacao aplicacao;
    // The login form opens inside parte(), so its answers have to be waiting beforehand.
    tela::aoAbrir<TFormLogin>([](auto&) { tela::digita("1\nsegredo\n"); });
    ASSERT_TRUE(aplicacao.parte());

    EXPECT_EQ(NomeUsuarioLogado(), "ADMINISTRADOR");
    EXPECT_EQ(DadosEmpresa().cidade, "CAMPINAS");
    // Shows that the program itself works under the owner's role and not under the role of the
    // test.
    EXPECT_EQ(banco.escalar("SELECT current_user").texto(), dono);
}

using CaixaNovo = TesteComPrograma;

TEST_F(CaixaNovo, ItsFirstStartTakesTheStoreFromTheSharedFolderWithoutAComplaint)
{
    instalaComNFCe(1, Operadora::Discado);
    GravaArquivo(pasta + "servidor/config.ini", LeArquivo(pastaDo(1) + "config.ini"));
    qputenv("PATHSERVIDOR", (pasta + "servidor").toUtf8());
    admin({"publish"});
    // Publishing has filled the shared folder. Without its off folder the till has no copy of its
    // own to fall back on.
    QDir(pastaDo(1) + "off").removeRecursively();

    liga(1);
    EXPECT_THAT(balconista.mensagens, testing::IsEmpty());
}
