#include "products/forms/RegistroDeTelas.h"

#include "products/forms/precos/TelasDePrecos.h"

void RegistraTelasDeProdutos()
{
    RegistraTelasDePrecos();
}
