#pragma once

#include "core/Telas.h"
#include "finance/Financ.h"

// The finance screens that the back-office menu opens with nobody chosen yet.

template <class Entrada>
struct TelaDoMenuFinanceiro {
    using Resposta = void;
    TipoFinanc tipo = TipoFinanc::Receber;
};

using TelaExtratoPorCodigo = TelaDoMenuFinanceiro<struct MenuExtrato>;
using TelaQuitacaoEmLote = TelaDoMenuFinanceiro<struct MenuQuitacao>;
using TelaLancamentoAvulso = TelaDoMenuFinanceiro<struct MenuLancamentoAvulso>;
using TelaArquivosGerenciais = TelaDoMenu<struct MenuArquivosGerenciais>;
