#pragma once

#include "platform/Banco.h"

/// The name of a size or colour as items show it: "--" when there is none.
QString NomeDeGradeOuCor(const QString& nome = {});

/// The product that a lookup found, with what was typed along with it.
struct b_CheckCadEstoque {
    int codigo = 0;
    int grade = 0;
    int cor = 0;
    int codEmbalagem = 0; ///< The package chosen; 0 for none.
    int codIndexador = 0;
    int seLink = 0; ///< The service sold with it.
    QString ean;    ///< Its barcode, or the chosen package's.
    QString codAux1, codAux2, codAux3;
    QString localNome;       ///< Its shelf.
    QString codigoImpressao; ///< What identifies it on fiscal documents.
    QString nome;
    QString un;
    QString embLink; ///< The key of its packaging list.
    QString descGrade = NomeDeGradeOuCor();
    QString descCor = NomeDeGradeOuCor();
    QString icmsSai;
    QString tipo; ///< `TipoDeItem`.
    QString nomeIndexador;
    Currency quant = 1;   ///< Typed before "*".
    Currency venda;       ///< The price in force.
    Currency vendaPadrao; ///< The price without table or promotion.
    Currency qtl, qtd;    ///< The store's and the deposit's balance.
    Currency quantM;      ///< The minimum stock.
    Currency multiplo;    ///< It moves only in multiples of this; 0 is free.
    Currency descMaxItem; ///< Its subgroup's discount limit, a percentage; 0 for none.
    Currency aliqIcm;
    Currency fatorC; ///< Stock units in a purchase unit.
    Currency custo, custoAnt;
    Currency valorIndexador;
    Currency fatorEan = 1; ///< Units in the package.
    Currency pesoB, pesoL;
    bool promocao = false;
    bool descItem = false;  ///< It accepts an item discount.
    bool descPlano = false; ///< It accepts the plan's discount.
    bool marcaD = false;    ///< The text began with "D": the operator wants to give a discount.
    bool marcaA = false;    ///< The text began with "A": a surcharge.
    bool balanca = false;
    bool lote = false;    ///< It is kept by lot.
    bool inteiro = false; ///< It is sold in whole quantities only.
    QDateTime promocDt2;

    /// The subgroup's limit as a sale keeps it: negative, like a discount.
    Currency limDescItemSubgrupo() const { return -descMaxItem.abs(); }
    /// Those that its quantity is typed with. Half a package may be whole units.
    int casasDecimais() const { return inteiro && fatorEan == 1 ? 0 : 3; }
    /// Whether its prices by quantity apply: not to a promotion, a package or a packaged finished product.
    bool porQuantidade() const;
};

/// From a row of the product search.
b_CheckCadEstoque ProdutoDaLinha(const Linha& linha);

/// What was typed for an item, such as "3*D12": a quantity, a mark that asks for a discount (D) or a surcharge (A),
/// and the text that names the product.
struct ItemDigitado {
    QString texto;
    Currency quant = 1;        ///< 0 when it is no number.
    Currency quantInteira = 1; ///< The same for goods sold whole: "1.000" is a thousand of them.
    bool comQuant = false;
    QChar marca;
};

ItemDigitado est_InterpretaDigitado(const QString& texto);

/// Which products have their package chosen. Only orders, quotes and internal movements choose any.
enum class EscolhaDeEmbalagem { Nenhuma, SoAcabados, Todas };

struct PedidoDeProduto {
    QString texto;         ///< A code, a barcode, part of a name or nothing, after an optional "3*".
    bool comMarca = false; ///< A sale's: "D" or "A" may stand before the code. Elsewhere "A4" is a name.
    int tabelaPreco = 0;   ///< The price table of the sale being entered.
    EscolhaDeEmbalagem embalagem = EscolhaDeEmbalagem::Nenhuma;
    bool soCodigo = false; ///< The text is an internal code.
    bool inativos = false; ///< Inactive products are found too.
    Sql condicaoAuxiliar;  ///< On the product `e`, without WHERE. It stands in place of "the product is active".
    bool mostraSelecionar = true;
};

/// The program's one product lookup. It opens the product list unless the text means exactly one product.
/// None when nothing was chosen, or when the quantity typed is a fraction of a whole unit; "0" ends the operation.
std::optional<b_CheckCadEstoque> est_PesquisaProduto(Banco& banco, const PedidoDeProduto& pedido);

/// The product's store and deposit balances, each only when asked for and above 0.
Currency est_SaldoItemAtual(const b_CheckCadEstoque& produto, bool loja, bool deposito);
