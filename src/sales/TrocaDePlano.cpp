/*
 * Changes the plan of a document in memory and reprices its lines for it. The change is made on a
 * copy that replaces the document only at the end, so giving up or failing midway leaves it as it
 * was. Repricing works on lines in packages and afterwards turns back those that were loaded in
 * base units.
 */
#include "sales/TrocaDePlano.h"

#include "core/Configuracao.h"
#include "core/fiscal/TipoDeItem.h"
#include "sales/Carga.h"
#include "sales/Itens.h"
#include "sales/TelasDeVendas.h"
#include "stock/Embalagens.h"
#include "stock/LinhasDeProduto.h"
#include "stock/Precos.h"

#include <QSet>

namespace {

/// A plan that is no cheaper and allows no less discount leaves every line within its limits.
bool trocaInofensiva(Banco& banco, int atual, int novo)
{
    return banco
        .escalar("SELECT n.descacresi >= a.descacresi AND n.descmaxi >= a.descmaxi "
                 "FROM at_planove a, at_planove n WHERE a.codigo = $1 AND n.codigo = $2",
                 {atual, novo})
        .logico();
}

/// Answers whether the lines' discounts are to go, as they do where the plan has prices of its own.
bool confirmaTroca(const tve_Venda& venda)
{
    MsgStatus("Aguarde, verificando ocorrências do Plano...");
    // Lines are tested in packages because in base units `descAcres` may hold no more than the
    // rounding of the unit price.
    const bool comDesconto = tConfig::AtTabPreco()
        && std::ranges::any_of(venda.itens, [](const tve_Itens& item) { return item.emEmbalagens().descAcres < 0; });
    if (!(comDesconto ? PerguntaDefNao("Há aplicação de desconto informado nos itens.\n"
                                       "A alteração do plano implicará na perda dos descontos lançados.\n"
                                       "Deseja continuar?\n\nObs.: A operação não poderá ser desfeita.")
                      : PerguntaSimNao("Confirma alteração do plano de venda?"))) {
        throw Abortado();
    }
    return comDesconto;
}

/// Prices a line as if its product, in the same package, were entered now. One that no longer exists keeps its price.
void reajusta(Banco& banco, tve_Itens& item, const Linha& cadastro)
{
    if (!cadastro["codigo"].nulo()) {
        b_CheckCadEstoque produto = ProdutoDaLinha(cadastro);
        if (item.embalagem != 0 && produto.tipo == TipoDeItem::produtoAcabado)
            PrecificaNaEmbalagem(banco, produto, item.embalagem);
        // The price read is for `fatorEan` units and is scaled to the line's package: 12.00 for 6
        // units gives 2.00 to a line of single units.
        item.unitarioTab = item.unitario = produto.venda * item.fator / produto.fatorEan;
        // Only single units of a product priced by quantity keep this price; 0 leaves the line out
        // of that later step.
        item.precoAntes = item.fator == 1 && produto.porQuantidade() ? produto.venda : 0;
    }
    // Also needed when the product is gone, since the line's discount may just have been dropped.
    item.total = item.bruto() + item.descAcres;
}

/// A line that was loaded in base units stays in them.
tve_Itens comoCarregado(tve_Itens item)
{
    if (item.fator == 1 || item.fator != item.fatorEmb)
        return item;
    // The order matters, as each step reads what a later one overwrites. Two packages of 12 at
    // 30.00 become 24 units at 2.50, with `precoEmb` 30.00.
    item.precoEmb = item.unitario;
    item.quant = item.quantBase();
    item.fator = 1;
    item.unitario = item.unitarioTab = est_CustoUnitario(item.precoEmb / item.fatorEmb);
    // The total is kept, and whatever the rounded unit price misses goes here.
    item.descAcres = item.total - item.bruto();
    return item;
}

} // namespace

void ReajustaItens(Banco& banco, tve_Venda& venda, bool tiraDescontos)
{
    QList<ChaveDeProduto> chaves;
    QSet<int> produtos;
    for (tve_Itens& item : venda.itens) {
        item = item.emEmbalagens();
        if (tiraDescontos && item.descAcres < 0)
            item.descAcres = 0;
        // One key for each line, in line order, even when products repeat; the answers are matched
        // by that position.
        chaves << ChaveDeProduto{item.codProd, item.eanEmb};
        produtos << item.codProd;
    }
    const tTabela tabela = TabelaEmVigor(banco, venda.plano.codigo);
    // `ordem` counts from 1 and the list from 0.
    for (const Linha& cadastro : banco.AbreSQL(SqlLinhasDeProduto(chaves, {.tabela = tabela, .comEan = true})))
        reajusta(banco, venda.itens[cadastro["ordem"].inteiro() - 1], cadastro);
    // Runs once for each product, after all the lines have their new base price and while they are
    // still in packages.
    for (const int produto : std::as_const(produtos))
        ve_ReprecificaPorQuantidade(banco, venda, produto, MudancaDeQuantidade::Aumento);
    std::ranges::transform(venda.itens, venda.itens.begin(), comoCarregado);
}

void vnd_AlteraPlano(Banco& banco, tve_Venda& venda, bool perguntaPrecos, const Sql& permitidos)
{
    const int novo = AbreTela(TelaEscolhePlano{venda.plano.codigo, permitidos});
    if (novo == 0)
        AbortaComMsg("Operação cancelada pelo usuário.");
    // A harmless change asks nothing and keeps the discounts.
    const bool tiraDescontos = !trocaInofensiva(banco, venda.plano.codigo, novo) && confirmaTroca(venda);

    const StatusEmCurso status("Reajustando plano de pagamento...");
    tve_Venda alterada = venda;
    // Refusing leaves the old plan's other fields in place as well as the prices.
    if (perguntaPrecos && !PerguntaSimNao("Deseja atualizar os preços já lançados?")) {
        alterada.plano.codigo = novo;
    } else {
        // The plan must be loaded first, because repricing picks the price table by the plan's
        // code.
        vnd_CarregaPlano(banco, alterada, novo);
        if (tConfig::AtTabPreco()) {
            ReajustaItens(banco, alterada, tiraDescontos);
            alterada.precosReajustados = true;
        }
    }
    MsgStatus("Finalizando alteração do plano...");
    vnd_TotalizaVenda(alterada);
    venda = alterada;
}
