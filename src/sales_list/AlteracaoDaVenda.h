#pragma once

#include "sales_list/DetalheDaVenda.h"
#include "stock/ProdutoAtual.h"

// What may be changed in a sale after it was exported.

/// Asks for a supervisor, a product and a confirmation, then replaces the line. False when the operator said No.
bool SolicitaSubstituicaoDeItem(Banco& banco, int venda, const ItemVendido& item);

/// The new product leaves the store at the line's quantity, price and discount, and the old one comes back: now, or
/// when the goods were sold, if only the sale's record was wrong.
void SubstituiItemDaVenda(Banco& banco, int venda, const ItemVendido& item, const b_CheckCadEstoque& novo,
                          int supervisor, int lote = 0, const QDateTime& ocorrido = {});

struct ClienteEVendedor {
    int cliente = 0;
    int vendedor = 0; ///< 0 for a sale made without one, which cannot be given one.
};

ClienteEVendedor ClienteEVendedorDaVenda(Banco& banco, int venda);

/// Whoever is none stays as it is.
struct NovoClienteOuVendedor {
    std::optional<int> cliente, vendedor;
};

/// Changes and logs whichever differs, and moves the sale's open instalments and delivery along; answers how many
/// boletos, made out to the former customer, it cancelled. Another customer is refused where an NF-e stands, and one
/// without registration while anything is owed. One who takes over a debt may need a supervisor, as if he had bought.
int AlteraClienteEVendedor(Banco& banco, int venda, const NovoClienteOuVendedor& novos);
/// Makes and previews the boletos that the sale's open instalments lack.
void EmiteBoletosQueFaltam(Banco& banco, int venda);

enum class RegistroAlterado { Cliente, Vendedor };

/// Those changes, oldest first: dthora, anterior, atual and usuario.
Resultado LogDaVenda(Banco& banco, int venda, RegistroAlterado registro);
