#pragma once

#include "platform/Currency.h"

#include <QDateTime>
#include <QStringList>

struct DocumentoDaFita {
    int coo = 0;
    QDateTime momento;
    QStringList linhas;
};

/// The virtual printer's paper: a UTF-8 text file with a form feed before each document.
class FitaEcf {
public:
    static constexpr int colunas = 48;

    explicit FitaEcf(QString arquivo)
        : m_arquivo(std::move(arquivo))
    {
    }

    void corta() const;
    /// A text may hold several lines; one too long goes on in the next.
    void imprime(const QStringList& textos) const;

    QString texto() const;
    QList<DocumentoDaFita> documentos() const;

    static QString regua() { return QString(colunas, u'-'); }
    static QString centro(const QString& texto);
    /// A label on the left and its value on the right.
    static QString par(const QString& rotulo, const QString& valor);
    static QString par(const QString& rotulo, Currency valor);

private:
    QString m_arquivo;
};
