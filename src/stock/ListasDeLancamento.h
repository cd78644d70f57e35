#pragma once

#include "platform/Currency.h"

#include <QDate>
#include <QMap>

/// One lot of an item.
struct b_LoteItem {
    int lote = 0;
    QString nome;
    QDate dtValid;          ///< Invalid when the lot does not expire.
    Currency saldo;         ///< What the lot had available when it was chosen.
    Currency quant;         ///< What the item takes of it.
    bool bloqueado = false; ///< Kept for display, not for sale.
};

/// One size and colour of an item.
struct b_GradesCorItem {
    int grade = 0;
    int cor = 0;
    QString descGrade;
    QString descCor;
    Currency quant;
};

/// How one line of an entry is shared among lots, and among sizes and colours.
struct b_ItensLancSeq {
    QList<b_LoteItem> lotes;
    QList<b_GradesCorItem> gradesCor;
    /// The goods were counted: the shares begin as the books have them, and need not be given anew.
    bool contagem = false;
};

/// What the sale, order or receipt being entered has chosen so far and not yet posted. Each entry owns one, and starts
/// with an empty one.
struct ListasDeLancamento {
    b_LoteItem LoteAtual;                             ///< The lot of the item being entered.
    QMap<int, b_ItensLancSeq> ListaItensLancSeq;      ///< By the line's sequence.
    QMap<int, QMap<int, Currency>> ListaLotesProduto; ///< The quantity taken, by product and lot.
};

/// The shares of a line, created empty when it has none yet; null when neither lots nor grids are on.
b_ItensLancSeq* est_IndiceItemLancSeq(ListasDeLancamento& listas, int seq);

struct QuantDoLote {
    int codigo = 0; ///< The product.
    int lote = 0;
    Currency quant;
};

/// Counts a quantity as taken from a lot; answers all that the entry has now taken of it.
Currency est_AcumulaLoteItem(ListasDeLancamento& listas, const QuantDoLote& item);

/// Gives back what a cancelled line took. A lot that the entry never used is left alone.
void est_RetiraLoteItem(ListasDeLancamento& listas, const QuantDoLote& item);
