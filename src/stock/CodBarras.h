#pragma once

#include "platform/Banco.h"

/// A barcode, followed by those that differ from it only in zeros in front: scanners, suppliers and spreadsheets add or
/// drop them. Up to six digits are a product's code, which has none.
QStringList CodBarrasEquivalentes(const QString& codBarras);
/// What was typed or scanned, as the barcode that is registered for it.
QString est_CodBarrasRegistrado(Banco& banco, const QString& texto);
