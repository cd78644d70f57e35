#pragma once

#include "platform/Banco.h"

/// What to tell whoever was working. Of a lost server the driver's own words, about sockets and ports, stay out of it;
/// a refusal by the server, such as an unknown database, does not. Any other failure speaks for itself.
QString AvisoDaFalha(const Erro& erro);
