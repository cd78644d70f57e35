/*
 * Keeps a journal of table changes, so that a group interrupted halfway can be written again.
 * registra appends a group and syncs it, which has to happen before the tables themselves are
 * touched. reaplica writes the recorded bytes back to their positions, syncs the tables and only
 * then empties the journal. Doing this twice does no harm, since each change holds final bytes for
 * a fixed position. m_tamanho marks where the accepted groups end.
 */
#include "platform/dbase/DiarioDbf.h"

#include "platform/Arquivos.h"
#include "platform/Erro.h"
#include "platform/Relogio.h"

#include <QCryptographicHash>
#include <QDataStream>
#include <QFileInfo>
#include <QtEndian>

#include <map>

// A group is its length in 4 bytes, a digest of its body, and the body.

namespace {

// An MD5 digest has 16 bytes, so a group's body starts 20 bytes after the group does.
constexpr int tamanhoResumo = 16;
constexpr int tamanhoPrefixo = 4 + tamanhoResumo;
// Fixed, so that a journal written under one Qt release can be read under another.
constexpr auto versaoDoFormato = QDataStream::Qt_6_0;

QByteArray resumo(QByteArrayView corpo)
{
    return QCryptographicHash::hash(corpo, QCryptographicHash::Md5);
}

QString criaSeFaltar(const QString& arquivo)
{
    if (!QFileInfo::exists(arquivo))
        GravaArquivo(arquivo, {});
    return arquivo;
}

} // namespace

QByteArray LeiauteDe(const Descritor& arquivo)
{
    // In a dBASE header these four bytes hold the header length and the row length, on which every
    // row's position depends. A file too short to have them gives an empty layout.
    return arquivo.carimbo().tamanho < 12 ? QByteArray() : arquivo.le(8, 4);
}

DiarioDbf::DiarioDbf(QString pasta)
    : m_pasta(std::move(pasta))
    , m_arquivo(criaSeFaltar(m_pasta + "diario.jnl"))
{
}

void DiarioDbf::registra(const std::vector<AlteracoesDaTabela>& grupo)
{
    QByteArray corpo;
    QDataStream saida(&corpo, QIODevice::WriteOnly);
    saida.setVersion(versaoDoFormato);
    for (const auto& tabela : grupo) {
        for (const auto& alteracao : tabela.alteracoes)
            saida << tabela.arquivo << tabela.leiaute << alteracao.posicao << alteracao.bytes;
    }
    QByteArray tamanho(4, '\0');
    qToLittleEndian<quint32>(corpo.size(), tamanho.data());

    // The smaller figure leaves no gap if the file shrank, and overwrites anything lying beyond
    // the last accepted group.
    const qint64 fim = std::min(m_tamanho, m_arquivo.carimbo().tamanho);
    try {
        m_arquivo.escreve(fim, tamanho + resumo(corpo) + corpo);
        m_arquivo.sincroniza();
    } catch (const Erro&) {
        // The group may be there whole, and must not come back after being reported as failed.
        m_arquivo.trunca(fim);
        m_arquivo.sincroniza();
        throw;
    }
    m_tamanho = fim + tamanhoPrefixo + corpo.size();
}

std::vector<AlteracoesDaTabela> DiarioDbf::leGruposInteiros(const QByteArray& conteudo) const
{
    std::vector<AlteracoesDaTabela> lidas;
    // Reading stops at the first group that is cut short or fails its digest, because the start of
    // the next one is found only through a valid length.
    for (QByteArrayView resto = conteudo; resto.size() >= tamanhoPrefixo;) {
        const qsizetype tamanho = qFromLittleEndian<quint32>(resto.data());
        if (tamanho > resto.size() - tamanhoPrefixo)
            break;
        const QByteArray corpo = resto.sliced(tamanhoPrefixo, tamanho).toByteArray();
        if (resumo(corpo) != resto.sliced(4, tamanhoResumo))
            break;
        QDataStream entrada(corpo);
        entrada.setVersion(versaoDoFormato);
        while (!entrada.atEnd() && entrada.status() == QDataStream::Ok) {
            // Each change becomes an entry of its own, in the order written. Where two touch the
            // same bytes, the later one must be applied last.
            auto& tabela = lidas.emplace_back();
            auto& alteracao = tabela.alteracoes.emplace_back();
            entrada >> tabela.arquivo >> tabela.leiaute >> alteracao.posicao >> alteracao.bytes;
        }
        resto = resto.sliced(tamanhoPrefixo + tamanho);
    }
    return lidas;
}

void DiarioDbf::reaplica()
{
    const QByteArray conteudo = m_arquivo.le(0, m_arquivo.carimbo().tamanho);
    m_tamanho = conteudo.size();
    std::map<QString, Descritor> abertas;
    bool sobrou = false;
    for (const auto& tabela : leGruposInteiros(conteudo)) {
        const QString caminho = m_pasta + QFileInfo(tabela.arquivo).fileName();
        // Each table is opened once, however many changes it has. Descritor cannot be copied, so
        // try_emplace builds it inside the map.
        Descritor* arquivo =
            QFileInfo(caminho).isFile() ? &abertas.try_emplace(caminho, caminho).first->second : nullptr;
        // With another header or row length, the recorded positions would fall on the wrong bytes.
        if (!arquivo || LeiauteDe(*arquivo) != tabela.leiaute) {
            sobrou = true;
            continue;
        }
        for (const auto& alteracao : tabela.alteracoes)
            arquivo->escreve(alteracao.posicao, alteracao.bytes);
    }
    // The tables must reach the disk before the journal is emptied, or a power cut could lose both
    // copies of a change.
    for (auto& [caminho, arquivo] : abertas)
        arquivo.sincroniza();
    // A table that is gone or damaged is not written to, but what was meant for it is kept for whoever mends it.
    if (sobrou)
        GravaArquivo(m_pasta + Agora().toString(u"'diario-'yyyyMMdd-hhmmss'.jnl'"), conteudo);
    esvazia();
}

void DiarioDbf::esvazia()
{
    // An empty journal is left alone, which saves a truncation and a sync.
    if (m_tamanho == 0)
        return;
    m_arquivo.trunca(0);
    m_arquivo.sincroniza();
    m_tamanho = 0;
}
