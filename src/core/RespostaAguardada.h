#pragma once

#include "platform/Http.h"

#include <functional>

/// Sends a request on a thread of its own and waits for its answer. Past the first second the screen stays alive, as in
/// `Aguarda`: otherwise the desktop would offer to end a program that only waits. The request may do nothing else.
RespostaHttp RespostaAguardada(const std::function<RespostaHttp()>& pedido);
