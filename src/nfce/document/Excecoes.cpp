#include "nfce/document/Excecoes.h"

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
    if (!*origem.NomeArquivoLog)
        return;
    const QString linha =
        QString("[%1] %2 - %3 : %4\r\n")
            .arg(Agora().toString("dd/MM/yyyy hh:mm:ss:zzz"), QString::number(gettid()), origem.classe, mensagem);
    try {
        AcrescentaArquivo((diretorioLog.isEmpty() ? PastaSistema() : diretorioLog) + origem.NomeArquivoLog,
                          linha.toUtf8());
    } catch (const Erro&) {
        // A full disk must not hide the failure that was being logged.
    }
}
