/*
 * Packs and unpacks zip archives with libzip and gzip data with zlib, wholly in memory except for
 * `ExtraiZip`, which reads and writes files. Unpacking goes through `leTudo`, which pulls blocks
 * from a callback and stops content that grows past a limit. Library handles sit in owning
 * pointers or scope guards, so an exception releases them. libzip counts references to its
 * sources, and the code adds one wherever an archive takes a source that a local pointer also
 * frees.
 */
#include "platform/Zip.h"

#include "platform/Arquivos.h"
#include "platform/Erro.h"

#define ZLIB_CONST
#include <zip.h>
#include <zlib.h>

namespace {

// 1 GiB, the most that one call may unpack.
constexpr qsizetype maiorConteudo = 1 << 30;
// Adding 16 to the window size makes zlib use the gzip header and trailer instead of its own.
constexpr int janelaGzip = MAX_WBITS + 16;

using Fonte = std::unique_ptr<zip_source_t, decltype(&zip_source_free)>;
using Pacote = std::unique_ptr<zip_t, decltype(&zip_discard)>;

void exigeIntegro(bool integro)
{
    if (!integro)
        throw Erro("O arquivo compactado é inválido ou está danificado.");
}

void exigeCompactado(bool compactou)
{
    if (!compactou)
        throw Erro("Falha ao compactar os arquivos.");
}

Fonte fonteDe(const QByteArray& bytes)
{
    // The zero leaves the bytes in the caller's hands: they are not copied, and must outlive the
    // source.
    return {zip_source_buffer_create(bytes.constData(), bytes.size(), 0, nullptr), zip_source_free};
}

/// The archive takes a reference of its own to the source.
Pacote abre(const Fonte& fonte, int modo)
{
    Pacote pacote(zip_open_from_source(fonte.get(), modo, nullptr), zip_discard);
    exigeIntegro(pacote != nullptr);
    // Only after a successful opening, since a failed one takes no reference and this one would
    // leak.
    zip_source_keep(fonte.get());
    return pacote;
}

/// Reads to the very end, which is where a checksum is verified.
QByteArray leTudo(const std::function<qint64(char* destino, size_t capacidade)>& le, qsizetype limite = maiorConteudo)
{
    QByteArray conteudo;
    char bloco[1 << 16];
    while (const qint64 lidos = le(bloco, sizeof bloco)) {
        // The callback gives 0 at the end and a negative number on failure, which enters the loop
        // and throws here. The size is tested before the block is kept.
        exigeIntegro(lidos > 0 && conteudo.size() + lidos <= limite);
        conteudo.append(bloco, lidos);
    }
    return conteudo;
}

QByteArray leEntrada(zip_t* pacote, zip_int64_t indice, qsizetype limite)
{
    const std::unique_ptr<zip_file_t, decltype(&zip_fclose)> entrada(zip_fopen_index(pacote, indice, 0), zip_fclose);
    exigeIntegro(entrada != nullptr);
    return leTudo([&](char* destino, size_t capacidade) { return zip_fread(entrada.get(), destino, capacidade); },
                  limite);
}

QString nomeDaEntrada(zip_t* pacote, zip_int64_t indice)
{
    // Backslashes are turned first, so the tests below know a single separator.
    const QString nome = QString::fromUtf8(zip_get_name(pacote, indice, ZIP_FL_ENC_GUESS)).replace(u'\\', u'/');
    // Refuses absolute paths, drive letters such as "C:" and ".." as a whole part of the path;
    // "a..b.txt" passes.
    if (nome.isEmpty() || nome.startsWith(u'/') || nome.mid(1, 1) == ":" || nome.split(u'/').contains(".."))
        throw Erro("O arquivo compactado contém um caminho inválido: " + nome);
    return nome;
}

std::optional<QString> nomePedido(const QString& nome, const QStringList& somente)
{
    // Without a list, entries ending in "/" are folders and are skipped.
    if (somente.isEmpty())
        return nome.endsWith(u'/') ? std::nullopt : std::optional(nome);
    for (const QString& pedido : somente) {
        if (pedido.compare(nome, Qt::CaseInsensitive) == 0)
            return pedido;
    }
    return std::nullopt;
}

void aponta(z_stream& fluxo, QByteArrayView entrada)
{
    // Only points at the input, which must stay alive until the stream is done.
    fluxo.next_in = reinterpret_cast<const Bytef*>(entrada.data());
    fluxo.avail_in = static_cast<uInt>(entrada.size());
}

} // namespace

QByteArray CompactaZip(const ConteudoZip& arquivos)
{
    // libzip writes no archive without entries. These 22 bytes are the end record, which alone
    // makes a valid empty zip.
    if (arquivos.isEmpty())
        return QByteArray("PK\5\6").append(18, '\0');
    const Fonte saida = fonteDe({});
    Pacote pacote = abre(saida, ZIP_TRUNCATE);
    for (auto arquivo = arquivos.begin(); arquivo != arquivos.end(); ++arquivo) {
        const Fonte conteudo = fonteDe(arquivo.value());
        const zip_int64_t indice =
            zip_file_add(pacote.get(), qUtf8Printable(arquivo.key()), conteudo.get(), ZIP_FL_ENC_UTF_8);
        exigeCompactado(indice >= 0);
        // The archive owns the source once added, and the local pointer frees it too, so each
        // needs a reference.
        zip_source_keep(conteudo.get());
        // The library's default is the slowest level, for a file hardly smaller.
        zip_set_file_compression(pacote.get(), indice, ZIP_CM_DEFLATE, 6);
    }
    // A failed close leaves the archive open for its pointer to discard. A successful one frees
    // it, so the pointer must let go before anything else can throw.
    exigeCompactado(zip_close(pacote.get()) == 0);
    std::ignore = pacote.release();
    // The source outlives the archive thanks to the reference taken in `abre`, and now holds the
    // finished bytes.
    exigeCompactado(zip_source_open(saida.get()) == 0);
    return leTudo([&](char* destino, size_t capacidade) { return zip_source_read(saida.get(), destino, capacidade); });
}

ConteudoZip LeZip(const QByteArray& zip, const QStringList& somente)
{
    exigeIntegro(!zip.isEmpty());
    // The temporary source pointer dies on this line; the archive's reference keeps the source,
    // which still reads from `zip`.
    const Pacote pacote = abre(fonteDe(zip), ZIP_RDONLY);
    ConteudoZip arquivos;
    // One allowance for the whole archive: after an entry of 300 MiB, 724 MiB remain for the rest.
    qsizetype limite = maiorConteudo;
    for (zip_int64_t i = 0; i < zip_get_num_entries(pacote.get(), 0); ++i) {
        // The name is checked before the filter, so a bad path is refused even in an entry nobody
        // asked for. A repeated name keeps the later content.
        if (const auto nome = nomePedido(nomeDaEntrada(pacote.get(), i), somente))
            limite -= arquivos.insert(*nome, leEntrada(pacote.get(), i, limite))->size();
    }
    return arquivos;
}

QStringList ExtraiZip(const QString& arquivo, const QString& pasta, const QStringList& somente)
{
    const ConteudoZip arquivos = LeZip(LeArquivo(arquivo), somente);
    QStringList extraidos;
    for (auto entrada = arquivos.begin(); entrada != arquivos.end(); ++entrada) {
        extraidos << QDir(pasta).filePath(entrada.key());
        GravaArquivo(extraidos.last(), entrada.value());
    }
    return extraidos;
}

QByteArray CompactaGzip(QByteArrayView dados)
{
    z_stream fluxo{};
    exigeCompactado(deflateInit2(&fluxo, Z_DEFAULT_COMPRESSION, Z_DEFLATED, janelaGzip, 8, Z_DEFAULT_STRATEGY) == Z_OK);
    const auto encerra = qScopeGuard([&] { deflateEnd(&fluxo); });
    // `deflateBound` gives the worst case, so one call to `deflate` is enough to finish.
    QByteArray gzip(deflateBound(&fluxo, dados.size()), Qt::Uninitialized);
    aponta(fluxo, dados);
    fluxo.next_out = reinterpret_cast<Bytef*>(gzip.data());
    fluxo.avail_out = static_cast<uInt>(gzip.size());
    exigeCompactado(deflate(&fluxo, Z_FINISH) == Z_STREAM_END);
    return gzip.first(fluxo.total_out);
}

QByteArray DescompactaGzip(QByteArrayView gzip)
{
    z_stream fluxo{};
    exigeIntegro(inflateInit2(&fluxo, janelaGzip) == Z_OK);
    const auto encerra = qScopeGuard([&] { inflateEnd(&fluxo); });
    aponta(fluxo, gzip);
    return leTudo([&](char* destino, size_t capacidade) -> qint64 {
        fluxo.next_out = reinterpret_cast<Bytef*>(destino);
        fluxo.avail_out = static_cast<uInt>(capacidade);
        const int estado = inflate(&fluxo, Z_NO_FLUSH);
        // Z_OK with room left in the block means that the input ran out before its end, so a
        // truncated file fails. After the end, a further call gives Z_STREAM_END with no bytes,
        // and that 0 stops `leTudo`.
        const bool avancou = estado == Z_STREAM_END || (estado == Z_OK && fluxo.avail_out == 0);
        return avancou ? static_cast<qint64>(capacidade - fluxo.avail_out) : -1;
    });
}
