#include "movements/forms/RegistroDeTelas.h"

void RegistraTelasDeMovimentacao() {}
