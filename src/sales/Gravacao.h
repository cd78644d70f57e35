#pragma once

#include "platform/Banco.h"

/// Writes these columns of the row with that `codigo`, keeping its others, or inserts it.
inline void GravaPeloCodigo(Banco& banco, const QString& tabela, int codigo, Atribuicoes valores)
{
    if (banco.atualiza(tabela, valores, {"codigo = $1", {codigo}}) > 0)
        return;
    valores.push_back({"codigo", codigo});
    banco.insere(tabela, valores);
}
