#pragma once

#include "nfce/EventoNFCe.h"

/// The outcome in a reply to a sending, a consultation, a cancellation or a voiding. What the reply does not say stays
/// empty: a lot refused as a whole, for one, names no key.
EventoNFCe EventoDaResposta(const QString& resposta, int venda);

/// The outcome with the key, and the series and number in it.
EventoNFCe ComChave(EventoNFCe evento, const QString& chave);

/// Throws `ErroRede` when the reply only says that the authority is out of service.
void ExigeSefazDisponivel(const EventoNFCe& evento);
