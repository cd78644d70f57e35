#pragma once

#include <functional>

class Banco;

/// Writes what should be committed with the caller's transaction, but must not stop it: a failure is shown, undoes
/// only this part and answers false. A lost connection is thrown on.
bool TentaNaTransacao(Banco& banco, const std::function<void()>& parte);
