#pragma once

#include "platform/Banco.h"

/// What a customer owes, and what the shop allows.
struct CreditoCliente {
    int cliente = 0;
    Currency vencido; ///< Overdue by more than the days of grace.
    Currency aVencer;
    Currency chequesDevolvidos;
    Currency limite; ///< 0 means no limit.
    QString posicao; ///< `PosicaoCliente`; empty for an unknown customer.

    Currency aberto() const { return vencido + aVencer; }
    /// What the limit leaves, with that much of store credit; below 0 for who owes more, and 0 without a limit.
    Currency disponivel(Currency credito = 0) const { return limite == 0 ? 0 : limite + credito - aberto(); }
    /// Whether that much more goes beyond the limit and, above it, a percentage that the shop tolerates.
    bool excede(Currency valor, Currency tolerancia = 0) const;
};

/// An entry of the rights record: it bars a supervisor from releasing what `ChecaCreditoCliente` finds.
inline const QString impedimentoDeDebito = "SUPDEBBLOQ=N";

/// The consumer without registration owes nothing.
CreditoCliente ChecaCreditoCliente(Banco& banco, int cliente);

/// Whether that supervisor may release a customer who is blocked, in debt or beyond the limit.
bool PodeLiberarDebito(int supervisor);

/// Store credit: money that the shop owes a customer, for a return or as change.
struct NovoCredito {
    int cliente = 0;
    int codUser = 0;
    QString processo; ///< The document that gave rise to it.
    Currency valor;
    QString refcia;
};

/// "01-000123": how a till's operation is named on the credits that it gives and spends.
QString DocumentoDoCaixa(int caixa, int numero);

/// Gives the credit's code.
int NovoCreditoCliente(Banco& banco, const NovoCredito& credito);

/// What is left of an open credit, else 0. No other till can spend it until the caller's transaction ends.
Currency TravaCreditoCliente(Banco& banco, int credito);

/// Records a use of the credit, even beyond what is left of it: a sale made off-line cannot be refused any more.
void QuitaCreditoCliente(Banco& banco, int credito, const QString& operacao, Currency valor);
