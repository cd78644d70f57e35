#pragma once

class TFormPrin;

/// Fills the till's back-office menu with every screen that is registered. Each checks the user's rights as it opens.
void MontaRetaguarda(TFormPrin& formPrin);
