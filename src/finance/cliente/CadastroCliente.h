#pragma once

#include "platform/Banco.h"

/// "Cliente", "Fornecedor"... in the order they are offered.
QStringList Relacionamentos();

/// A relationship's name from its letter, or its letter from its name. An unknown one warns and ends the operation.
QString ClassificaTpCad(const QString& texto);

/// Suppliers and makers: the shop owes them, instead of being owed.
bool FornecedorOuFabricante(const QString& tpCad);

/// Whether the number stands for someone. Blank and "000.000.000-00" do not: they may be repeated, and filled in later.
bool CpfCgcIdentifica(const QString& cpfCgc);

/// Whether somebody else holds the number. One that was loaded for several people keeps none of them from being saved.
bool CpfCgcDeOutroCliente(Banco& banco, int cliente, const QString& cpfCgc);

/// The code and name of those who hold the number, with the columns titled for the operator.
Sql ClientesComCpfCgc(const QString& cpfCgc);

/// Ends the operation with a warning when the person may not be deleted: debts, credits and documents could no longer
/// be settled or opened.
void ExigePessoaSemMovimento(Banco& banco, int pessoa);
/// The same, for a caller that deletes the person's receivables and payables too.
void ExigePessoaSemDocumentos(Banco& banco, int pessoa);

/// Another customer already has that place in the route's loading order.
struct ConflitoDeEmbarque {
    QString ocupante; ///< "12.MARIA"
    int ordemLivre = 0;
};

std::optional<ConflitoDeEmbarque> ConfereOrdemDeEmbarque(Banco& banco, int cliente, int rota, int ordem);

/// While a seller still has to visit the customer, the customer stays with that seller.
bool TemVisitasEmAberto(Banco& banco, int cliente);

/// "Alterado por último em ... por 1.ANA"; empty when no user is recorded.
QString UltimaAlteracaoDoCliente(Banco& banco, int cliente);

/// The customer's vehicles or animals, with the columns titled for the operator.
Sql ItensDeServicoDoCliente(int cliente);

/// The free notes about a customer.
QString ObservacoesDoCliente(Banco& banco, int cliente);
/// Refused when they no longer say what they said before: it then gives what they say now, and writes nothing.
[[nodiscard]] std::optional<QString> GravaObservacoesDoCliente(Banco& banco, int cliente, const QString& antes,
                                                               const QString& texto);
