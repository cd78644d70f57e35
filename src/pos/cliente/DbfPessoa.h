#pragma once

#include "finance/Pessoa.h"
#include "offline/BaseOffLine.h"

/// A customer of the off-line store. An unknown code leaves the record cleared.
struct tDbfPessoa : tMdlPessoa {
    tDbfPessoa(BaseOffLine& dmECF, int codigoPessoa);
};
