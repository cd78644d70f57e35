#pragma once

#include "stock/Estoque.h"

/// What a price is made of.
struct ComposicaoDePreco {
    Currency custo;
    Currency preco;
    Currency despesaOp, icms, pis, cofins; ///< The amounts that these take of the price.
    Currency lucro;                        ///< What is left after them and the cost.
    Currency markup;                       ///< The profit as a percentage of the cost.
    Currency lucroSobrePreco;              ///< The profit as a percentage of the price.
};

/// The purchase line that a cost comes from. Amounts are the whole line's, but for the two unit costs.
struct tCompra {
    int numero = 0; ///< The invoice's; 0 for a product without a purchase.
    QDateTime dtEntrada;
    QString fornecedor;
    Currency quant;    ///< In purchase units.
    Currency fator;    ///< Stock units in a purchase unit.
    Currency unitario; ///< Of a purchase unit.
    Currency desconto;
    Currency outros; ///< With its share of the purchase's expenses and separate freight.
    Currency seguro, frete, ipi, st;
    Currency creditoIcms, creditoPis, creditoCofins;
    Currency custo;        ///< Of a stock unit.
    Currency custoLiquido; ///< The same, less the credits.
    Currency fcp, icmsDeson;

    /// An amount of the line, for one stock unit.
    Currency porUnidade(Currency total) const;
};

struct LinhaCustada {
    int compra = 0;
    int produto = 0;
    tCompra custo;
};

/// What each line of those purchases cost, in their order; only one product's lines, when it is given.
QList<LinhaCustada> est_CustosDasLinhas(Banco& banco, const QList<int>& compras, int produto = 0);
/// The dearest line of each product in the purchase. A product that cost nothing has none.
QHash<int, tCompra> est_CustosDaCompra(Banco& banco, int compra, int produto = 0);

/// The same of the finished purchase that gave each product its cost, be it as a carcass that it is cut from, or else
/// of its newest that is neither a bonus nor a return. Where stores have their own costs it is one of the current
/// store's.
QHash<int, tCompra> est_UltimosCustos(Banco& banco, const QList<int>& produtos);

/// Which of two purchases is the newer goes by both: see `chegada_da_compra`.
struct DatasDaCompra {
    QDate emissao, entrada;
};

/// Of those products, the ones whose cost a finished purchase gave that is newer than the one of those dates, to them
/// or to a carcass that they are cut from.
QList<int> est_ComCustoMaisNovo(Banco& banco, const DatasDaCompra& datas, const QList<int>& produtos);

/// The figures that a price is worked out from. All but the cost and the price are percentages.
struct FormacaoDePreco {
    Currency custo;
    Currency despesaOp;
    Currency icms, pis, cofins;
    Currency margem;
    Currency venda;
};

/// The product's own figures; its ICMS rate counts only when it is taxed.
FormacaoDePreco FormacaoDoProduto(const tEstoque& produto);

/// Works out what a product should sell for. It only reads.
class tPrecificacao {
public:
    explicit tPrecificacao(Banco& banco)
        : m_banco(banco)
    {
    }

    /// Whether ICMS, PIS and COFINS enter the price; the operating expense always does.
    static bool ImpostosNoPreco();
    static bool DeduzCreditoIcms();
    static bool DeduzCreditoPisCofins();

    /// Loads the product and its last purchase, as `est_UltimosCustos` finds it, and fills the minimum and suggested
    /// prices from the product's own figures.
    void CalculaPorUltimaCompra(int produto);
    /// Fills the minimum and suggested prices, which are 0 when the rates leave nothing of a price.
    void CalculaPrecoSugerido(const FormacaoDePreco& formacao);
    /// The same, and the composition of `formacao.venda`. No product need be loaded.
    void Calcula(const FormacaoDePreco& formacao);

    const ComposicaoDePreco& PegaPrecoMinimo() const { return m_minimo; }
    const ComposicaoDePreco& PegaPrecoSugerido() const { return m_sugerido; }
    const ComposicaoDePreco& PegaPrecoAtual() const { return m_atual; }
    const tCompra& PegaCompra() const { return m_compra; }
    const tEstoque& GetEstoque() const { return m_estoque; }

private:
    void carrega(int produto);
    Currency ArredondaPreco(Currency preco) const;

    Banco& m_banco;
    tEstoque m_estoque;
    tCompra m_compra;
    ComposicaoDePreco m_minimo, m_sugerido, m_atual;
};
