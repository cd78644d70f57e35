#pragma once

#include "platform/Banco.h"

// Goods that a note sent, and that came back: with their order or sale, or with the document of their return, which is
// an internal movement or the customer's own NF-e. Such a document belongs to the sales whose notes it names.

/// A product in one of its sizes and colours; 0 where it has none.
struct ProdutoNaGrade {
    int codigo = 0, grade = 0, cor = 0;

    auto operator<=>(const ProdutoNaGrade&) const = default;
};

/// Base units of each.
using QuantNaGrade = std::map<ProdutoNaGrade, Currency>;

/// The notes that a document names.
struct NotasCitadas {
    int nota = 0;   ///< The code of one of our invoices.
    QString chaves; ///< Access keys, also of NFC-es, separated by ";".
};

/// Goods that came back, or lost their line, of a product of which the notes state more than their sales still have.
/// A note has no sizes, so only `semNotaNaGrade` is of this one.
struct MercadoriaDeVolta {
    ProdutoNaGrade produto;
    QString tamanho;    ///< " [M/AZUL]", to follow its quantity; empty for a product without sizes.
    Currency declarada; ///< In base units, as the others.
    Currency ficou;
    Currency semNota;        ///< Of what is back, how much no return's document has covered.
    Currency semNotaNaGrade; ///< The same by what the sales had, whatever the notes state.
    bool cupom = false;      ///< The invoice repeats a coupon, also what came back before it was made.
};

/// `movimento` is the one that is about to document them, if any.
QList<MercadoriaDeVolta> MercadoriasDeVolta(Banco& banco, const NotasCitadas& notas, int movimento = 0);

/// What of a return's goods is in stock already, having come back with the sales of the notes that it names. Empty also
/// when the operator says that it comes in all the same.
QuantNaGrade JaVoltouComAVenda(Banco& banco, const NotasCitadas& notas, QuantNaGrade aEntrar, int movimento = 0);

/// What has brought goods of a sale back and left them in stock, in the operator's words.
struct DocumentoDeVolta {
    QString nome;
    QString antes; ///< What is to be done before the goods come back in another way.
    QString onde;
};

/// That of any of these products of the sale, or of all that it has when none is given.
std::optional<DocumentoDeVolta> DocumentoQueTrouxe(Banco& banco, int venda, const QList<ProdutoNaGrade>& produtos = {});
