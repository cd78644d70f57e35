#pragma once

#include "pos/pagamento/TotaisFechamento.h"
#include "till_state/Caixa.h"

/// A cash period at its end.
struct FechamentoDeCaixa {
    int controle = 0;
    TotaisFechamento totais;
    PorEspecie<Currency> contado;
    bool dinheiroContado = true; ///< Otherwise its count is only the till's own sum.

    /// Negative when the drawer is short.
    Currency diferenca() const;
};

struct LinhaDoFechamento {
    QString rotulo;
    QString valor;
};

/// The period by kind of movement, then its indicators when the shop wants them.
QList<LinhaDoFechamento> ResumoDoFechamento(const TotaisFechamento& totais);

/// Keeps the period's report for as long as the till keeps its closing, whose number the till's operation has. Sales
/// cancelled or purged later do not change it.
void GuardaRelatorioDeFechamento(Caixa& caixa, const FechamentoDeCaixa& fechamento);
/// Prints the report of that closing, for the first time or again. A failure is shown and goes no further.
void ImprimeRelatorioDeFechamento(Caixa& caixa, int operacao);
