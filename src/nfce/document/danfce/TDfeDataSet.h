#pragma once

#include <QMap>
#include <QStringList>

#include <vector>

/// A table of texts that the printed DANFCE reads. Its details hold the rows of each of its own rows, tied by nNF.
class TDfeDataSet {
public:
    struct Campo {
        QString nome;
        int tamanho = 255;
        bool inteiro = false; ///< A longer value is kept instead of cut.
    };

    /// By field name; what is missing is empty.
    using Linha = QMap<QString, QString>;

    inline static const QString campoDeLigacao = "nNF";

    /// The fields in order, separated by blanks; those that are not the usual 255 characters are described apart.
    TDfeDataSet(QString nome, const QString& campos, const std::vector<Campo>& especiais = {});

    const QString& nome() const { return m_nome; }
    const std::vector<Campo>& campos() const { return m_campos; }
    const QList<Linha>& linhas() const { return m_linhas; }

    void acrescenta(const Linha& linha);
    void altera(qsizetype linha, const QString& campo, const QString& valor);

    /// Empties it and its details.
    void limpa();

    void anexa(TDfeDataSet& detalhe) { m_detalhes.push_back(&detalhe); }
    const std::vector<TDfeDataSet*>& detalhes() const { return m_detalhes; }

private:
    Linha cortada(Linha linha) const;

    QString m_nome;
    std::vector<Campo> m_campos;
    QList<Linha> m_linhas;
    std::vector<TDfeDataSet*> m_detalhes;
};
