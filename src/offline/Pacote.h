#pragma once

#include "offline/BaseOffLine.h"
#include "platform/Zip.h"

// The package is `off.bkp`, a zip of the reference tables, beside `offlib.ini`, whose stamp tells one from the next.
// Folders end in "/".

inline const QString arquivoDoPacote = "off.bkp";
inline const QString arquivoDeVersao = "offlib.ini";
inline const QString chaveDaVersao = "ULT_OFFLINE";

/// Where packages are published: the shared folder's `exportSrv/Dropbox/` when that exists, else its `off/`. Without
/// a shared folder, the till's own `off/`.
QString PastaDePublicacao();
/// Where this till takes its package from: the shared folder's `off/`, or else its own.
QString PastaDoPacote();

/// A key of the published `offlib.ini`; empty when missing.
QString LerGravarOffLib(const QString& chave);
/// A key of the till's own, such as "ECF_" and a fiscal printer's serial number, which gives the printer's code.
QString LerGravarOffLib2(const QString& chave);
void LerGravarOffLib2(const QString& chave, const QString& valor);

QString LeVersaoOffLineServidor();
QString LeVersaoOffLineLocal();
/// When the till's own package was published, as "08/01/2027 18:40"; empty when its stamp does not say.
QString PublicacaoDoPacoteLocal();

/// Replaces a folder's `offlib.ini` by these keys.
void GravaOffLib(const QString& pasta, const QMap<QString, QString>& chaves);

/// The reference tables in a package, each checked whole, by file name. Any other file in it is left out.
ConteudoZip TabelasConferidas(const QByteArray& pacote);

/// Puts each table in place in one step, readable by its owner only: they hold password hashes and the store's secrets.
void InstalaTabelas(const ConteudoZip& tabelas, const QString& pasta);

/// Installs the shared folder's package when it is not the one the till has; true when it did. A damaged package
/// throws and changes nothing.
bool AtualizaArquivosOffLine(BaseOffLine& base);

/// Takes the reference tables that are damaged or missing from the package again, when there is one.
void RestauraTabelasDoPacote(BaseOffLine& base);
