/*
 * Computes MD5, SHA-1 and SHA-256 digests with OpenSSL's one-call function; the public functions
 * differ only in the algorithm they pass on.
 */
#include "platform/Digest.h"

#include "platform/Erro.h"

#include <openssl/evp.h>

namespace {

QByteArray resumo(const EVP_MD* algoritmo, QByteArrayView dados)
{
    // Sized by the algorithm, as EVP_Digest is given no limit: 16 bytes for MD5, 32 for SHA-256.
    QByteArray saida(EVP_MD_get_size(algoritmo), Qt::Uninitialized);
    if (!EVP_Digest(dados.data(), dados.size(), reinterpret_cast<unsigned char*>(saida.data()), nullptr, algoritmo,
                    nullptr))
        throw Erro(QString("Falha ao calcular o resumo %1.").arg(EVP_MD_get0_name(algoritmo)));
    return saida;
}

} // namespace

QByteArray Md5(QByteArrayView dados)
{
    return resumo(EVP_md5(), dados);
}

QByteArray Sha1(QByteArrayView dados)
{
    return resumo(EVP_sha1(), dados);
}

QByteArray Sha256(QByteArrayView dados)
{
    return resumo(EVP_sha256(), dados);
}
