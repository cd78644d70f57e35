#pragma once

#include "platform/Erro.h"
#include "platform/dbase/ColunaDbf.h"

#include <string>

/// A table that cannot be read and was left as it is.
class TabelaDanificada : public Erro {
public:
    TabelaDanificada(const QString& tabela, const QString& motivo);
};

/// The layout of one dBASE III file in Windows-1252, and where in its records our columns lie.
class FormatoDbf {
public:
    static constexpr char registroVivo = ' ';
    static constexpr char registroApagado = '*';
    static constexpr char fimDeArquivo = '\x1A';
    static constexpr int maiorCabecalho = 0xFFFF;
    /// Where the header keeps what `contagem` gives.
    static constexpr int posicaoContagem = 1;

    static bool marcaValida(char marca) { return marca == registroVivo || marca == registroApagado; }

    /// Throws `TabelaDanificada` unless the bytes are a whole file of that table with every row readable.
    static void confere(const QString& tabela, const ColunasDbf& colunas, QByteArrayView conteudo);

    /// The layout of a new file. The columns must outlive it.
    FormatoDbf(QString tabela, const ColunasDbf& colunas);
    /// The layout of the file that begins with these bytes. Throws `TabelaDanificada`.
    FormatoDbf(QString tabela, const ColunasDbf& colunas, QByteArrayView inicio);

    /// Whether the file has all our columns, wide enough. Only then may its records be read and written.
    bool completo() const;
    /// This layout with what it lacks added. Fields that we do not know are kept.
    FormatoDbf completado() const;
    /// A record of another layout of this table, in this one.
    QByteArray converte(QByteArrayView registro, const FormatoDbf& origem) const;

    int tamanhoCabecalho() const { return m_tamanhoCabecalho; }
    int tamanhoRegistro() const { return m_tamanhoRegistro; }
    qint64 posicaoDe(qint64 registro) const { return m_tamanhoCabecalho + registro * m_tamanhoRegistro; }
    /// The row count that the file's header states, right or wrong.
    qint64 registrosDeclarados() const { return m_declarados; }

    /// The header's date and row count.
    static QByteArray contagem(int registros);
    /// A whole file of these records.
    QByteArray arquivo(QByteArray registros) const;

    QByteArray emBranco() const { return QByteArray(m_tamanhoRegistro, ' '); }
    /// Throws `Erro` for a value that does not fit.
    QByteArray escreve(QByteArray registro, const LinhaDbf& linha) const;
    void escreve(QByteArray& registro, int coluna, const ValorDbf& valor) const;
    /// These throw `TabelaDanificada` for a field that holds no value of its type.
    ValorDbf le(QByteArrayView registro, int coluna) const;
    void le(QByteArrayView registro, LinhaDbf& linha) const;

    /// Equal values of a column have equal keys.
    std::string chave(QByteArrayView registro, int coluna) const;
    std::string chaveDoValor(const ValorDbf& valor, int coluna) const;

private:
    struct Campo {
        QByteArray nome;
        char tipo;
        int largura;
        int decimais;
        int inicio = 0;

        bool comporta(const Campo& outro) const;
        void preenche(QByteArray& registro, QByteArrayView valor) const;
    };

    static std::vector<Campo> camposDe(const ColunaDbf& coluna);
    int posicaoDoCampo(const QByteArray& nome) const;
    void leCampos(QByteArrayView cabecalho);
    void localizaColunas();
    QByteArray bruto(QByteArrayView registro, int coluna) const;

    QString m_tabela;
    const ColunasDbf* m_colunas;
    std::vector<Campo> m_campos;
    std::vector<std::vector<int>> m_camposDaColuna; ///< -1 for a field that is missing or too narrow.
    int m_tamanhoCabecalho = 0;
    int m_tamanhoRegistro = 0;
    qint64 m_declarados = 0;
};
