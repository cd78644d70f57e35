/*
 * Queues an insert-or-update by code, and checks the records that a sale refers to.
 */
#include "sales/Gravacao.h"

#include "core/CadastrosCitados.h"
#include "sales/Venda.h"

void GravaPeloCodigo(Banco& banco, const QString& tabela, int codigo, Atribuicoes valores)
{
    QStringList colunas;
    for (const Atribuicao& valor : valores)
        colunas << QString("%1 = excluded.%1").arg(Identificador(valor.coluna));
    // Added after the SET list is built, so that an update leaves the key alone.
    valores.push_back({"codigo", codigo});
    banco.enfileira(SqlInsere(tabela, valores) + Sql("ON CONFLICT (codigo) DO UPDATE SET " + colunas.join(", ")));
}

void ExigeCadastrosDaVenda(Banco& banco, const tve_Venda& venda)
{
    QList<int> produtos;
    for (const tve_Itens& item : venda.itens) {
        // A cancelled line's product need not exist.
        if (!item.cancelado)
            produtos << item.codProd;
    }
    ExigeCadastros(banco, {{Dados::tPessoa, {venda.pessoa.codigo}}, {Dados::tEstoque, produtos}});
}
