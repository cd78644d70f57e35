#pragma once

#include "core/Campos.h"
#include "stock/PesquisaDeProdutos.h"

/// The columns of the product list, first those that show until the user chooses otherwise.
DescricoesDeCampos ColunasDaPesquisa(Banco& banco, const PesquisaDeProdutos& pesquisa);
