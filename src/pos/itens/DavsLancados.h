#pragma once

#include "pos/Pdv.h"

// What a DAV or pre-sale brings to the sale besides its lines: who buys and who sells, the vehicle, the terms and price
// table, its discount and its release. All of it goes again with the last of its lines.

/// Makes the document's people, vehicle and terms the sale's, before its lines are rung up.
void AssumeDav(Pdv& pdv, const tve_Venda& documento);
/// Gives the sale the document's discount and release, once they are.
void AnotaDav(EstadoVenda& venda, const tve_Venda& documento);

/// Takes the DAVs of an interrupted sale over from its header, whose customer and terms the sale already has again.
/// `antes` is the idle till.
void RetomaDavs(Pdv& pdv, const VendaDbf& cabecalho, const EstadoVenda& antes);

/// Takes from each DAV what it loses when the sale's lines become those: a share of its discount for a part of its
/// lines, and with the last one all that it brought. What the cashier chose since then stays. Nothing is shown yet.
void AcertaDavs(Pdv& pdv, const std::vector<ItemDbf>& antes, const std::vector<ItemDbf>& depois);

/// Shows the sale's customer, what is left of the limit, and the price table.
void MostraPartesDaVenda(Caixa& caixa);
