#pragma once

/// Registers every screen of the till and of the areas that it uses.
void RegistraTelasDoPdv();
