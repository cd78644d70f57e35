#pragma once

#include "finance/Pessoa.h"
#include "pos/Pdv.h"

/// A customer as the till needs one: with the purchase password and the segment's discount.
struct ClienteDoCaixa : tMdlPessoa {
    int planoHabitual = 0;
    int vendedorHabitual = 0;
};

/// Runs a step that reads the registries, and once more from the till's copy when the server goes away meanwhile.
void ComOuSemServidor(Caixa& caixa, const std::function<void()>& passo);

/// From the central database, or off-line from the till's copy; nothing for an unknown code. The consumer without
/// registration needs neither.
std::optional<ClienteDoCaixa> CarregaClienteDoCaixa(Caixa& caixa, int codigo);

/// Who is buying.
struct Comprador {
    int cliente = consumidorSemCadastro;
    QString cpfcgc; ///< Of a consumer without registration who wants it on the note.
    int dependente = 0;
    int itemSe = 0; ///< The vehicle or animal served.
};

/// Makes that the sale's customer, once the credit check passes. A refusal ends the operation with a warning and
/// leaves the sale as it was.
void DefineClienteDaVenda(Caixa& caixa, const Comprador& comprador);

/// Shows on the till screen the customer that the sale has, with what it leaves of the limit.
void MostraClienteDaVenda(Caixa& caixa);

/// For a payment that follows without naming the customer anew: judges the discount of their segment by what the sale
/// comes to now, and reads their document again, which may have been corrected meanwhile.
void AtualizaClienteDaVenda(Caixa& caixa);

/// One of a few things to choose from.
struct CodigoENome {
    int codigo = 0;
    QString nome;
};

/// Those who may buy on the customer's account; none off-line.
QList<CodigoENome> DependentesDoCliente(Caixa& caixa, int cliente);
/// The customer's vehicles or animals, in a shop that serves them, and the one that the sale's DAV was about.
QList<CodigoENome> ItensSeDoCliente(Caixa& caixa, int cliente);
/// The name of an active seller; nothing for any other code.
std::optional<QString> NomeDoVendedor(Caixa& caixa, int vendedor);

/// The interstate ICMS rate of the customer's state; 0 when it has none.
Currency PegaAliqInterUFCliente(Caixa& caixa, int cliente);
