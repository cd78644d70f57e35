#pragma once

#include "core/forms/FormPadrao.h"

#include <QTimer>

/// Tells the cashier, blinking and beeping, that the customer is refused, why, and how he may still pay cash.
class TFormAvisoLimiteExcedido : public TFormPadrao {
public:
    explicit TFormAvisoLimiteExcedido(const QString& motivo);

private:
    bool m_aceso = true;
    QTimer m_relogio;
    TRotulo* lblAviso = cria<TRotulo>("lblAviso", "CLIENTE BLOQUEADO!");
};
