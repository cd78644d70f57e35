#pragma once

#include <QByteArray>
#include <QMap>
#include <QStringList>

// A damaged archive throws `Erro`.

/// The files of an archive, by their path inside it.
using ConteudoZip = QMap<QString, QByteArray>;

/// The bytes of a zip archive; `GravaArquivo` puts them safely on disk.
QByteArray CompactaZip(const ConteudoZip& arquivos);

/// Every file, or only those named (case ignored; they come under the name asked for, and missing ones are left out).
/// An archive with an entry that would leave its folder is refused whole.
ConteudoZip LeZip(const QByteArray& zip, const QStringList& somente = {});

/// `LeZip` into a folder; gives the full paths. Nothing is written unless all of it could be read.
QStringList ExtraiZip(const QString& arquivo, const QString& pasta, const QStringList& somente = {});

QByteArray CompactaGzip(QByteArrayView dados);
QByteArray DescompactaGzip(QByteArrayView gzip);
