#pragma once

#include "fiscal_files/escrituracao/ContasContabeis.h"
#include "fiscal_files/escrituracao/Registro.h"

// What the three loaders share.

QString TextoAparado(const Linha& linha, const QString& coluna);

/// How a document is read.
struct LeituraDeDocumento {
    Sql cabecalho;
    Sql partes; ///< Its `codfil`, and its customer or supplier as `resp`.
    Sql itens;
};

/// A document with its store, its party and the accounts of that store, for one wait for the server.
struct DocumentoLido {
    std::optional<Linha> cabecalho;
    std::optional<Linha> filial;
    std::optional<Linha> resp;
    ContasDosGrupos contas;
    Resultado itens;
};

DocumentoLido Escrit_LeDocumento(Banco& banco, const LeituraDeDocumento& leitura);

/// Takes over the store, which must be registered, and the party.
void Escrit_CarregaPartes(tEscrit_Registro& registro, const DocumentoLido& lido);

/// An item with the row's quantity and what its product says of it.
tEscrit_Itens Escrit_ItemDoProduto(const Linha& linha);

/// Adds the price, charges and tax codes that invoices and purchases write on each line.
tEscrit_Itens Escrit_ItemDeNota(const Linha& linha);

/// Numbers the items, gives them their accounts and totals the document.
void Escrit_ConcluiCarga(tEscrit_Registro& registro, const ContasDosGrupos& contas, QStringList* listaErros = nullptr);
