/*
 * Suggests and records new sale prices for what a purchase brought. ProdutosAPrecificar builds the
 * list with current and suggested prices, seuPreco is then filled in, by AplicaSugestoes or by the
 * caller, and PrecificaCompra writes the prices or files them as requests. The list carries all
 * the state between these steps. Its custo and venda must stay as they were loaded, because
 * PrecificaCompra compares them with the database before it writes.
 */
#include "purchasing/PrecificacaoDaCompra.h"

#include "core/Operador.h"
#include "core/Relatorios.h"
#include "platform/CampoDeCada.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "products/precos/PrecificacaoDoItem.h"
#include "stock/Arquivamento.h"
#include "stock/Estoque.h"
#include "stock/Lancamento.h"
#include "stock/Precificacao.h"
#include "stock/Precos.h"

namespace {

// Reads the columns by name, so the query in ProdutosAPrecificar has to go on selecting all of
// these.
FormacaoDePreco formacaoDe(const Linha& linha)
{
    return FormacaoDoProduto(
        {.custo = linha["custo"].valor(),
         .custoFixo = linha["custofixo"].valor(),
         .lucro = linha["lucro"].valor(),
         .venda = linha["venda"].valor(),
         .vIcms = linha["vicms"].valor(),
         .icmsSai = linha["icms_sai"].texto().trimmed(),
         .pisCof = {.aliqPis = linha["aliqpis"].valor(), .aliqCofins = linha["aliqcofins"].valor()}});
}

/// The rows `i (codprod, quant)` of what the purchase brought, in stock units.
Sql entradasDa(int compra, int produto)
{
    // Adds the purchase's own lines, converted to stock units, to the parts from the est_mov_abate
    // records tied to it. A part counts only if a PA row of the same process yields it with
    // flagatucusto on. EXISTS, unlike a join, counts the part once even when several rows yield
    // it. Grouping leaves one row for each product, and product 0 takes them all.
    return {R"((
        SELECT codprod, sum(quant) AS quant
        FROM (SELECT codprod, quant * fator_da_embalagem(fator) AS quant FROM icompra WHERE codigo = $1
              UNION ALL
              SELECT parte.codigo, parte.quant
              FROM est_mov_abate ab
              JOIN razaloja parte ON parte.processo = ab.codigo::text AND parte.movto = 'RA'
              WHERE ab.processo = $1
                AND EXISTS (SELECT FROM razaloja carcaca
                            JOIN est_rendimento_abate r ON r.codigo = carcaca.codigo AND r.codparte = parte.codigo
                            WHERE carcaca.processo = parte.processo AND carcaca.movto = 'PA' AND r.flagatucusto = '1')
             ) entradas
        WHERE $2 IN (0, codprod) GROUP BY codprod) i)",
            {compra, produto}};
}

/// One price for each product reached. Of two rows that reach the same one, the later has the last word.
std::map<int, Currency> precosEscolhidos(Banco& banco, const std::vector<ProdutoAPrecificar>& produtos)
{
    std::map<int, Currency> precos;
    for (const ProdutoAPrecificar& produto : produtos) {
        // A price of 0 means that none was chosen.
        if (produto.seuPreco == 0)
            continue;
        precos[produto.codigo] = produto.seuPreco;
        // If product 10 at 5.00 also reaches its similar 11, and a later row gives 11 its own
        // 6.00, product 11 ends at 6.00. With the rows the other way round it ends at 5.00.
        for (const int similar : produto.similar ? est_Similares(banco, produto.codigo) : QList<int>())
            precos[similar] = produto.seuPreco;
    }
    return precos;
}

/// The window may have stood open while somebody else received or priced the goods: what was chosen for the old price
/// and cost is refused. The products must be locked.
void confereSeMudaram(Banco& banco, const std::vector<ProdutoAPrecificar>& produtos,
                      const std::map<int, Currency>& precos)
{
    QHash<int, std::pair<Currency, Currency>> atuais;
    for (const Linha& produto :
         banco.AbreSQL("SELECT codigo, venda, custo FROM" + SqlTabelaEstoqueFilial()
                       + Sql("e WHERE codigo = ANY($1)", {CampoDeCada(produtos, &ProdutoAPrecificar::codigo)})))
        atuais[produto["codigo"].inteiro()] = {produto["venda"].valor(), produto["custo"].valor()};
    for (const ProdutoAPrecificar& produto : produtos) {
        const auto novo = precos.find(produto.codigo);
        // Only a listed product that gets a price, and that this store's table has, can be
        // compared.
        if (novo == precos.end() || !atuais.contains(produto.codigo))
            continue;
        const auto [venda, custo] = atuais[produto.codigo];
        // A price that somebody else already changed to the chosen one is accepted: shown 10.00
        // and now 12.00, choosing 12.00 passes and 11.00 is refused.
        if (venda != produto.venda && venda != novo->second) {
            AbortaComMsg("O preço de " + produto.nome + " mudou de " + CurrToStr2(produto.venda) + " para "
                         + CurrToStr2(venda) + ".\nDefina-o de novo com F6.");
        }
        // Cost has no such exception: any change refuses the price, even if the sale price is
        // still the one shown.
        if (custo != produto.custo) {
            AbortaComMsg("O custo de " + produto.nome + " mudou de " + est_TextoDoCusto(produto.custo) + " para "
                         + est_TextoDoCusto(custo) + ".\nDefina o preço de novo com F6.");
        }
    }
}

/// Whether taking the suggestion makes the product cheaper.
bool baixaria(const ProdutoAPrecificar& produto)
{
    // A product sold at 10.00 with a suggestion of 9.50 would get cheaper. An equal suggestion
    // does not count, nor does a price the operator chose.
    return !produto.escolhido && produto.lucro > 0 && produto.sugestao > 0 && produto.sugestao < produto.venda;
}

} // namespace

CompraAPrecificar CarregaCompraAPrecificar(Banco& banco, int compra)
{
    // The supplier is joined strictly, so a purchase whose supplier is gone is also reported as
    // not found.
    const auto linha = banco.linha("SELECT c.refcia, c.fornec, c.valor, f.nome FROM compra c "
                                   "JOIN cliente f ON f.codigo = c.fornec WHERE c.codigo = $1",
                                   {compra});
    if (!linha)
        AbortaComMsg("Registro não encontrado.");
    return {.codigo = compra,
            .refcia = (*linha)["refcia"].texto().trimmed(),
            .fornecedor = ComZeros(4, (*linha)["fornec"].inteiro()) + "." + (*linha)["nome"].texto().trimmed(),
            .valor = (*linha)["valor"].valor()};
}

std::vector<ProdutoAPrecificar> ProdutosAPrecificar(Banco& banco, int compra, int produto)
{
    const QHash<int, tCompra> comprados = est_CustosDaCompra(banco, compra, produto);
    // A product that this store's table lacks drops out, while one without tax rates stays, thanks
    // to the LEFT JOINs.
    const Resultado linhas = banco.AbreSQL(
        "SELECT e.codigo, e.nome, e.situacao, e.custoant, e.custo, e.venda, e.lucro, e.custofixo, e.icms_sai, "
        "  a.valor AS vicms, p.aliqpis, p.aliqcofins, i.quant FROM"
        + entradasDa(compra, produto) + "JOIN" + SqlTabelaEstoqueFilial()
        + "e ON e.codigo = i.codprod LEFT JOIN aliquota a ON a.codigo = e.aliquota "
          "LEFT JOIN piscof p ON p.codigo = e.piscof ORDER BY e.busca, e.codigo");
    if (linhas.vazio())
        AbortaComMsg("Registro não encontrado.");

    QList<int> codigos;
    for (const Linha& linha : linhas)
        codigos << linha["codigo"].inteiro();
    const QHash<int, tCompra> ultimos = est_UltimosCustos(banco, codigos);

    tPrecificacao calculo(banco);
    std::vector<ProdutoAPrecificar> produtos;
    for (const Linha& linha : linhas) {
        FormacaoDePreco formacao = formacaoDe(linha);
        // The suggestion starts from CustoBase, which also takes in the product's latest purchase
        // cost. The list below keeps the stored cost instead, since that is what confereSeMudaram
        // compares later.
        formacao.custo = CustoBase(formacao.custo, ultimos.value(linha["codigo"].inteiro()));
        // One calculator serves all the products, so its current and suggested prices must be read
        // before the next product is calculated.
        calculo.Calcula(formacao);
        // A product that came only as a part has no line in the purchase and gets an empty
        // tCompra. Its quantity of 0 is tested before icmsDeson is divided: 12.00 over 4 gives
        // 3.00, and no quantity gives 0.
        const tCompra comprado = comprados.value(linha["codigo"].inteiro());
        produtos.push_back({.codigo = linha["codigo"].inteiro(),
                            .nome = linha["nome"].texto().trimmed(),
                            .ativo = linha["situacao"].texto() == SituacaoProduto::ativo,
                            .qtEntrada = linha["quant"].valor(),
                            .custoAnt = linha["custoant"].valor(),
                            .custo = linha["custo"].valor(),
                            .venda = formacao.venda,
                            .lucro = formacao.margem,
                            .mrgCusto = calculo.PegaPrecoAtual().markup,
                            .mrgVenda = calculo.PegaPrecoAtual().lucroSobrePreco,
                            .sugestao = RoundToCurr(2, calculo.PegaPrecoSugerido().preco),
                            .icmsDeson = comprado.quant == 0 ? 0 : Currency(comprado.icmsDeson / comprado.quant)});
    }
    return produtos;
}

// Uses the same test as AplicaSugestoes, so these are the products that get no price there unless
// tambemMenores is given.
std::vector<ProdutoAPrecificar> ComSugestaoMenor(const std::vector<ProdutoAPrecificar>& produtos)
{
    std::vector<ProdutoAPrecificar> menores;
    std::ranges::copy_if(produtos, std::back_inserter(menores), baixaria);
    return menores;
}

// Answers how many products without a profit margin were left unpriced, not counting those the
// operator priced.
int AplicaSugestoes(std::vector<ProdutoAPrecificar>& produtos, bool tambemMenores)
{
    int semMargem = 0;
    for (ProdutoAPrecificar& produto : produtos) {
        if (produto.escolhido)
            continue;
        const bool aplica = produto.lucro > 0 && (tambemMenores || !baixaria(produto));
        // A suggestion that is not taken sets the price to 0, which PrecificaCompra skips. Calling
        // again without tambemMenores therefore clears the lower prices an earlier call had put
        // in.
        produto.seuPreco = aplica ? produto.sugestao : Currency();
        semMargem += produto.lucro <= 0;
    }
    return semMargem;
}

// Opens no transaction, so the caller's must cover the whole call: the locks have to last until
// the prices are written, and a refusal has to undo the mark put on the purchase first.
void PrecificaCompra(Banco& banco, int compra, const std::vector<ProdutoAPrecificar>& produtos, bool soSolicita)
{
    const std::map<int, Currency> escolhidos = precosEscolhidos(banco, produtos);
    const QDateTime agora = Agora();
    // The purchase is marked with user and time even when no price was chosen, or when prices are
    // only requested.
    banco.ExecutaSQL("UPDATE compra SET precificuser = $2, precificdt = $3 WHERE codigo = $1",
                     {compra, CodUsuarioLogado(), agora});
    QList<int> codigos;
    QList<NovoPreco> precos;
    QList<ProcessoArquivado> solicitacoes;
    // The map gives each product once, in ascending code order, so the lists hold no duplicates.
    for (const auto& [produto, preco] : escolhidos) {
        codigos << produto;
        precos << NovoPreco{.codigo = produto, .precific = compra, .venda = preco};
        solicitacoes << ProcessoArquivado{.codigo = produto, .flagOp = "V", .valor = preco, .dt1 = agora, .dt2 = agora};
    }
    // Locking comes before confereSeMudaram reads the current values. In the other order a price
    // could change between the check and the write.
    est_TravaProdutos(banco, codigos);
    // A request changes no price, so it is filed without comparing old values.
    if (soSolicita)
        return est_ArquivaProcessos(banco, solicitacoes);
    confereSeMudaram(banco, produtos, escolhidos);
    est_AtualizaPrecosVenda(banco, precos);
}

void ImprimeItensParaPrecificar(const CompraAPrecificar& compra, const std::vector<ProdutoAPrecificar>& produtos)
{
    using enum TipoColuna;
    Listagem listagem{.colunas = {{"Código", Inteiro},
                                  {"Descrição"},
                                  {"Quant. Entrada", Decimal, 3},
                                  {"Custo Ant.", Decimal},
                                  {"Custo Atual", Decimal},
                                  {"Venda", Decimal},
                                  {"Mrg.Lucro", Decimal},
                                  {"Lucro Atual", Decimal},
                                  {"Sugestão", Decimal},
                                  {"Seu Preço"}},
                      .contagem = [](qsizetype registros, const auto&, const auto&) {
                          return QString::number(registros) + " Registro(s).";
                      }};
    for (const ProdutoAPrecificar& produto : produtos) {
        // This is the gain over cost: 15.00 on a cost of 12.00 gives 25.00%. A cost of 0 shows 0
        // instead of dividing by it.
        const Currency lucroAtual = produto.custo == 0 ? 0 : RoundToCurr(2, (produto.venda / produto.custo - 1) * 100);
        // The cells must follow the order of the columns above. Percentages go in as text to carry
        // their sign, and the last cell is a blank for writing a price by hand.
        listagem.linhas.append({qint64(produto.codigo), produto.nome, produto.qtEntrada,
                                est_TextoDoCusto(produto.custoAnt), est_TextoDoCusto(produto.custo), produto.venda,
                                QString(CurrToStr2(produto.lucro) + "%"), QString(CurrToStr2(lucroAtual) + "%"),
                                produto.sugestao, QString("[__________]")});
    }
    RelatorioDataSet("Precificação de Itens - " + compra.refcia + " | Valor:  " + CurrToStr2(compra.valor) + " - "
                         + compra.fornecedor,
                     listagem);
}
