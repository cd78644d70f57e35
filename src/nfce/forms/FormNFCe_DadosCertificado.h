#pragma once

#include "core/forms/FormPadrao.h"
#include "nfce/NFCe.h"

/// Which certificate the till signs with, when it expires, and in which environment the till issues.
class TFormNFCe_DadosCertificado : public TFormPadrao {
public:
    explicit TFormNFCe_DadosCertificado(tNFCe& emissor);
};
