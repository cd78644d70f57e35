/*
 * Reads, writes, lists and deletes files, and finds the program's own folders, turning failures
 * into Erro. Text lines pass through LeLinhas and GravaLinhas, which convert them and leave the
 * disk work to LeArquivo and GravaArquivo. Replacing a file goes through a temporary one that
 * takes its name only when complete, followed by a sync of the folder.
 */
#include "platform/Arquivos.h"

#include "platform/Erro.h"
#include "platform/Texto.h"

#include <QCryptographicHash>
#include <QDeadlineTimer>
#include <QDirIterator>
#include <QFileInfo>
#include <QSaveFile>
#include <QThread>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

[[noreturn]] void falhaAoGravar(const QFileDevice& arquivo)
{
    throw Erro(QString("Não foi possível gravar o arquivo \"%1\".\n%2").arg(arquivo.fileName(), arquivo.errorString()));
}

bool escreve(QFileDevice& arquivo, QByteArrayView conteudo)
{
    // A short write counts as a failure. The flush hands Qt's buffer to the system, so that a full
    // disk shows up here and a later fsync covers all the bytes.
    return arquivo.write(conteudo.data(), conteudo.size()) == conteudo.size() && arquivo.flush();
}

} // namespace

QString PastaSistema()
{
    // The executable's folder is worked out once, while PDV_DIR is read again at each call.
    static const QString doExecutavel = QFileInfo(QFile::symLinkTarget("/proc/self/exe")).path();
    const QString escolhida = qEnvironmentVariable("PDV_DIR");
    return QDir(escolhida.isEmpty() ? doExecutavel : escolhida).absolutePath() + u'/';
}

QString PastaTemp()
{
    // The first 12 hex digits of the hash tell program folders apart: user 1000 gets a name like
    // "pdv-1000-" and those digits.
    const QByteArray marca = QCryptographicHash::hash(PastaSistema().toUtf8(), QCryptographicHash::Sha256).toHex();
    const QString pasta = QString("%1/pdv-%2-%3").arg(QDir::tempPath(), QString::number(geteuid()), marca.left(12));
    const QByteArray caminho = QFile::encodeName(pasta);
    // The result is ignored because the folder usually exists already; the check below decides.
    // The mode is given at creation, so the folder is never open to others, even briefly.
    mkdir(caminho.constData(), S_IRWXU);

    // The name can be guessed, so another user may have got there first.
    struct stat estado {};
    // lstat does not follow a symbolic link, so a link put in the folder's place is refused. Mode
    // 0700 passes, while 0755 fails on its group and other bits.
    if (lstat(caminho.constData(), &estado) != 0 || !S_ISDIR(estado.st_mode) || estado.st_uid != geteuid()
        || (estado.st_mode & (S_IRWXG | S_IRWXO)))
        throw Erro(QString("Não foi possível usar a pasta temporária \"%1\".").arg(pasta));
    return pasta + u'/';
}

void CriaPasta(const QString& pasta)
{
    if (!QDir().mkpath(pasta))
        throw Erro(QString("Não foi possível criar a pasta \"%1\".").arg(pasta));
}

QByteArray LeArquivo(const QString& arquivo)
{
    QFile origem(arquivo);
    const QByteArray conteudo = origem.open(QIODevice::ReadOnly) ? origem.readAll() : QByteArray();
    // Covers both a failed open and a failed read; an empty file has no error and gives empty
    // contents.
    if (origem.error() != QFile::NoError)
        throw Erro(QString("Não foi possível ler o arquivo \"%1\".\n%2").arg(arquivo, origem.errorString()));
    return conteudo;
}

void GravaArquivo(const QString& arquivo, QByteArrayView conteudo, Leitores leitores)
{
    const QString pasta = QFileInfo(arquivo).absolutePath();
    CriaPasta(pasta);
    QSaveFile destino(arquivo);
    // The order matters: the mode is narrowed before any content goes in, and the content is on
    // disk before commit renames the file. When a step fails, the old file stays as it was.
    const bool gravado = destino.open(QIODevice::WriteOnly)
        && (leitores == Leitores::Todos || fchmod(destino.handle(), S_IRUSR | S_IWUSR) == 0)
        && escreve(destino, conteudo) && fsync(destino.handle()) == 0 && destino.commit();
    if (!gravado)
        falhaAoGravar(destino);
    SincronizaPasta(pasta);
}

void AcrescentaArquivo(const QString& arquivo, QByteArrayView conteudo)
{
    CriaPasta(QFileInfo(arquivo).absolutePath());
    QFile destino(arquivo);
    if (!destino.open(QIODevice::Append) || !escreve(destino, conteudo))
        falhaAoGravar(destino);
}

QStringList LeLinhas(const QString& arquivo)
{
    // A spreadsheet or a telephone marks a text in UTF-8 so; every other text file is in Windows-1252.
    const QByteArray marca = "\xEF\xBB\xBF";
    const QByteArray bytes = LeArquivo(arquivo);
    QString texto = bytes.startsWith(marca) ? QString::fromUtf8(bytes.mid(marca.size())) : De1252(bytes);
    // CR LF goes first, or each would become two breaks. "a\r\nb\rc\n" gives "a", "b", "c" and an
    // empty last item, which is dropped; an empty file ends up with no lines.
    QStringList linhas = texto.replace("\r\n", "\n").replace(u'\r', u'\n').split(u'\n');
    if (linhas.last().isEmpty())
        linhas.removeLast();
    return linhas;
}

void GravaLinhas(const QString& arquivo, const QStringList& linhas, Leitores leitores)
{
    // An empty list gives an empty file, not one blank line, so LeLinhas reads back an empty list.
    GravaArquivo(arquivo, linhas.isEmpty() ? QByteArray() : Para1252(linhas.join("\r\n") + "\r\n"), leitores);
}

void SincronizaPasta(const QString& pasta)
{
    // Some network file systems cannot sync a folder; the file itself is already safe.
    const int descritor = open(QFile::encodeName(pasta).constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descritor >= 0) {
        fsync(descritor);
        close(descritor);
    }
}

void deleteFile2(const QString& arquivo)
{
    const QDeadlineTimer prazo(3s);
    // A file that is gone ends the loop even if remove failed. The deadline is checked only after
    // a failed try, so there is at least one, and the calling thread sleeps between tries.
    while (!QFile::remove(arquivo) && QFileInfo::exists(arquivo)) {
        if (prazo.hasExpired())
            throw Erro(QString("Não foi possível apagar o arquivo \"%1\".").arg(arquivo));
        QThread::msleep(150);
    }
}

QStringList ListaArquivos(const QString& pasta, const QString& mascara, Subpastas subpastas)
{
    QStringList arquivos;
    QDirIterator busca(QDir(pasta).absolutePath(), {mascara}, QDir::Files,
                       subpastas == Subpastas::Sim ? QDirIterator::Subdirectories : QDirIterator::NoIteratorFlags);
    while (busca.hasNext())
        arquivos << busca.next();
    arquivos.sort();
    return arquivos;
}

void ApagaArquivos(const QString& pasta, const QString& mascara, Subpastas subpastas)
{
    // The list is complete before the first deletion, so deleting does not disturb the folder
    // walk. A file that cannot be deleted stops the rest.
    for (const QString& arquivo : ListaArquivos(pasta, mascara, subpastas))
        deleteFile2(arquivo);
}
