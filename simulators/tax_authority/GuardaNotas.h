#pragma once

#include "simulators/tax_authority/ServidorHttps.h"

/// The archive service. Its one account is the file "conta" of the folder, with "login:password" on the first line and
/// the token on the second; it keeps each authorised document in that folder under its key.
RespostaDoServidor AtendeGuardaNotas(const PedidoHttp& pedido, const QString& pasta);
