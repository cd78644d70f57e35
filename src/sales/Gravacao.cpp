#include "sales/Gravacao.h"

#include "core/CadastrosCitados.h"
#include "sales/Venda.h"

void GravaPeloCodigo(Banco& banco, const QString& tabela, int codigo, Atribuicoes valores)
{
    if (banco.atualiza(tabela, valores, {"codigo = $1", {codigo}}) > 0)
        return;
    valores.push_back({"codigo", codigo});
    banco.insere(tabela, valores);
}

void ExigeCadastrosDaVenda(Banco& banco, const tve_Venda& venda)
{
    QList<int> produtos;
    for (const tve_Itens& item : venda.itens) {
        if (!item.cancelado)
            produtos << item.codProd;
    }
    ExigeCadastros(banco, {{Dados::tPessoa, {venda.pessoa.codigo}}, {Dados::tEstoque, produtos}});
}
