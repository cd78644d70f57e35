#pragma once

#include "stock/ProdutoAtual.h"

/// One line of a handheld data collector's file. A product read several times gives several.
struct tEst_ItensColetor {
    int codigo = 0;
    QString codLido; ///< The code or barcode as the file has it.
    QString nome;
    QString un;
    Currency quant;     ///< In packages, when it was one that was scanned.
    QString ean;        ///< The barcode that found it; empty when its code did.
    Currency fator = 1; ///< The units in the package that it stands for.

    Currency unidades() const { return quant * fator; }
};

/// The items that the file names, in its order; none when no code was recognised. Codes that no product has are shown,
/// and the operator may then give the import up, so call it outside a transaction.
///
/// With ";" a line is `code;anything;quantity` or `;code;quantity`. With any other separator it is the code, the
/// separator and the quantity, or else 13 columns of code and 6 of quantity. A quantity that cannot be read, or that
/// the product's unit cannot have, ends the import with its line's number: the file may be any, so its text is not
/// shown.
QList<tEst_ItensColetor> est_ImportaArquivoColetor(Banco& banco, const QString& arquivo, QChar separador = u',');

/// How the list of what was not found names a line of a file: by its code or, unless that is a number, by the line's.
QString CodigoNaoEncontrado(const QString& codigo, int linha);

/// Shows them, if any, and ends the operation unless the operator goes on without them.
void MostraNaoEncontrados(const QStringList& codigos);

/// Includes them in turn. Where `inclui` refuses one, or ends the operation, the operator is told which it was, and may
/// go on without it.
void IncluiColetados(const QList<tEst_ItensColetor>& lidos,
                     const std::function<bool(const tEst_ItensColetor&)>& inclui);

/// Each product once, in loose units, where it was first read.
QList<tEst_ItensColetor> SomaColetados(const QList<tEst_ItensColetor>& lidos);

/// The product of a line as its barcode, typed, would find it; none when the lookup asked for does not admit it. It is
/// already known, so no saved filter hides it and no question is asked.
std::optional<b_CheckCadEstoque> ProdutoColetado(Banco& banco, const tEst_ItensColetor& lido,
                                                 const PedidoDeProduto& pedido);

/// Shows a text file of ours to be read.
struct TelaArquivoDeTexto {
    using Resposta = void;
    QString titulo;
    QString arquivo;
};
