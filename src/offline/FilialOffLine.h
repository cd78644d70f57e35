#pragma once

#include "core/Filial.h"
#include "offline/BaseOffLine.h"

/// A store as the off-line copy knows it.
std::optional<tMdlFilial> CarregaFilialOffLine(BaseOffLine& dmECF, int codigo);
