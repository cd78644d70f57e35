/*
 * Stops the operation on a product that has sizes or colours, with a warning that names it and
 * tells where to enter it instead.
 */
#include "movements/ProdutoSemGrades.h"

#include "core/Caminhos.h"
#include "core/Operador.h"
#include "stock/GradeCor.h"
#include "stock/NomesDeProdutos.h"

void ExigeProdutoSemGrades(Banco& banco, int produto)
{
    if (est_ProdutoTemGrades(banco, produto)) {
        AbortaComMsg("Esta tela não pede o tamanho nem a cor, que este produto tem:"
                     + est_NomesDeProdutos(banco, {produto}) + "\n\nLance-o em " + Caminho::movimentacaoInterna + ".");
    }
}
