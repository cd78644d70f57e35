// These take the place of the C library's calls in the till's process, and in all that it links.

#include "Pane.h"

#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <cstdlib>
#include <string>
#include <utility>

namespace {

Pane pane = Pane::Nenhuma;
int pontosAtePane = 0;

bool emPane(Pane tipo)
{
    return pane == tipo && pontosAtePane == 0;
}

/// Passes one point at which that fault may strike; true once it has.
bool ponto(Pane tipo)
{
    if (pane == tipo && pontosAtePane > 0 && --pontosAtePane == 0)
        Relata("pane");
    return emPane(tipo);
}

void pontoDeMorte()
{
    if (ponto(Pane::Morte))
        raise(SIGKILL);
}

bool semEspaco(int descritor)
{
    struct stat estado {};
    const bool cheio = fstat(descritor, &estado) == 0 && S_ISREG(estado.st_mode)
        && (ponto(Pane::DiscoCheio) || ponto(Pane::DiscoCheioAteOAviso) || ponto(Pane::DiscoCheioAteOProximo));
    if (cheio)
        errno = ENOSPC;
    return cheio;
}

/// The tests' database is the only peer on a Unix socket.
bool doServidor(int soquete)
{
    sockaddr_storage endereco{};
    socklen_t tamanho = sizeof endereco;
    return getsockname(soquete, reinterpret_cast<sockaddr*>(&endereco), &tamanho) == 0 && endereco.ss_family == AF_UNIX;
}

} // namespace

void ArmaPane()
{
    static bool armada = false;
    if (std::exchange(armada, true))
        return;
    pontosAtePane = atoi(getenv("PDV_TESTE_PONTO"));
    pane = Pane(atoi(getenv("PDV_TESTE_PANE")));
}

bool Conserta(Pane tipo)
{
    if (!emPane(tipo))
        return false;
    pane = Pane::Nenhuma;
    return true;
}

void Relata(const char* linha)
{
    const std::string texto = std::string(linha) + '\n';
    syscall(SYS_write, STDOUT_FILENO, texto.data(), texto.size());
}

extern "C" {

int fsync(int)
{
    // What a killed process wrote is kept anyway, so the wait for the disk is spared.
    pontoDeMorte();
    return 0;
}

int fdatasync(int descritor)
{
    return fsync(descritor);
}

int renameat2(int pastaAntiga, const char* antigo, int pastaNova, const char* novo, unsigned opcoes) noexcept
{
    const int resultado = int(syscall(SYS_renameat2, pastaAntiga, antigo, pastaNova, novo, opcoes));
    pontoDeMorte();
    return resultado;
}

ssize_t write(int descritor, const void* bytes, size_t tamanho)
{
    return semEspaco(descritor) ? -1 : syscall(SYS_write, descritor, bytes, tamanho);
}

ssize_t pwrite(int descritor, const void* bytes, size_t tamanho, off_t posicao)
{
    return semEspaco(descritor) ? -1 : syscall(SYS_pwrite64, descritor, bytes, tamanho, posicao);
}

ssize_t send(int soquete, const void* bytes, size_t tamanho, int opcoes)
{
    const bool aoServidor = doServidor(soquete);
    const bool commit = std::string_view(static_cast<const char*>(bytes), tamanho).find("COMMIT") != std::string::npos;
    if (aoServidor && ponto(Pane::SemServidor))
        shutdown(soquete, SHUT_RDWR);
    else if (aoServidor && commit && ponto(Pane::SemServidor))
        shutdown(soquete, SHUT_RD);
    const ssize_t enviados = sendto(soquete, bytes, tamanho, opcoes, nullptr, 0);
    if (commit || !aoServidor)
        pontoDeMorte();
    return enviados;
}

} // extern "C"
