#pragma once

#include "movements/interna/GravacaoMovInterna.h"
#include "support/TesteComLoja.h"

/// A row for each balance, of a lot and size or of a location, that differs from its ledger.
Sql SqlSaldosForaDoRazao();

/// The demonstration shop, with the stock and movement screens registered, and no types of movement but those that a test
/// makes. It checks at the end that every balance equals its ledger.
class TesteComMovInterna : public TesteComLoja {
protected:
    explicit TesteComMovInterna(int produtos = LojaDemonstracao().produtos);
    void TearDown() override;

    /// Registers a type, and answers its code: an exit at sale price that finishes, apart from the columns given.
    int criaTipo(const Atribuicoes& colunas = {});
    /// A new movement of such a type, to customer 1.
    MovInterna novo(const Atribuicoes& tipo = {}, const ItensMovInterna& itens = {});
    MovInterna salvo(int numero) { return CarregaMovInterna(banco, numero).value(); }
    /// Enters a product, by what is typed, at the price proposed.
    void inclui(MovInterna& movimento, const QString& digitado, Currency quant);

    /// The store's and the deposit's balance: "96|4".
    QString saldo(int produto, int filial = 1);
    /// The movement's own ledger rows: "MI|8|-24|3.6|L|".
    QStringList razao(int numero);
    void abreSegundaLoja();
    void mudaParaLoja(int filial);

    /// The barcode of product 8's box of 12.
    static inline const QString caixaDeGuarana = "17899900000087";
};
