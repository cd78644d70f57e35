/*
 * Starts pdv as a child process, passes it the fault through environment variables, and splits its
 * standard output into lines.
 */
#include "app/support/PdvComPane.h"

#include "support/Teste.h"

#include <QProcess>

#include <csignal>

QStringList ExecutaPdvComPane(Pane pane, int ponto, const QString& variavel, const QString& valor)
{
    QProcessEnvironment ambiente = QProcessEnvironment::systemEnvironment();
    ambiente.insert("LD_PRELOAD", ProgramaNosso("libcaixa_automatico.so"));
    // AddressSanitizer otherwise refuses to start when a preloaded library comes before its
    // runtime.
    ambiente.insert("ASAN_OPTIONS", "verify_asan_link_order=0");
    ambiente.insert("PDV_TESTE_PANE", QString::number(int(pane)));
    ambiente.insert("PDV_TESTE_PONTO", QString::number(ponto));
    ambiente.insert(variavel, valor);
    QProcess pdv;
    pdv.setProcessEnvironment(ambiente);
    pdv.start(ProgramaNosso("pdv"), QStringList());
    EXPECT_TRUE(pdv.waitForFinished(60'000)) << "the program hangs";
    // After a kill, exitCode holds the signal's number, so SIGKILL counts as an expected end.
    if (pdv.exitCode() != 0 && pdv.exitCode() != SIGKILL)
        std::cout << pdv.readAllStandardError().constData();
    return QString(pdv.readAllStandardOutput()).split('\n', Qt::SkipEmptyParts);
}
