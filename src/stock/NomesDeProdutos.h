#pragma once

#include "platform/Banco.h"

/// The products for a message: "12.NAME" on a line of its own for each of the first ones, and how many more there are.
QString est_NomesDeProdutos(Banco& banco, const QList<int>& produtos);
