#pragma once

/// Makes the sales list and the sale's detail available to the other areas.
void RegistraTelasDaListaDeVendas();
