#pragma once

#include <QByteArray>

#include <memory>

struct evp_pkey_st;

/// The digest that an RSA signature is made over.
enum class ResumoRsa { Md5, Sha1, Sha256 };

/// An RSA key pair, or only its public half. Signatures are PKCS#1 v1.5. Failures throw `Erro`.
class ChaveRsa {
public:
    static ChaveRsa gera(int bits);
    static ChaveRsa dePemPrivada(const QByteArray& pem);
    static ChaveRsa dePemPublica(const QByteArray& pem);

    /// Takes ownership.
    explicit ChaveRsa(evp_pkey_st* chave);

    /// Not encrypted: for memory, or a file that only its owner reads.
    QByteArray pemPrivada() const;
    QByteArray pemPublica() const;

    QByteArray assina(QByteArrayView dados, ResumoRsa resumo) const;
    bool confere(QByteArrayView dados, QByteArrayView assinatura, ResumoRsa resumo) const;

    evp_pkey_st* nativa() const { return m_chave.get(); }

private:
    std::shared_ptr<evp_pkey_st> m_chave;
};
