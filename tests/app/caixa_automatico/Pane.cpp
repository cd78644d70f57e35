// These take the place of the C library's calls in the till's process, and in all that it links.

#include "Pane.h"

#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <cstdlib>
#include <filesystem>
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
    if (ponto(Pane::Morte) || ponto(Pane::MorteACadaEscrita))
        raise(SIGKILL);
}

void pontoDeEscrita()
{
    if (ponto(Pane::MorteACadaEscrita))
        raise(SIGKILL);
}

bool ehArquivo(int descritor)
{
    struct stat estado {};
    return fstat(descritor, &estado) == 0 && S_ISREG(estado.st_mode);
}

bool naPasta(int descritor, const char* pasta)
{
    std::error_code erro;
    const std::string caminho = std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(descritor), erro);
    return caminho.find(pasta) != std::string::npos;
}

/// What a real printer or card network would keep on its own side, not on the till's disk.
bool deSimulador(int descritor)
{
    return naPasta(descritor, "/simuladores/");
}

bool semEspaco(int descritor)
{
    const bool cheio = ehArquivo(descritor) && !deSimulador(descritor)
        && (ponto(Pane::DiscoCheio) || ponto(Pane::DiscoCheioAteOAviso) || ponto(Pane::DiscoCheioAteOProximo));
    if (cheio)
        errno = ENOSPC;
    return cheio;
}

ssize_t escreveu(int descritor, ssize_t bytes)
{
    if (bytes > 0 && ehArquivo(descritor))
        pontoDeEscrita();
    return bytes;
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

int fsync(int descritor)
{
    // A device's command is one point, just after it took effect, and the answer to a query is none.
    if (deSimulador(descritor) ? !ehArquivo(descritor) : !naPasta(descritor, "/retornoEcf"))
        pontoDeMorte();
    // What a killed process wrote is kept anyway, so the wait for the disk is spared.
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
    return semEspaco(descritor) ? -1 : escreveu(descritor, syscall(SYS_write, descritor, bytes, tamanho));
}

ssize_t pwrite(int descritor, const void* bytes, size_t tamanho, off_t posicao)
{
    return semEspaco(descritor) ? -1 : escreveu(descritor, syscall(SYS_pwrite64, descritor, bytes, tamanho, posicao));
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
    else
        pontoDeEscrita();
    return enviados;
}

} // extern "C"
