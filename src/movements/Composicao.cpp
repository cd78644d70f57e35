/*
 * Loads, saves and undoes the recipe of a product. The yield and the operating cost are kept in
 * `estout`, the materials in `prodcad`, and the materials' unit costs come from the branch's stock
 * table when the recipe is loaded. Both writers open a transaction, lock the product, load the
 * recipe as it stands, queue their changes and then let the product's own cost follow. That
 * earlier recipe is what shows whether the present cost came from it, so it has to be loaded
 * before the changes are queued.
 */
#include "movements/Composicao.h"

#include "core/MudancasDaTela.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "stock/Arquivamento.h"
#include "stock/Lancamento.h"
#include "stock/Precos.h"

namespace {

// Shown both when a material is typed twice and when saving finds it in the stored recipe already.
const QString materialRepetido = "Item já informado.";

/// No supplier will bill what the shop makes: it costs its recipe, unless somebody gave it another cost. A recipe that
/// is undone takes its cost along, or the next one would find another cost there.
void acompanhaReceita(Banco& banco, const Composicao& anterior)
{
    const Linha produto = banco.AbreSQL("SELECT custo, dtultco FROM" + SqlTabelaEstoqueFilial()
                                        + Sql("e WHERE e.codigo = $1", {anterior.produto}))[0];
    const Currency custo = produto["custo"].valor();
    // Loaded again after the caller's changes, so this is the cost by the new recipe, while
    // `anterior` still gives the old one.
    const Currency novo = CarregaComposicao(banco, anterior.produto).custoUnitario();
    // Materials of 30 and an operating cost of 10 over a yield of 8 give 5: a stored cost of 5
    // with `dtultco` null is the recipe's, while one of 5.20 was given by other means and stays.
    const bool daReceita = custo > 0 && custo == anterior.custoUnitario() && produto["dtultco"].nulo();
    // A cost of 0 passes this test, so a product without one takes the recipe's.
    if (novo == custo || (custo != 0 && !daReceita))
        return;
    // Other stores without a cost had taken it too.
    if (daReceita)
        est_DevolveCustos(banco, {{anterior.produto, custo}}, CodFilialAtual());
    if (novo > 0)
        est_AtualizaCusto(banco, anterior.produto, novo);
}

} // namespace

Currency Composicao::custoDosMateriais() const
{
    // Each amount is already rounded to two decimals: two materials of 0.333 add up to 0.66, not
    // 0.67.
    Currency soma;
    for (const MaterialDaComposicao& material : materiais)
        soma += material.custo();
    return soma;
}

Currency Composicao::custoUnitario() const
{
    // Without a yield there is nothing to divide by.
    return rendimento == 0 ? Currency() : est_CustoUnitario(custoTotal() / rendimento);
}

void Composicao::confereMaterial(int material) const
{
    if (material == produto)
        AbortaComMsg("Código de Matéria Prima não pode ser igual a código de Produto Acabado.");
    if (std::ranges::count(materiais, material, &MaterialDaComposicao::codigo) > 0)
        AbortaComMsg(materialRepetido);
}

Composicao CarregaComposicao(Banco& banco, int produto)
{
    // The left join keeps a material that has no row in the branch's stock table.
    const auto respostas = banco.AbreVarias({
        {"SELECT rendprod, custoprod_op FROM estout WHERE codigo = $1", {produto}},
        "SELECT p.codmat, e.nome, e.un, p.quant, e.custo FROM prodcad p LEFT JOIN" + SqlTabelaEstoqueFilial()
            + Sql("e ON e.codigo = p.codmat WHERE p.codigo = $1 ORDER BY p.codmat", {produto}),
    });
    Composicao composicao{.produto = produto};
    // A product with no row in `estout` keeps a yield of 0, and so a unit cost of 0.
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

void GravaComposicao(Banco& banco, const Composicao& lida, const Composicao& composicao)
{
    const auto doLote = [](const Composicao& c) {
        return Atribuicoes{{"rendprod", c.rendimento}, {"custoprod_op", c.custoOperacional}};
    };
    // Compares what the operator read with what he leaves, by material, so materials he did not
    // touch are not written.
    const MudancasDaLista mudancas(lida.materiais, composicao.materiais, &MaterialDaComposicao::codigo);
    const StatusEmCurso status("Aguarde, salvando os registros...");
    Transacao transacao(banco);
    est_TravaProdutos(banco, {composicao.produto});
    const Composicao anterior = CarregaComposicao(banco, composicao.produto);
    // Checked under the lock, against the stored recipe: another workstation may have added the
    // same material since `lida` was read.
    mudancas.recusaRepetidas(anterior.materiais, &MaterialDaComposicao::codigo, materialRepetido);
    if (const Atribuicoes mudadas = ColunasMudadas(doLote(lida), doLote(composicao)); !mudadas.empty())
        est_GravaEstOut(banco, composicao.produto, mudadas);
    // Deleting before inserting lets a material come back under the same code with another
    // quantity.
    banco.enfileira("DELETE FROM prodcad WHERE codigo = $1 AND codmat = ANY($2)",
                    {composicao.produto, mudancas.apagadas});
    for (const MaterialDaComposicao& material : mudancas.gravadas) {
        banco.enfileira("INSERT INTO prodcad (codigo, codmat, quant) VALUES ($1, $2, $3)",
                        {composicao.produto, material.codigo, material.quant});
    }
    acompanhaReceita(banco, anterior);
    transacao.confirma();
}

void DesfazComposicao(Banco& banco, int produto)
{
    Transacao transacao(banco);
    est_TravaProdutos(banco, {produto});
    const Composicao anterior = CarregaComposicao(banco, produto);
    // With the yield at 0 the reloaded recipe costs 0, so acompanhaReceita gives back the cost
    // that came from it and writes no new one.
    est_GravaEstOut(banco, produto, {{"rendprod", 0}, {"custoprod_op", 0}});
    banco.enfileira("DELETE FROM prodcad WHERE codigo = $1", {produto});
    acompanhaReceita(banco, anterior);
    transacao.confirma();
}
