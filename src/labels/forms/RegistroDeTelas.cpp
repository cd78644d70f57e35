#include "labels/forms/RegistroDeTelas.h"

void RegistraTelasDeEtiquetas() {}
