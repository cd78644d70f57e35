#pragma once

class TFormPrin;

/// Offers every area's screens through the registry.
void RegistraTodasAsTelas();

/// Fills the till's back-office menu with every screen that is registered. Each checks the user's rights as it opens.
void MontaRetaguarda(TFormPrin& formPrin);
