#pragma once

#include "products/cadastro/CodigosDeBarras.h"
#include "purchasing/xml/NotaDoFornecedor.h"

// Which of our products another party's item is. A link is a row of `estcod` that holds the item's barcode, or else its
// supplier key, such as "F57|AB-100".

namespace TipoDeVinculo {
inline const QString codBarras = "EAN", manual = "Manual";
}

struct ItemAssociado : ItemDoFornecedor {
    int produto = 0; ///< 0 while it has no link.
    QString nomeDoProduto;
    QString vinculo; ///< A `TipoDeVinculo`.

    /// Without its leading zeros.
    QString codBarras() const;
    /// As it may be registered, which is looked for in this order; none when it has no barcode.
    QStringList codigosDeBarras() const;
    /// Whether the barcode is one that may become the product's own.
    bool temCodBarrasDeCadastro() const;
    /// Whether that is the code of a box, which holds several pieces.
    bool temCodBarrasDeCaixa() const;
    /// Whether the invoice gives it by a box, a pack or the like, without saying how many pieces that holds. It may be
    /// one.
    bool vemEmCaixas() const;
    QString chaveDoFornecedor(int fornecedor) const;
    /// "12.NAME"
    QString associadoEm() const;
};

using ItensAssociados = std::vector<ItemAssociado>;

ItensAssociados ItensParaAssociar(const NotaDoFornecedor& nota);

/// Finds the link of each item that has none: by its barcode as written, then without its zeros, then by supplier key.
void ClassificaItens(Banco& banco, ItensAssociados& itens, int fornecedor);

/// The other product that has the item's barcode, which linking by it would take away.
std::optional<DonoDoCodigo> OutroDonoDoCodBarras(Banco& banco, const ItemAssociado& item);

enum class ChaveDoVinculo { CodBarras, Fornecedor };

/// Stores the item's link for the next invoices, taking the code from any other product. When it cannot be stored the
/// operator is told why, and the link serves this once.
void GravaVinculo(Banco& banco, const ItemAssociado& item, int fornecedor, ChaveDoVinculo chave);

/// Whether the shop may owe the item's substitution itself, since it came from another state without it.
bool PodeTerStPorGuia(const ItemDoFornecedor& item);

/// Writes what the product registry fills a new product with, and answers the file. The product is what the barcode is
/// on. Of a box it is the piece, with how many there are; where the invoice does not tell, the operator is told what he
/// has to type.
QString GravaCadastroInicial(const ItemDoFornecedor& item);

/// Records which product each item of the invoice is. A product that lacks a CEST gets the invoice's and, with
/// `Compra_AtualizarNCM`, every one gets its NCM.
void GravaVinculosDaNota(Banco& banco, const QString& chave, const ItensAssociados& itens);

// The lines of `TelaAssociaProdutos`, as they come and as they go back.
ItensAssociados ItensDasLinhas(const QStringList& linhas);
QStringList LinhasAssociadas(Banco& banco, const QStringList& linhas, const ItensAssociados& itens);

/// The items' products, for `codigo = ANY($1)`.
QList<int> ProdutosAssociados(const ItensAssociados& itens);
