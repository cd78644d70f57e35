#pragma once

#include "finance/Carne.h"
#include "sales_list/ListaDeVendas.h"

/// Previews the sales that the filter finds, with their products.
void RelatAnaliticoDeVendas(Banco& banco, const FiltroDeVendas& filtro, const QString& titulo);

/// Previews what each line of a sale earned over the cost that it had on that day.
void RelatCustosDaVenda(Banco& banco, int venda);

/// The sale's open instalments, cheques aside.
QList<ParcelaCarne> ParcelasDoCarne(Banco& banco, int venda);
/// Previews their payment book, or prints it at that destination.
void ImprimeCarneDaVenda(Banco& banco, int venda, bool visualizar = true, const DestinoImpressao& destino = {});

/// Writes the key, series and number of each note in the program's "xmlsUtil/" to "csvxmls.csv", and previews this
/// store's authorised notes of the period that have no file there.
void GeraCsvDeXmls(Banco& banco, QDate inicio, QDate fim);
