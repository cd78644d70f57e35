#pragma once

#include "platform/Banco.h"

/// Previews a saved movement, or prints it through its type's custom layout.
void est_ImprimeMovInterna(Banco& banco, int numero);

/// Opens the label form with a label for each unit that the movement posted.
void EtiquetaItensMovInterna(Banco& banco, int numero);
