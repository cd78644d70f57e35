#pragma once

#include "core/Especie.h"
#include "sales/Venda.h"

#include <ranges>

/// A means of payment as a document foresees it: one of the till's, or a boleto.
struct FormaPrevista {
    QString especie;
    QString nome;
    bool tve_Venda::*marca;
    bool noDav = true;    ///< A DAV may foresee it.
    bool noPedido = true; ///< So may an order,
    bool sugerida = true; ///< whose next one then proposes it.

    /// Of `davpre` and of `at_pedido`.
    QString coluna() const { return "pagto" + especie.toLower(); }
};

/// In the order of an order's screens and prints.
inline const FormaPrevista formasPrevistas[] = {
    {.especie = Especie::dinheiro, .nome = "Dinheiro", .marca = &tve_Venda::pagtoDn},
    {.especie = Especie::cheque, .nome = "Cheque", .marca = &tve_Venda::pagtoCh},
    {.especie = Especie::carteira, .nome = "Carteira", .marca = &tve_Venda::pagtoCc},
    {.especie = Especie::boleto, .nome = "Boleto", .marca = &tve_Venda::pagtoBo, .noDav = false},
    {.especie = Especie::cartao, .nome = "Cartão", .marca = &tve_Venda::pagtoCt, .sugerida = false},
    {.especie = Especie::credito, .nome = "Crédito", .marca = &tve_Venda::pagtoCr, .noDav = false, .sugerida = false},
    {.especie = Especie::ticket, .nome = "Ticket", .marca = &tve_Venda::pagtoTk, .noPedido = false, .sugerida = false},
};
static_assert(std::size(formasPrevistas) == Especie::quantas + 1, "A means of payment is missing.");

/// Those that an order may foresee.
inline auto FormasDoPedido()
{
    return formasPrevistas | std::views::filter(&FormaPrevista::noPedido);
}

/// Those that the order was entered with.
QStringList EspeciesPrevistas(const tve_Venda& pedido);
