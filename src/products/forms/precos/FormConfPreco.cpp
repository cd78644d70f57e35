#include "products/forms/precos/FormConfPreco.h"

void TFormConfPreco::btnOkClick()
{
    const QString alerta = alertaDoPreco();
    setPergunta(alerta.isEmpty() ? "Dados OK?" : alerta + "\nDados OK?", alerta.isEmpty());
    TFormConfRelat2::btnOkClick();
}
