#include "purchasing/forms/RegistroDeTelas.h"

void RegistraTelasDeCompras() {}
