#include "nfe/forms/RegistroDeTelas.h"

void RegistraTelasDeNotasFiscais() {}
