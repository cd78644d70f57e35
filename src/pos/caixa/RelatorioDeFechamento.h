#pragma once

#include "pos/pagamento/TotaisFechamento.h"
#include "till_state/Caixa.h"

/// A cash period at its end.
struct FechamentoDeCaixa {
    int controle = 0;
    TotaisFechamento totais;
    PorEspecie<Currency> contado;

    /// Negative when the drawer is short.
    Currency diferenca() const;
};

struct LinhaDoFechamento {
    QString rotulo;
    QString valor;
};

/// The period by kind of movement, then its indicators when the shop wants them.
QList<LinhaDoFechamento> ResumoDoFechamento(const TotaisFechamento& totais);

/// A failure is shown and goes no further.
void ImprimeRelatorioDeFechamento(Caixa& caixa, const FechamentoDeCaixa& fechamento);
