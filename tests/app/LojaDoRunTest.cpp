#include "app/support/TesteComLojaDoRun.h"
#include "platform/Arquivos.h"

using LojaDoRun = TesteComLojaDoRun;

TEST_F(LojaDoRun, EverySubjectLoadsOnceAndTheShopIsKept)
{
    const Execucao nova =
        Executa("env", abrindoALoja({"psql", "-c", "UPDATE estoque SET nome = 'TYPED TODAY' WHERE codigo = 1"}));
    ASSERT_EQ(nova.codigo, 0) << nova.erros.toStdString();
    EXPECT_THAT(nova.saida, Contem("7899900000011"));
    EXPECT_EQ(linhas("SELECT count(*) FROM cidades"), QStringList{"5571"});
    const QStringList pessoas = linhas("SELECT count(*) FROM cliente");

    const Execucao guardada = Executa("env", abrindoALoja({"pdv-admin", "config", "NFCeSimulador"}));
    ASSERT_EQ(guardada.codigo, 0) << guardada.erros.toStdString();
    EXPECT_THAT(guardada.saida, Contem(QString(LeArquivo(pastaDoCaixa + "simuladores/sefaz/endereco")).trimmed()));
    EXPECT_EQ(linhas("SELECT nome FROM estoque WHERE codigo = 1"), QStringList{"TYPED TODAY"});
    EXPECT_EQ(linhas("SELECT count(*) FROM cliente"), pessoas);
}
