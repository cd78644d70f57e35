/*
 * Works out the figures that pricing a product starts from and saves what the operator settled on.
 * PrecificacaoLida gives the starting figures, and GravaPrecificacao compares the new ones with
 * them to decide what to write. The result either goes to the product, under a lock, or is filed
 * as a request. Prices and costs bound for the product are compared once more with the stored
 * ones, so equal values are not written again.
 */
#include "products/precos/PrecificacaoDoItem.h"

#include "core/Configuracao.h"
#include "core/EmTransacao.h"
#include "core/MudancasDaTela.h"
#include "platform/Formatos.h"
#include "stock/Arquivamento.h"
#include "stock/Lancamento.h"

#include <QHash>

namespace {

// Drops the entries whose value is already stored. The member and the column must name the same
// figure, and the query reads only venda and custo. A code that isn't found compares as a zero
// value.
template <class Novo>
void descartaIguais(Banco& banco, QList<Novo>& novos, Currency Novo::*valor, const char* coluna)
{
    if (novos.isEmpty())
        return;
    QList<int> codigos;
    for (const Novo& novo : novos)
        codigos << novo.codigo;
    QHash<int, Currency> guardados;
    for (const Linha& linha : banco.AbreSQL("SELECT codigo, venda, custo FROM" + SqlTabelaEstoqueFilial()
                                            + Sql("e WHERE codigo = ANY($1)", {codigos})))
        guardados[linha["codigo"].inteiro()] = linha[coluna].valor();
    novos.removeIf([&](const Novo& novo) { return guardados.value(novo.codigo) == novo.*valor; });
}

} // namespace

// With a last purchase at 0.0375, a cost on file of 0.0375 or 0.04 counts as coming from it, and
// the purchase's cost less credits is returned. A cost of 0.05 was set otherwise and is returned
// as it is.
Currency CustoBase(Currency cadastrado, const tCompra& ultimaCompra)
{
    // Earlier versions saved a cost of a few cents without its fractions.
    const bool daCompra = cadastrado == ultimaCompra.custo || cadastrado == RoundToCurr(2, ultimaCompra.custo);
    return daCompra ? ultimaCompra.custoLiquido : cadastrado;
}

QString VendaAbaixoDoCusto(Currency venda, Currency custo)
{
    // A price of zero means none was set and brings no warning, and a price equal to the cost
    // passes.
    if (venda <= 0 || venda >= custo)
        return {};
    return "O preço de venda, R$ " + CurrToStr2(venda) + ", está abaixo do custo, R$ " + est_TextoDoCusto(custo) + ".";
}

bool PodeAlterarMargem()
{
    return UsuarioTemAcesso("nEstAlterarMargemLucro");
}

// The store's setting and the user's own right are both needed.
bool PodeAlterarCusto()
{
    // This right works the other way round: listing it grants it.
    return ConfigLigada("EST_ESTOQUEALTERARCUSTOCADASTRO")
        && SessaoAtual().usuario.direitos.lista("nOutDesabCustoProd");
}

PrecificacaoDoItem PrecificacaoLida(const tPrecificacao& calculo)
{
    const tEstoque& produto = calculo.GetEstoque();
    return {.custo = CustoBase(produto.custo, calculo.PegaCompra()),
            .despesaOp = produto.custoFixo,
            .margem = produto.lucro,
            .venda = produto.venda};
}

void GravaPrecificacao(Banco& banco, const tPrecificacao& calculo, const PrecificacaoDoItem& item)
{
    const int produto = calculo.GetEstoque().codigo;
    const tCompra& compra = calculo.PegaCompra();
    const auto percentuaisDe = [](const PrecificacaoDoItem& i) {
        return Atribuicoes{{"custofixo", i.despesaOp}, {"lucro", i.margem}};
    };
    // The starting cost may already be net of credits. With 10.00 on file from a purchase that is
    // 8.80 after credits, it is 8.80; an operator who leaves 8.80 alone causes no cost to be
    // written, and the 10.00 stays.
    const PrecificacaoDoItem lida = PrecificacaoLida(calculo);
    QList<NovoPreco> precos;
    if (item.salvaVenda)
        precos << NovoPreco{.codigo = produto, .venda = item.venda};
    QList<NovoCusto> custos{{produto, item.custo}};

    EmTransacao(banco, [&] {
        // Requests skip the comparisons below: the cost, the price if it is to be saved and both
        // percentages are filed even when unchanged.
        if (item.comoSolicitacao) {
            SolicitaValores(banco, precos, custos);
            est_ArquivaCampos(banco, {produto}, percentuaisDe(item));
            return;
        }
        // A purchase finished meanwhile may have changed what the operator left alone. The cost less the credits only
        // serves to form the price.
        if (item.custo == lida.custo || (item.custo == compra.custoLiquido && compra.custoLiquido != compra.custo))
            custos.clear();
        if (item.venda == lida.venda)
            precos.clear();
        // GravaValoresQueMudam compares with the stored values, so the lock must be held before it
        // runs.
        est_TravaProdutos(banco, {produto});
        GravaValoresQueMudam(banco, precos, custos);
        if (const Atribuicoes mudados = ColunasMudadas(percentuaisDe(lida), percentuaisDe(item)); !mudados.empty())
            est_AtualizaCampos(banco, {produto}, mudados);
    });
}

void GravaValoresQueMudam(Banco& banco, QList<NovoPreco> precos, QList<NovoCusto> custos)
{
    descartaIguais(banco, precos, &NovoPreco::venda, "venda");
    descartaIguais(banco, custos, &NovoCusto::custo, "custo");
    est_AtualizaPrecosVenda(banco, precos);
    est_AtualizaCustos(banco, custos);
}

void SolicitaValores(Banco& banco, const QList<NovoPreco>& precos, const QList<NovoCusto>& custos)
{
    QList<ProcessoArquivado> pedidos;
    for (const NovoCusto& custo : custos)
        pedidos << ProcessoArquivado{.codigo = custo.codigo, .flagOp = "C", .valor = custo.custo};
    for (const NovoPreco& preco : precos)
        pedidos << ProcessoArquivado{.codigo = preco.codigo, .flagOp = "V", .valor = preco.venda};
    // A product still without a price or cost files nothing for that figure: cost 5.00 with price
    // 0 leaves only the cost request.
    pedidos.removeIf([](const ProcessoArquivado& pedido) { return pedido.valor <= 0; });
    est_ArquivaProcessos(banco, pedidos);
}
