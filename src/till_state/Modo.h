#pragma once

#include "till_state/Caixa.h"

/// Whether plans, prices, sizes, colours and credit are read from the off-line store rather than the central database.
bool UsaBaseOffLine();

/// Undoes the open central transaction, closes the connection and goes on with the off-line store alone.
void AtivaModoOffLine(Caixa& caixa);

/// Opens the central connection afresh. A failure is shown and puts the till off-line; a success leaves the mode as is.
[[nodiscard]] bool ConectaServidor(Caixa& caixa);

/// Ends the operation, with a warning, unless the till is on-line and the server answers.
void ExigeServidor(Caixa& caixa);

/// The menu's switch between on-line and off-line work, after asking. There is no other way back on-line.
void AlternaModoOffLine(Caixa& caixa);

/// Shows the current mode on the till screen.
void MostraModoDoCaixa(Caixa& caixa);

/// For the length of a scope the till gives up any lock that it has not got within half a second: a customer is
/// waiting. The failure tells the operator that the server is busy.
class SemEsperarTravas : LimiteDeEspera {
public:
    explicit SemEsperarTravas(Banco& banco);
};

/// Runs so work that can be put off. With the server busy it says nothing and answers false.
bool SeServidorLivre(Banco& banco, const std::function<void()>& trabalho);
