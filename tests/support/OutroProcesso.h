#pragma once

#include <functional>
#include <sys/types.h>

/// Runs the operation in a copy of this process, which has to open the central connection for itself.
pid_t EmOutroProcesso(const std::function<void()>& operacao);

/// Waits for it: 0 when the operation ran to its end.
int SaidaDe(pid_t filho);
