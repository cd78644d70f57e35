#pragma once

/// Registers the screens of sales/TelasDeVendas.h that this area has.
void RegistraTelasDeVendas();
