#pragma once

#include "purchasing/xml/NotaDoFornecedor.h"

/// The person who has the issuer's CNPJ or CPF; 0 when there is none.
int FornecedorDaNota(Banco& banco, const ParteDaNota& emitente);

/// The same, registering the issuer as a supplier, and its city, when they are missing. Two workstations that do it
/// at once get the same person.
int CadastraFornec(Banco& banco, const ParteDaNota& emitente);

/// Gives a supplier whose record has no street the issuer's address, and one that lacks only the city that, without
/// which his purchase can't be saved. One without a state registration gets the issuer's, without which a return's NF-e
/// takes him for a consumer.
void CompletaFornecedor(Banco& banco, int fornecedor, const ParteDaNota& emitente);

/// The `PosicaoCompra` of the purchase that the invoice was entered as; empty when there is none, or it was cancelled.
QString PosicaoDaNota(Banco& banco, const NotaDoFornecedor& nota, int fornecedor);
