#pragma once

/// Offers the Sintegra and SPED files.
void RegistraTelasDosArquivosFiscais();
