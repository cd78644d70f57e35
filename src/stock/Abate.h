#pragma once

#include "platform/Banco.h"
#include "platform/Relogio.h"
#include "stock/Locais.h"
#include "stock/Precificacao.h"

// A butcher buys a carcass and sells its parts, in the shares of table `est_rendimento_abate`.

struct CarcacaComprada {
    int codigo = 0;               ///< The product.
    QString tipo = Estoque::loja; ///< The place, as `est_LancaEstoque` takes it.
    int fornecedor = 0;
    Currency custo;      ///< Of a kilo. Parts marked for it take it...
    bool daCusto = true; ///< ...unless the purchase gives the carcass none: a gift says nothing of what meat costs.
    int processo = 0;    ///< The purchase.
    DatasDaCompra datas{Hoje(), Hoje()};
    Currency quant;
};

/// The parts of those products that are carcasses, for `est_TravaProdutos`.
QList<int> est_PartesDoAbate(Banco& banco, const QList<int>& produtos);

/// Takes the carcass out of stock and its parts in, less the loss, inside the caller's transaction. Answers the
/// movement's number; a product without a yield table is left alone, and gives 0.
int est_LancaRendimentoAbate(Banco& banco, const CarcacaComprada& carcaca);
/// The same for all of one purchase. A part's cost is written once, whatever it comes from, and not at all when the
/// purchase has given it one as goods.
QList<int> est_LancaRendimentosAbate(Banco& banco, const QList<CarcacaComprada>& carcacas,
                                     const QList<int>& custeados = {});

/// The carcass or one of its parts, as it was posted.
struct ItemDoAbate {
    int codigo = 0;
    QString nome, un;
    Currency quant; ///< Positive for both.
    Currency custo;

    Currency total() const { return RoundToCurr(2, quant * custo); }
};

struct MovimentoDeAbate {
    int numero = 0;
    QDateTime data;
    int compra = 0;
    QString refcia;     ///< The purchase's invoice.
    QString fornecedor; ///< "7.NAME"
    Currency perda;     ///< A weight.
    ItemDoAbate carcaca;
    QList<ItemDoAbate> partes;
};

/// A movement that does not exist ends the operation with a warning.
MovimentoDeAbate CarregaAbate(Banco& banco, int numero);

/// Previews what a movement yielded.
void est_ImprimeRendimentoAbate(Banco& banco, int numero);
