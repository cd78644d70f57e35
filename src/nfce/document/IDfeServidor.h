#pragma once

#include "nfce/document/Configuracoes.h"
#include "nfce/document/PastaDeCertificados.h"
#include "platform/Http.h"

/// The server answered, but with a SOAP fault, an error page or anything else that is not the service's reply.
/// It may have acted on the request all the same.
class ErroRespostaSoap : public Erro {
public:
    using Erro::Erro;
};

/// Which certificate signs the notes and identifies the shop to the authority.
struct TCertificateSettings {
    TCertificadoKind Kind = ckFile; ///< A smart card is refused; every other kind is a PKCS#12 file.
    QString Name;                   ///< Of an installed certificate.
    QString Path;                   ///< A file to use instead.
    QString Password;               ///< Of that file.

    bool operator==(const TCertificateSettings&) const = default;
};

struct TSignatureSettings {
    QString SignedElement = "infNFe";
};

/// The connection is always TLS, and the server's certificate and name are always checked.
struct THttpSettings {
    QString ContentType = "application/soap+xml;charset=UTF-8;";
    QString CaFile;  ///< PEM authorities trusted besides the system's, such as the ICP-Brasil roots.
    int TimeOut = 0; ///< Milliseconds for one request; 0 is 30 seconds.
    QString Proxy;
    QString User;
    QString Password;

    bool operator==(const THttpSettings&) const = default;
};

/// Signs with the shop's certificate and talks to the authority. Keep it between sales: it holds the opened
/// certificate and the TLS connection. Failures throw `Erro`.
class IDfeServidor {
public:
    explicit IDfeServidor(const QString& pastaDeCertificados = PastaDeCertificados::padrao());

    TCertificateSettings CertificateSettings;
    TSignatureSettings SignatureSettings;
    THttpSettings HttpSettings;
    TDfeEmailSettings EmailSettings;

    /// Told the name of each certificate about to be looked up.
    TOnCheckCertificateEventNFCe OnCheckCertificate;

    /// Loads the configured certificate, even an expired one: only signing and sending refuse that.
    void PrepareCertificate();
    QStringList ListCertificates();
    QDateTime CertificateExpiry();

    /// The SHA-1 fingerprint. Setting it picks that installed certificate, whatever the name; empty undoes that.
    QString GetCertificateHash();
    void SetCertificateHash(const QString& hash);

    /// The XML with the enveloped signature of the `SignedElement` that has this Id; nothing else in it changes.
    QString SignXml(const QString& xml, const QString& id);

    /// Posts a SOAP 1.2 envelope and answers the whole reply. Throws `ErroRede`, whose kind says whether the server
    /// may have seen the request, or `ErroRespostaSoap`.
    QString SendSoap(const QString& url, const QString& envelope, const QString& soapAction, const QString& resultTag,
                     const QString& targetNamespace);

    /// From an HTTPS address only. The destination is replaced whole or not at all.
    void DownloadFile(const QString& url, const QString& destino);

private:
    Credencial localizaCredencial();
    const Credencial& credencial();
    const Credencial& credencialEmVigor();
    OpcoesRede opcoesDeRede() const;
    Http& conexao();

    PastaDeCertificados m_certificados;
    QString m_hash;
    std::optional<Credencial> m_credencial;
    TCertificateSettings m_origemDaCredencial;
    std::optional<Http> m_conexao;
    THttpSettings m_origemDaConexao;
};
