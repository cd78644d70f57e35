#pragma once

#include "platform/Banco.h"

/// One line of a handheld data collector's file. A product read several times gives several.
struct tEst_ItensColetor {
    int codigo = 0;
    QString codLido; ///< The code or barcode as the file has it.
    QString nome;
    QString un;
    Currency quant;
};

/// The items that the file names, in its order; none when no code was recognised. Codes that no product has are shown,
/// and the operator may then give the import up, so call it outside a transaction.
///
/// With ";" a line is `code;anything;quantity` or `;code;quantity`. With any other separator it is the code, the
/// separator and the quantity, or else 13 columns of code and 6 of quantity.
QList<tEst_ItensColetor> est_ImportaArquivoColetor(Banco& banco, const QString& arquivo, QChar separador = u',');

/// Shows a text file of ours to be read.
struct TelaArquivoDeTexto {
    using Resposta = void;
    QString titulo;
    QString arquivo;
};
