#pragma once

#include "fiscal_files/escrituracao/Registro.h"

// What the three loaders share.

QString TextoAparado(const Linha& linha, const QString& coluna);

/// Loads the store and the party that a header's `codfil` and `resp` name.
void Escrit_CarregaPartes(Banco& banco, tEscrit_Registro& registro, const Linha& cabecalho);

/// An item with the row's quantity and what its product says of it.
tEscrit_Itens Escrit_ItemDoProduto(const Linha& linha);

/// Adds the price, charges and tax codes that invoices and purchases write on each line.
tEscrit_Itens Escrit_ItemDeNota(const Linha& linha);

/// Numbers the items, finds their accounts and totals the document.
void Escrit_ConcluiCarga(Banco& banco, tEscrit_Registro& registro, QStringList* listaErros = nullptr);

/// The same for one of a store's many documents, with the accounts that those before it have looked up.
void Escrit_ConcluiCarga(Banco& banco, tEscrit_Registro& registro, QStringList* listaErros,
                         QMap<int, int>& contaDoCfop);
