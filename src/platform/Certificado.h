#pragma once

#include "platform/ChaveRsa.h"

#include <QDateTime>
#include <QStringList>

#include <vector>

struct x509_st;

/// An X.509 certificate: the public part alone. Failures throw `Erro`.
class Certificado {
public:
    static Certificado deDer(const QByteArray& der);
    static Certificado dePem(const QByteArray& pem);

    /// Takes ownership.
    explicit Certificado(x509_st* certificado);

    /// The holder's common name; in an e-CNPJ, "COMPANY NAME:CNPJ".
    QString titular() const;
    QDateTime validoAte() const;

    /// SHA-1 of the certificate, in capital hexadecimal.
    QString impressaoDigital() const;

    bool emitidoPor(const Certificado& autoridade) const;
    ChaveRsa chavePublica() const;
    QByteArray der() const;
    QByteArray pem() const;

    x509_st* nativo() const { return m_certificado.get(); }

private:
    std::shared_ptr<x509_st> m_certificado;
};

/// What a certificate made here says. Those serve simulators and tests; a shop buys its own.
struct PedidoDeCertificado {
    QString titular;
    bool autoridade = false; ///< It may issue others.
    QStringList enderecos;   ///< A server's host names and IP addresses.
    QDateTime validoDesde = QDateTime::currentDateTime().addDays(-1);
    QDateTime validoAte = QDateTime::currentDateTime().addYears(1);
};

/// A certificate with its private key: what a PKCS#12 (".pfx", A1) file holds.
struct Credencial {
    Certificado certificado;
    ChaveRsa chave;
    std::vector<Certificado> cadeia; ///< The authorities above it.

    /// Reads also the older ciphers that certificate authorities still deliver.
    static Credencial dePkcs12(const QByteArray& arquivo, const QString& senha);

    /// A new RSA-2048 credential, signed by the issuer or else by itself.
    static Credencial emite(const PedidoDeCertificado& pedido, const Credencial* emissor = nullptr);

    QByteArray pkcs12(const QString& senha) const;

    /// The certificate and then its chain, as a TLS peer presents them.
    QByteArray cadeiaPem() const;
};
