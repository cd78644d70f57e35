#include "movements/forms/RegistroDeTelas.h"

#include "movements/forms/interna/TelasMovInterna.h"

void RegistraTelasDeMovimentacao()
{
    RegistraTelasDeMovInterna();
}
