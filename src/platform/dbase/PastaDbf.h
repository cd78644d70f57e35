#pragma once

#include "platform/dbase/DiarioDbf.h"

#include <functional>

class ArquivoDbf;

/// A folder of dBASE tables that survives a power cut at any instant. A write outside a `GrupoDeGravacao` is on disk
/// when it returns.
class PastaDbf {
public:
    /// Creates the folder, given with its final "/", and finishes what a crash left half written.
    explicit PastaDbf(QString caminho);
    PastaDbf(const PastaDbf&) = delete;
    PastaDbf& operator=(const PastaDbf&) = delete;

    const QString& caminho() const { return m_caminho; }
    const std::vector<ArquivoDbf*>& tabelas() const { return m_tabelas; }
    bool emGrupo() const { return m_nivel > 0; }

    /// Brings the tables' own files to disk, so that the journal is no longer needed. Refused inside a group.
    void descarrega();

    /// Asked, with the table's name, whether to try again while another program holds a table that we must write.
    std::function<bool(const QString& tabela)> insisteNaTabelaPresa;

private:
    friend class ArquivoDbf;
    friend class GrupoDeGravacao;

    /// A record as it was before a write of the open group; empty for one that the group added.
    struct Anterior {
        ArquivoDbf* tabela;
        int registro;
        QByteArray bytes;
    };

    void recuperaSePreciso();
    void efetiva();
    void desfazAte(size_t marca);
    void encerraGrupo();

    QString m_caminho;
    DiarioDbf m_diario;
    std::vector<ArquivoDbf*> m_tabelas;
    std::vector<Anterior> m_anteriores;
    int m_nivel = 0;
    bool m_tabelasAtrasadas = true; ///< The journal may hold what the tables lack.
};

/// Writes over several tables that reach the disk whole or not at all, at the cost of one sync. Reads inside the
/// scope see its writes; leaving it without `confirma` undoes them. Scopes nest: only the outermost commits.
class GrupoDeGravacao {
public:
    explicit GrupoDeGravacao(PastaDbf& pasta);
    ~GrupoDeGravacao();
    GrupoDeGravacao(const GrupoDeGravacao&) = delete;
    GrupoDeGravacao& operator=(const GrupoDeGravacao&) = delete;

    /// When it throws, as on a full disk, nothing of the group was written.
    void confirma();

private:
    void encerra();

    PastaDbf& m_pasta;
    const size_t m_marca;
    bool m_aberto = true;
};
