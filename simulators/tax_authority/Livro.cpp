/*
 * Keeps the authority's entries in memory and on disk. The constructor reloads them, assenta
 * appends to both places, and the searches scan the memory in order and return the first match.
 * Entries are not changed or removed, so a cancelled note has an authorised entry and a cancelled
 * one.
 */
#include "simulators/tax_authority/Livro.h"

#include "platform/Arquivos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

Livro::Livro(const QString& pasta)
    : m_pasta(pasta)
{
    // Names are joined to the folder as they are, so it must end with a slash.
    CriaPasta(pasta + "notas");
    if (!QFileInfo::exists(pasta + "livro.tsv"))
        return;
    for (const QString& linha : LeLinhas(pasta + "livro.tsv")) {
        // The fields follow the order in which assenta writes them; a line without exactly nine is
        // skipped.
        if (const QStringList c = linha.split(u'\t'); c.size() == 9)
            m_assentos.push_back({c[0], c[1], c[2], c[3], c[4], c[5], c[6].toInt(), c[7].toInt(), c[8]});
    }
}

Assento Livro::assenta(Assento assento, const QString& documento)
{
    assento.momento = AgoraNaSefaz();
    // For a key starting with 35, in 2024, the seventh entry gets 1, 35, 24 and 0000000007. The
    // count of entries keeps the numbers apart.
    assento.protocolo = "1" + assento.chave.left(2) + assento.momento.mid(2, 2) + ComZeros(10, m_assentos.size() + 1);
    // The file is appended to, so an earlier one of the same name must go first.
    QFile::remove(arquivoDe(assento));
    AcrescentaArquivo(arquivoDe(assento), documento.toUtf8());
    const QStringList campos{assento.tipo,
                             assento.chave,
                             assento.protocolo,
                             assento.momento,
                             assento.cStat,
                             assento.numeracao,
                             QString::number(assento.primeiro),
                             QString::number(assento.ultimo),
                             assento.digest};
    AcrescentaArquivo(m_pasta + "livro.tsv", campos.join(u'\t').toLatin1() + '\n');
    return m_assentos.emplace_back(assento);
}

// The pointer leads into the vector, so it holds only until the next assenta, which may move the
// entries.
const Assento* Livro::porChave(const QString& tipo, const QString& chave) const
{
    const auto achado =
        std::ranges::find_if(m_assentos, [&](const Assento& um) { return um.tipo == tipo && um.chave == chave; });
    return achado == m_assentos.end() ? nullptr : &*achado;
}

const Assento* Livro::porProtocolo(const QString& tipo, const QString& protocolo) const
{
    const auto achado = std::ranges::find(m_assentos, protocolo, &Assento::protocolo);
    return achado == m_assentos.end() || achado->tipo != tipo ? nullptr : &*achado;
}

const Assento* Livro::porNumero(const QString& tipo, const QString& numeracao, int primeiro, int ultimo) const
{
    const auto achado = std::ranges::find_if(m_assentos, [&](const Assento& um) {
        // Two ranges overlap when each starts no later than the other ends: 10 to 20 meets 15 to
        // 30, but not 21 to 30.
        return um.primeiro <= ultimo && um.ultimo >= primeiro && um.tipo == tipo && um.numeracao == numeracao;
    });
    return achado == m_assentos.end() ? nullptr : &*achado;
}

QString Livro::documento(const Assento& assento) const
{
    return QString::fromUtf8(LeArquivo(arquivoDe(assento)));
}

QString Livro::arquivoDe(const Assento& assento) const
{
    // The type in the name keeps a note and its cancellation, which share the key, in separate
    // files.
    return m_pasta + "notas/" + assento.chave + u'-' + assento.tipo + ".xml";
}

QString AgoraNaSefaz()
{
    return Agora().toOffsetFromUtc(-3 * 3600).toString(Qt::ISODate);
}

void AcertaRelogioDaSefaz(const QString& pasta)
{
    // Restored first, so that repeated calls do not add up their shifts. Text that is not a number
    // shifts by 0.
    RestauraRelogio();
    if (QFile arquivo(pasta + "relogio"); arquivo.open(QIODevice::ReadOnly))
        AjustaRelogio(Agora().addSecs(arquivo.readAll().trimmed().toLongLong()));
}
