#pragma once

#include "nfe/nota/NotaFiscal.h"
#include "nfe/support/TransmissorDeTeste.h"
#include "support/TesteComLoja.h"

/// The demonstration shop, able to write NF-e files, with the invoice screens registered.
class TesteComNotas : public TesteComLoja {
protected:
    explicit TesteComNotas(int produtos = LojaDemonstracao().produtos);

    /// Sale 10, to customer 1, as another screen hands it over: two of product 2 at 20.00.
    static tNfeNota venda(int codigo = 10);
    /// The current store selling to that person.
    PartesDaNota partes(int pessoa);
    /// Store 2, in Bahia and in the Simples Nacional.
    void abreFilialNaBahia();

    TransmissorDeTeste transmissor;
};
