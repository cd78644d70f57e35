#pragma once

#include "platform/Arquivos.h"

#include <QStringList>

#include <optional>

/// A Windows-1252 INI file. Sections and keys ignore case; saving keeps comments, order and lines it cannot read.
class Ini {
public:
    /// A missing file reads as empty.
    explicit Ini(QString arquivo);

    QString le(const QString& secao, const QString& chave, const QString& padrao = {}) const;
    bool tem(const QString& secao, const QString& chave) const;
    QStringList chaves(const QString& secao) const;

    /// Line breaks in the value become blanks. Nothing reaches the file until `salva`.
    void grava(const QString& secao, const QString& chave, const QString& valor);
    void apagaSecao(const QString& secao);
    void salva(Leitores leitores = Leitores::Todos) const;

private:
    struct LinhaIni {
        QString texto;
        QString secao; ///< The one it lies in, or opens.
        QString chave; ///< Empty for a heading, a comment or a blank line.
        QString valor;
    };

    static LinhaIni interpreta(const QString& texto, const QString& secao);
    std::optional<qsizetype> posicao(const QString& secao, const QString& chave) const;
    qsizetype fimDaSecao(const QString& secao);

    QString m_arquivo;
    QList<LinhaIni> m_linhas;
};

/// One value of an INI file; empty when missing.
QString LerGravarIni(const QString& arquivo, const QString& secao, const QString& chave);

/// Writes one value under the section and key, both trimmed and in capitals.
void LerGravarIni(const QString& arquivo, const QString& secao, const QString& chave, const QString& valor);
