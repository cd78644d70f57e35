#pragma once

#include "till_state/Caixa.h"

// The receipts of what a till does besides selling. Failures are shown to the operator.

/// What the return form knows and the movement's rows do not.
struct DadosDevolucao {
    int cliente = 0;
    QString vendedor; ///< "3.ANA"
    int credito = 0;  ///< The store credit given for it; 0 for none.
};

/// Answers whether it was printed.
bool ImprimeComprovanteDevolucao(Caixa& caixa, int movimento, const DadosDevolucao& dados);

/// An opening, cash in, cash out or closing.
void ImprimeComprovanteMovimento(Caixa& caixa, int movimento);
/// The same in capitals, and cut.
void ImprimeComprovanteMovimentoSQL(Caixa& caixa, int movimento);

/// The customer's open instalments, from the central database.
void ImprimeExtratoCliente(Caixa& caixa, int cliente);

/// Opens the cash drawer, through the fiscal printer when there is one.
void AcionaGaveta(Caixa& caixa);
