#pragma once

#include "platform/Banco.h"

#include <QMap>

// What a barcode stands for: how many units, and at what price. Only a shop with `EstEmbalagemPorItem` has packages,
// and only there may a barcode have a price of its own.

/// How many units a package holds, by the factor stored: without one, or with 0, it is the unit itself.
/// `fator_da_embalagem` says the same in SQL.
inline Currency FatorDaEmbalagem(Currency gravado)
{
    return gravado == 0 ? 1 : gravado;
}

/// The units in the packages among those barcodes, by product and barcode. Any other barcode is one unit.
QMap<std::pair<int, QString>, Currency> FatoresDeEmbalagem(Banco& banco, const QStringList& eans);

/// Joins a product's barcode as the row `s`, and what the current store charges for it as `emb`.
Sql SqlJuncaoDoCodBarras(const Sql& produto, const Sql& ean);
/// A unit's standard price under that barcode, from the product's.
Sql SqlPadraoDoCodBarras(const Sql& venda);
/// What one scan of it costs, from a unit's price under it.
Sql SqlPrecoDoCodBarras(const Sql& unitario);
