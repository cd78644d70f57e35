#pragma once

#include "platform/Banco.h"

struct tve_Venda;

/// Writes these columns of the row with that `codigo`, keeping its others, or inserts it.
void GravaPeloCodigo(Banco& banco, const QString& tabela, int codigo, Atribuicoes valores);

/// `ExigeCadastros` for the customer and the products of an order or a DAV.
void ExigeCadastrosDaVenda(Banco& banco, const tve_Venda& venda);
