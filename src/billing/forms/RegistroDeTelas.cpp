#include "billing/forms/RegistroDeTelas.h"

void RegistraTelasDeFaturamento() {}
