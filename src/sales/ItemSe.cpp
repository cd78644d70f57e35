/*
 * Refuses to delete a record that others still refer to.
 */
#include "sales/ItemSe.h"

#include "core/Operador.h"

void ExigeItemSeSemDocumentos(Banco& banco, int item)
{
    // The SELECT names no columns: whether a row comes back is the whole answer.
    if (banco.linha("SELECT FROM davpre WHERE itemse = $1 UNION ALL SELECT FROM at_pedido WHERE itemse = $1 LIMIT 1",
                    {item}))
        AbortaComMsg("Não é possível excluir o registro.\nHá DAVs ou vendas vinculados a ele.");
}

void ExigeTipoSemItensSe(Banco& banco, int tipo)
{
    if (banco.linha("SELECT FROM itemse WHERE coditemsetipo = $1 LIMIT 1", {tipo}))
        AbortaComMsg("Não é possível excluir o registro.\nHá cadastros deste tipo.");
}
