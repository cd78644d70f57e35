#pragma once

#include "nfce/DadosDaNota.h"

/// A person of the central database; one without a name when there is none.
DestinatarioDaNota DestinatarioCadastrado(Banco& banco, int codigo);

/// The walk-in consumer, who goes by the document typed at the till and the store's own city.
DestinatarioDaNota ComoConsumidorFinal(DestinatarioDaNota pessoa, const QString& digitado, const tMdlFilial& loja);
