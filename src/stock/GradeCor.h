#pragma once

#include "stock/ListasDeLancamento.h"
#include "stock/ProdutoAtual.h"

/// Whether grids are on and the product is kept by size.
bool est_ProdutoTemGrades(Banco& banco, int produto);

/// Asks the size and colour of a product that came without them; false when the operator gave up.
/// With `seq` 0 one is chosen and written into the product, with its balances. With a line's sequence the quantity is
/// shared among several, which are left in `listas`.
[[nodiscard]] bool est_SolicitaGradeCorReferencia(Banco& banco, ListasDeLancamento& listas, b_CheckCadEstoque& produto,
                                                  int seq, Currency quant);

/// A quantity shared among sizes and colours.
struct GradesDoItem {
    QList<b_GradesCorItem> ListaGradesCorItem; ///< Empty when there was nothing to ask.
    bool saldoInsuficiente = false;            ///< Some share is more than its balance.
    Currency saldo;                            ///< The balances of the other shares, added up.
};

/// Asks how a quantity is shared among the product's sizes and colours; none when the operator gave up.
std::optional<GradesDoItem> est_SolicitaGradeCorComposto(Banco& banco, const b_CheckCadEstoque& produto,
                                                         Currency quant);

/// A size and colour on offer, with its balances at the current store.
struct CombinacaoGradeCor : b_GradesCorItem {
    QString codBarras;
    Currency qtl;
    Currency qtd;

    Currency saldo() const { return qtl + qtd; }
};

/// Those not switched off, by size code and colour name.
QList<CombinacaoGradeCor> CombinacoesAtivas(Banco& banco, int produto);

/// The shares given to the combinations; ends with a warning unless they add up to the quantity.
GradesDoItem ReparteEntreCombinacoes(const QList<CombinacaoGradeCor>& combinacoes, Currency quant);

/// The choice of sizes and colours for one line, while the operator makes it.
class GradeCorDaReferencia {
public:
    /// A negative quantity to share was not found in the deposit.
    GradeCorDaReferencia(Banco& banco, ListasDeLancamento& listas, b_CheckCadEstoque& produto, int seq, Currency quant);

    const b_CheckCadEstoque& produto() const { return m_produto; }
    Currency quant() const { return m_quant; }
    /// Whether the quantity may be shared among combinations.
    bool reparte() const { return m_seq != 0; }
    /// Whether the combinations begin with what the books have.
    bool contagem() const { return m_listas.ListaItensLancSeq.value(m_seq).contagem; }
    bool faltaNoDeposito() const { return m_falta; }

    static bool podeAtribuir();
    /// Opens the assignment of sizes and colours to the product, and offers what it has afterwards.
    void atribui();

    void finaliza(int selecionada);

    /// By name. The operator's quantities go in their `quant`.
    QList<CombinacaoGradeCor> combinacoes;

private:
    void Consulta();

    Banco& m_banco;
    ListasDeLancamento& m_listas;
    b_CheckCadEstoque& m_produto;
    const int m_seq;
    const Currency m_quant;
    const bool m_falta;
};
