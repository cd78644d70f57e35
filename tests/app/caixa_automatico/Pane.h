#pragma once

/// What goes wrong with the till. `PDV_TESTE_PANE` holds its number, and `PDV_TESTE_PONTO` the point at which it
/// strikes.
enum class Pane {
    Nenhuma,
    Morte,                 ///< Killed: at a sync or a rename, or just after a commit or a request to a peer or device.
    SemServidor,           ///< The database goes away: before a statement, or between a commit and its answer.
    DiscoCheio,            ///< This write to a file fails, and so do all later ones.
    DiscoCheioAteOAviso,   ///< The same, but room is made as soon as the cashier is told.
    DiscoCheioAteOProximo, ///< The same, but room is made for the next customer, with no restart.
    MorteACadaEscrita,     ///< Killed, with a point also after each write to a file and each send to the database.
};

/// Points are counted from here on.
void ArmaPane();
/// Ends the fault if it is that one and has struck; true when it did.
bool Conserta(Pane tipo);

/// One line to the test, on the standard output.
void Relata(const char* linha);
