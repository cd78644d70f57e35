/*
 * Keeps the one map of screen openers, built on first use, and refuses requests that have none.
 */
#include "core/Telas.h"

void TelaIndisponivel()
{
    AbortaComMsg("Indisponivel no modulo corrente (PAF-ECF).");
}

std::map<std::type_index, std::any>& TelasRegistradas()
{
    static std::map<std::type_index, std::any> telas;
    return telas;
}
