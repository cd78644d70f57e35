#pragma once

#include "nfce/DadosDaNota.h"

/// A person of the central database; one without a name when there is none.
DestinatarioDaNota DestinatarioCadastrado(Banco& banco, int codigo);

/// The same person, with no address when it is in another state than the store.
DestinatarioDaNota SoComEnderecoNoEstado(DestinatarioDaNota pessoa, const tMdlFilial& loja);
