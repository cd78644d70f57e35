#pragma once

#include <QMap>
#include <QStringList>

#include <optional>

// Reading the invoice portal's pages. docs/simulators.md has their layout.

/// The attributes of each such tag of the page, by their names in small letters.
QList<QMap<QString, QString>> ElementosDaPagina(const QString& html, const QString& tag);

/// The text less every "<" ... ">".
QString StripHTML(QString texto);

/// The lines of the page's body, less its tags, blank lines and what is left of its scripts.
QStringList TextoDaPagina(const QString& html);

/// The `nfeProc` that those lines show; nothing unless they show the whole invoice of that key.
std::optional<QByteArray> ConvertePaginaEmXml(const QStringList& linhas, const QString& chave);
