/*
 * Reads, saves and copies a product's table of commission by discount. Both writers work in a
 * transaction that locks the products they change first, so simultaneous saves take turns. Saving
 * writes only the differences between the rows read and the rows edited, while copying replaces
 * whole tables.
 */
#include "products/precos/ComissaoPorDesconto.h"

#include "core/EmTransacao.h"
#include "core/MudancasDaTela.h"
#include "stock/Lancamento.h"

FaixasDeComissao CarregaComissoes(Banco& banco, int produto)
{
    FaixasDeComissao faixas;
    for (const Linha& linha : banco.AbreSQL(
             "SELECT percdesc, perccomissao FROM est_comissaopordesc WHERE codprod = $1 ORDER BY percdesc", {produto}))
        faixas.push_back({linha["percdesc"].valor(), linha["perccomissao"].valor()});
    return faixas;
}

void GravaComissoes(Banco& banco, int produto, const FaixasDeComissao& lidas, const FaixasDeComissao& faixas)
{
    const MudancasDaLista mudancas(lidas, faixas, &FaixaDeComissao::desconto);
    EmTransacao(banco, [&] {
        est_TravaProdutos(banco, {produto});
        // The stored rows are read again under the lock, since another user may have added the
        // same discount after this list was loaded.
        mudancas.recusaRepetidas(CarregaComissoes(banco, produto), &FaixaDeComissao::desconto, descontoRepetido);
        // Deletions are queued before insertions, so a discount present in both lists loses its
        // old row first.
        for (const Currency desconto : mudancas.apagadas)
            banco.enfileira("DELETE FROM est_comissaopordesc WHERE codprod = $1 AND percdesc = $2",
                            {produto, desconto});
        for (const auto& [desconto, comissao] : mudancas.gravadas)
            banco.enfileira(SqlInsere("est_comissaopordesc",
                                      {{"codprod", produto}, {"percdesc", desconto}, {"perccomissao", comissao}}));
    });
}

void CopiaComissoes(Banco& banco, int origem, QList<int> produtos)
{
    // The source must not be among the targets, or the DELETE below would empty the table about to
    // be copied.
    produtos.removeAll(origem);
    EmTransacao(banco, [&] {
        // Or two people saving at once would each add their rows.
        est_TravaProdutos(banco, produtos);
        banco.ExecutaSQL("DELETE FROM est_comissaopordesc WHERE codprod = ANY($1)", {produtos});
        // Pairs each source row with each target product: 3 rows and 2 products insert 6. A source
        // without rows leaves the targets with none.
        banco.ExecutaSQL("INSERT INTO est_comissaopordesc (codprod, percdesc, perccomissao) "
                         "SELECT p, percdesc, perccomissao FROM est_comissaopordesc, unnest($2::integer[]) p "
                         "WHERE codprod = $1",
                         {origem, produtos});
    });
}
