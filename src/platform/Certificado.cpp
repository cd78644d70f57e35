/*
 * Reads, inspects and issues X.509 certificates through OpenSSL, and packs them with their private
 * keys into PKCS#12 files or unpacks them. Certificates parsed here, from DER, PEM or a PKCS#12
 * file, end in the Certificado constructor, which takes the raw pointer and throws if parsing gave
 * null. Issuing fills in an empty certificate through the raw pointer and signs it as the last
 * change. OpenSSL structures not yet held by an owning object are released by hand, so each call's
 * ownership rule matters.
 */
#include "platform/Certificado.h"

#include "platform/OpenSsl.h"

#include <QCryptographicHash>
#include <QRandomGenerator>
#include <QRegularExpression>

#include <openssl/pem.h>
#include <openssl/pkcs12.h>
#include <openssl/provider.h>
#include <openssl/x509v3.h>

namespace {

using Pkcs12 = std::unique_ptr<PKCS12, decltype(&PKCS12_free)>;

const char* const certificadoIlegivel = "Não foi possível ler o certificado.";
const char* const falhaAoEmitir = "Não foi possível emitir o certificado.";

QDateTime momentoDe(const ASN1_TIME* tempo)
{
    std::tm partes{};
    ExigeSsl(ASN1_TIME_to_tm(tempo, &partes) == 1, certificadoIlegivel);
    // The broken-down time is in UTC, so timegm converts it; mktime would shift the expiry by the
    // machine's time zone.
    return QDateTime::fromSecsSinceEpoch(timegm(&partes));
}

void acrescentaExtensao(X509* certificado, X509* emissor, int extensao, const QByteArray& valor)
{
    X509V3_CTX contexto{};
    // The context tells OpenSSL which certificates to take key identifiers from: "hash" digests
    // the subject's public key, "keyid" copies the issuer's identifier.
    X509V3_set_ctx(&contexto, emissor, certificado, nullptr, nullptr, 0);
    X509_EXTENSION* nova = X509V3_EXT_conf_nid(nullptr, &contexto, extensao, valor);
    const bool acrescentada = nova && X509_add_ext(certificado, nova, -1) == 1;
    // X509_add_ext stores a copy, so ours is freed whether or not it was added; freeing null does
    // nothing.
    X509_EXTENSION_free(nova);
    ExigeSsl(acrescentada, falhaAoEmitir);
}

QByteArray nomesAlternativos(const QStringList& enderecos)
{
    static const QRegularExpression ip("^[0-9.]+$|:");
    QStringList nomes;
    for (const QString& endereco : enderecos)
        nomes << (endereco.contains(ip) ? "IP:" : "DNS:") + endereco;
    return nomes.join(',').toUtf8();
}

void acrescentaExtensoes(X509* certificado, X509* emissor, const PedidoDeCertificado& pedido)
{
    // Must precede the authority identifier: in a self-signed certificate the issuer is this same
    // one, and "keyid" looks up the identifier added here.
    acrescentaExtensao(certificado, emissor, NID_subject_key_identifier, "hash");
    acrescentaExtensao(certificado, emissor, NID_authority_key_identifier, "keyid");
    acrescentaExtensao(certificado, emissor, NID_basic_constraints,
                       pedido.autoridade ? "critical,CA:TRUE" : "CA:FALSE");
    acrescentaExtensao(certificado, emissor, NID_key_usage,
                       pedido.autoridade ? "keyCertSign,cRLSign" : "digitalSignature,nonRepudiation,keyEncipherment");
    if (!pedido.enderecos.isEmpty())
        acrescentaExtensao(certificado, emissor, NID_subject_alt_name, nomesAlternativos(pedido.enderecos));
}

} // namespace

Certificado Certificado::deDer(const QByteArray& der)
{
    return Certificado(d2i_X509_bio(BioDe(der).get(), nullptr));
}

Certificado Certificado::dePem(const QByteArray& pem)
{
    return Certificado(PEM_read_bio_X509(BioDe(pem).get(), nullptr, nullptr, nullptr));
}

Certificado::Certificado(X509* certificado)
    : m_certificado(certificado, X509_free)
{
    ExigeSsl(certificado, certificadoIlegivel);
}

QString Certificado::titular() const
{
    const X509_NAME* nome = X509_get_subject_name(nativo());
    // Without a common name the index is -1 and the entry null, which yields an empty text.
    const X509_NAME_ENTRY* comum = X509_NAME_get_entry(nome, X509_NAME_get_index_by_NID(nome, NID_commonName, -1));
    unsigned char* utf8 = nullptr;
    const int tamanho = comum ? ASN1_STRING_to_UTF8(&utf8, X509_NAME_ENTRY_get_data(comum)) : 0;
    // A failed conversion returns a negative length, which fromUtf8 would take as "read up to the
    // terminator"; hence the clamp to zero.
    const QString texto = QString::fromUtf8(reinterpret_cast<const char*>(utf8), std::max(tamanho, 0));
    OPENSSL_free(utf8);
    return texto;
}

QDateTime Certificado::validoAte() const
{
    return momentoDe(X509_get0_notAfter(nativo()));
}

QString Certificado::impressaoDigital() const
{
    return QCryptographicHash::hash(der(), QCryptographicHash::Sha1).toHex().toUpper();
}

bool Certificado::emitidoPor(const Certificado& autoridade) const
{
    // Checks only the signature against the authority's key; names and validity dates are not
    // compared.
    const bool emitido = X509_verify(nativo(), X509_get0_pubkey(autoridade.nativo())) == 1;
    // A mismatch is an ordinary answer here, so its entries must not linger in the thread's
    // OpenSSL error queue.
    ERR_clear_error();
    return emitido;
}

ChaveRsa Certificado::chavePublica() const
{
    return ChaveRsa(X509_get_pubkey(nativo()));
}

QByteArray Certificado::der() const
{
    return EscritoPor([&](BIO* saida) { return i2d_X509_bio(saida, nativo()); });
}

QByteArray Certificado::pem() const
{
    return EscritoPor([&](BIO* saida) { return PEM_write_bio_X509(saida, nativo()); });
}

Credencial Credencial::dePkcs12(const QByteArray& arquivo, const QString& senha)
{
    // Loaded once per process, before the first parse. The final 1 keeps the default provider
    // available beside it, and a failed load is tolerated.
    [[maybe_unused]] static OSSL_PROVIDER* const cifrasAntigas = OSSL_PROVIDER_try_load(nullptr, "legacy", 1);

    const Pkcs12 pacote(d2i_PKCS12_bio(BioDe(arquivo).get(), nullptr), PKCS12_free);
    ExigeSsl(pacote != nullptr, "O arquivo não é um certificado PKCS#12 (.pfx ou .p12).");
    EVP_PKEY* chave = nullptr;
    X509* certificado = nullptr;
    STACK_OF(X509)* autoridades = nullptr;
    ExigeSsl(PKCS12_parse(pacote.get(), senha.toUtf8(), &chave, &certificado, &autoridades) == 1,
             "Não foi possível abrir o certificado: a senha não confere.");

    std::vector<Certificado> cadeia;
    // Shifting takes each certificate off the stack and hands it to a Certificado; only the empty
    // stack is left to free.
    while (X509* autoridade = sk_X509_shift(autoridades))
        cadeia.emplace_back(autoridade);
    sk_X509_free(autoridades);
    // The file may hold just one of the two, and nothing owns it yet, so it is freed before
    // throwing.
    if (!chave || !certificado) {
        EVP_PKEY_free(chave);
        X509_free(certificado);
        throw Erro("O arquivo do certificado não contém a chave privada.");
    }
    return {Certificado(certificado), ChaveRsa(chave), cadeia};
}

Credencial Credencial::emite(const PedidoDeCertificado& pedido, const Credencial* emissor)
{
    Credencial nova{Certificado(X509_new()), ChaveRsa::gera(2048)};
    // Without an issuer this refers to the new credential itself, so its subject must be filled in
    // before being copied as issuer name.
    const Credencial& assinante = emissor ? *emissor : nova;
    X509* certificado = nova.certificado.nativo();

    const QByteArray titular = pedido.titular.toUtf8();
    // OpenSSL refuses a common name longer than 64 characters, and that throws here.
    ExigeSsl(X509_NAME_add_entry_by_NID(X509_get_subject_name(certificado), NID_commonName, MBSTRING_UTF8,
                                        reinterpret_cast<const unsigned char*>(titular.constData()), -1, -1, 0),
             falhaAoEmitir);
    X509_set_version(certificado, X509_VERSION_3);
    ASN1_INTEGER_set_uint64(X509_get_serialNumber(certificado), QRandomGenerator::system()->generate64());
    ASN1_TIME_set(X509_getm_notBefore(certificado), pedido.validoDesde.toSecsSinceEpoch());
    ASN1_TIME_set(X509_getm_notAfter(certificado), pedido.validoAte.toSecsSinceEpoch());
    X509_set_issuer_name(certificado, X509_get_subject_name(assinante.certificado.nativo()));
    X509_set_pubkey(certificado, nova.chave.nativa());
    // Needs the public key already set, since the subject identifier is its hash.
    acrescentaExtensoes(certificado, assinante.certificado.nativo(), pedido);
    // The signature covers all the fields above, so nothing may change after it. X509_sign returns
    // the signature's size, or 0 on failure.
    ExigeSsl(X509_sign(certificado, assinante.chave.nativa(), EVP_sha256()) > 0, falhaAoEmitir);

    if (emissor) {
        nova.cadeia = emissor->cadeia;
        // Nearest authority first: if R issues A and A issues B, then A's chain is [R] and B's is
        // [A, R]. A self-signed credential keeps an empty chain.
        nova.cadeia.insert(nova.cadeia.begin(), emissor->certificado);
    }
    return nova;
}

QByteArray Credencial::pkcs12(const QString& senha) const
{
    STACK_OF(X509)* autoridades = sk_X509_new_null();
    // The stack only borrows these pointers, so sk_X509_free below releases the stack and leaves
    // the certificates to the chain.
    for (const Certificado& autoridade : cadeia)
        sk_X509_push(autoridades, autoridade.nativo());
    const Pkcs12 pacote(
        PKCS12_create(senha.toUtf8(), nullptr, chave.nativa(), certificado.nativo(), autoridades, 0, 0, 0, 0, 0),
        PKCS12_free);
    sk_X509_free(autoridades);
    return EscritoPor([&](BIO* saida) { return pacote ? i2d_PKCS12_bio(saida, pacote.get()) : 0; });
}

QByteArray Credencial::cadeiaPem() const
{
    QByteArray pem = certificado.pem();
    for (const Certificado& autoridade : cadeia)
        pem += autoridade.pem();
    return pem;
}
