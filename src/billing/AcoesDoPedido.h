#pragma once

#include "core/Impressao.h"
#include "platform/Banco.h"
#include "stock/TelasDeEtiquetas.h"

// What the order list does with an order, known by its sale code. Each asks what it needs, and reads the order as it
// stands now. A refusal warns and ends the operation.

/// Opens the closing form, in the order's store, and tells what an order closed there still lacks.
void AbreFechamentoDoPedido(Banco& banco, int venda);
/// Names those of them that are closed and lack their NF-e: billing passes over a closed order, so nothing else would
/// remember it.
void AvisaFechadosSemNFe(Banco& banco, const QList<int>& vendas);

/// Undoes the order with its returns and the change that its cheques left as credit. Its NF-e is left alone.
/// It is refused when a return's credit was spent.
void CancelaPedido(Banco& banco, int venda);

/// Ends the operation unless the order's customer and seller may be changed.
void LiberaTrocaDeClienteOuVendedor(Banco& banco, int venda);

// These two work in any position. `atual` is the letter to propose.

void AtualizaStatusDeEntrega(Banco& banco, const QList<int>& vendas, const QString& atual);
/// An order that becomes a bonus before it is closed loses its receivables. It is refused when one was already paid.
/// A closed order's charge and an invoice stay as they are, which the question then says.
void AlteraNatureza(Banco& banco, int venda, const QString& atual);

void ReajustaDataDeEntrega(Banco& banco, int venda, QDate data);

/// A label for each unit of each line.
QList<t_etiq_RegistrosPre> EtiquetasDoPedido(Banco& banco, int venda);

/// The printer for all the documents of a run.
DestinoImpressao EscolheImpressora();
/// Prints the orders with no preview.
void ImprimePedidosListados(Banco& banco, const QList<int>& vendas);
/// Previews each standing boleto. A closed order's missing ones are made first, if it was agreed by boleto or had some.
void ImprimeBoletosDoPedido(Banco& banco, int venda);
void VisualizaCarneDoPedido(Banco& banco, int venda);

/// Sends the lines of the order with that number to the head office's folder on the support server.
void ExportaPedido(Banco& banco, int numero);
