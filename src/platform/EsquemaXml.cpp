/*
 * Compiles an XML schema with libxml2 and checks elements against it. The constructor turns the
 * file's path into an address that begins with `esquema:/`, and while it compiles,
 * `leEsquemaLocal` opens that address and those of the includes. `erros` makes a new validation
 * context at each call over the compiled schema, which copies of the object share. Both collect
 * libxml2's messages through `anotaErro`.
 */
#include "platform/EsquemaXml.h"

#include <QFile>
#include <QFileInfo>
#include <QUrl>

#include <libxml/parserInternals.h>
#include <libxml/xmlschemas.h>

namespace {

const QByteArray prefixoLocal = "esquema:/";

xmlParserInput* leEsquemaLocal(const char* endereco, const char*, xmlParserCtxt* contexto)
{
    const QByteArray url(endereco);
    // Refusing other addresses keeps the network out: an include that names an `http:` address
    // gets no input.
    if (!url.startsWith(prefixoLocal) || !url.toLower().endsWith(".xsd"))
        return nullptr;
    // The first step of the address only says where the rest lies: "disco" or "recursos".
    const QString caminho = QUrl::fromPercentEncoding(url.mid(prefixoLocal.size()));
    // "recursos/xml/a.xsd" opens ":/xml/a.xsd", and "disco/srv/a.xsd" opens "/srv/a.xsd".
    QFile arquivo((caminho.startsWith("recursos/") ? ":/" : "/") + caminho.section('/', 1));
    if (!arquivo.open(QIODevice::ReadOnly))
        return nullptr;

    const QByteArray bytes = arquivo.readAll();
    // The input buffer holds a copy, so `bytes` may go when this function returns.
    xmlParserInput* entrada = xmlNewIOInputStream(
        contexto, xmlParserInputBufferCreateMem(bytes.constData(), int(bytes.size()), XML_CHAR_ENCODING_NONE),
        XML_CHAR_ENCODING_NONE);
    // Relative includes are resolved against this name. libxml2 frees it, so it must come from
    // libxml2's allocator.
    if (entrada)
        entrada->filename = xmlMemStrdup(endereco);
    return entrada;
}

QByteArray enderecoDe(const QString& arquivo)
{
    const QString caminho = QFileInfo(arquivo).absoluteFilePath();
    // Slashes stay unescaped, or libxml2 could not resolve a relative include against the address.
    return prefixoLocal
        + QUrl::toPercentEncoding(caminho.startsWith(':') ? "recursos" + caminho.mid(1) : "disco" + caminho, "/");
}

void anotaErro(void* lista, xmlError* erro)
{
    if (erro->level >= XML_ERR_ERROR)
        *static_cast<QStringList*>(lista) << QString::fromUtf8(erro->message).trimmed();
}

} // namespace

EsquemaXml::EsquemaXml(const QString& arquivo)
{
    if (!QFileInfo(arquivo).isFile())
        throw ErroXml("Esquema XML não encontrado: " + arquivo);

    const std::unique_ptr<xmlSchemaParserCtxt, decltype(&xmlSchemaFreeParserCtxt)> contexto(
        xmlSchemaNewParserCtxt(enderecoDe(arquivo)), xmlSchemaFreeParserCtxt);
    QStringList erros;
    xmlSchemaSetParserStructuredErrors(contexto.get(), anotaErro, &erros);

    // The loader is one for the whole process, so the former one goes back right after parsing and
    // before the throw below.
    const xmlExternalEntityLoader anterior = xmlGetExternalEntityLoader();
    xmlSetExternalEntityLoader(leEsquemaLocal);
    m_esquema.reset(xmlSchemaParse(contexto.get()), xmlSchemaFree);
    xmlSetExternalEntityLoader(anterior);
    if (!m_esquema)
        throw ErroXml("Esquema XML inválido: " + arquivo + '\n' + erros.join('\n'));
}

QStringList EsquemaXml::erros(NoXml elemento) const
{
    const std::unique_ptr<xmlSchemaValidCtxt, decltype(&xmlSchemaFreeValidCtxt)> contexto(
        xmlSchemaNewValidCtxt(m_esquema.get()), xmlSchemaFreeValidCtxt);
    QStringList erros;
    xmlSchemaSetValidStructuredErrors(contexto.get(), anotaErro, &erros);
    // An empty list means valid, so a failure that left no message must add one.
    if (xmlSchemaValidateOneElement(contexto.get(), elemento.nativo()) != 0 && erros.isEmpty())
        erros << "O XML não confere com o esquema.";
    return erros;
}
