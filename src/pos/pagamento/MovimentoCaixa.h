#pragma once

#include "till_state/Caixa.h"

// The rows of `movpdv`. They take their number, reason, supervisor and `codop` from `caixa.venda`, and their moment
// from `caixa.dataHoraMovimento`. The first row of an operation draws its number.

/// One amount of one species; nothing for an amount of 0. A card's row brings its `rec_ct` rows.
void GravaMovimentoCaixa(Caixa& caixa, const QString& movto, const QString& especie, Currency valor);

/// A drawer opening, whatever the amount. A pending opening gives its reason, supervisor and moment.
void GravaMovimentoGaveta(Caixa& caixa, const QString& movto, const QString& especie, Currency valor);

/// Writes the drawer opening that was made during the last operation, if any. For an idle till.
void GravaAberturaGavetaPendente(Caixa& caixa);

/// "DV" in a return, "RE" in a receipt, else "VE".
QString MovimentoDaOperacao(const EstadoVenda& venda);

/// The COO that the operation's rows carry: the fiscal document's, or else its own number.
int CooDaOperacao(const Caixa& caixa);

/// The last row that moved something: drawer openings are left aside.
std::optional<MovpdvDbf> UltimoMovimento(BaseOffLine& dmECF);

/// Whether the sale still has its "NN" row.
bool VendaNaoFinalizada(BaseOffLine& dmECF, int venda);
void ApagaRegistroNaoFinalizado(BaseOffLine& dmECF, int venda);

/// "Dinheiro" for "DN". An unknown code warns and has no name.
QString NomeEspecie(const QString& especie);
