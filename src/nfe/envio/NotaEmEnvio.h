#pragma once

#include "platform/Banco.h"
#include "platform/MesmaConexao.h"

/// Keeps an invoice for this workstation's dealings with the authority, for the length of a scope. It needs no
/// transaction, holds no row, and ends by itself if the program dies. It nests.
class NotaEmEnvio {
public:
    /// Throws, without waiting, when another workstation is sending or saving the invoice.
    NotaEmEnvio(Banco& banco, int nota);
    ~NotaEmEnvio();
    NotaEmEnvio(const NotaEmEnvio&) = delete;
    NotaEmEnvio& operator=(const NotaEmEnvio&) = delete;

private:
    Banco& m_banco;
    const int m_nota;
    std::optional<MesmaConexao> m_conexao; ///< With another one the sending would go on without the lock.
};

/// For whoever changes a stored invoice, inside the transaction and before reading its row: throws when another
/// workstation is sending it, and otherwise keeps any sending from starting until the transaction ends.
void ExigeNotaForaDeEnvio(Banco& banco, int nota);
