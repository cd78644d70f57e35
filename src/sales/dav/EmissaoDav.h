#pragma once

#include "platform/Banco.h"
#include "sales/Venda.h"

/// How many copies of a DAV the shop prints.
int ViasDoDav(Banco& banco);

struct ModoDeEmissao {
    bool visualizar = true; ///< Otherwise it goes straight to the printer.
    int vias = 1;
    bool restrito = false; ///< Layouts that may not be previewed are left out.
};

/// Prints a DAV in the shop's format, or in the one the operator chooses. Once printed or previewed, it is issued.
void ImprimirDav(Banco& banco, int dav, const ModoDeEmissao& modo);

/// Offers the print of a DAV that was just saved.
void EmiteDavGravado(Banco& banco, const tve_Venda& dav);

/// Asks whether to print or preview the DAV of a row of `ConsultaDeDavs`, and does so.
void EmiteDavDaLista(Banco& banco, const Linha& dav);
