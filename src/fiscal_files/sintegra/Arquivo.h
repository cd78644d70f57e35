#pragma once

#include "fiscal_files/sintegra/Sintegra.h"

#include <QMap>
#include <QSet>

/// A fixed-width line, built field by field. A number that is negative or too wide ends the run, naming the record.
class RegistroSintegra {
public:
    explicit RegistroSintegra(const QString& tipo);

    /// Trimmed, cut to the width and filled with blanks.
    RegistroSintegra& texto(int largura, const QString& valor);
    RegistroSintegra& brancos(int largura) { return texto(largura, {}); }
    RegistroSintegra& numero(int largura, qint64 valor);
    /// An amount or a rate, with two implied decimals.
    RegistroSintegra& valor(int largura, Currency valor) { return numero(largura, valor.paraInteiro(2)); }
    RegistroSintegra& quant(int largura, Currency quant) { return numero(largura, quant.paraInteiro(3)); }
    /// A document's number, of which the layout holds the last six digits.
    RegistroSintegra& documento(qint64 valor) { return numero(6, valor % 1'000'000); }
    RegistroSintegra& fCpfCgc(const QString& cpfCgc);
    RegistroSintegra& fData(QDate data) { return texto(8, data.toString("yyyyMMdd")); }
    RegistroSintegra& fInscEst(const QString& inscricao);

    const QString& linha() const { return m_linha; }

private:
    QString m_tipo;
    QString m_linha;
};

/// The file under way.
class ArquivoSintegra {
public:
    ArquivoSintegra(Banco& banco, const OpcoesSintegra& opcoes);

    void escreve(const RegistroSintegra& registro);
    /// Notes that record 75 must describe the product; answers its code as the records write it.
    QString incItem(int produto);
    /// Adds the party of a record 50 to the accountant's list, once.
    void wProSoft(const Linha& pessoa);
    /// Runs the query, and the writer on each of its rows, with the progress in the status window.
    void percorre(const Sql& consulta, const std::function<void(const Linha&)>& escritor);

    /// The current store, the period's first day and the day after its last: `$1`, `$2` and `$3` of most queries.
    Parametros lojaEPeriodo(Parametros outros = {}) const;

    Banco& banco;
    const OpcoesSintegra& opcoes;
    QString andamento;
    QStringList linhas;
    QMap<int, int> contadores; ///< Lines by record type.
    QSet<int> produtos;
    QStringList terceiros;

private:
    QSet<QString> m_terceirosEscritos;
};

/// A negative "other" amount comes from an ICMS base that includes IPI, and the layout has no sign.
Currency OutrosDe(const Linha& linha);

// Documentos.cpp
void r50(ArquivoSintegra& arquivo);
void r54(ArquivoSintegra& arquivo);
void r70(ArquivoSintegra& arquivo);
void r75(ArquivoSintegra& arquivo);

// Cupons.cpp
void r60(ArquivoSintegra& arquivo);
void r60R(ArquivoSintegra& arquivo);
void r61(ArquivoSintegra& arquivo);
void r74(ArquivoSintegra& arquivo);
