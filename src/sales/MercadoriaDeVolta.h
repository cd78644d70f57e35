#pragma once

#include "platform/Banco.h"

// Goods that an invoice sent, and that came back: with their order or sale, or with an internal movement, which makes
// the NF-e of the return.

/// A product in one of its sizes and colours; 0 where it has none.
struct ProdutoNaGrade {
    int codigo = 0, grade = 0, cor = 0;

    auto operator<=>(const ProdutoNaGrade&) const = default;
};

/// Base units of each.
using QuantNaGrade = std::map<ProdutoNaGrade, Currency>;

/// Goods that came back, or lost their line, of a product of which an invoice states more than its sales still have.
/// An invoice has no sizes, so only `semNotaNaGrade` is of this one.
struct MercadoriaDeVolta {
    ProdutoNaGrade produto;
    Currency declarada; ///< In base units, as the others.
    Currency ficou;
    Currency semNota;        ///< Of what is back, how much no movement has documented.
    Currency semNotaNaGrade; ///< The same by what the sales had, whatever the invoice states.
    bool cupom = false;      ///< The invoice repeats a coupon, also what came back before it was made.
};

/// `movimento` is the one that is about to document them, if any.
QList<MercadoriaDeVolta> MercadoriasDeVolta(Banco& banco, int nota, int movimento = 0);

/// The internal movement that has brought this product of the sale (any, for code 0) back and left it in stock, or 0.
int MovimentoQueTrouxe(Banco& banco, int venda, const ProdutoNaGrade& produto);
