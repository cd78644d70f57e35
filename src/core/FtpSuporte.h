#pragma once

#include <QStringList>

// The support FTP server, set by the `Ftp...` keys. Folders lie under its root, `FtpRaiz`. With no server set nothing
// is sent. These routines show nothing: they answer false, and `UltimaFalhaFTP` says why.

bool FtpConfigurado();

/// Logs in; the transfers below do so too when it was not called.
bool ConectaFTP();
void DesconectaFTP();
bool CriaPastaFTP(const QString& pasta);

/// Uploads local files under their own names, creating the folder when missing.
bool EnviaArquivosFTP(const QStringList& arquivos, const QString& pasta);

/// Downloads into `PastaTemp`, whose old copies are deleted first; true when all arrived.
bool RecebeArquivosFTP(const QStringList& nomes, const QString& pasta);

QString UltimaFalhaFTP();

/// The folder of a company, by its CPF or CNPJ.
QString PastaFTPCliente(const QString& documento);

/// Unzips into a sub-folder of `PastaTemp`, everything or only the named files; false for a missing or bad archive.
bool DescompactaArquivo(const QString& arquivo, const QString& subpasta = {}, const QStringList& somente = {});
