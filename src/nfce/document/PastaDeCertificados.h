#pragma once

#include "platform/Certificado.h"

#include <map>
#include <optional>

/// Whether two names are one holder's: case and quotes are ignored.
bool MesmoCertificado(const QString& nome, const QString& outro);

/// The shop's A1 certificates: a folder of PKCS#12 files, each with its password beside it in "<file>.senha".
/// A certificate goes by its holder's name.
class PastaDeCertificados {
public:
    /// "NFC-e/Certificados/" in the program folder.
    static QString padrao();

    explicit PastaDeCertificados(const QString& pasta = padrao());

    /// Checks the password and keeps both where only this user can read them.
    Certificado instala(const QByteArray& pkcs12, const QString& senha) const;

    /// Of the files that open, each name once; first the one that lasts longest.
    QStringList nomes();

    /// The certificate of that name (case and quotes ignored) that lasts longest, so that a renewal takes over.
    std::optional<Credencial> porNome(const QString& nome);
    std::optional<Credencial> porImpressaoDigital(const QString& impressao);

    /// Any PKCS#12 file; with no password given, the one kept beside it. Opening is slow, so it is remembered until
    /// the file changes.
    const Credencial& abre(const QString& arquivo, const QString& senha = {});

private:
    struct Aberta {
        QByteArray conteudo;
        QString senha;
        Credencial credencial;
    };

    std::vector<Credencial> instaladas();

    QString m_pasta;
    std::map<QString, Aberta> m_abertas;
};
