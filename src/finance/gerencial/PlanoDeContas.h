#pragma once

#include "platform/Banco.h"

// The shop's own chart of accounts, apart from the fiscal books.

inline const QString mascaraDeConta = "9.99.99.99.99";
/// Stands for an opening balance, and is accepted wherever an analytic account is.
inline const QString contaDeSaldoInicial = "0.00.00.00.00";
inline const QString avisoDeContaSintetica = "O lançamento só pode ser realizado em Conta Analítica.";

struct ContaGerencial {
    int codigo = 0; ///< What instalments and entries store.
    QString conta;  ///< Its number, "1.01.01.00.00".
    QString nome;
    QString movto; ///< D debit or C credit.

    /// From a row of `gr_placon`.
    static ContaGerencial de(const Linha& linha);
};

/// The whole chart, by code.
QHash<int, ContaGerencial> CarregaPlanoDeContas(Banco& banco);

/// Conditions for a lookup: the active accounts; those of them that a day file may start from.
Sql ContasAtivas();
Sql ContasIniciais();

/// The numbers of the accounts that have no sub-account, among those that meet the condition.
QStringList ContasAnaliticas(Banco& banco, const Sql& filtro = ContasAtivas());

/// Whether an entry may be booked to that account.
bool AceitaLancamento(const QStringList& analiticas, const QString& conta);

/// Warns and ends the operation unless it may, among the active accounts.
void ExigeContaAnalitica(Banco& banco, const QString& conta);
