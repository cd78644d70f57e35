#pragma once

#include "platform/Erro.h"

#include <QMap>
#include <QStringList>

#include <memory>
#include <optional>
#include <vector>

struct _xmlDoc;
struct _xmlNode;

/// A text that is not well-formed XML, or a query that makes no sense.
class ErroXml : public Erro {
public:
    using Erro::Erro;
};

/// The namespace that each prefix of an XPath stands for.
using PrefixosXml = QMap<QString, QString>;

/// An element or attribute of a `DocumentoXml`, good while the document lives. Elements are found by their local name,
/// in any namespace. What is not found is a null node, which answers everything with nothing, so lookups chain:
/// `nota.filho("emit").valor("CNPJ")`.
class NoXml {
public:
    NoXml() = default;
    explicit NoXml(_xmlNode* no)
        : m_no(no)
    {
    }

    explicit operator bool() const { return m_no != nullptr; }

    QString nome() const;
    QString espacoDeNomes() const;
    QString atributo(const char* nome) const;

    /// All the text inside, with entities decoded.
    QString texto() const;

    /// The node as XML that stands alone: it declares the namespaces it inherited.
    QString xml() const;

    NoXml pai() const;
    NoXml filho(const char* nome) const;

    /// The child elements of that name, or all of them.
    std::vector<NoXml> filhos(const char* nome = nullptr) const;

    /// The first element of that name at any depth, this one included.
    NoXml busca(const char* nome) const;
    std::vector<NoXml> buscaTodos(const char* nome) const;

    /// The text of `busca(nome)`.
    QString valor(const char* nome) const { return busca(nome).texto(); }

    std::vector<NoXml> xpath(const QString& expressao, const PrefixosXml& prefixos = {}) const;

    _xmlNode* nativo() const { return m_no; }

private:
    _xmlNode* m_no = nullptr;
};

/// A parsed document. One with a DOCTYPE is refused, so no entity, external or not, is ever expanded.
class DocumentoXml {
public:
    /// From the bytes of a file or reply, in the encoding that they declare.
    explicit DocumentoXml(const QByteArray& bytes);

    /// From text already decoded; the encoding that it declares is ignored.
    explicit DocumentoXml(const QString& texto);

    /// Nothing instead of `ErroXml`.
    static std::optional<DocumentoXml> tenta(const QString& texto);

    NoXml raiz() const;

    /// A relative path starts above the root: "*" is the root itself.
    std::vector<NoXml> xpath(const QString& expressao, const PrefixosXml& prefixos = {}) const;

    _xmlDoc* nativo() const { return m_documento.get(); }

private:
    std::shared_ptr<_xmlDoc> m_documento;
};

/// The text as the content of an element or of a quoted attribute.
QString EscapaXml(const QString& texto);

/// Turns "&amp;", its kin and "&#231;" back into characters.
QString DesescapaXml(const QString& texto);

/// The text less its byte-order marks and "<?xml ... ?>" declarations, wherever they stand.
QString SemDeclaracoesXml(QString texto);

/// Each element with that tag exactly as the text has it, character for character, which is what a signed element
/// needs. The tag must not nest in itself.
QStringList TrechosXml(const QString& texto, const QString& tag);
