/*
 * Lists the payment means marked on an order, in the order of `formasPrevistas`.
 */
#include "sales/FormasPrevistas.h"

QStringList EspeciesPrevistas(const tve_Venda& pedido)
{
    QStringList especies;
    for (const FormaPrevista& forma : FormasDoPedido()) {
        if (pedido.*forma.marca)
            especies << forma.especie;
    }
    return especies;
}
