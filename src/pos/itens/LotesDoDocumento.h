#pragma once

#include "platform/Banco.h"
#include "sales/Venda.h"

/// A document's lines of one lot, which that lot cannot cover.
struct LoteIrregular {
    int produto = 0;
    QString nome;
    QString un;
    Currency quant;
    QString lote;
    Currency estoque;
};

/// In a shop that keeps lots and lets none go negative, shows the lines whose lots fall short and ends the operation.
void ConfereLotesDoDocumento(Banco& banco, const tve_Venda& documento);

/// Asks the lots that a document's goods still lack; a line shared among several becomes as many lines. Ordered goods
/// may have none yet. `daVenda` tells what the sale has taken already. Giving up ends the operation.
void CompletaLotesDoDocumento(Banco& banco, tve_Venda& documento, const ListasDeLancamento& daVenda);

struct TelaLotesIrregulares {
    using Resposta = void;
    QList<LoteIrregular> lotes;
};
