#pragma once

#include "stock/EmbalagemLida.h"

/// The places where stock can be counted: "Loja" and, when it is kept apart, "Depósito"; or else the locations.
QStringList LugaresDoEstoque(Banco& banco);

/// A product's balance in one of those places of the current store.
Currency SaldoNoLugar(Banco& banco, int produto, const QString& lugar);

/// Where that place's lots and sizes are kept: "L" in the store, "D" in the deposit, whatever the location there.
QString EstoqueDoLugar(const QString& lugar);

/// The product with that barcode, size's label or code; none for a name, which is still to be looked up. Anything else
/// that is unknown ends the operation with a warning.
std::optional<ProdutoLocalizado> ProdutoPeloCodigo(Banco& banco, const QString& texto);

/// The same, or the one chosen by its name; its own says when it is counted in all its sizes and colours.
ProdutoLocalizado ProdutoParaBalanco(Banco& banco, const QString& texto);

struct ParteDaContagem {
    int grade = 0;
    int cor = 0;
    int lote = 0;
    Currency quant;
};

/// By size, colour and lot.
using QuantPorParte = std::map<std::tuple<int, int, int>, Currency>;

struct Contagem {
    int produto = 0;
    QString lugar;
    Currency quant;
    /// What it is made up of, for a product kept by size or by lot. A numbered location has no balance for each, so
    /// there they are what the count differs by.
    QList<ParteDaContagem> partes;
    /// The balance that the operator compared it with, if any.
    std::optional<Currency> saldo;
    /// What the books had of each part when the operator was asked for them. What he left alone is theirs, so a change
    /// since then ends the operation.
    std::optional<QuantPorParte> livros;
    /// What he last corrected in them, with which he begins when he is asked once more.
    QuantPorParte correcoes;
};

/// Asks about a count that is not the product's multiple, such as boxes typed where square metres are counted. With
/// "Não" the operation ends. Where the box that was scanned has been asked about, that was enough.
void ConfereMultiploContado(Banco& banco, int produto, Currency quant, const EmbalagemLida& lida = {});

/// When the product was last counted there today, which another count replaces; null if it was not.
QDateTime ContadoHoje(Banco& banco, int produto, const QString& lugar);

/// Asks for the sizes and the lots of the count, if the product is kept by them and they were not given yet. Giving up
/// ends the operation.
Contagem ComSuasPartes(Banco& banco, Contagem contagem);

/// Brings the balance to the count. What stood under no size or lot goes to 0 where the product is kept by them. It
/// posts nothing, and answers false, when the balance is no longer the one that the operator saw.
bool LancaBalanco(Banco& banco, const Contagem& contagem);
