#pragma once

/// Offers internal movements, counts, production, consignments and transfers.
void RegistraTelasDeMovimentacao();
