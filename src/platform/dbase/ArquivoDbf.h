#pragma once

#include "platform/dbase/FormatoDbf.h"
#include "platform/dbase/PastaDbf.h"

#include <map>
#include <unordered_map>

/// One table of a `PastaDbf`, whatever its rows' type; rules use `TabelaDbf`. It opens on first use, creating the file,
/// adding missing columns and repairing a torn end. Rows stay on disk. Each column gets an index in memory when first
/// searched, which is kept until somebody else changes the file.
class ArquivoDbf {
public:
    ArquivoDbf(PastaDbf& pasta, QString nome, const ColunasDbf& colunas);
    ~ArquivoDbf();
    ArquivoDbf(const ArquivoDbf&) = delete;
    ArquivoDbf& operator=(const ArquivoDbf&) = delete;

    const QString& nome() const { return m_nome; }
    QString nomeDoArquivo() const { return m_nome + ".dbf"; }
    const ColunasDbf& colunas() const { return m_colunas; }
    /// A column's place in `colunas`; -1 when there is none of that name.
    int coluna(const QString& nome) const;
    int coluna(const MembroDbf& membro) const;

    /// Throws `TabelaDanificada` for a file beyond repair.
    void abre();
    /// Whether the file is beyond repair, gave an unreadable row, or was missing and had to be made empty.
    bool suspeita();
    /// Lets go of the file and keeps the indexes. Does nothing inside a group.
    void fecha();
    /// Drops the deleted rows, after which rows read earlier can no longer be written. False when there was none.
    bool compacta();

    /// How many rows there are, the deleted ones aside.
    int quantidade();
    bool vazia() { return quantidade() == 0; }

    // The places of rows, in the order they were added.
    std::vector<int> registros();
    /// An empty text finds nothing.
    std::vector<int> registrosCom(int coluna, const ValorDbf& valor, size_t limite = SIZE_MAX);
    /// Reads only that column, and asks once for each run of equal values.
    std::vector<int> registrosEmQue(int coluna, const std::function<bool(const ValorDbf&)>& condicao);
    /// The first row with a value as the operator types it. An empty text finds nothing; a blank number is 0.
    std::optional<int> LocalizaRegistroDbf(int coluna, const QString& texto);
    std::optional<int> ultimoRegistro();

    /// These places in the order of a column; texts are compared without case or accents.
    std::vector<int> ordenados(int coluna, const std::vector<int>& lugares);
    /// The position, in places so ordered, of the first row not below the value; the last row when all are.
    int maisProximo(const std::vector<int>& ordem, int coluna, const ValorDbf& valor);

    ValorDbf valor(int registro, int coluna);
    /// The different values of a column, in no order.
    std::vector<ValorDbf> distintos(int coluna);
    /// Builds a column's index now, so that its first search does not wait.
    void indexa(int coluna);

protected:
    void le(int registro, LinhaDbf& linha);
    void acrescenta(LinhaDbf& linha);
    void regrava(const LinhaDbf& linha);
    void exclui(const LinhaDbf& linha);

    PastaDbf& m_pasta;

private:
    friend class PastaDbf;
    using Indice = std::unordered_map<std::string, std::vector<int>>;
    using Visita = std::function<void(int registro, QByteArrayView bytes)>;

    // Opening and repair, in AberturaDbf.cpp.
    void carrega();
    void leMarcas(qint64 tamanhoArquivo);
    void reparaFinal(qint64 tamanhoArquivo);
    void reescreve(const FormatoDbf& novo);
    void esquece();

    // Writing, in GravacaoDbf.cpp.
    void prende();
    void solta();
    QByteArray atual(const LinhaDbf& linha);
    void anota(int registro, const QByteArray& antes, const QByteArray& depois);
    void troca(int registro, const QByteArray& bytes);
    void reindexa(int registro, const QByteArray& antes, const QByteArray& depois);
    bool temPendencias() const { return !m_pendentes.empty(); }
    AlteracoesDaTabela preparaGravacao();
    void aplica(const std::vector<AlteracaoDbf>& alteracoes);
    void sincroniza();

    int total() const { return int(m_vivos.size()); }
    int geracaoDe(int registro) const;
    QByteArray bytesDe(int registro) const;
    void percorreArquivo(qint64 quantos, const Visita& visita) const;
    void percorreVivos(const Visita& visita) const;
    const Indice& indice(int coluna);

    const QString m_nome;
    const ColunasDbf& m_colunas;
    const QString m_caminho;
    const QByteArray m_caminhoNativo;
    std::optional<Descritor> m_arquivo;
    std::optional<FormatoDbf> m_formato;
    std::optional<CarimboArquivo> m_carimbo; ///< The file that what follows describes.
    quint64 m_identidade = 0;
    int m_geracao = 1;
    std::map<int, int> m_desfeitos; ///< How often the row added at a place was undone.
    int m_noArquivo = 0;            ///< Records in the file, without those the open group added.
    std::vector<bool> m_vivos;
    std::map<int, Indice> m_indices;
    std::map<int, std::vector<int>> m_ordens;
    std::map<int, QByteArray> m_pendentes; ///< What the open group wrote, by place.
    bool m_suspeita = false;
    bool m_presa = false;
    bool m_porSincronizar = false;
};
