#pragma once

#include "platform/Banco.h"
#include "products/tributacao/FiguraFiscal.h"

/// Lets the operator choose among classifications; answers the index, or none.
using EscolheTributacao = std::function<std::optional<int>(const QList<tProdutoFiguraFiscal>&)>;

/// Asks the provider about the product's barcodes, and corrects the product by the first answer. Failing those, it
/// offers the classifications of its NCM.
void ConsultaTributacaoDoProduto(Banco& banco, tCtrlFiguraFiscal& provedor, int produto,
                                 const EscolheTributacao& escolhe);

/// Tells the operator what differs from the classification, and writes it. One that the shop's tables cannot express
/// ends the operation and changes nothing.
void ajustarTributoAlertaFiscal(Banco& banco, int produto, const tProdutoFiguraFiscal& figura);
