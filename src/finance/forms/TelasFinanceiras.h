#pragma once

/// Lets the other areas open the customer registry and the cheque entry.
void RegistraTelasFinanceiras();
