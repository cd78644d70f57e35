#pragma once

#include "platform/Banco.h"

/// What to tell whoever was working. The driver's own words, about sockets and ports, stay out of it; a refusal by the
/// server, such as an unknown database, does not.
QString AvisoDeConexaoPerdida(const ConexaoPerdida& erro);
