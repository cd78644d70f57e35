/*
 * Runs the demonstration shop in a child process and the program itself in this one, both on the
 * same folder and database.
 */
#include "app/support/TesteComLojaDoRun.h"

#include "core/Configuracao.h"
#include "fiscal_devices/forms/FormLoginPaf.h"
#include "support/Tela.h"

void TesteComLojaDoRun::SetUp()
{
    // The shop, and so its simulators, stay until the command's input ends.
    m_loja.start("env", abrindoALoja({"sh", "-c", "echo SHOP-OPEN; cat"}));
    // The marker may arrive split over several reads, so the output is gathered until it holds the
    // whole word.
    for (QByteArray saida; !saida.contains("SHOP-OPEN"); saida += m_loja.readAllStandardOutput())
        ASSERT_TRUE(m_loja.waitForReadyRead(200'000)) << m_loja.readAllStandardError().toStdString();
    qputenv("PDV_DIR", pastaDoCaixa.toUtf8());
    QDir::setCurrent(pastaDoCaixa);
    tConfig::Carrega();
    tela::aoAbrir<TFormLoginPaf>([](auto&) { tela::digita("1\n1234\n"); });
    ASSERT_TRUE(programa.parte());
}

QStringList TesteComLojaDoRun::abrindoALoja(const QStringList& comando) const
{
    const QDir construcao(QFileInfo(QCoreApplication::applicationDirPath()).path());
    return QStringList{"PDV_DATABASE=" + endereco.nome, "PRESET=" + construcao.dirName(),
                       construcao.filePath("../../scripts/demo-till"), QDir::cleanPath(pastaDoCaixa)}
    + comando;
}

void TesteComLojaDoRun::fechaALoja()
{
    // The child's last command is cat, which ends with its input, so closing the channel is what
    // lets the shop close.
    m_loja.closeWriteChannel();
    m_loja.waitForFinished();
}
