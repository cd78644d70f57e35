/*
 * A lock on the program folder decides which process came first, and a small file in the temporary
 * folder carries the call of a later process to the first one's watcher.
 */
#include "core/InstanciaUnica.h"

#include "platform/Arquivos.h"
#include "platform/Erro.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace {

QString arquivoDaCampainha()
{
    return PastaTemp() + "campainha";
}

int abrePastaDoPrograma()
{
    // O_CLOEXEC closes the descriptor in programs started from here, which would otherwise keep
    // the lock alive.
    const int pasta = open(QFile::encodeName(PastaSistema()).constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (pasta < 0)
        throw Erro(QString("Não foi possível abrir a pasta do programa \"%1\".").arg(PastaSistema()));
    return pasta;
}

} // namespace

// Only EWOULDBLOCK means that somebody else holds the folder; where locking fails for another
// reason, the program counts as first.
InstanciaUnica::InstanciaUnica()
    : m_pasta(abrePastaDoPrograma())
    , m_primeira(flock(m_pasta, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK)
{
    // A later process adds one byte, and that change is what the first one is watching for.
    AcrescentaArquivo(arquivoDaCampainha(), m_primeira ? "" : ".");
}

InstanciaUnica::~InstanciaUnica()
{
    close(m_pasta);
}

void InstanciaUnica::aoChamar(std::function<void()> acao)
{
    m_campainha.addPath(arquivoDaCampainha());
    QObject::connect(&m_campainha, &QFileSystemWatcher::fileChanged, std::move(acao));
}
