#pragma once

#include <QStringList>

/// Reads notes and protocols back from the logs of requests and replies. A log is given by its full path, by its name
/// in the log folder, or as its content. Notes and protocols come back character for character.
class TDfeNFCeXMLLogs {
public:
    static QString LerLog(const QString& log, const QString& diretorioLog);

    /// The signed NFe element of the key; throws when the log has none.
    static QString GetNotaDoLog(const QString& chave, const QString& log, const QString& diretorioLog);

    /// The infProt element of the key, or empty.
    static QString GetInfProtDoLog(const QString& chave, const QString& log, const QString& diretorioLog);

    /// The log's first infProt element, whatever its key, or empty.
    static QString GetProtocoloDoLog(const QString& chave, const QString& log, const QString& diretorioLog);

    /// The keys whose protocol has that status.
    static QStringList ChavesPorCStat(const QString& log, int cStat, const QString& diretorioLog);

    /// The keys of the notes in a request.
    static QStringList ChavesDoLog(const QString& log, const QString& diretorioLog);
};

/// Each element with that tag as the text has it or, when it stands there under a prefix, written anew.
QStringList ElementosIntactos(const QString& xml, const QString& tag);

/// Refuses an Id ("NFe...") given in place of a key.
template <class Excecao>
void ExigeChaveSemPrefixo(const QString& chave)
{
    if (chave.startsWith('N'))
        throw Excecao("A Chave deve ser composta apenas por Números");
}
