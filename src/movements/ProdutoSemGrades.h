#pragma once

#include "platform/Banco.h"

/// Ends the operation for a product kept by size and colour, in the screens that ask for neither.
void ExigeProdutoSemGrades(Banco& banco, int produto);
