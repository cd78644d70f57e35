#include "movements/Composicao.h"

#include "core/Operador.h"
#include "core/Sessao.h"
#include "stock/Arquivamento.h"

Currency Composicao::custoDosMateriais() const
{
    Currency soma;
    for (const MaterialDaComposicao& material : materiais)
        soma += material.custo();
    return soma;
}

void Composicao::confereMaterial(int material) const
{
    if (material == produto)
        AbortaComMsg("Código de Matéria Prima não pode ser igual a código de Produto Acabado.");
    if (std::ranges::count(materiais, material, &MaterialDaComposicao::codigo) > 0)
        AbortaComMsg("Item já informado.");
}

Composicao CarregaComposicao(Banco& banco, int produto)
{
    const auto respostas = banco.AbreVarias({
        {"SELECT rendprod, custoprod_op FROM estout WHERE codigo = $1", {produto}},
        "SELECT p.codmat, e.nome, e.un, p.quant, e.custo FROM prodcad p LEFT JOIN" + SqlTabelaEstoqueFilial()
            + Sql("e ON e.codigo = p.codmat WHERE p.codigo = $1 ORDER BY p.codmat", {produto}),
    });
    Composicao composicao{.produto = produto};
    if (const auto lote = respostas[0].primeira()) {
        composicao.rendimento = (*lote)["rendprod"].valor();
        composicao.custoOperacional = (*lote)["custoprod_op"].valor();
    }
    for (const Linha& material : respostas[1]) {
        composicao.materiais.push_back({.codigo = material["codmat"].inteiro(),
                                        .nome = material["nome"].texto().trimmed(),
                                        .un = material["un"].texto().trimmed(),
                                        .quant = material["quant"].valor(),
                                        .custoUnitario = material["custo"].valor()});
    }
    return composicao;
}

void GravaComposicao(Banco& banco, const Composicao& composicao)
{
    const StatusEmCurso status("Aguarde, salvando os registros...");
    Transacao transacao(banco);
    // Written first: its row lock makes another workstation wait, and then delete the rows inserted here.
    est_GravaEstOut(banco, composicao.produto,
                    {{"rendprod", composicao.rendimento}, {"custoprod_op", composicao.custoOperacional}});
    banco.enfileira("DELETE FROM prodcad WHERE codigo = $1", {composicao.produto});
    for (const MaterialDaComposicao& material : composicao.materiais) {
        banco.enfileira("INSERT INTO prodcad (codigo, codmat, quant) VALUES ($1, $2, $3)",
                        {composicao.produto, material.codigo, material.quant});
    }
    transacao.confirma();
}
