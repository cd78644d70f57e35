#pragma once

#include "platform/Banco.h"

/// What identifies an item when it is entered (`EcfCodificacaoItem`).
enum class CodificacaoItem { Codigo = 1, Barras = 2, Ambos = 3 };
CodificacaoItem est_CodificacaoItem();

/// Whether "D" or "A" before a code asks for a discount or a surcharge.
bool est_MarcaDeDescontoAtiva();
/// Whether products move only in their multiples.
bool est_MultiploAtivo();

struct ProdutoLocalizado {
    int codigo = 0;
    QString nome;
    QString un;
    QString ean;     ///< The barcode that found it; empty when its code did.
    Currency quantL; ///< The current store's balances.
    Currency quantD;
};

struct CodigoDeProduto {
    QString codBarras;
    int codigo = 0;
    bool avisa = false; ///< Tell the operator when there is no such product.
};

/// The product, active or not, with that code or else with that barcode. `LinhaDoProduto` gives the rest of it.
std::optional<ProdutoLocalizado> est_PegaProduto(Banco& banco, const CodigoDeProduto& procura);

/// The code of the product with that barcode, which is asked for when empty; 0 when there is none.
int est_LocalizaPorCodBarras(Banco& banco, const QString& codBarras);

/// A product's price in a sale plan; 0 outside wholesale mode.
Currency est_PegaPrecoTabela(Banco& banco, int produto, int plano);

struct QuantMultipla {
    Currency multiplo;
    Currency quant;
    bool avisa = false; ///< A wrong quantity ends the operation, with examples of right ones.
};

bool est_ValidaQuantMultipla(const QuantMultipla& item);

/// 0 for a unit counted whole, else 3.
int est_CasasDecimaisUnidade(const QString& unidade);
/// Whether goods are sold in whole quantities only, by their unit or by their subgroup's `qntint`. Where such a
/// quantity is typed, a point before three digits separates thousands.
bool est_VendidoInteiro(const QString& unidade, bool qntInt);
/// Those of the products that are.
QSet<int> est_VendidosInteiros(Banco& banco, const QList<int>& produtos);

QString est_PegaObsCodBarras(Banco& banco, const QString& codBarras);

/// The path of the product's photo; empty when it has none.
QString est_PegaArquivoImagem(int produto);

/// The ICMS rate that a new product starts with: the first taxed one of the store's state, else of any.
int est_PegaAliquotaPadrao(Banco& banco);
