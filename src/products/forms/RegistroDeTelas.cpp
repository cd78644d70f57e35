#include "products/forms/RegistroDeTelas.h"

void RegistraTelasDeProdutos() {}
