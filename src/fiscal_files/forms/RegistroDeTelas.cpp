#include "fiscal_files/forms/RegistroDeTelas.h"

void RegistraTelasDosArquivosFiscais() {}
