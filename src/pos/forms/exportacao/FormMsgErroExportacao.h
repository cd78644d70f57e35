#pragma once

#include "core/forms/FormPadrao.h"

/// Tells the cashier, in a way that cannot be missed, that sales are not reaching the server.
class TFormMsgErroExportacao : public TFormPadrao {
public:
    explicit TFormMsgErroExportacao(const QString& detalhe);

private:
    TRotulo* const lblMsg = cria<TRotulo>("lblMsg", "Falha na exportação das vendas.");
    TRotulo* const lblDetalhe = cria<TRotulo>("lblDetalhe");
    bool m_aceso = true;
};

void RegistraTelasDaExportacao();
