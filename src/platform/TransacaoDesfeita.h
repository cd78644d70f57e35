#pragma once

#include "platform/Erro.h"

/// What the operator hears of a save that failed, in one message: that none of it was kept, and why.
QString TextoDaTransacaoDesfeita(const QString& motivo = {});

/// For a `catch`: lets the failure go on, told in that way. A lost connection has its own message.
[[noreturn]] void RelataTransacaoDesfeita(const Erro& erro);
