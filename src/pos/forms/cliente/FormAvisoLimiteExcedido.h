#pragma once

#include "core/forms/FormPadrao.h"

#include <QTimer>

/// Tells the cashier, blinking and beeping, that the customer may not buy.
class TFormAvisoLimiteExcedido : public TFormPadrao {
public:
    TFormAvisoLimiteExcedido();

private:
    bool m_aceso = true;
    QTimer m_relogio;
    TRotulo* lblAviso = cria<TRotulo>("lblAviso", "CLIENTE BLOQUEADO!");
};
