/*
 * Adds, changes and deletes the rows of one table, first in memory. Each write takes hold of the
 * file, keeps the old bytes for undoing and the new ones as pending, and updates the indexes at
 * once. When the outermost group is confirmed, `PastaDbf` asks for `preparaGravacao`, journals the
 * result and only then calls `aplica`; `solta` ends the hold. `sincroniza` may come much later,
 * but must come before the journal is emptied.
 */
#include "platform/dbase/ArquivoDbf.h"

namespace {

bool vivo(const QByteArray& bytes)
{
    return bytes.startsWith(FormatoDbf::registroVivo);
}

} // namespace

void ArquivoDbf::acrescenta(LinhaDbf& linha)
{
    GrupoDeGravacao grupo(m_pasta);
    prende();
    // Counted only after `prende`, which may open the file anew.
    const int registro = total();
    anota(registro, {}, m_formato->escreve(m_formato->emBranco(), linha));
    grupo.confirma();
    // Set only after the group is confirmed, so that a failed addition leaves the row marked as it
    // was.
    linha.registro = registro;
    linha.geracao = geracaoDe(registro);
}

void ArquivoDbf::regrava(const LinhaDbf& linha)
{
    GrupoDeGravacao grupo(m_pasta);
    const QByteArray antes = atual(linha);
    anota(linha.registro, antes, m_formato->escreve(antes, linha));
    grupo.confirma();
}

void ArquivoDbf::exclui(const LinhaDbf& linha)
{
    GrupoDeGravacao grupo(m_pasta);
    const QByteArray antes = atual(linha);
    // Only the mark changes, so the other rows keep their numbers.
    anota(linha.registro, antes, FormatoDbf::registroApagado + antes.sliced(1));
    grupo.confirma();
}

void ArquivoDbf::prende()
{
    while (!m_presa) {
        abre();
        if (m_arquivo->trava()) {
            // Whoever held it may have written to it just before letting go.
            m_presa = CarimboDe(m_caminhoNativo) == m_carimbo;
        } else if (!m_pasta.insisteNaTabelaPresa || !m_pasta.insisteNaTabelaPresa(m_nome)) {
            throw Erro(QString("A tabela \"%1\" está em uso por outro programa.").arg(m_nome));
        }
    }
}

void ArquivoDbf::solta()
{
    m_pendentes.clear();
    // Every table of the folder is released at the end of a group, including those that were never
    // held.
    if (std::exchange(m_presa, false))
        m_arquivo->destrava();
}

QByteArray ArquivoDbf::atual(const LinhaDbf& linha)
{
    prende();
    const bool existe = linha.registro >= 0 && linha.registro < total() && m_vivos[linha.registro];
    // The number alone is not enough: undoing an addition frees it for the next row.
    if (!existe || linha.geracao != geracaoDe(linha.registro))
        throw Erro(QString("O registro não existe mais na tabela \"%1\".").arg(m_nome));
    return bytesDe(linha.registro);
}

// The old bytes go into `m_pendentes` first because `troca` looks there for what to take out of
// the indexes. They are empty for an added record.
void ArquivoDbf::anota(int registro, const QByteArray& antes, const QByteArray& depois)
{
    if (antes == depois)
        return;
    // With the old bytes at hand, undoing never has to read the disk.
    m_pendentes[registro] = antes;
    m_pasta.m_anteriores.push_back({this, registro, antes});
    troca(registro, depois);
}

/// Empty bytes take away the last record.
void ArquivoDbf::troca(int registro, const QByteArray& bytes)
{
    // Has to come before `m_pendentes` changes, as it needs the old bytes.
    reindexa(registro, m_pendentes[registro], bytes);
    m_ordens.clear();
    if (bytes.isEmpty()) {
        m_pendentes.erase(registro);
        // Right only for the last record, which holds because changes are undone from the newest
        // back.
        m_vivos.pop_back();
        ++m_desfeitos[registro];
        return;
    }
    m_pendentes[registro] = bytes;
    m_vivos.resize(std::max(total(), registro + 1));
    m_vivos[registro] = vivo(bytes);
}

void ArquivoDbf::reindexa(int registro, const QByteArray& antes, const QByteArray& depois)
{
    for (auto& [coluna, chaves] : m_indices) {
        // A deleted or empty record has no key, so adding, deleting and undoing all reduce to a
        // key that appears or goes.
        const auto antiga = vivo(antes) ? std::optional(m_formato->chave(antes, coluna)) : std::nullopt;
        const auto nova = vivo(depois) ? std::optional(m_formato->chave(depois, coluna)) : std::nullopt;
        if (antiga == nova)
            continue;
        if (antiga) {
            auto& linhas = chaves[*antiga];
            // Each list is kept sorted by row number, which this search and the insertion below
            // rely on.
            const auto lugar = std::ranges::equal_range(linhas, registro);
            linhas.erase(lugar.begin(), lugar.end());
            if (linhas.empty())
                chaves.erase(*antiga);
        }
        if (nova) {
            auto& linhas = chaves[*nova];
            linhas.insert(std::ranges::lower_bound(linhas, registro), registro);
        }
    }
}

AlteracoesDaTabela ArquivoDbf::preparaGravacao()
{
    AlteracoesDaTabela tabela{nomeDoArquivo(), LeiauteDe(*m_arquivo), {}};
    for (const auto& [registro, bytes] : m_pendentes)
        tabela.alteracoes.push_back({m_formato->posicaoDe(registro), bytes});
    if (total() > m_noArquivo) {
        // The room is taken first, as end-of-file marks, so that a full disk shows before the group counts.
        const qint64 inicio = m_formato->posicaoDe(m_noArquivo);
        // With a header of 129 bytes, records of 20, 3 in the file and 5 in all, this writes 41
        // bytes from 189: two records and the final mark.
        m_arquivo->escreve(inicio, QByteArray(m_formato->posicaoDe(total()) + 1 - inicio, FormatoDbf::fimDeArquivo));
        // The last change must be that of the last record for the mark to land behind it, so this
        // goes before the row count is appended.
        tabela.alteracoes.back().bytes += FormatoDbf::fimDeArquivo;
        tabela.alteracoes.push_back({FormatoDbf::posicaoContagem, FormatoDbf::contagem(total())});
    }
    return tabela;
}

void ArquivoDbf::aplica(const std::vector<AlteracaoDbf>& alteracoes)
{
    // Set before writing, so that a write that fails halfway still leaves the table due for a
    // sync.
    m_porSincronizar = true;
    for (const auto& alteracao : alteracoes)
        m_arquivo->escreve(alteracao.posicao, alteracao.bytes);
    m_noArquivo = total();
    // Taken after our own writes, or `prende` would see them as another program's.
    m_carimbo = m_arquivo->carimbo();
}

void ArquivoDbf::sincroniza()
{
    if (m_porSincronizar && CarimboDe(m_caminhoNativo))
        Descritor(m_caminho).sincroniza();
    m_porSincronizar = false;
}
