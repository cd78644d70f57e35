/*
 * Runs pdv-transmitter as a child process over a temporary folder and deals with it through files.
 * The constructor makes the folders and points the settings at them; starting the process is left
 * to `liga`. A mode is requested in one file and acknowledged in another, while results are read
 * from the files that the programs write.
 */
#include "nfe/support/TransmissorDeTeste.h"

#include "core/Configuracao.h"
#include "platform/Arquivos.h"
#include "support/Teste.h"

#include <QThread>

namespace {

QStringList linhasSeHouver(const QString& arquivo)
{
    // A file not yet written counts as empty, so polling may begin before the other program
    // creates it.
    return QFileInfo::exists(arquivo) ? QString::fromUtf8(LeArquivo(arquivo)).split(u'\n', Qt::SkipEmptyParts)
                                      : QStringList();
}

void esperaPor(const QString& oQue, const std::function<bool()>& condicao)
{
    // The condition is tried before the deadline is checked, every 10 ms for up to 120 s.
    for (const QDeadlineTimer prazo(120'000); !condicao(); QThread::msleep(10)) {
        if (prazo.hasExpired())
            throw Erro("Gave up waiting for " + oQue);
    }
}

} // namespace

TransmissorDeTeste::TransmissorDeTeste()
{
    for (const QString& pasta : {envio(), retorno(), backup()})
        CriaPasta(pasta);
    GravaConfig({{"NfeInstal", m_pasta.path()},
                 {"NfeEnvio", envio()},
                 {"NfeRetorno", retorno()},
                 {"NfeBackup", backup()},
                 {"NfeUnidanfe", ProgramaNosso("pdv-danfe")}});
}

TransmissorDeTeste::~TransmissorDeTeste()
{
    desliga();
}

void TransmissorDeTeste::liga()
{
    desliga();
    // A "normal" left by the previous process would satisfy the wait below before the new one had
    // answered, so it goes once the old process has ended.
    QFile::remove(arquivo("pronto"));
    m_processo.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    m_processo.start(ProgramaNosso("pdv-transmitter"), {m_pasta.path()});
    if (!m_processo.waitForStarted())
        throw Erro("pdv-transmitter did not start: " + m_processo.errorString());
    normal();
}

void TransmissorDeTeste::desliga()
{
    m_processo.kill();
    m_processo.waitForFinished();
}

void TransmissorDeTeste::modo(const QString& nome)
{
    GravaArquivo(arquivo("modo"), nome.toUtf8());
    // The answer must be exactly this one line, so the mode's name can't be empty or contain a
    // line break.
    esperaPor("pdv-transmitter", [&] { return linhasSeHouver(arquivo("pronto")) == QStringList{nome}; });
}

QStringList TransmissorDeTeste::assentos(const QString& tipo) const
{
    QStringList chaves;
    for (const QString& linha : linhasSeHouver(arquivo("sefaz/livro.tsv"))) {
        if (linha.startsWith(tipo))
            chaves << linha.section(u'\t', 1, 1);
    }
    return chaves;
}

QList<QStringList> TransmissorDeTeste::danfes(int esperados) const
{
    const QString registro = PastaSistema() + "danfe.log";
    // More calls than expected also end the wait, and all of them are returned.
    esperaPor("pdv-danfe", [&] { return linhasSeHouver(registro).size() >= esperados; });
    QList<QStringList> chamadas;
    for (const QString& linha : linhasSeHouver(registro))
        chamadas << linha.split(u'\t');
    return chamadas;
}
