/*
 * Defines pwrite, ftruncate and fdatasync in place of the C library's, so that a test's watcher
 * can make disk operations fail. Each asks the watcher, if one is set, and then either fails with
 * its error or makes the system call directly. The watcher is a single global, so a second
 * instance replaces the first.
 */
#include "offline/DiscoVigiado.h"

#include <QFile>

#include <sys/syscall.h>
#include <unistd.h>

namespace {

DiscoVigiado::Vigia vigiaAtual;

bool recusada(int descritor, bool sincroniza)
{
    // The watcher's own use of the disk is not watched.
    DiscoVigiado::Vigia vigia = std::exchange(vigiaAtual, nullptr);
    // The watcher's answer is an errno value, with 0 letting the operation through.
    const int erro = vigia ? vigia({sincroniza, QFile::symLinkTarget(QString("/proc/self/fd/%1").arg(descritor))}) : 0;
    vigiaAtual = std::move(vigia);
    errno = erro;
    return erro != 0;
}

} // namespace

DiscoVigiado::DiscoVigiado(Vigia vigia)
{
    vigiaAtual = std::move(vigia);
}

DiscoVigiado::~DiscoVigiado()
{
    vigiaAtual = nullptr;
}

extern "C" ssize_t pwrite(int descritor, const void* bytes, size_t quantos, off_t posicao)
{
    // Half the bytes go out before the watcher is asked, so a refused write of 4096 leaves 2048
    // behind, as a torn write would; an accepted one is then written whole from the same position.
    if (vigiaAtual)
        syscall(SYS_pwrite64, descritor, bytes, quantos / 2, posicao);
    return vigiaAtual && recusada(descritor, false) ? -1 : syscall(SYS_pwrite64, descritor, bytes, quantos, posicao);
}

extern "C" int ftruncate(int descritor, off_t tamanho) noexcept
{
    return vigiaAtual && recusada(descritor, false) ? -1 : int(syscall(SYS_ftruncate, descritor, tamanho));
}

extern "C" int fdatasync(int descritor)
{
    return vigiaAtual && recusada(descritor, true) ? -1 : int(syscall(SYS_fdatasync, descritor));
}
