/*
 * Makes, reads, writes and uses RSA keys through OpenSSL's EVP interface. The static makers hand a
 * raw key to the constructor, which takes ownership first and checks the type after, so a key of
 * another type is freed when the check throws. Copies of an object share one key. Signing and
 * checking each build a digest context of their own and take the digest from the caller, so both
 * sides must name the same one.
 */
#include "platform/ChaveRsa.h"

#include "platform/OpenSsl.h"

#include <openssl/pem.h>
#include <openssl/rsa.h>

namespace {

using Contexto = std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)>;

const EVP_MD* algoritmo(ResumoRsa resumo)
{
    // Whatever is neither Md5 nor Sha1 gets SHA-256, so a new digest needs a case here.
    return resumo == ResumoRsa::Md5 ? EVP_md5() : resumo == ResumoRsa::Sha1 ? EVP_sha1() : EVP_sha256();
}

const unsigned char* bytesDe(QByteArrayView dados)
{
    return reinterpret_cast<const unsigned char*>(dados.data());
}

/// Without this OpenSSL would ask for a pass phrase at the terminal.
int semSenha(char*, int, int, void*)
{
    return -1;
}

} // namespace

ChaveRsa ChaveRsa::gera(int bits)
{
    EVP_PKEY* chave = EVP_RSA_gen(bits);
    ExigeSsl(chave, "Não foi possível gerar a chave RSA.");
    return ChaveRsa(chave);
}

ChaveRsa ChaveRsa::dePemPrivada(const QByteArray& pem)
{
    EVP_PKEY* chave = PEM_read_bio_PrivateKey(BioDe(pem).get(), nullptr, semSenha, nullptr);
    ExigeSsl(chave, "Não foi possível ler a chave privada.");
    return ChaveRsa(chave);
}

ChaveRsa ChaveRsa::dePemPublica(const QByteArray& pem)
{
    EVP_PKEY* chave = PEM_read_bio_PUBKEY(BioDe(pem).get(), nullptr, semSenha, nullptr);
    ExigeSsl(chave, "Não foi possível ler a chave pública.");
    return ChaveRsa(chave);
}

ChaveRsa::ChaveRsa(EVP_PKEY* chave)
    : m_chave(chave, EVP_PKEY_free)
{
    ExigeSsl(chave && EVP_PKEY_is_a(chave, "RSA"), "A chave não é do tipo RSA.");
}

QByteArray ChaveRsa::pemPrivada() const
{
    return EscritoPor(
        [&](BIO* saida) { return PEM_write_bio_PrivateKey(saida, nativa(), nullptr, nullptr, 0, nullptr, nullptr); });
}

QByteArray ChaveRsa::pemPublica() const
{
    return EscritoPor([&](BIO* saida) { return PEM_write_bio_PUBKEY(saida, nativa()); });
}

QByteArray ChaveRsa::assina(QByteArrayView dados, ResumoRsa resumo) const
{
    const Contexto contexto(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    // This is the most that a signature can take, 256 bytes for a 2048-bit key. EVP_DigestSign
    // reads `tamanho` as the room in the buffer and writes back the length used, hence the `left`
    // at the end.
    size_t tamanho = EVP_PKEY_get_size(nativa());
    QByteArray assinatura(tamanho, '\0');
    auto* saida = reinterpret_cast<unsigned char*>(assinatura.data());
    ExigeSsl(EVP_DigestSignInit(contexto.get(), nullptr, algoritmo(resumo), nullptr, nativa()) == 1
                 && EVP_DigestSign(contexto.get(), saida, &tamanho, bytesDe(dados), dados.size()) == 1,
             "Não foi possível assinar com a chave privada.");
    return assinatura.left(tamanho);
}

bool ChaveRsa::confere(QByteArrayView dados, QByteArrayView assinatura, ResumoRsa resumo) const
{
    const Contexto contexto(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    // EVP_DigestVerify may give a negative number for errors other than a mismatch, so only 1
    // counts as a match.
    const bool certa = EVP_DigestVerifyInit(contexto.get(), nullptr, algoritmo(resumo), nullptr, nativa()) == 1
        && EVP_DigestVerify(contexto.get(), bytesDe(assinatura), assinatura.size(), bytesDe(dados), dados.size()) == 1;
    // A mismatch can leave entries in the thread's OpenSSL error queue, where they could be taken
    // for those of a later call.
    ERR_clear_error();
    return certa;
}
