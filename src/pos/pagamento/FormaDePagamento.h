#pragma once

#include "pos/Pdv.h"

// The rules of the payment form. A refusal warns and ends the operation.

/// Works the total out and starts from nothing paid but what the card client approved. A card that has come to exceed
/// the total is undone, unless the shop gives change on cards.
void IniciaPagamento(Pdv& pdv);

/// Whether what was paid covers the total.
bool PagamentoCompleto(const Caixa& caixa);

/// The species that the DAV or pre-sale picked up was agreed in; none for any other sale.
PorEspecie<bool> EspeciesDoDav(const Pdv& pdv);

/// The species to start with: what the DAV foresees or, on terms, the customer's account; for any other sale, cash. One
/// that the sale doesn't accept is passed over.
QString EspecieProposta(const Pdv& pdv);

/// The instalments agreed: the sale's on terms, else those of its DAV.
int ParcelasDoPrimeiroCartao(const Pdv& pdv);

/// Sends cards to the card client, or has them typed in, and says which on the till screen.
void DefineTefManual(Caixa& caixa, bool manual);

/// What a discount takes before its amount is known: the shop allows it, and a supervisor releases it where one must.
void ExigeDescontoPermitido(Pdv& pdv);

/// Checks that the cashier may give it, then opens its dialog.
void SolicitaDescontoOuAcrescimo(Pdv& pdv, bool acrescimo);

/// Makes what was paid the total of the receipt, so that only that much is settled. It must reach each bill chosen: the
/// settlement would refuse it too, but with the drawer open and a card charged.
void AceitaRecebimentoParcial(Pdv& pdv);

/// Asks before cards or cheques that were typed are to be typed again. Those that the card client approved stay.
bool EsquecePagamentoDigitado(const Caixa& caixa);

/// Asks whether to undo the sale's multi-card session, and answers whether it was.
bool DesfazSessaoDeCartoes(Pdv& pdv);
