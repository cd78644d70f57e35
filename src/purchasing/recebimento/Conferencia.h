#pragma once

#include "core/Caminhos.h"
#include "purchasing/recebimento/Recebimento.h"

// What a receipt must meet to be saved. The first fault gets a warning and ends the operation.

/// Told which line is at fault, from 0, before the warning.
using ApontaItem = std::function<void(int indice)>;

/// Where a supplier's record is put right: among the customers.
inline const QString fichaDoFornecedor = Caminho::clientes + ", F4";

/// Refuses a supplier whose record lacks the CPF or CNPJ, or the address, and names these with what else it lacks.
void ConfereEmitente(const tMdlPessoa& emitente, const QString& outraFalta = {});

/// To archive or to finish: the supplier's record, the dates, and lines that all have a product.
void ConfereRecebimento(const Recebimento& compra, const ApontaItem& aponta = {});

/// A purchase that was entered for an invoice; code 0 for none.
struct CompraCadastrada {
    int codigo = 0;
    QString posicao; ///< A `PosicaoCompra`, never cancelled.
    QString refcia;
    int filial = 0;
};

/// Another purchase with this one's supplier, number, series and model. Models 01 and 55 of the same total are one
/// invoice, typed from its paper and imported from its file.
CompraCadastrada CompraDoDocumento(Banco& banco, const Recebimento& compra);
/// The menu's list that has an archived one, and of which store: it shows only its own.
QString ListaDaArquivada(const CompraCadastrada& compra);
/// Refuses an invoice that another purchase stands for.
void ConfereDuplicidade(Banco& banco, const Recebimento& compra);

/// To finish: the series and the access key, which are left with their digits only; each line's tax code, subtotal,
/// lots and sizes; and, but for model 99, what no field holds, each line's CFOP and ICMS, and the declared totals
/// against the lines' sums. The credit that a supplier in the Simples leaves out of his totals is added to them.
void ConfereParaFinalizar(Banco& banco, Recebimento& compra, const ApontaItem& aponta = {});

/// Asks where in the deposit the lines go that name no location, such as those copied from an order.
void InformaPontosDeEstoque(Banco& banco, Recebimento& compra);

inline constexpr int digitosDaChave = 44;

/// The first 25 digits of the access key, from the header; empty while it lacks something.
QString InicioDaChave(const Recebimento& compra);

/// The digits of an access key that was typed on from that start. A whole key scanned or pasted after it replaces it.
QString ChaveDigitada(const QString& texto, const QString& inicio);
