#pragma once

#include "till_state/Caixa.h"

#include <QScopeGuard>

/// The till's progress message, in one line or two, on the screen and on the keyboard display.
void MostraMensagemPDV(Caixa& caixa, const QString& texto1, const QString& texto2 = {});
/// Brings back a title that was shown before.
void MostraLetreiro(Caixa& caixa, const Letreiro& letreiro);
/// For whoever shows something for a moment: at the end of the scope the title that stood there comes back.
[[nodiscard]] inline auto DevolveLetreiro(Caixa& caixa)
{
    return qScopeGuard([&caixa, anterior = caixa.letreiro] { MostraLetreiro(caixa, anterior); });
}

/// What the till screen shows as the total of the sale, return or receipt under way.
Currency TotalNaTela(const EstadoVenda& venda);
/// Adds an amount, rounded to cents, to the subtotal and shows what the customer owes; 0 only refreshes the screen.
void SomaSubtotalVenda(Caixa& caixa, Currency valor);

/// The discount (negative) or surcharge that a payment starts with: the DAVs', or else the customer's own and the
/// shop's automatic surcharge.
Currency DescAcresInicial(const EstadoVenda& venda);

/// Forgets the amounts paid, with their cheques, instalments and credits, except what the card client has approved.
/// Outside receivables mode the discount goes back to `DescAcresInicial`, and the total is worked out again.
void ZeraTotaisEspecies(Caixa& caixa);

/// Sets the moment for the next movement rows: the chosen movement date, the fiscal printer's clock or our own.
void AtualizaDataHoraMovimento(Caixa& caixa);

/// Whether the cash register is open, after storing the given cash period as the open one (0 closes it).
bool StatusCaixaAberto(Caixa& caixa, int controle = -1);

/// Puts a price table in force; 0 asks for the till's default one. An unknown code changes nothing.
void DefineTabelaPrecoPDV(Caixa& caixa, int codigo);
/// Goes back to the prices of the products' own registry.
void RetiraTabelaPrecoPDV(Caixa& caixa);

/// Shows the customer in place of the operator. Hiding also drops the customer, the limit and the sale's release.
void ExibeDadosCliente(Caixa& caixa, bool visivel);

void MarcaFinalizacaoVenda(Caixa& caixa, bool finalizando);
void TrazTelaPDVFrente(Caixa& caixa);

/// A number for a sale or cash operation that no row of the store has.
int ProximoNumeroVenda(Caixa& caixa);
