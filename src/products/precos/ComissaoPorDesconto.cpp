#include "products/precos/ComissaoPorDesconto.h"

#include "core/EmTransacao.h"
#include "stock/Lancamento.h"

namespace {

void apagaComissoes(Banco& banco, const QList<int>& produtos)
{
    // Or two people saving at once would each add their rows.
    est_TravaProdutos(banco, produtos);
    banco.ExecutaSQL("DELETE FROM est_comissaopordesc WHERE codprod = ANY($1)", {produtos});
}

} // namespace

FaixasDeComissao CarregaComissoes(Banco& banco, int produto)
{
    FaixasDeComissao faixas;
    for (const Linha& linha : banco.AbreSQL(
             "SELECT percdesc, perccomissao FROM est_comissaopordesc WHERE codprod = $1 ORDER BY percdesc", {produto}))
        faixas.push_back({linha["percdesc"].valor(), linha["perccomissao"].valor()});
    return faixas;
}

void GravaComissoes(Banco& banco, int produto, const FaixasDeComissao& faixas)
{
    EmTransacao(banco, [&] {
        apagaComissoes(banco, {produto});
        for (const auto& [desconto, comissao] : faixas)
            banco.insere("est_comissaopordesc",
                         {{"codprod", produto}, {"percdesc", desconto}, {"perccomissao", comissao}});
    });
}

void CopiaComissoes(Banco& banco, int origem, QList<int> produtos)
{
    produtos.removeAll(origem);
    EmTransacao(banco, [&] {
        apagaComissoes(banco, produtos);
        banco.ExecutaSQL("INSERT INTO est_comissaopordesc (codprod, percdesc, perccomissao) "
                         "SELECT p, percdesc, perccomissao FROM est_comissaopordesc, unnest($2::integer[]) p "
                         "WHERE codprod = $1",
                         {origem, produtos});
    });
}
