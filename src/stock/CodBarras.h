#pragma once

#include "platform/Banco.h"

/// A barcode, followed by those that differ from it only in zeros in front: scanners and suppliers add or drop them.
/// Only codes of 12 to 14 digits have any. One of eight comes last, for its label's bars have zeros in front.
QStringList CodBarrasEquivalentes(const QString& codBarras);
/// What was typed or scanned, as the barcode that is registered for it.
QString est_CodBarrasRegistrado(Banco& banco, const QString& texto);
