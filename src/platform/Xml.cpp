/*
 * Wraps libxml2 for reading XML, and adds helpers that work on raw text without parsing it. Both
 * DocumentoXml constructors go through `interpreta`, which turns a failed parse into ErroXml and
 * shares ownership of the tree. NoXml is a bare pointer into that tree and keeps nothing alive, so
 * the document must outlast it. Lookups by name compare local names only, while XPath goes by
 * namespace and needs its prefixes given.
 */
#include "platform/Xml.h"

#include <QRegularExpression>

#include <libxml/parser.h>
#include <libxml/xpathInternals.h>

namespace {

const xmlChar* paraXml(const char* texto)
{
    return reinterpret_cast<const xmlChar*>(texto);
}

QString deXml(const xmlChar* texto)
{
    return QString::fromUtf8(reinterpret_cast<const char*>(texto));
}

QString deXmlLiberando(xmlChar* texto)
{
    // libxml2 answers null for an absent attribute, which becomes an empty text here.
    const QString copia = deXml(texto);
    xmlFree(texto);
    return copia;
}

bool ehElemento(const xmlNode* no, const char* nome)
{
    // A null name accepts any element.
    return no->type == XML_ELEMENT_NODE && (!nome || xmlStrEqual(no->name, paraXml(nome)));
}

/// Visits the elements of that name in document order, until the visit answers false.
bool percorre(xmlNode* no, const char* nome, const auto& visita)
{
    // The element comes before its children, and a false answer climbs through each level to end
    // the whole walk. The recursion goes as deep as the document nests.
    if (ehElemento(no, nome) && !visita(no))
        return false;
    for (xmlNode* filho = xmlFirstElementChild(no); filho; filho = xmlNextElementSibling(filho)) {
        if (!percorre(filho, nome, visita))
            return false;
    }
    return true;
}

// Called by the parser on meeting a DOCTYPE, before its internal declarations are read. It only
// raises a flag and stops, because an exception must not cross the C code of the library.
void recusaDoctype(void* dados, const xmlChar*, const xmlChar*, const xmlChar*)
{
    auto* contexto = static_cast<xmlParserCtxt*>(dados);
    *static_cast<bool*>(contexto->_private) = true;
    xmlStopParser(contexto);
}

std::shared_ptr<xmlDoc> interpreta(const QByteArray& bytes, int opcoes)
{
    const std::unique_ptr<xmlParserCtxt, decltype(&xmlFreeParserCtxt)> contexto(xmlNewParserCtxt(), xmlFreeParserCtxt);
    bool temDoctype = false;
    contexto->_private = &temDoctype;
    // Must be set before the read below, which is what calls it.
    contexto->sax->internalSubset = recusaDoctype;

    // No network access, and nothing printed to the error output; the last error can still be
    // asked of the context.
    opcoes |= XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING;
    std::shared_ptr<xmlDoc> documento(
        xmlCtxtReadMemory(contexto.get(), bytes.constData(), int(bytes.size()), nullptr, nullptr, opcoes), xmlFreeDoc);
    // Comes before the test for a missing document, since a stopped parse also yields none and
    // would get a vaguer message.
    if (temDoctype)
        throw ErroXml("XML inválido: a declaração DOCTYPE não é aceita.");
    if (!documento) {
        const xmlError* erro = xmlCtxtGetLastError(contexto.get());
        throw ErroXml("XML inválido: " + (erro ? QString::fromUtf8(erro->message).trimmed() : "o texto está vazio."));
    }
    return documento;
}

} // namespace

QString NoXml::nome() const
{
    return m_no ? deXml(m_no->name) : QString();
}

QString NoXml::espacoDeNomes() const
{
    // Elements only: an attribute answers with an empty text even when it has a prefix.
    return m_no && m_no->type == XML_ELEMENT_NODE && m_no->ns ? deXml(m_no->ns->href) : QString();
}

QString NoXml::atributo(const char* nome) const
{
    // `xmlGetProp` ignores namespaces, so the name goes without a prefix.
    return m_no ? deXmlLiberando(xmlGetProp(m_no, paraXml(nome))) : QString();
}

QString NoXml::texto() const
{
    return m_no ? deXmlLiberando(xmlNodeGetContent(m_no)) : QString();
}

QString NoXml::xml() const
{
    if (!m_no)
        return {};
    if (m_no->type == XML_ATTRIBUTE_NODE)
        return nome() + "=\"" + EscapaXml(texto()) + '"';
    if (m_no->type != XML_ELEMENT_NODE)
        return EscapaXml(texto());

    // Copying into a document of its own is what declares the inherited namespaces.
    const std::unique_ptr<xmlDoc, decltype(&xmlFreeDoc)> avulso(xmlNewDoc(nullptr), xmlFreeDoc);
    // Without an encoding, letters such as "ç" would be written as numeric references.
    avulso->encoding = xmlStrdup(paraXml("UTF-8"));
    xmlNode* copia = xmlDocCopyNode(m_no, avulso.get(), 1);
    xmlDocSetRootElement(avulso.get(), copia);
    const std::unique_ptr<xmlBuffer, decltype(&xmlBufferFree)> saida(xmlBufferCreate(), xmlBufferFree);
    // The last zero turns indentation off, so no blanks are added to the content.
    xmlNodeDump(saida.get(), avulso.get(), copia, 0, 0);
    return deXml(xmlBufferContent(saida.get()));
}

NoXml NoXml::pai() const
{
    // The parent of the root is the document, not an element, so a climb ends in a null node.
    return m_no && m_no->parent && m_no->parent->type == XML_ELEMENT_NODE ? NoXml(m_no->parent) : NoXml();
}

NoXml NoXml::filho(const char* nome) const
{
    // A null node has no first child either, so no test of `m_no` is needed.
    xmlNode* no = xmlFirstElementChild(m_no);
    while (no && !ehElemento(no, nome))
        no = xmlNextElementSibling(no);
    return NoXml(no);
}

std::vector<NoXml> NoXml::filhos(const char* nome) const
{
    std::vector<NoXml> achados;
    for (xmlNode* no = xmlFirstElementChild(m_no); no; no = xmlNextElementSibling(no)) {
        if (ehElemento(no, nome))
            achados.emplace_back(no);
    }
    return achados;
}

NoXml NoXml::busca(const char* nome) const
{
    NoXml achado;
    if (m_no) {
        percorre(m_no, nome, [&](xmlNode* no) {
            achado = NoXml(no);
            return false;
        });
    }
    return achado;
}

std::vector<NoXml> NoXml::buscaTodos(const char* nome) const
{
    std::vector<NoXml> achados;
    if (m_no) {
        // Always going on also finds elements of that name nested in one another.
        percorre(m_no, nome, [&](xmlNode* no) {
            achados.emplace_back(no);
            return true;
        });
    }
    return achados;
}

std::vector<NoXml> NoXml::xpath(const QString& expressao, const PrefixosXml& prefixos) const
{
    if (!m_no)
        return {};
    const std::unique_ptr<xmlXPathContext, decltype(&xmlXPathFreeContext)> contexto(xmlXPathNewContext(m_no->doc),
                                                                                    xmlXPathFreeContext);
    // Relative paths start at this node, while one that begins with "/" starts at the document.
    contexto->node = m_no;
    // Replaces the default handler, which prints; the failure is reported by the exception below.
    contexto->error = [](void*, xmlError*) {};
    // XPath does not see the document's default namespace: an unprefixed name matches only
    // elements in no namespace. libxml2 copies both texts, so the temporaries may die here.
    for (auto prefixo = prefixos.begin(); prefixo != prefixos.end(); ++prefixo)
        xmlXPathRegisterNs(contexto.get(), paraXml(prefixo.key().toUtf8()), paraXml(prefixo.value().toUtf8()));

    const std::unique_ptr<xmlXPathObject, decltype(&xmlXPathFreeObject)> resultado(
        xmlXPathEval(paraXml(expressao.toUtf8()), contexto.get()), xmlXPathFreeObject);
    // An expression that gives a number, text or boolean, such as `count(*)`, is refused as well.
    if (!resultado || resultado->type != XPATH_NODESET)
        throw ErroXml("Consulta XPath inválida: " + expressao);

    std::vector<NoXml> achados;
    for (int i = 0; i < xmlXPathNodeSetGetLength(resultado->nodesetval); ++i) {
        xmlNode* no = resultado->nodesetval->nodeTab[i];
        // Namespace nodes belong to the result, and die with it.
        if (no->type != XML_NAMESPACE_DECL)
            achados.emplace_back(no);
    }
    return achados;
}

DocumentoXml::DocumentoXml(const QByteArray& bytes)
    : m_documento(interpreta(bytes, 0))
{
}

// The bytes are UTF-8 by now. Obeying a declared ISO-8859-1 would read "ç" as two characters.
DocumentoXml::DocumentoXml(const QString& texto)
    : m_documento(interpreta(texto.toUtf8(), XML_PARSE_IGNORE_ENC))
{
}

std::optional<DocumentoXml> DocumentoXml::tenta(const QString& texto)
{
    try {
        return DocumentoXml(texto);
    } catch (const ErroXml&) {
        return std::nullopt;
    }
}

NoXml DocumentoXml::raiz() const
{
    return NoXml(xmlDocGetRootElement(m_documento.get()));
}

std::vector<NoXml> DocumentoXml::xpath(const QString& expressao, const PrefixosXml& prefixos) const
{
    // The document structure of libxml2 begins with the same fields as a node, so it can serve as
    // the context node.
    return NoXml(reinterpret_cast<xmlNode*>(m_documento.get())).xpath(expressao, prefixos);
}

QString EscapaXml(const QString& texto)
{
    // The apostrophe is left alone, so an attribute must stand in double quotes, as `xml()` writes
    // it.
    return texto.toHtmlEscaped();
}

QString DesescapaXml(const QString& texto)
{
    // The limits on digits keep the number within 32 bits.
    static const QRegularExpression referencia("&(?:(amp|lt|gt|quot|apos)|#([0-9]{1,7})|#x([0-9a-fA-F]{1,6}));");
    static const QMap<QString, char32_t> entidades{
        {"amp", '&'}, {"lt", '<'}, {"gt", '>'}, {"quot", '"'}, {"apos", '\''}};

    QString resultado;
    qsizetype lido = 0;
    // A single pass over the original text, so "&amp;lt;" becomes "&lt;" and is not decoded again
    // to "<".
    for (const QRegularExpressionMatch& achada : referencia.globalMatch(texto)) {
        const char32_t codigo = achada.hasCaptured(1) ? entidades[achada.captured(1)]
            : achada.hasCaptured(2)                   ? achada.captured(2).toUInt()
                                                      : achada.captured(3).toUInt(nullptr, 16);
        resultado += texto.mid(lido, achada.capturedStart() - lido) + QString::fromUcs4(&codigo, 1);
        lido = achada.capturedEnd();
    }
    return resultado + texto.mid(lido);
}

QString SemDeclaracoesXml(QString texto)
{
    // The blank required after "xml" spares instructions such as "<?xml-stylesheet ... ?>".
    static const QRegularExpression declaracao(R"(\x{FEFF}|<\?xml\s[^>]*\?>)",
                                               QRegularExpression::CaseInsensitiveOption);
    return texto.remove(declaracao);
}

QStringList TrechosXml(const QString& texto, const QString& tag)
{
    const QString abertura = '<' + tag;
    const QString fecho = "</" + tag + '>';
    QStringList trechos;
    for (qsizetype inicio = texto.indexOf(abertura); inicio >= 0; inicio = texto.indexOf(abertura, inicio + 1)) {
        const qsizetype aposNome = inicio + abertura.size();
        // With the tag "det", "<detPag>" is passed over, and so is the self-closed "<det/>".
        if (aposNome >= texto.size() || (texto[aposNome] != '>' && !texto[aposNome].isSpace()))
            continue;
        const qsizetype fim = texto.indexOf(fecho, aposNome);
        // With no closing tag from here on, a later opening has none either.
        if (fim < 0)
            break;
        trechos << texto.mid(inicio, fim + fecho.size() - inicio);
        // The search resumes after the piece just taken, so pieces do not overlap.
        inicio = fim;
    }
    return trechos;
}
