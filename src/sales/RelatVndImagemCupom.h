#pragma once

#include "core/Relatorios.h"

/// A stored sale as a receipt.
class TFormRelatVndImagemCupom : public TFormRelat {
public:
    /// A row for each item, with the sale's own columns on every one.
    explicit TFormRelatVndImagemCupom(const Resultado& itens);

private:
    void identifica(const Linha& venda);
    Currency listaItens(const Resultado& itens);
};
