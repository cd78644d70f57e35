#pragma once

#include "movements/interna/MovInterna.h"

// The files that movements exchange through the support server.

/// Writes movint.txt, `product|size|colour|price|quantity` for each posted line, and answers its path; empty when the
/// movement has no such line.
QString GerarArquivoMovInterna(const MovInterna& movimento);

/// Sends that file of an exit, named after both stores; answers whether it arrived. The operator is told why not.
bool EnviaArquivoMovInterna(Banco& banco, int numero);

/// Replaces the lines by those of such a file.
void CarregaArquivoMovInterna(Banco& banco, MovInterna& movimento, const QString& arquivo);

/// Ends the operation unless the movement, and the settings, say where a partner's order is to be looked for.
void ConferePedidoDoParceiro(const MovInterna& movimento);

/// Fetches the order that the movement's person left for us, has the operator link its codes to our products, and
/// replaces the lines by them.
void ImportaPedidoDoParceiro(Banco& banco, MovInterna& movimento, const QString& pedido);
