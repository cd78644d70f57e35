#include "support/Tela.h"

#include <QApplication>
#include <QTemporaryFile>

#include <gmock/gmock.h>

int main(int argc, char** argv)
{
    QTemporaryFile monitor;
    monitor.open();
    monitor.write(
        R"({"screens": [{"name": "monitor", "width": 1920, "height": 1080, "logicalDpi": 96, "logicalBaseDpi": 96, "dpr": 1}]})");
    monitor.flush();
    qputenv("QT_QPA_PLATFORM", "offscreen:configfile=" + monitor.fileName().toUtf8());
    qputenv("TZ", "America/Sao_Paulo");
    // The offscreen platform warns of each thing that only a desktop can do.
    qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString& texto) {
        if (!texto.startsWith("This plugin does not support"))
            std::cerr << texto.toStdString() << std::endl;
    });
    testing::InitGoogleMock(&argc, argv);
    const QApplication aplicacao(argc, argv);
    qputenv("QT_QPA_PLATFORM", "offscreen"); // For the programs that tests start.
    monitor.remove();
    AplicaEstilo();
    tela::vigia();
    return RUN_ALL_TESTS();
}
