#include "platform/Arquivos.h"
#include "support/TesteComBanco.h"

#include <QCoreApplication>

namespace {

class LojaDoRun : public TesteComBanco {
protected:
    /// Opens the shop as `./run` does, with the command in place of the till.
    Execucao abre(const QStringList& comando)
    {
        const QDir construcao(QCoreApplication::applicationDirPath() + "/..");
        return Executa("env",
                       QStringList{"PDV_DATABASE=" + endereco.nome, "PRESET=" + QDir(construcao.canonicalPath()).dirName(),
                                   construcao.filePath("../../scripts/demo-till"), pasta + "caixa"}
                           + comando);
    }
};

TEST_F(LojaDoRun, EverySubjectLoadsOnceAndTheShopIsKept)
{
    const Execucao nova = abre({"psql", "-c", "UPDATE estoque SET nome = 'TYPED TODAY' WHERE codigo = 1"});
    ASSERT_EQ(nova.codigo, 0) << nova.erros.toStdString();
    EXPECT_THAT(nova.saida, Contem("7899900000011"));
    EXPECT_EQ(linhas("SELECT count(*) FROM cidades"), QStringList{"5571"});
    const QStringList pessoas = linhas("SELECT count(*) FROM cliente");

    const Execucao guardada = abre({"pdv-admin", "config", "NFCeSimulador"});
    ASSERT_EQ(guardada.codigo, 0) << guardada.erros.toStdString();
    EXPECT_THAT(guardada.saida, Contem(QString(LeArquivo(pasta + "caixa/simuladores/sefaz/endereco")).trimmed()));
    EXPECT_EQ(linhas("SELECT nome FROM estoque WHERE codigo = 1"), QStringList{"TYPED TODAY"});
    EXPECT_EQ(linhas("SELECT count(*) FROM cliente"), pessoas);
}

} // namespace
