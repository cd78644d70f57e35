#pragma once

#include "platform/Banco.h"

/// The query, over `netiq`, of a source whose records have items: one row an item, with the store's columns.
/// A sale's instalments are those of `primeiro`, the first record selected.
Sql ConsultaDoDocumento(Banco& banco, const QString& fonte, int primeiro);
