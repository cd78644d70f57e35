#pragma once

#include "finance/extrato/Extrato.h"

// What the office does from a person's statement. A refusal warns, ends the operation and writes nothing.

/// Cancels an open instalment of which nothing was paid, after asking for a supervisor and the reason.
void CancelaParcela(Banco& banco, TipoFinanc tipo, const ParcelaDoExtrato& parcela);

/// For an instalment's notes.
QString NotaDeTrocaDePortador(const QString& anterior, const QString& novo);
/// Adds the note to whatever the instalment's notes say by now, inside the caller's transaction.
void GravaPortador(Banco& banco, TipoFinanc tipo, int parcela, int portador, const QString& nota);

/// Conditions for a lookup: the bearers other than that one; a person's instalments.
Sql OutrosPortadores(int portador);
Sql TitulosDaPessoa(int pessoa);
/// The `TipoCadastro` that a lookup registers somebody new as: a debtor is a customer, a creditor a supplier.
QString CadastroDe(TipoFinanc tipo);

/// Gives a receivable another bearer, and says so in its notes.
void AlteraPortador(Banco& banco, const ParcelaDoExtrato& parcela, int portador);

/// Whether the logged user was allowed to delete people from the statement.
bool PodeDeletarPessoa(Banco& banco);

/// Deletes a person whom no document names, with their receivables and payables.
void DeletaPessoa(Banco& banco, int pessoa);

/// A receivable's boletos, with the columns titled for the operator.
Sql BoletosDaParcela(int receber);

/// Previews what was already paid of an open instalment.
void ImprimePagamentosParciais(Banco& banco, TipoFinanc tipo, const Linha& cabecalho, const ParcelaDoExtrato& parcela);

/// The lines about the person that head a printed page of the statement.
QString CabecalhoImpresso(TipoFinanc tipo, const Linha& cabecalho, const ExtratoFinanceiro& extrato);
