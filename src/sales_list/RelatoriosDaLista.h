#pragma once

#include "sales_list/ListaDeVendas.h"

/// Previews the sales that the filter finds, with their products.
void RelatAnaliticoDeVendas(Banco& banco, const FiltroDeVendas& filtro, const QString& titulo);

/// Previews what each line of a sale earned over the cost that it had on that day.
void RelatCustosDaVenda(Banco& banco, int venda);

/// Previews the payment book of the sale's open instalments, cheques aside.
void ImprimeCarneDaVenda(Banco& banco, int venda);

/// Writes the key, series and number of each note in the program's "xmlsUtil/" to "csvxmls.csv", and previews this
/// store's authorised notes of the period that have no file there.
void GeraCsvDeXmls(Banco& banco, QDate inicio, QDate fim);
