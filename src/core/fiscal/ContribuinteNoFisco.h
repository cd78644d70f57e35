#pragma once

#include "core/Filial.h"

/// As the tax files name the store: by its record, and by a configuration key only where that is empty.
tContribuinte ContribuinteNoFisco(const tMdlFilial& filial);
