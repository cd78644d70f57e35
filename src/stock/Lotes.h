#pragma once

#include "stock/ListasDeLancamento.h"
#include "stock/Locais.h"
#include "stock/ProdutoAtual.h"

/// A lot's name, validity and block; none when it does not exist. Lot 0, or any with lots off, is an empty lot.
std::optional<b_LoteItem> est_PegaDadosLote(Banco& banco, int lote);

struct PedidoDeLote {
    QString flagQt = Estoque::loja; ///< The balance to offer: "L" the store's, "D" the deposit's.
    int seq = 0;              ///< The line whose quantity may be shared among lots; 0 chooses one lot for all of it.
    Currency quant;           ///< In base units, negative for an exit.
    bool vende = false;       ///< With `EstLoteVencidoBloquear` an expired lot then needs a supervisor's release.
    bool baixa = false;       ///< The goods go to the bin or back to their supplier, as expired ones should.
    bool indivisivel = false; ///< The line can't be entered in parts.
    bool compra = false;      ///< New goods, which enter an expired lot only when that is confirmed.
    QList<int> vendidos;      ///< The lots that goods which come back were sold from; empty when nobody knows.
};

/// Asks which lots a line takes, and answers false when the operator gave up. The choice is left in `listas.LoteAtual`
/// and already counted as taken. A product not kept by lot is confirmed at once, with an empty `LoteAtual`.
[[nodiscard]] bool est_SolicitaLote(Banco& banco, ListasDeLancamento& listas, const b_CheckCadEstoque& produto,
                                    const PedidoDeLote& pedido);

/// Gives the product, at the current store, the lot with that name and validity, and answers its code. A lot that the
/// product already has at another store is the same lot.
int est_CadastraLote(Banco& banco, int produto, const b_LoteItem& lote);
