#pragma once

#include "platform/Xml.h"

struct _xmlSchema;

/// A compiled XML schema. Compiling the official ones is slow: keep the object.
class EsquemaXml {
public:
    /// Reads the file and the ".xsd" files that it includes, from disk or resources and never from the network.
    explicit EsquemaXml(const QString& arquivo);

    /// What is wrong with the element and all inside it, one message a fault; empty when it is valid.
    QStringList erros(NoXml elemento) const;

private:
    std::shared_ptr<_xmlSchema> m_esquema;
};
