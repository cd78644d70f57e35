#pragma once

#include "platform/dbase/ColunaDbf.h"

/// Gives the columns whose names exceed dBASE's 10 characters the names they have in the files.
ColunasDbf ComNomesCurtos(ColunasDbf colunas);
