#pragma once

#include <QString>

// Every PAF-ECF file ends in one line: "EAD" and the RSA signature, over MD5, of all that stands above it.

/// Makes this installation's key when it has none: `ead.pem`, which only its owner reads, and the public half
/// `ead.pub.pem`, both in the program folder.
void GaranteChaveEAD();
QString ArquivoDaChaveEAD();

/// Signs a file in place. A failure leaves it as it was and shows nothing.
[[nodiscard]] bool AplicaRegistroEAD(const QString& arquivo);

/// The signature, in upper-case hexadecimal, of the file's lines each ended by CR LF. Failures throw.
QString AssinaArquivoRSA(const QString& arquivoDaChave, const QString& arquivo);

/// Rids a file that came from the printer of control characters, short last lines and earlier signatures.
[[nodiscard]] bool PreparaArquivoEAD(const QString& arquivo);

/// In lower-case hexadecimal. A file that cannot be read counts as empty.
QString MD5Arquivo(const QString& arquivo);
