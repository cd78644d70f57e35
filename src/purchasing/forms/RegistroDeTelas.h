#pragma once

/// Offers the purchase receipt and its queries.
void RegistraTelasDeCompras();
