/*
 * Wraps one POSIX file descriptor so that reads and writes at given offsets either finish in full
 * or throw. The constructor opens the file and the destructor closes it. A failed read, write,
 * truncation or sync ends in falha, which words the message from errno. The same stamp can be
 * taken from a path or from the open file, so the two can be compared.
 */
#include "platform/dbase/Descritor.h"

#include "platform/Erro.h"

#include <QFile>

#include <cstring>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

CarimboArquivo carimboDe(const struct stat& dados)
{
    // The time is in nanoseconds, 2 s and 5 ns making 2000000005, so that a write which keeps the
    // size can still show.
    return {dados.st_ino, dados.st_size, dados.st_mtim.tv_sec * 1'000'000'000 + dados.st_mtim.tv_nsec};
}

} // namespace

std::optional<CarimboArquivo> CarimboDe(const QByteArray& caminho)
{
    struct stat dados;
    if (::stat(caminho.constData(), &dados) == 0)
        return carimboDe(dados);
    // Any other failure says nothing of the file, which must not be taken for missing and made anew.
    if (errno != ENOENT)
        throw Erro(QString("Não foi possível acessar \"%1\": %2").arg(QFile::decodeName(caminho), strerror(errno)));
    return std::nullopt;
}

// Without O_CREAT a missing file is an error. O_CLOEXEC keeps child programs from inheriting the
// descriptor, and with it a lock.
Descritor::Descritor(QString arquivo)
    : m_arquivo(std::move(arquivo))
    , m_numero(::open(QFile::encodeName(m_arquivo).constData(), O_RDWR | O_CLOEXEC))
{
    if (m_numero < 0)
        falha("abrir");
}

Descritor::~Descritor()
{
    ::close(m_numero);
}

CarimboArquivo Descritor::carimbo() const
{
    struct stat dados;
    if (::fstat(m_numero, &dados) != 0)
        falha("ler");
    return carimboDe(dados);
}

QByteArray Descritor::le(qint64 posicao, qsizetype tamanho) const
{
    QByteArray bytes(tamanho, Qt::Uninitialized);
    for (qsizetype feito = 0; feito < tamanho;) {
        // At the end of the file pread returns 0 and leaves errno alone. Setting it first gives
        // falha a reason, and keeps an old EINTR from repeating the loop forever.
        errno = ENODATA;
        const auto lidos = ::pread(m_numero, bytes.data() + feito, tamanho - feito, posicao + feito);
        if (lidos > 0)
            feito += lidos;
        else if (errno != EINTR)
            falha("ler");
    }
    return bytes;
}

void Descritor::escreve(qint64 posicao, QByteArrayView bytes)
{
    // A write may be partial: after 100 of 300 bytes, the next round writes the other 200 at
    // posicao + 100.
    for (qsizetype feito = 0; feito < bytes.size();) {
        errno = ENOSPC;
        const auto gravados = ::pwrite(m_numero, bytes.data() + feito, bytes.size() - feito, posicao + feito);
        if (gravados > 0)
            feito += gravados;
        else if (errno != EINTR)
            falha("gravar");
    }
}

void Descritor::trunca(qint64 tamanho)
{
    if (::ftruncate(m_numero, tamanho) != 0)
        falha("gravar");
}

void Descritor::sincroniza()
{
    if (::fdatasync(m_numero) != 0)
        falha("gravar");
}

bool Descritor::trava()
{
    // On a file system without locks nobody can be holding one.
    return ::flock(m_numero, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

void Descritor::destrava()
{
    ::flock(m_numero, LOCK_UN);
}

void Descritor::falha(const char* acao) const
{
    // errno must still be that of the failed call, so no other system call may come in between.
    const QString motivo = errno == ENOSPC ? "o disco está cheio." : QString::fromLocal8Bit(strerror(errno));
    throw Erro(QString("Não foi possível %1 \"%2\": %3").arg(acao, m_arquivo, motivo));
}
