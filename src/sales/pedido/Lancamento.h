#pragma once

#include "core/fiscal/Transporte.h"
#include "finance/Credito.h"
#include "sales/pedido/Pedidos.h"

// The rules of the order entry, but for its lines. A refusal warns and ends the operation.

/// An empty order of the logged user.
tve_Venda NovoPedido(Banco& banco);
/// Whether a stored order may be changed.
bool PedidoAlteravel(Banco& banco, const tve_Venda& pedido);

/// A condition on `at_orcped`.
Sql OrcamentosAbertos();
/// Refuses a quote that is no longer open or valid.
void ConfereOrcamento(Banco& banco, int orcamento);
/// A new order, for that store, with the quote's customer, terms and lines. A seller who has left the shop stays out.
tve_Venda PedidoDoOrcamento(Banco& banco, int orcamento, int filial);

/// What the entry shows of a customer's standing.
struct AnaliseDoCliente {
    CreditoCliente debitos;
    Currency credito; ///< Store credit not yet used.
    PedidosAbertos pedidos;
    QString obs;
    Sql planos; ///< The plans that the customer's segment is kept to; empty for any.

    /// 0 for a customer without a limit.
    Currency disponivel() const { return debitos.disponivel(credito); }
};
AnaliseDoCliente AnalisaCliente(Banco& banco, const tve_Pessoa& cliente);
bool PlanoPermitido(Banco& banco, const AnaliseDoCliente& cliente, int plano);

/// Proposes to a new order the species of its customer's newest order on that plan, or else cash, but on terms never
/// cash alone. A stored order keeps its own.
void SugereEspecies(Banco& banco, tve_Venda& pedido, int plano);
/// Cash alone would leave nothing owed: on terms a boleto or the account takes its place or, where the plan sells
/// nothing on account, such as by cheque, nothing does, and the operator is asked. Money down alone is no terms.
void TrocaSomenteDinheiro(Banco& banco, tve_Venda& pedido, int plano);
/// "A Prazo  |  Desc.Máx.: 5%  |  Parcelas: 3"
QString CondicoesDoPlano(const tve_Plano& plano);
/// "1.HELENA GERENTE"
QString NomeDoSupervisor(Banco& banco, int usuario);

/// Whether the order is to be paid in cash alone.
bool SomenteDinheiro(const tve_Venda& pedido);

// These two answer whether the order may go on; the supervisor who let it is then its `codSup`. One who may not release
// blocked or indebted customers at the till may not here either.

/// For a customer who is blocked, overdue or beyond the limit.
bool CheckSupervisorDeb(tve_Venda& pedido, const AnaliseDoCliente& cliente);
/// For a customer who must have a limit and has none, unless the order is paid in cash only.
bool CheckSupervisorSomenteDinheiro(tve_Venda& pedido, const AnaliseDoCliente& cliente);

/// Both, for an order with its terms. A refusal ends the operation.
void LiberaCredito(tve_Venda& pedido, const AnaliseDoCliente& cliente);

/// Where negative stock is forbidden, lets the operator cut short lines down to the balance, or cancel them. False when
/// that was given up.
bool checkEstoque(Banco& banco, tve_Venda& pedido);
/// Has a supervisor release lines that together lie further below their prices than the plan allows, as a discount on
/// the total is released. An external order is refused for it. Answers whether a release was needed.
bool LiberaDescontoDosItens(tve_Venda& pedido);
/// Refuses, with a list in a text file, an order that has lines priced below their cost. One stored already stays as it
/// was agreed, whatever its product costs today, unless a change of plan gave it another price.
void verificaCustoVendaExterno(Banco& banco, const tve_Venda& pedido);
/// What an order must pass between its finalisation and its saving: credit, stock and cost. The second may leave it
/// with less goods, for which it must be finalised again.
void LiberaPedido(Banco& banco, tve_Venda& pedido, const AnaliseDoCliente& cliente);

/// Whether orders have freight data of their own, which their invoices then state.
bool PedidoComFrete();
Transporte carregaTransportadorPedido(Banco& banco, int venda);
void salvaTransportadorPedido(Banco& banco, int venda, const Transporte& frete);
/// A condition on `veiculotransporte`.
Sql VeiculosDe(int transportador);

struct Pesos {
    Currency bruto;
    Currency liquido;
};
/// What the standing lines weigh.
Pesos calculaPeso(Banco& banco, const QList<tve_Itens>& itens);
/// The volumes typed on the standing lines.
Currency TotalDeVolumes(const QList<tve_Itens>& itens);

/// Saves what was entered, inside the caller's transaction, and answers the sale code.
int GravaLancamento(Banco& banco, tve_Venda pedido, const std::optional<Transporte>& frete, bool fechaEmSeguida);
