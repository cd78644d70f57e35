/*
 * Prepares the ground for a test: values that print readably in failures, a temporary program
 * folder, and a way to run outside programs. The constructor points the environment at the new
 * folder and then loads the configuration. Clock, session, screens and hooks belong to the whole
 * process, so the destructor resets them for the next test. Dates and fractions print through the
 * overloads for text and currency.
 */
#include "support/Teste.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "core/Telas.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"

#include <QCoreApplication>
#include <QProcess>

void PrintTo(const QString& texto, std::ostream* saida)
{
    *saida << '"' << texto.toStdString() << '"';
}

void PrintTo(const QByteArray& bytes, std::ostream* saida)
{
    *saida << testing::PrintToString(bytes.toStdString());
}

void PrintTo(const QDate& data, std::ostream* saida)
{
    PrintTo(FormataData(data), saida);
}

void PrintTo(const QDateTime& momento, std::ostream* saida)
{
    PrintTo(FormataDataHora(momento), saida);
}

void PrintTo(const Currency& valor, std::ostream* saida)
{
    *saida << valor.texto().toStdString();
}

void PrintTo(const Fracao& valor, std::ostream* saida)
{
    PrintTo(Currency(valor), saida);
}

Teste::Teste()
    : m_raiz("/tmp/pdv-teste-XXXXXX")
    , pasta(m_raiz.filePath("pdv/"))
{
    // The folder and the variables come before Carrega, so that loading meets this test's settings
    // and not the previous one's.
    CriaPasta(pasta);
    qputenv("PDV_DIR", pasta.toUtf8());
    qputenv("TMPDIR", m_raiz.path().toUtf8());
    qunsetenv("PATHSERVIDOR");
    qunsetenv("PATHONLINE");
    tConfig::Carrega();
}

Teste::~Teste()
{
    RestauraRelogio();
    SessaoAtual() = {};
    TelasRegistradas().clear();
    DefineUsuariosOffLine({});
    DefineReacaoAConexaoPerdida({});
    qunsetenv("TMPDIR");
}

QString Teste::falhaDe(const std::function<void()>& operacao)
{
    // Earlier steps may have left messages, so only one added by this operation counts; a failure
    // that shows none gives a null string.
    const qsizetype jaVistas = operador.mensagens.size();
    if (Protege(operacao))
        ADD_FAILURE() << "The operation did not fail.";
    return operador.mensagens.size() > jaVistas ? operador.mensagens.last() : QString();
}

Execucao Executa(const QString& programa, const QStringList& argumentos, const QByteArray& entrada)
{
    QProcess processo;
    processo.start(programa, argumentos);
    processo.write(entrada);
    // Without this, a program that reads its input to the end would go on waiting for more.
    processo.closeWriteChannel();
    if (!processo.waitForFinished(120'000))
        ADD_FAILURE() << programa.toStdString() << ": " << processo.errorString().toStdString();
    // QProcess gives UnknownError when nothing went wrong. A failed start, a timeout or a crash
    // yields -1 in place of an exit code.
    const bool terminou = processo.error() == QProcess::UnknownError && processo.exitStatus() == QProcess::NormalExit;
    return {.codigo = terminou ? processo.exitCode() : -1,
            .saida = QString::fromUtf8(processo.readAllStandardOutput()),
            .erros = QString::fromUtf8(processo.readAllStandardError())};
}

QString ProgramaNosso(const QString& nome)
{
    return QCoreApplication::applicationDirPath() + u'/' + nome;
}
