#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

// Failures throw `Erro` with the file's name.

/// The program folder, ending in "/": `PDV_DIR`, or else the executable's.
QString PastaSistema();

/// A folder for temporary files that only this user can read, one for each program folder, ending in "/".
QString PastaTemp();

/// Creates the folder and those above it when missing.
void CriaPasta(const QString& pasta);

QByteArray LeArquivo(const QString& arquivo);

enum class Leitores { Todos, SoODono };

/// Replaces the file whole or not at all, and has it on disk before returning. Its folder is created when missing,
/// and a file that only its owner could read stays so.
void GravaArquivo(const QString& arquivo, QByteArrayView conteudo, Leitores leitores = Leitores::Todos);

/// Adds to the end of a file such as a log, creating it and its folder when missing.
void AcrescentaArquivo(const QString& arquivo, QByteArrayView conteudo);

/// The lines of a Windows-1252 text file, whatever their ending.
QStringList LeLinhas(const QString& arquivo);

/// `GravaArquivo` of the lines in Windows-1252, each ended by CR LF.
void GravaLinhas(const QString& arquivo, const QStringList& linhas, Leitores leitores = Leitores::Todos);

/// Makes a rename, creation or deletion in the folder survive a power cut.
void SincronizaPasta(const QString& pasta);

/// Deletes a file that another program may still hold, trying for a few seconds. A missing file is no error.
void deleteFile2(const QString& arquivo);

enum class Subpastas { Nao, Sim };

/// The full paths of the files matching a mask such as "*.xml", case ignored, in name order.
QStringList ListaArquivos(const QString& pasta, const QString& mascara, Subpastas subpastas = Subpastas::Nao);

void ApagaArquivos(const QString& pasta, const QString& mascara, Subpastas subpastas = Subpastas::Nao);
