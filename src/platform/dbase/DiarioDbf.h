#pragma once

#include "platform/dbase/Descritor.h"

#include <vector>

/// Bytes to put at a place of a table's file.
struct AlteracaoDbf {
    qint64 posicao;
    QByteArray bytes;
};

/// What one group of writes does to one table.
struct AlteracoesDaTabela {
    QString arquivo;    ///< Its plain name.
    QByteArray leiaute; ///< `LeiauteDe` the file, which tells that it is still the one these places refer to.
    std::vector<AlteracaoDbf> alteracoes;
};

/// The header and record sizes that a table's file states.
QByteArray LeiauteDe(const Descritor& arquivo);

/// The journal of a folder of tables. A group of writes counts once it is here, whole and synced; the tables may
/// then reach the disk at their leisure, because writing the same bytes again is harmless.
class DiarioDbf {
public:
    explicit DiarioDbf(QString pasta);

    /// Adds a group and syncs it. After a failure the journal is as it was.
    void registra(const std::vector<AlteracoesDaTabela>& grupo);

    /// Writes every whole group to the tables again, syncs them and empties the journal.
    void reaplica();

    /// To be called only once the tables are synced.
    void esvazia();

    qint64 tamanho() const { return m_tamanho; }

private:
    std::vector<AlteracoesDaTabela> leGruposInteiros(const QByteArray& conteudo) const;

    QString m_pasta;
    Descritor m_arquivo;
    qint64 m_tamanho = 0;
};
