#pragma once

#include "movements/interna/MovInterna.h"

// The imports that fill a movement's lines. Each replaces the lines, unless it says otherwise, and one that fails
// leaves the movement as it was.

/// The new lines come from elsewhere: F7 still has to check their stock and ask for their lots, and the order and the
/// shipment still to be received are unlinked.
void SubstituiItens(MovInterna& movimento, const ItensMovInterna& itens);

/// Gives the lines the registry's sale price, when the type asks for it in place of the source's.
void AplicaPrecoDeImportacao(Banco& banco, const TipoMovInterna& tipo, ItensMovInterna& itens);

/// Names and prices the lines of a file, whose products must all be registered.
void PreparaItensDeArquivo(Banco& banco, const TipoMovInterna& tipo, ItensMovInterna& itens);

/// A field of a file; a text that is no such number ends the operation, saying `onde` it stands.
Currency LeQuantidadeImportada(const QString& texto, const QString& onde);
Currency LePrecoImportado(const QString& texto, const QString& onde);

/// Adds the lines of an ".EXP" package, and takes its note and its store.
void ImportarArq(Banco& banco, MovInterna& movimento, const QString& arquivo);

/// Another store's movement, as the operator is shown it before importing it.
struct RemessaEmTransito {
    int numero = 0;
    QDateTime dtStatus;
    QString movto, obs, posicao;
    int filial = 0, filOp = 0;
    QString nomeFilial, nomeFilOp;
};

RemessaEmTransito CarregaRemessa(Banco& banco, int numero);
/// Ends the operation unless this store may receive it; then asks the operator.
[[nodiscard]] bool ConfirmaRemessa(const RemessaEmTransito& remessa);
/// Takes the lines of that shipment, which finishing will then close.
void ImportarWeb(Banco& banco, MovInterna& movimento, int remessa);

/// The stock points chosen on the screen.
struct PontosEscolhidos {
    int local = 0;
    int destino = 0;
};

/// Puts the lines after the first `mantidas` in those stock points. Only another movement of the same store and a data
/// collector name their own.
void PoeNosPontos(MovInterna& movimento, const PontosEscolhidos& pontos, qsizetype mantidas = 0);

/// Copies what another movement posted.
void ImportarMov(Banco& banco, MovInterna& movimento, int outro, const PontosEscolhidos& pontos);

/// After a heading, lines of `code;quantity;price`. Codes that no product has are shown, and may be passed over.
void ImportaCsv(Banco& banco, MovInterna& movimento, const QString& arquivo);

/// Enters each item of a data collector's file as if typed.
void ImportaColetor(Banco& banco, MovInterna& movimento, const QString& arquivo, const PontosEscolhidos& pontos);

/// The finished purchases whose invoice number holds the text, as a condition on `compra`.
Sql ComprasComReferencia(const QString& texto);
/// A line for each product of the purchase, in stock units, at what these were charged.
void ImportaItensDaCompra(Banco& banco, MovInterna& movimento, int compra);

struct VendasDaFilial {
    int filial = 0;
    QDate inicio, fim;
};

/// What a store sold in the period, net of returns, at cost.
void ImportaItensVendidos(Banco& banco, MovInterna& movimento, const VendasDaFilial& vendas);
