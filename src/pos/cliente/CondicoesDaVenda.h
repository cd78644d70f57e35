#pragma once

#include "pos/cliente/ClienteDoCaixa.h"

/// What is agreed with the customer before the payment.
struct CondicoesDaVenda {
    Comprador comprador;
    int plano = 0;                                  ///< Where the shop uses sale plans; it then gives the condition.
    CondicaoPagto condicao = CondicaoPagto::AVista; ///< Where it does not.
    int vendedor = 0;
    int parcelas = 1;
    bool boleto = false;
    int numeroInterno = 0;
    QString senha; ///< The customer's purchase password, for a term sale.
};

/// The seller and the plan that a customer brings to a sale, and takes along when another one is named.
struct TrazidoPeloCliente {
    int vendedor = 0;
    int plano = 0;
};

/// Nothing in place of what a DAV agreed, nor of a logged user's own seller code.
TrazidoPeloCliente TrazidoPor(const Pdv& pdv, const ClienteDoCaixa& cliente);
/// Once the sale has another customer, drops what the one before had brought.
void EsqueceTrazidoPor(Pdv& pdv, int anterior);

/// The plans that the sale may take. A plan that is a price table is offered only while its prices are in force.
std::vector<PlanoveDbf> PlanosDisponiveis(Caixa& caixa);

/// The terms that an earlier attempt to close the sale, its DAV or its interruption left it with.
struct PrazoDaVenda {
    int plano = 0; ///< 0 for none.
    CondicaoPagto condicao = CondicaoPagto::Indefinida;
    int parcelas = 0;
};

PrazoDaVenda PrazoAtual(const Pdv& pdv);

/// For a quick cash sale: drops what an abandoned payment settled, but for the customer and the price table.
void EsquecePrazo(Pdv& pdv);

/// The plan that a sale takes when neither the cashier nor its customer has another: 0 for none.
int PlanoPadrao(const Caixa& caixa, const std::vector<PlanoveDbf>& planos);

/// For a quick cash sale: where F7 would ask for a seller and the sale has none, the logged user sells, if an active
/// one.
void AssumeVendedorLogado(Caixa& caixa);

/// What the sale already has, from an earlier attempt, a DAV or the customer's habits; else a plain cash sale.
CondicoesDaVenda CondicoesPropostas(Pdv& pdv);

/// Checks them, with the releases that they need, and makes them the sale's, ready for the payment form. A refusal
/// ends the operation with a warning and leaves the sale as it was. Losing the server meanwhile only goes off-line.
void DefineCondicoesDaVenda(Pdv& pdv, const CondicoesDaVenda& condicoes);

/// Replaces the discount (negative) or surcharge of the sale or receipt, and with it a receipt's fine and interest. A
/// discount beyond the limit of the plan, or of the store, takes a supervisor where the plan allows one; otherwise the
/// operation ends with a warning.
void DefineDescAcresDaVenda(Pdv& pdv, Currency descAcres);

/// The largest discount that needs nobody's release, after those given on the items.
Currency DescontoDisponivel(Pdv& pdv);
/// Whether a supervisor may release a larger one: only a plan has a limit for that.
bool SupervisorDaMaisDesconto(const EstadoVenda& venda);
