#pragma once

#include "purchasing/recebimento/Recebimento.h"

enum class ModoDeSalvar {
    Arquivar,  ///< Only kept, to be finished later.
    Finalizar, ///< Also posted to stock and cost, counted in its order and booked.
};

/// Saves a receipt that has passed its checks, whole or not at all, and answers its code. What another workstation has
/// saved meanwhile, as this invoice or over this purchase, is refused.
int GravaRecebimento(Banco& banco, const Recebimento& compra, ModoDeSalvar modo);

/// Whether a finished purchase leaves something to be paid later.
bool TemContasAPagar(const Recebimento& compra);

/// Names what came in that no till sells, since it is inactive.
void AvisaDosInativos(Banco& banco, const Recebimento& compra);

/// Previews what the purchase's carcasses yielded, where slaughter is on.
void ImprimeAbatesDaCompra(Banco& banco, int compra);

/// Copies the file that the receipt was imported from, if any, to `XmlsCompras/<our CNPJ>/<month of entry>/`. When
/// another file there has its name, the copy is named by the access key.
void ArquivaXmlCompra(const Recebimento& compra);
/// Hands that file to the archive service, where it is on.
void EnviaXmlCompra(const Recebimento& compra);
