#pragma once

#include "stock/Lotes.h"

/// A lot on offer. Its `saldo` is net of what the entry has already taken.
struct LoteOferecido : b_LoteItem {
    Currency confirmado; ///< Taken by earlier lines of the entry.
    Currency livre;      ///< What of `saldo` needs no second thought: nothing that has expired, unless written off.
};

/// The choice of lots for one line, while the operator makes it.
class DistribuicaoDeLotes {
public:
    DistribuicaoDeLotes(Banco& banco, ListasDeLancamento& listas, const b_CheckCadEstoque& produto,
                        const PedidoDeLote& pedido, int loteAnterior);

    const b_CheckCadEstoque& produto() const { return m_produto; }
    Currency quant() const { return m_pedido.quant.abs(); }
    bool saida() const { return m_pedido.quant < 0; }
    /// Whether the quantity may be shared among lots.
    bool reparte() const { return m_pedido.seq != 0; }
    /// Whether the lots begin with what the books have.
    bool contagem() const { return m_listas.ListaItensLancSeq.value(m_pedido.seq).contagem; }
    /// Whether a lot can be given no more than it has: the goods leave it, or were not found in it.
    bool ateOSaldo() const;
    /// What to do where no lot is offered.
    QString semLote() const;

    /// Registers a lot, offers it and selects it.
    void cadastra(const b_LoteItem& lote);

    /// Counts the quantities as taken and makes the selected lot the current one. A short lot, an exit that needs a
    /// release and does not get it, or a purchase kept out of an expired lot ends it and changes nothing in the entry.
    void finaliza();

    /// The ones that expire first come first. The operator's quantities go in their `quant`.
    QList<LoteOferecido> lotes;
    int selecionado = 0;

private:
    void carrega(int loteASelecionar);
    /// Where the choice opens, unless the goods come back.
    int proposto(int anterior) const;
    /// Of the lots that they were sold from, the one that expires first.
    std::optional<int> vendido() const;
    /// What to do about a lot that has too little: the next may need a release while the first has something left.
    QString comoCompletar() const;
    void confereSaida();
    void confereCompra();
    bool daLoja() const { return m_pedido.flagQt.trimmed() == Estoque::loja; }

    Banco& m_banco;
    ListasDeLancamento& m_listas;
    const b_CheckCadEstoque& m_produto;
    const PedidoDeLote m_pedido;
    bool m_haNoOutroLugar = false; ///< The store for the deposit, and the deposit for the store.
};
