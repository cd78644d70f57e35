#pragma once

#include "platform/Banco.h"

/// Stores an NF-e of today to customer 1 of the demonstration shop, numbered after its code, with totals that agree
/// with its items; answers the code. Each item is 10 of product 1 at 10,00, CFOP 5102, taxed at 18%, apart from the
/// columns given; so is the header.
int GravaNotaParaEnvio(Banco& banco, const std::vector<Atribuicoes>& itens = {{}}, const Atribuicoes& cabecalho = {});
