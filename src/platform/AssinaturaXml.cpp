/*
 * Signs one element of an XML text and checks such signatures. Signing parses the text only to
 * compute the digest and the signature, then inserts the result into the original text, so the
 * parsed document is a scratch copy that may be altered. Checking works on the caller's own
 * document: it finds the sibling Signature that refers to the element, makes the Id resolvable and
 * lets xmlsec verify with the key of the enclosed certificate. Both directions depend on the same
 * canonical form and algorithms.
 */
#include "platform/AssinaturaXml.h"

#include "platform/OpenSsl.h"

#include <libxml/c14n.h>
#include <openssl/evp.h>
#include <xmlsec/crypto.h>
#include <xmlsec/errors.h>
#include <xmlsec/xmldsig.h>

namespace {

// The filled text is both what gets signed and what goes into the result, so even a space added
// between tags changes the signed bytes. It names no namespace because it inherits the one that
// modeloSignature declares.
const QString modeloSignedInfo =
    "<SignedInfo><CanonicalizationMethod Algorithm=\"http://www.w3.org/TR/2001/REC-xml-c14n-20010315\"/>"
    "<SignatureMethod Algorithm=\"http://www.w3.org/2000/09/xmldsig#rsa-sha1\"/><Reference URI=\"#%1\"><Transforms>"
    "<Transform Algorithm=\"http://www.w3.org/2000/09/xmldsig#enveloped-signature\"/>"
    "<Transform Algorithm=\"http://www.w3.org/TR/2001/REC-xml-c14n-20010315\"/></Transforms>"
    "<DigestMethod Algorithm=\"http://www.w3.org/2000/09/xmldsig#sha1\"/><DigestValue>%2</DigestValue></Reference>"
    "</SignedInfo>";
const QString modeloSignature = "<Signature xmlns=\"http://www.w3.org/2000/09/xmldsig#\">%1</Signature>";
const QString modeloValor =
    "<SignatureValue>%1</SignatureValue><KeyInfo><X509Data><X509Certificate>%2</X509Certificate></X509Data></KeyInfo>";

// Tells the canonicalizer which nodes to output: those in the element's subtree. A namespace
// declaration is a different structure with no parent link, so for it the walk starts at the
// parent passed alongside.
int estaDentro(void* elemento, xmlNode* no, xmlNode* pai)
{
    for (no = no && no->type != XML_NAMESPACE_DECL ? no : pai; no; no = no->parent) {
        if (no == elemento)
            return 1;
    }
    return 0;
}

QByteArray canonico(NoXml elemento)
{
    const std::unique_ptr<xmlOutputBuffer, decltype(&xmlOutputBufferClose)> saida(xmlAllocOutputBuffer(nullptr),
                                                                                  xmlOutputBufferClose);
    xmlNode* no = elemento.nativo();
    // Inclusive C14N 1.0 without comments. Namespaces declared on ancestors become part of the
    // output, so the element has to be still in its document.
    if (!no || xmlC14NExecute(no->doc, estaDentro, no, XML_C14N_1_0, nullptr, 0, saida.get()) < 0)
        throw ErroXml("Não foi possível preparar o XML para a assinatura.");
    return {reinterpret_cast<const char*>(xmlOutputBufferGetContent(saida.get())),
            qsizetype(xmlOutputBufferGetSize(saida.get()))};
}

QString resumoEmBase64(const QByteArray& dados)
{
    unsigned char resumo[EVP_MAX_MD_SIZE];
    unsigned tamanho = 0;
    // SHA-1 gives 20 bytes, which become 28 characters in Base64.
    ExigeSsl(EVP_Digest(dados.constData(), dados.size(), resumo, &tamanho, EVP_sha1(), nullptr) == 1,
             "Não foi possível calcular o resumo do XML.");
    return QByteArray(reinterpret_cast<const char*>(resumo), tamanho).toBase64();
}

NoXml elementoAAssinar(const DocumentoXml& documento, const QString& tag, const QString& id)
{
    for (const NoXml candidato : documento.raiz().buscaTodos(tag.toUtf8())) {
        // The element must have a parent, since the signature goes in as its sibling.
        if (candidato.atributo("Id") == id && candidato.pai())
            return candidato;
    }
    throw ErroXml(QString("Elemento %1 com Id \"%2\" não encontrado no XML a assinar.").arg(tag, id));
}

/// The canonical form includes the namespaces that SignedInfo inherits, so it is taken in place. The signed element
/// gives up its place, having been digested already.
QByteArray signedInfoCanonico(NoXml assinado, const QString& signedInfo)
{
    const DocumentoXml avulso(modeloSignature.arg(signedInfo));
    xmlNode* assinatura = xmlDocCopyNode(avulso.raiz().nativo(), assinado.nativo()->doc, 1);
    // Frees the signed element, so the caller's handle to it must not be used after this. The
    // copied Signature belongs to the document from here on.
    xmlFreeNode(xmlReplaceNode(assinado.nativo(), assinatura));
    return canonico(NoXml(assinatura).filho("SignedInfo"));
}

void iniciaXmlSec()
{
    // Runs once, and a failure is remembered: later calls throw without trying again.
    static const bool iniciado = xmlSecInit() >= 0 && xmlSecCryptoAppInit(nullptr) >= 0 && xmlSecCryptoInit() >= 0;
    if (!iniciado)
        throw Erro("Não foi possível iniciar a conferência de assinaturas XML.");
    xmlSecErrorsDefaultCallbackEnableOutput(0);
}

NoXml assinaturaDe(NoXml assinado)
{
    for (const NoXml assinatura : assinado.pai().filhos("Signature")) {
        const std::vector<NoXml> referencias = assinatura.buscaTodos("Reference");
        // Exactly one Reference, and to this element: for Id "A1" the URI must be "#A1". A
        // signature that covers two things is passed over.
        if (referencias.size() == 1 && referencias[0].atributo("URI") == '#' + assinado.atributo("Id"))
            return assinatura;
    }
    return {};
}

/// Makes "#Id" lead to this element; false when the Id already leads to another.
bool registraId(NoXml assinado)
{
    xmlNode* no = assinado.nativo();
    xmlAttr* atributo = xmlHasProp(no, BAD_CAST "Id");
    const QByteArray id = assinado.atributo("Id").toUtf8();
    // Without a DTD the parser does not know that "Id" is an identifier, so it has to be
    // registered for the reference to resolve. If two elements share an Id, only the one
    // registered first is accepted; asking again about that one still succeeds.
    if (const xmlAttr* registrado = xmlGetID(no->doc, BAD_CAST id.constData()))
        return registrado == atributo;
    return atributo && xmlAddID(nullptr, no->doc, BAD_CAST id.constData(), atributo);
}

bool confereCom(const Certificado& certificado, NoXml assinatura)
{
    iniciaXmlSec();
    const std::unique_ptr<xmlSecDSigCtx, decltype(&xmlSecDSigCtxDestroy)> contexto(xmlSecDSigCtxCreate(nullptr),
                                                                                   xmlSecDSigCtxDestroy);
    const QByteArray pem = certificado.chavePublica().pemPublica();
    // With the key set beforehand, xmlsec does not look for one in KeyInfo. The context owns the
    // key and frees it.
    contexto->signKey = xmlSecCryptoAppKeyLoadMemory(BAD_CAST pem.constData(), pem.size(), xmlSecKeyDataFormatPem,
                                                     nullptr, nullptr, nullptr);
    // References may only point inside the document, so verifying never fetches a file or an
    // address. The two lists below likewise limit the algorithms, and any other makes the
    // verification fail.
    contexto->enabledReferenceUris = xmlSecTransformUriTypeSameDocument;
    for (const auto passo : {xmlSecTransformInclC14NId, xmlSecTransformRsaSha1Id})
        xmlSecDSigCtxEnableSignatureTransform(contexto.get(), passo);
    for (const auto passo : {xmlSecTransformEnvelopedId, xmlSecTransformInclC14NId, xmlSecTransformSha1Id})
        xmlSecDSigCtxEnableReferenceTransform(contexto.get(), passo);

    // The return value only says that the processing ran; whether the digest and the signature
    // matched is in status, so both are needed.
    const bool certa = contexto->signKey && xmlSecDSigCtxVerify(contexto.get(), assinatura.nativo()) >= 0
        && contexto->status == xmlSecDSigStatusSucceeded;
    // OpenSSL keeps its errors in a queue for each thread, where leftovers could be taken for the
    // failure of a later call.
    ERR_clear_error();
    return certa;
}

} // namespace

QString AssinaXml(const QString& xml, const QString& tag, const QString& id, const Credencial& credencial)
{
    const DocumentoXml documento(xml);
    const NoXml assinado = elementoAAssinar(documento, tag, id);
    // The Id may be in either kind of quotes; a search that finds nothing gives -1, so max keeps
    // the other. In <a><b Id="x"/></a> the signature then goes just before </a>.
    const qsizetype posicaoDoId = std::max(xml.indexOf('"' + id + '"'), xml.indexOf('\'' + id + '\''));
    const qsizetype fimDoPai = xml.indexOf("</" + assinado.pai().nome() + '>', posicaoDoId);
    if (posicaoDoId < 0 || fimDoPai < 0)
        throw ErroXml("Não foi possível determinar o lugar da assinatura no XML.");

    // The digest is taken first, because signedInfoCanonico removes the element from the document.
    const QString signedInfo = modeloSignedInfo.arg(EscapaXml(id), resumoEmBase64(canonico(assinado)));
    const QString valor = credencial.chave.assina(signedInfoCanonico(assinado, signedInfo), ResumoRsa::Sha1).toBase64();
    const QString certificado = credencial.certificado.der().toBase64();
    // The signature value and the certificate can be added after signing, since only SignedInfo is
    // signed; the element itself is covered through its digest there.
    return xml.left(fimDoPai) + modeloSignature.arg(signedInfo + modeloValor.arg(valor, certificado))
        + xml.mid(fimDoPai);
}

std::optional<Certificado> ConfereAssinaturaXml(NoXml assinado)
{
    const NoXml assinatura = assinaturaDe(assinado);
    if (!assinatura || !registraId(assinado))
        return std::nullopt;
    // An Erro raised while reading the certificate or verifying gives nothing, the same answer as
    // a signature that does not match.
    try {
        const auto certificado =
            Certificado::deDer(QByteArray::fromBase64(assinatura.valor("X509Certificate").toLatin1()));
        return confereCom(certificado, assinatura) ? std::optional(certificado) : std::nullopt;
    } catch (const Erro&) {
        return std::nullopt;
    }
}
