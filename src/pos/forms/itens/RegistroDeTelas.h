#pragma once

/// Makes the dialogs of item entry and of the DAV pick-up known to the rules.
void RegistraTelasDeItens();
