/*
 * Writes the log line of an exception while it is being constructed, before any handler runs, with
 * the time, the thread, the class name and the message.
 */
#include "nfce/document/Excecoes.h"

#include "nfce/document/IDfeUtilitarios.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"

#include <unistd.h>

EDfeException::EDfeException(const QString& mensagem, const QString& diretorioLog)
    : EDfeException(mensagem, diretorioLog, {"EDfeException", ""})
{
}

EDfeException::EDfeException(const QString& mensagem, const QString& diretorioLog, Origem origem)
    : Erro(mensagem)
{
    // An empty file name marks a kind that is not logged. The public constructor passes one, so a
    // plain EDfeException leaves no line.
    if (!*origem.NomeArquivoLog)
        return;
    const QString linha =
        QString("[%1] %2 - %3 : %4")
            .arg(Agora().toString("dd/MM/yyyy hh:mm:ss:zzz"), QString::number(gettid()), origem.classe, mensagem);
    try {
        IDfeUtilitarios::AppendLine(linha,
                                    (diretorioLog.isEmpty() ? PastaSistema() : diretorioLog) + origem.NomeArquivoLog);
    } catch (const Erro&) {
        // A full disk must not hide the failure that was being logged.
    }
}
