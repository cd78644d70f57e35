/*
 * Loads a table from disk into memory and reloads it whenever the file's stamp stops matching the
 * one remembered. A load reads the header, then the mark of each row, then mends the end of the
 * file, and takes the new stamp last. A missing file is first created empty. A table lacking
 * columns is rewritten whole, and the load starts over on the result. Compaction uses the same
 * rewrite, because that copies only live rows.
 */
#include "platform/Arquivos.h"
#include "platform/dbase/ArquivoDbf.h"

#include <QFile>

namespace {

/// The header's flag that says another program keeps an index file beside the table.
constexpr int posicaoIndiceDeProducao = 28;

/// Room that was set aside for a row, or that a power cut left unwritten.
bool soEnchimento(QByteArrayView bytes)
{
    return std::ranges::all_of(bytes, [](char byte) { return byte == FormatoDbf::fimDeArquivo || byte == '\0'; });
}

/// We keep no index file, so another program's would go stale with our first write.
void DesligaIndiceProducaoDbf(Descritor& tabela, const QString& semExtensao)
{
    const QByteArray desligado(1, '\0');
    // Leaving an already cleared flag alone keeps a load from changing the file, and so its stamp,
    // for nothing.
    if (tabela.le(posicaoIndiceDeProducao, 1) == desligado)
        return;
    tabela.escreve(posicaoIndiceDeProducao, desligado);
    for (const char* extensao : {".mdx", ".MDX"})
        QFile::remove(semExtensao + extensao);
}

} // namespace

void ArquivoDbf::abre()
{
    if (m_presa)
        return;
    m_pasta.recuperaSePreciso();
    const auto carimbo = CarimboDe(m_caminhoNativo);
    // With an equal stamp the marks, indexes and orders still hold. Only the descriptor, which
    // fecha may have closed, has to be opened again.
    if (carimbo && carimbo == m_carimbo) {
        if (!m_arquivo)
            m_arquivo.emplace(m_caminho);
        return;
    }
    esquece();
    if (!carimbo)
        GravaArquivo(m_caminho, FormatoDbf(m_nome, m_colunas).arquivo({}));
    carrega();
    // Reached only when the load did not throw, so it also clears a suspicion left by an
    // unreadable row.
    m_suspeita = !carimbo;
}

bool ArquivoDbf::suspeita()
{
    try {
        abre();
        return m_suspeita;
    } catch (const TabelaDanificada&) {
        return true;
    }
}

void ArquivoDbf::fecha()
{
    if (!m_pasta.emGrupo())
        m_arquivo.reset();
}

void ArquivoDbf::esquece()
{
    // m_identidade and m_geracao are kept on purpose: carrega compares the first to learn whether
    // another file has taken this path.
    m_arquivo.reset();
    m_carimbo.reset();
    m_vivos.clear();
    m_indices.clear();
    m_ordens.clear();
}

void ArquivoDbf::carrega()
{
    m_arquivo.emplace(m_caminho);
    const CarimboArquivo carimbo = m_arquivo->carimbo();
    if (std::exchange(m_identidade, carimbo.identidade) != carimbo.identidade)
        ++m_geracao;
    m_formato.emplace(m_nome, m_colunas,
                      m_arquivo->le(0, std::min<qint64>(carimbo.tamanho, FormatoDbf::maiorCabecalho)));
    leMarcas(carimbo.tamanho);
    if (!m_formato->completo()) {
        // The journal holds nothing for this file: it was emptied on opening, and we write only to complete tables.
        reescreve(m_formato->completado());
        return;
    }
    reparaFinal(carimbo.tamanho);
    DesligaIndiceProducaoDbf(*m_arquivo, m_pasta.caminho() + m_nome);
    // Taken after the repairs, which change size and time. An earlier stamp would make the next
    // abre load everything again.
    m_carimbo = m_arquivo->carimbo();
}

void ArquivoDbf::leMarcas(qint64 tamanhoArquivo)
{
    // The size decides, not the header's count. With a 129-byte header and 50-byte rows, 300 bytes
    // give 171 / 50 = 3 rows, and the 21 bytes left over are ignored.
    const qint64 inteiros = (tamanhoArquivo - m_formato->tamanhoCabecalho()) / m_formato->tamanhoRegistro();
    bool terminou = false;
    percorreArquivo(inteiros, [&](int registro, QByteArrayView bytes) {
        // After the first place without a valid mark only filler may follow. Data there means
        // damage in the middle, which must be reported before reparaFinal cuts the file at that
        // point.
        if (terminou || !FormatoDbf::marcaValida(bytes.front())) {
            terminou = true;
            if (!soEnchimento(bytes))
                throw TabelaDanificada(m_nome, QString("registro %1 ilegível").arg(registro + 1));
        } else if (bytes.back() == FormatoDbf::fimDeArquivo) {
            terminou = true; // A row written only in part.
        } else {
            m_vivos.push_back(bytes.front() == FormatoDbf::registroVivo);
        }
    });
    m_noArquivo = total();
}

void ArquivoDbf::reparaFinal(qint64 tamanhoArquivo)
{
    const qint64 fim = m_formato->posicaoDe(m_noArquivo);
    const QByteArray marca(1, FormatoDbf::fimDeArquivo);
    if (m_formato->registrosDeclarados() == m_noArquivo && tamanhoArquivo == fim + 1 && m_arquivo->le(fim, 1) == marca)
        return;
    m_arquivo->escreve(fim, marca);
    m_arquivo->trunca(fim + 1);
    m_arquivo->escreve(FormatoDbf::posicaoContagem, FormatoDbf::contagem(m_noArquivo));
    m_arquivo->sincroniza();
}

void ArquivoDbf::reescreve(const FormatoDbf& novo)
{
    QByteArray registros;
    percorreVivos([&](int, QByteArrayView bytes) { registros += novo.converte(bytes, *m_formato); });
    GravaArquivo(m_caminho, novo.arquivo(std::move(registros)));
    // Places shift when deleted rows go: of rows 0, 1 and 2 with 1 deleted, row 2 becomes row 1.
    // Rows read earlier must therefore stop matching.
    ++m_geracao;
    esquece();
    carrega();
}

bool ArquivoDbf::compacta()
{
    if (quantidade() == total())
        return false;
    m_pasta.descarrega();
    abre();
    if (!m_arquivo->trava())
        throw Erro("A tabela não foi aberta em modo exclusivo");
    const auto destrava = qScopeGuard([this] { fecha(); });
    reescreve(m_formato->completado());
    return true;
}
