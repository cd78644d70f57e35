/*
 * Loads and saves the forms a product is sold in: size and colour pairs in `estqt`, kit components
 * in `itp` and situations in `estsit`. Each saver gets the list as it was read and the list as it
 * is now, and writes the difference inside `AlteraProduto`. Components and situations are matched
 * by key through `MudancasDaLista` and checked against a fresh load, while pairs are compared
 * whole and never deleted. Situation prices are worked out from the sale price passed in, so
 * loading and saving need the same one.
 */
#include "products/cadastro/VariacoesDoProduto.h"

#include "core/Caminhos.h"
#include "core/MudancasDaTela.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Texto.h"
#include "products/cadastro/CadastroDeProdutos.h"

namespace {

const QString componenteRepetido = "Item já informado.";

/// With no store, those of any.
QList<GradeCorDoProduto> gradesCor(Banco& banco, int produto, std::optional<int> filial)
{
    // `estqt` has rows per store, and the grouping folds them into one per pair. Without a store,
    // the first half of the `ativo` expression is true, so pairs switched off also come back
    // active. Rows of size 0 are left out, since they hold stock not divided into sizes. The outer
    // join keeps a pair whose colour is not registered, while a pair whose size is not registered
    // disappears.
    const Resultado linhas = banco.AbreSQL(R"(
        SELECT q.grade, g.nome AS nomegrade, q.cor, c.nome AS nomecor, $2::integer IS NULL OR bool_or(q.ativo = 'S') AS ativo
        FROM estqt q JOIN grade g ON g.codigo = q.grade LEFT JOIN cor c ON c.codigo = q.cor
        WHERE q.codprod = $1 AND q.grade > 0 AND ($2 IS NULL OR q.codfil = $2)
        GROUP BY 1, 2, 3, 4 ORDER BY q.grade, q.cor)",
                                           {produto, filial});
    QList<GradeCorDoProduto> combinacoes;
    for (const Linha& linha : linhas) {
        combinacoes << GradeCorDoProduto{.grade = linha["grade"].inteiro(),
                                         .nomeGrade = linha["nomegrade"].texto().trimmed(),
                                         .cor = linha["cor"].inteiro(),
                                         .nomeCor = linha["nomecor"].texto().trimmed(),
                                         .ativo = linha["ativo"].logico()};
    }
    return combinacoes;
}

} // namespace

QList<GradeCorDoProduto> CarregaGradesCor(Banco& banco, int produto)
{
    return gradesCor(banco, produto, CodFilialAtual());
}

QList<GradeCorDoProduto> GradesCorParaCopia(Banco& banco, int produto)
{
    return gradesCor(banco, produto, std::nullopt);
}

tEst_CodbarGradeCor LeCodBarGradeCor(int produto, const QString& texto)
{
    // The digits are checked first, so the decoder is only handed text that could be a barcode.
    // Its result still has to be compared with `produto`, as a well-formed code may belong to
    // another one.
    if (!SoTemDigitos(texto))
        AbortaComMsg("Código informado está inválido.");
    const tEst_CodbarGradeCor lido = est_DecodificaCodBarGradeCor(texto);
    if (lido.codigo != produto)
        AbortaComMsg("O código inserido é de outro item.");
    return lido;
}

void GravaGradesCor(Banco& banco, int produto, const QList<GradeCorDoProduto>& lidas,
                    const std::vector<GradeCorDoProduto>& combinacoes)
{
    if (combinacoes.empty())
        AbortaComMsg("Registro de grade/cor não informado.");
    AlteraProduto(banco, produto, [&] {
        for (const GradeCorDoProduto& combinacao : combinacoes) {
            // The comparison covers the names and `ativo` too, so a pair that was switched on or
            // off is not skipped.
            if (lidas.contains(combinacao))
                continue;
            // All parts of the statement see the table as it was before it ran, so `existente`
            // decides between the update and the insert, and just one of them acts. The update has
            // no store condition. With a pair in stores 1 and 3, switching it off at store 1
            // changes both rows; saving it at store 4 adds a row there and leaves the other two
            // alone.
            banco.enfileira(
                R"(
                WITH existente AS (SELECT FROM estqt WHERE codprod = $1 AND codfil = $2 AND grade = $3 AND cor = $4),
                     mudadas AS (UPDATE estqt SET ativo = $5
                                 WHERE codprod = $1 AND grade = $3 AND cor = $4 AND EXISTS (SELECT FROM existente))
                INSERT INTO estqt (codprod, codfil, grade, cor, ativo)
                SELECT $1, $2, $3, $4, $5 WHERE NOT EXISTS (SELECT FROM existente))",
                {produto, CodFilialAtual(), combinacao.grade, combinacao.cor, combinacao.ativo ? "S" : "N"});
        }
    });
    // Checked after the save is over, so this is a notice and does not undo the pairs. Any balance
    // left on size 0, even a negative one, triggers it.
    if (banco.linha("SELECT FROM estqt WHERE codprod = $1 AND codfil = $2 AND grade = 0 AND (qtl <> 0 OR qtd <> 0)",
                    {produto, CodFilialAtual()}))
        Alo("O estoque do item ainda não está dividido entre as grades e cores.\nFaça o Balanço dele em "
            + Caminho::balanco + '.');
}

QList<ComponenteDoKit> CarregaComponentes(Banco& banco, int produto)
{
    QList<ComponenteDoKit> componentes;
    // The outer join keeps a component that has no row in `estoque`, so it still shows up in the
    // kit and can be taken out.
    for (const Linha& linha : banco.AbreSQL("SELECT i.codprod, e.nome, e.un, i.quant FROM itp i LEFT JOIN estoque e "
                                            "ON e.codigo = i.codprod WHERE i.codigo = $1 ORDER BY e.busca, i.codprod",
                                            {produto}))
        componentes << ComponenteDoKit{linha["codprod"].inteiro(), linha["nome"].texto().trimmed(),
                                       linha["un"].texto().trimmed(), linha["quant"].valor()};
    return componentes;
}

// Call it before adding `novo` to the list, or the item would be counted as a repeat of itself.
void ConfereNovoComponente(int produto, const std::vector<ComponenteDoKit>& componentes, int novo)
{
    if (novo == produto)
        AbortaComMsg("Código do item inválido para esta operação.");
    if (std::ranges::count(componentes, novo, &ComponenteDoKit::codProd) > 0)
        AbortaComMsg(componenteRepetido);
}

void GravaComponentes(Banco& banco, int produto, const QList<ComponenteDoKit>& lidos,
                      const std::vector<ComponenteDoKit>& componentes)
{
    const MudancasDaLista mudancas(lidos, componentes, &ComponenteDoKit::codProd);
    AlteraProduto(banco, produto, [&] {
        mudancas.recusaRepetidas(CarregaComponentes(banco, produto), &ComponenteDoKit::codProd, componenteRepetido);
        // There is no update here: a changed quantity is written by deleting the component and
        // inserting it again. The deletion goes first because it works by product code and would
        // otherwise take the new rows away.
        banco.enfileira("DELETE FROM itp WHERE codigo = $1 AND codprod = ANY($2)", {produto, mudancas.apagadas});
        for (const ComponenteDoKit& componente : mudancas.gravadas)
            banco.enfileira(
                SqlInsere("itp", {{"codigo", produto}, {"codprod", componente.codProd}, {"quant", componente.quant}}));
    });
}

QList<SituacaoDoProduto> CarregaSituacoes(Banco& banco, int produto, Currency venda)
{
    QList<SituacaoDoProduto> situacoes;
    // `fatorvnd` is the percentage added to the price, and may be negative: with a price of 80 and
    // a factor of -10, the situation costs 72. The result is rounded to cents.
    for (const Linha& linha :
         banco.AbreSQL("SELECT nome, fatorvnd FROM estsit WHERE codigo = $1 ORDER BY nome", {produto}))
        situacoes << SituacaoDoProduto{linha["nome"].texto().trimmed(),
                                       RoundToCurr(2, venda + venda * linha["fatorvnd"].valor() / 100)};
    return situacoes;
}

void RecusaSituacaoAMais()
{
    AbortaComMsg("Limite de cadastro excedido! Apague um dos lançamentos para continuar.");
}

void GravaSituacoes(Banco& banco, int produto, Currency venda, const QList<SituacaoDoProduto>& lidas,
                    const std::vector<SituacaoDoProduto>& situacoes)
{
    // The price is the divisor when the factors are worked out below. An empty list needs no
    // division, so the situations can still be cleared while the price is zero.
    if (venda == 0 && !situacoes.empty())
        AbortaComMsg("O produto não tem preço de venda.\nInforme-o antes de cadastrar as situações.");
    const StatusEmCurso status("Aguarde, inicializando transação...");
    const MudancasDaLista mudancas(lidas, situacoes, &SituacaoDoProduto::nome);
    AlteraProduto(banco, produto, [&] {
        mudancas.recusaRepetidas(CarregaSituacoes(banco, produto, venda), &SituacaoDoProduto::nome, situacaoRepetida);
        MsgStatus("Limpando registros anteriores...");
        // The names were trimmed when loaded, so the column is trimmed as well; otherwise a name
        // stored with spaces around it would not be found.
        banco.ExecutaSQL("DELETE FROM estsit WHERE codigo = $1 AND trim(nome) = ANY($2)",
                         {produto, QStringList(mudancas.apagadas)});
        MsgStatus("Aguarde, salvando os dados...");
        // The inverse of the sum in `CarregaSituacoes`: 72 over a price of 80 gives 90 - 100 =
        // -10.
        for (const auto& [nome, preco] : mudancas.gravadas)
            banco.insere("estsit", {{"codigo", produto}, {"nome", nome}, {"fatorvnd", preco / venda * 100 - 100}});
        // Counted after the writes, so that rows saved elsewhere since `lidas` was read are
        // included, and before the commit. Four rows pass and a fifth ends the operation.
        if (banco.escalar("SELECT count(*) FROM estsit WHERE codigo = $1", {produto}).inteiro() > maximoDeSituacoes)
            RecusaSituacaoAMais();
        MsgStatus("Aguarde aplicação commit...");
    });
}
