#pragma once

/// Makes the screens of stock/TelasDeEstoque.h that this area has available to its rules.
void RegistraTelasDeEstoque();
