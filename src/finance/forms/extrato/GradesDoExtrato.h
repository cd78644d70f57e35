#pragma once

#include "core/forms/Grade.h"
#include "finance/extrato/Extrato.h"
#include "platform/relatorio/Listagem.h"

// Each of these fills a page of the statement, with the columns that its rows have a use for.

using GradeDeParcelas = tGrade<ParcelaDoExtrato>;

void ExibeAbertas(GradeDeParcelas& grade, TipoFinanc tipo, const QList<ParcelaDoExtrato>& parcelas);
void ExibeQuitadas(GradeDeParcelas& grade, TipoFinanc tipo, const QList<ParcelaDoExtrato>& parcelas);
void ExibeOutras(GradeDeParcelas& grade, TipoFinanc tipo, const QList<ParcelaDoExtrato>& parcelas);
void ExibeDependentes(tGrade<DependenteDoExtrato>& grade, const QList<DependenteDoExtrato>& dependentes);
void ExibeVendasAVista(tGrade<VendaAVista>& grade, const QList<VendaAVista>& vendas);
void ExibeVendasPorMes(tGrade<VendasDoMes>& grade, const QList<VendasDoMes>& meses);

/// A page as it is printed: with its totals, and without the columns that only the screen has room for.
Listagem ListagemDaPagina(const GradeBase& grade, bool quitadas);
