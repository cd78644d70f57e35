#pragma once

#include "core/fiscal/TipoDeItem.h"
#include "till_state/Caixa.h"

/// A product as the till sells it, whether the off-line store or the central database described it.
struct ProdutoDoCaixa {
    EstcodDbf cadastro;    ///< Under the barcode that found it.
    Currency fator = 1;    ///< The units in the package that the barcode names.
    Currency preco;        ///< In force, for the whole package.
    bool promocao = false; ///< A product on promotion takes no further discount.
    QString eanDaUnidade;

    /// With the package, when it is one: "REFRIGERANTE (CX/12)".
    QString nome() const;
    bool aceitaDesconto() const { return cadastro.descitem && !promocao; }
    bool servico() const { return cadastro.tipo == TipoDeItem::servico; }
};

/// A row of the off-line store, priced as the central search would.
ProdutoDoCaixa ProdutoDaBaseOffLine(Caixa& caixa, const EstcodDbf& linha);

enum class Inativos { Fora, Incluidos };

/// From the central database; an empty barcode means the unit.
std::optional<ProdutoDoCaixa> ProdutoDoServidor(Caixa& caixa, int codigo, const QString& ean = {},
                                                Inativos inativos = Inativos::Fora);

/// A product already identified: from the off-line store when that is in use and has it, else from the server.
std::optional<ProdutoDoCaixa> CarregaProduto(Caixa& caixa, int codigo, const QString& ean = {},
                                             Inativos inativos = Inativos::Fora);

/// Whether the product is made as it is sold, which takes none of it from stock.
bool FeitoNaVenda(Caixa& caixa, int produto);

/// Where the line's goods leave from: "D" deposit or "L" store.
QString LugarDaSaida(const ItemDbf& linha);

/// A line of that product with its name and all that a fiscal document needs; quantity and amounts are the caller's.
ItemDbf LinhaDoItem(const ProdutoDoCaixa& produto);
