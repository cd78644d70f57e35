#pragma once

/// Offers the labels and the custom layouts.
void RegistraTelasDeEtiquetas();
