#pragma once

#include <QStringList>

#include <optional>

// Forgiving readers for files that may be XML, a piece of it, or lines of fields between "|". An element is found by
// its bare opening tag, case ignored: one with attributes is not.

/// A file's lines joined and in capitals.
struct XmlEmMemoria {
    QString texto;
};

/// With a prefix, each line is trimmed and starts with it. A missing file gives a warning and nothing.
std::optional<XmlEmMemoria> fisco_CarregaXml(const QString& arquivo, const QString& prefixo = {});

/// The value at the end of a path of names, in capitals, with a date or a decimal number in Brazilian format.
/// Empty when it is not there.
QString fisco_LeValorXml(const XmlEmMemoria& xml, const QStringList& caminho);

struct LeituraDeTag {
    int ocorrencia = 1;
    bool apagarArquivo = false; ///< Once the element is found.
};

/// An element's text in a transmitter's answer; empty when it is not there. A file that cannot be read is tried again
/// for half a minute, as it may still be being written.
QString LerTagXML(const QString& arquivo, const QString& elemento, const LeituraDeTag& leitura = {});
