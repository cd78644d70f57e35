#pragma once

#include "support/OutroProcesso.h"
