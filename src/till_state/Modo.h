#pragma once

#include "core/Caminhos.h"
#include "till_state/Caixa.h"

/// Whether plans, prices, sizes, colours and credit are read from the off-line store rather than the central database.
bool UsaBaseOffLine();

/// For a message that tells somebody of the off-line mode: nothing else ends it.
inline const QString comoVoltarOnLine = "Para voltar, use o menu " + Caminho::modoOnLine + '.';

/// Undoes the open central transaction, closes the connection and goes on with the off-line store alone.
void AtivaModoOffLine(Caixa& caixa);

/// The same, when the server went away under an operation that goes on without it. The cashier is told, in a notice
/// that needs no answer, which the next scan would give.
void PassaAoModoOffLine(Caixa& caixa);

/// Sees that the server answers, and opens the central connection again when it must. A failure is shown and puts the
/// till off-line; a success leaves the mode as is.
[[nodiscard]] bool ConectaServidor(Caixa& caixa);

/// Ends the operation, with a warning, unless the till is on-line and the server answers.
void ExigeServidor(Caixa& caixa);

/// The menu's switch between on-line and off-line work, after asking. There is no other way back on-line, and it leads
/// only to a database that suits this program and knows the store.
void AlternaModoOffLine(Caixa& caixa);

/// Shows the current mode on the till screen.
void MostraModoDoCaixa(Caixa& caixa);

/// For the length of a scope the till gives up any lock that it has not got within half a second, or sooner where it is
/// asked to: a customer is waiting. The failure tells the operator that the server is busy.
class SemEsperarTravas : LimiteDeEspera {
public:
    explicit SemEsperarTravas(Banco& banco, std::chrono::milliseconds limite = std::chrono::milliseconds(500));
};

/// Runs so work that can be put off. With the server busy it says nothing and answers false.
bool SeServidorLivre(Banco& banco, const std::function<void()>& trabalho);
