#pragma once

#include "platform/Banco.h"

/// Runs the writes as one transaction. When the server refuses one, the operator hears that all were undone, and the
/// failure goes on.
void EmTransacao(Banco& banco, const std::function<void()>& gravacao);
