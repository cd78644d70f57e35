/*
 * Lists products with their figures, tells which of them a change in bulk would leave badly
 * priced, and applies the change or files it as a request. The same small functions work out the
 * new cost and price for the warnings and for the writing, so both agree. Since those figures come
 * from a list read earlier, applying locks the products, reads them again and stops if a figure it
 * relied on has moved. Finished products follow a path of their own, with cost and price taken
 * from their composition, but share the lock, the comparison and the writing.
 */
#include "products/precos/Reajuste.h"

#include "core/Busca.h"
#include "core/EmTransacao.h"
#include "core/Exibicao.h"
#include "core/Operador.h"
#include "core/PrecoUnitario.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "platform/CampoDeCada.h"
#include "platform/Formatos.h"
#include "products/precos/PrecificacaoDoItem.h"
#include "stock/Arquivamento.h"
#include "stock/Estoque.h"
#include "stock/Lancamento.h"
#include "stock/Precos.h"

namespace {

/// A product with an unknown letter is listed all the same, so that it can be put right.
QString descricaoDoTributo(const QString& letra)
{
    return SituacaoTributaria::todas.contains(letra) ? fisco_CheckDescTributo(letra) : letra;
}

// The one query behind the product lists. `escolha` is appended after the joins, so it may bring a
// further join, a filter and the order, and must name the stock table by its alias `e`.
QList<ProdutoListado> lista(Banco& banco, const Sql& escolha)
{
    // `materiais` adds up the cost of the components times their quantity, and has a value only
    // for products of type '04' with a composition.
    const Sql consulta = R"(
        SELECT e.codigo, e.nome, e.custo, e.lucro, e.venda, e.icms_sai, a.valor AS aliqicm, e.codncm, e.codcest,
               e.situacao, p.codigo || '.' || p.descricao AS piscof, e.comissao,
               o.rendprod, o.custoprod_op,
               (SELECT sum(m.custo * c.quant) FROM prodcad c JOIN)"
        + SqlTabelaEstoqueFilial()
        + "m ON m.codigo = c.codmat WHERE c.codigo = e.codigo AND e.tipo = '04') AS materiais FROM"
        + SqlTabelaEstoqueFilial()
        + "e LEFT JOIN aliquota a ON a.codigo = e.aliquota LEFT JOIN piscof p ON p.codigo = e.piscof "
          "LEFT JOIN estout o ON o.codigo = e.codigo AND e.tipo = '04'"
        + escolha;

    QList<ProdutoListado> produtos;
    for (const Linha& linha : banco.AbreSQL(consulta)) {
        const Currency lucro = linha["lucro"].valor();
        const Currency rendimento = linha["rendprod"].valor();
        const Currency materiais = linha["materiais"].valor();
        // Without materials the whole recipe counts as 0, even with a production cost, so that
        // precificavel later turns the product down.
        const Currency receita = materiais > 0 ? materiais + linha["custoprod_op"].valor() : Currency();
        // Cost of one unit out of the recipe: 30.00 of materials plus 6.00 of production, yielding
        // 12, is 3.00. A yield that is missing or 0 counts as 1, which also avoids dividing by
        // zero.
        const Fracao unitario = receita / (rendimento > 0 ? rendimento : 1);
        // The new price starts from the unrounded unit cost: 10.00 for 3 units at a margin of 100%
        // gives 6.67, where starting from 3.33 would give 6.66.
        produtos << ProdutoListado{.codigo = linha["codigo"].inteiro(),
                                   .nome = linha["nome"].texto().trimmed(),
                                   .custo = linha["custo"].valor(),
                                   .lucro = lucro,
                                   .venda = linha["venda"].valor(),
                                   .tributacao = descricaoDoTributo(linha["icms_sai"].texto()),
                                   .aliqIcms = linha["aliqicm"].valor(),
                                   .pisCof = linha["piscof"].texto(),
                                   .ncm = linha["codncm"].texto().trimmed(),
                                   .cest = linha["codcest"].texto().trimmed(),
                                   .comissao = linha["comissao"].valor(),
                                   .ativo = linha["situacao"].texto() == SituacaoProduto::ativo,
                                   .novoCusto = est_CustoUnitario(unitario),
                                   .novoPreco = RoundToCurr(2, unitario * (1 + lucro / 100))};
    }
    return produtos;
}

Fracao acrescido(Currency valor, Currency percentual)
{
    // 80 with 25 gives 100, and with -25 gives 60. The result isn't rounded; each caller rounds as
    // its figure requires.
    return valor * (1 + percentual / 100);
}

// Each is 0 when the figure is to stay.

Currency novoCusto(const ProdutoListado& produto, const Reajuste& reajuste)
{
    // The same field is a percentage or the new cost itself: on a cost of 10.00, a 5 gives 10.50
    // with `percentual` and 5.00 without it.
    return reajuste.percentual && reajuste.custo != 0 ? est_CustoUnitario(acrescido(produto.custo, reajuste.custo))
                                                      : reajuste.custo;
}

Currency novaVenda(const ProdutoListado& produto, const Reajuste& reajuste)
{
    // Works as for the cost, but rounded to cents: 19.99 with 10% is 21.989, so 21.99.
    return reajuste.percentual && reajuste.venda != 0 ? RoundToCurr(2, acrescido(produto.venda, reajuste.venda))
                                                      : reajuste.venda;
}

Currency vendaPelaMargem(const ProdutoListado& produto, const Reajuste& reajuste)
{
    // Takes the cost and margin the product will have after the change, and its present ones where
    // the change gives none. A cost of 10.00 raised by 10% is 11.00, and with a margin of 30 the
    // price is 14.30. Without a positive margin the result is 0, so the price stays.
    const Currency custo = novoCusto(produto, reajuste);
    const Currency margem = reajuste.lucro != 0 ? reajuste.lucro : produto.lucro;
    return margem > 0 ? RoundToCurr(2, acrescido(custo != 0 ? custo : produto.custo, margem)) : Currency();
}

Currency vendaReajustada(const ProdutoListado& produto, const Reajuste& reajuste)
{
    // Recalculating by the margin takes precedence over a price given in the same change.
    return reajuste.recalculaVenda ? vendaPelaMargem(produto, reajuste) : novaVenda(produto, reajuste);
}

/// A finished product without a cost, a margin or a composition keeps its figures.
bool precificavel(const ProdutoListado& acabado)
{
    return acabado.lucro > 0 && acabado.custo > 0 && acabado.novoCusto > 0;
}

struct NovosValores {
    QList<int> codigos;
    QList<NovoPreco> precos;
    QList<NovoCusto> custos;

    // The code is kept even when neither figure changes, because it also tells which products to
    // lock and which get the other columns. A figure of 0 makes no entry, so it isn't written.
    void acrescenta(int codigo, Currency custo, Currency venda)
    {
        codigos << codigo;
        if (custo > 0)
            custos << NovoCusto{codigo, custo};
        if (venda > 0)
            precos << NovoPreco{.codigo = codigo, .venda = venda};
    }
};

NovosValores novosValores(const QList<ProdutoListado>& produtos, const Reajuste& reajuste)
{
    // Worked out from the figures as they were listed; confereListados later makes sure that they
    // still hold.
    NovosValores novos;
    for (const ProdutoListado& produto : produtos) {
        const Currency custo = novoCusto(produto, reajuste);
        const Currency venda = vendaReajustada(produto, reajuste);
        novos.acrescenta(produto.codigo, custo, venda);
    }
    return novos;
}

/// A column that changes, and its new value as the change log shows it.
struct CampoNovo {
    Atribuicao atribuicao;
    QString texto;
};

/// The columns whose changes are logged, and can be requested.
std::vector<CampoNovo> camposRegistrados(const Reajuste& reajuste)
{
    std::vector<CampoNovo> campos;
    // A blank text means that the column is to stay, so it never blanks one.
    const auto texto = [&](const char* coluna, const QString& valor) {
        if (!valor.isEmpty())
            campos.push_back({{coluna, valor}, valor});
    };
    // Goes through `texto`, so the code travels as text; 0 becomes no entry.
    const auto codigo = [&](const char* coluna, int valor) {
        if (valor > 0)
            texto(coluna, QString::number(valor));
    };
    // The column gets the number as it is, while the log shows it with two decimals. A value of 0
    // or less is no change, so these columns can't be zeroed this way.
    const auto percentual = [&](const char* coluna, Currency valor) {
        if (valor > 0)
            campos.push_back({{coluna, valor}, CurrToStr2(valor)});
    };
    percentual("lucro", reajuste.lucro);
    texto("codncm", reajuste.ncm);
    // The log and the request get the column's name in this case; camposDeTodos turns it to lower
    // case for the update.
    texto("ICMS_SAI", reajuste.icmsSai);
    codigo("aliquota", reajuste.aliquota);
    codigo("piscof", reajuste.pisCof);
    codigo("subgrupo", reajuste.subgrupo);
    codigo("similar", reajuste.similar);
    codigo("fornec", reajuste.fornecedor);
    codigo("fabric", reajuste.fabricante);
    percentual("comissao", reajuste.comissao);
    texto("codcest", reajuste.cest);
    // Works in one direction: a change can make products inactive but not active again.
    texto("situacao", reajuste.inativa ? SituacaoProduto::inativo : "");
    return campos;
}

/// The columns that every product gets: the CEST is not among them.
Atribuicoes camposDeTodos(const Reajuste& reajuste)
{
    Atribuicoes valores;
    for (const CampoNovo& campo : camposRegistrados(reajuste)) {
        // gravaCampos writes the CEST apart, to the products it applies to.
        if (campo.atribuicao.coluna != "codcest")
            valores.push_back({campo.atribuicao.coluna.toLower(), campo.atribuicao.valor});
    }
    // These are written but don't pass through camposRegistrados, so they are neither logged nor
    // part of a request.
    for (const auto& [coluna, codigo] :
         {std::pair{"artigo", reajuste.artigo}, {"linha", reajuste.linha}, {"colecao", reajuste.colecao}}) {
        if (codigo > 0)
            valores.push_back({coluna, codigo});
    }
    // Three states: true marks, false unmarks and an empty one leaves the column as it is. Testing
    // the value instead of its presence would lose the unmarking.
    if (reajuste.cestaBasica)
        valores.push_back({"cesta_basica", *reajuste.cestaBasica});
    return valores;
}

void gravaCampos(Banco& banco, const QList<int>& codigos, const Reajuste& reajuste)
{
    const std::vector<CampoNovo> campos = camposRegistrados(reajuste);
    QList<MudancaDeCadastro> log;
    QList<int> comCest;
    // Read before the updates below, as the log needs the values that they replace.
    for (const Linha& antes :
         banco.AbreSQL(R"(SELECT codigo, lucro, codncm, icms_sai, aliquota, piscof, subgrupo, "similar", fornec, fabric,
                                 comissao, codcest, situacao FROM)"
                       + SqlTabelaEstoqueFilial() + Sql("e WHERE codigo = ANY($1) ORDER BY codigo", {codigos}))) {
        const int codigo = antes["codigo"].inteiro();
        // The tax letter that the product will have after this change, not the one it has now: one
        // that becomes `substituida` in the same change gets its CEST too.
        const QString tributacao = reajuste.icmsSai.isEmpty() ? antes["icms_sai"].texto() : reajuste.icmsSai;
        for (const auto& [atribuicao, texto] : campos) {
            const QString& coluna = atribuicao.coluna;
            // For a product under another letter the CEST is neither logged nor written; the rest
            // of its columns go on as usual.
            if (coluna == "codcest") {
                if (tributacao != SituacaoTributaria::substituida)
                    continue;
                comCest << codigo;
            }
            log << MudancaDeCadastro{.pk = codigo,
                                     .tabela = "ESTOQUE",
                                     .campo = coluna,
                                     .valorAnterior = TextoExibido(ValorParaExibir(antes[coluna], antes.tipo(coluna))),
                                     .valorNovo = texto};
        }
    }
    est_GravaLogsCad(banco, log);
    est_AtualizaCampos(banco, codigos, camposDeTodos(reajuste));
    // Comes apart from the update for all, as `comCest` may be just some of the products, or none.
    if (!comCest.isEmpty())
        est_AtualizaCampos(banco, comCest, {{"codcest", reajuste.cest}});
}

/// A figure that a change uses or replaces, and what it becomes; 0 when it stays.
struct ValorUsado {
    // A pointer to the member, so that confereListados can read the same figure from the product
    // as listed and as it is now, and tell which one it is for the message.
    Currency ProdutoListado::*campo;
    Currency novo;
};

QList<ValorUsado> valoresUsados(const ProdutoListado& produto, const Reajuste& reajuste)
{
    const Currency custo = novoCusto(produto, reajuste), venda = vendaReajustada(produto, reajuste);
    QList<ValorUsado> usados;
    // The cost matters when it is replaced and also when the price is worked out from it. In the
    // second case `novo` may be 0, which means that it must still be exactly what was listed.
    if (custo != 0 || reajuste.recalculaVenda)
        usados << ValorUsado{&ProdutoListado::custo, custo};
    if (reajuste.lucro != 0 || reajuste.recalculaVenda)
        usados << ValorUsado{&ProdutoListado::lucro, reajuste.lucro};
    // A price that the change doesn't set isn't compared, so somebody else may have changed it
    // meanwhile.
    if (venda > 0)
        usados << ValorUsado{&ProdutoListado::venda, venda};
    return usados;
}

// The composition's cost and the margin are used but not written, so they must be unchanged. Cost
// and price are replaced, and may already hold the new value.
QList<ValorUsado> valoresDoAcabado(const ProdutoListado& produto)
{
    return {{&ProdutoListado::novoCusto, 0},
            {&ProdutoListado::custo, produto.novoCusto},
            {&ProdutoListado::lucro, 0},
            {&ProdutoListado::venda, produto.novoPreco}};
}

/// Ends the operation when somebody has changed one of these figures since the products were listed, unless it is the
/// very same change. The products must be locked.
void confereListados(Banco& banco, const QList<ProdutoListado>& produtos,
                     const std::function<QList<ValorUsado>(const ProdutoListado&)>& usadosDe)
{
    QHash<int, ProdutoListado> atuais;
    // The new list works out the composition's cost again, so a component that changed its cost is
    // noticed too.
    for (const ProdutoListado& atual : ListaProdutos(banco, CampoDeCada(produtos, &ProdutoListado::codigo)))
        atuais[atual.codigo] = atual;
    for (const ProdutoListado& produto : produtos) {
        // A product that the new list doesn't bring is compared with itself, and so passes.
        const ProdutoListado atual = atuais.value(produto.codigo, produto);
        for (const auto& [campo, novo] : usadosDe(produto)) {
            const Currency lido = produto.*campo, agora = atual.*campo;
            // Listed at 10.00 and going to 11.00, a product passes if it now has 10.00 or 11.00,
            // and ends the operation at 10.50. As the new value comes from the listed one,
            // repeating a raise of 10% writes 11.00 again, not 12.10.
            if (agora == lido || (novo != 0 && agora == novo))
                continue;
            // The last name stands for whatever isn't one of the three tested, which today is
            // `novoCusto`. Another figure in the lists of used values needs a branch of its own
            // here.
            const QString oQue = campo == &ProdutoListado::venda ? "O preço"
                : campo == &ProdutoListado::lucro                ? "A margem de lucro"
                : campo == &ProdutoListado::custo                ? "O custo"
                                                                 : "O custo da composição";
            AbortaComMsg(oQue + " de " + produto.nome + " mudou de " + TextoDoUnitario(lido) + " para "
                         + TextoDoUnitario(agora) + " depois da pesquisa.\nTecle Esc e pesquise de novo.");
        }
    }
}

void solicita(Banco& banco, const NovosValores& novos, const Reajuste& reajuste)
{
    // Prices and costs are requested as such, and the other columns are filed beside them for the
    // same products.
    SolicitaValores(banco, novos.precos, novos.custos);
    Atribuicoes campos;
    for (const CampoNovo& campo : camposRegistrados(reajuste))
        campos.push_back(campo.atribuicao);
    est_ArquivaCampos(banco, novos.codigos, campos);
}

} // namespace

QList<ProdutoListado> ListaPorDescricao(Banco& banco, const QString& descricao)
{
    return lista(banco,
                 "WHERE e.situacao = 'A' AND" + NomeComecandoCom("e.busca", descricao) + "ORDER BY e.busca, e.codigo");
}

QList<ProdutoListado> ListaProdutos(Banco& banco, const QList<int>& codigos)
{
    // Joining the numbered array keeps the order in which the codes were given, which `= ANY`
    // would not. Inactive products come too, a code that doesn't exist is left out, and one given
    // twice comes twice.
    return lista(
        banco,
        Sql("JOIN unnest($1::integer[]) WITH ORDINALITY k (codigo, ordem) ON k.codigo = e.codigo ORDER BY k.ordem",
            {codigos}));
}

Sql FiltroDeAtivos()
{
    // Names the table as `estoque`, for queries that call it so; it doesn't fit lista, where the
    // alias is `e`.
    return "estoque.situacao = 'A'";
}

Sql FiltroDeAcabados()
{
    // Having the type isn't enough: the product must also have at least one line of composition.
    return FiltroDeAtivos().e("estoque.tipo = '04' AND estoque.codigo IN (SELECT codigo FROM prodcad)");
}

QStringList DescreveReajuste(const Reajuste& reajuste)
{
    QStringList mudancas;
    // Says "custo +5%" or "custo -5%" for a percentage, the minus coming with the number itself,
    // and "custo a R$ 5,00" for a fixed value.
    const auto valor = [&](const char* nome, Currency novo) {
        if (novo != 0)
            mudancas << QString(nome)
                    + (reajuste.percentual ? (novo > 0 ? " +" : " ") + CurrToStr(novo) + u'%'
                                           : " a R$ " + CurrToStr2(novo));
    };
    const auto percentual = [&](const char* nome, Currency novo) {
        if (novo != 0)
            mudancas << QString(nome) + u' ' + CurrToStr(novo) + u'%';
    };
    const auto texto = [&](const char* nome, const QString& novo) {
        if (!novo.isEmpty())
            mudancas << QString(nome) + u' ' + novo;
    };
    // Passes a blank for 0, which `texto` then leaves out.
    const auto codigo = [&](const char* nome, int novo) { texto(nome, novo > 0 ? QString::number(novo) : QString()); };
    valor("custo", reajuste.custo);
    valor("venda", reajuste.venda);
    percentual("margem de lucro", reajuste.lucro);
    // Tells what happens to the price when the margin changes. With a price in the same change
    // nothing is added, as the line for the sale already says it.
    if (reajuste.recalculaVenda)
        mudancas << "venda pela margem de lucro";
    else if (reajuste.lucro != 0 && reajuste.venda == 0)
        mudancas << "sem mudar a venda";
    texto("tributação", reajuste.icmsSai.isEmpty() ? QString() : descricaoDoTributo(reajuste.icmsSai));
    codigo("alíquota", reajuste.aliquota);
    codigo("PIS/Cofins", reajuste.pisCof);
    texto("NCM", reajuste.ncm);
    texto("CEST", reajuste.cest);
    codigo("subgrupo", reajuste.subgrupo);
    codigo("similar", reajuste.similar);
    codigo("artigo", reajuste.artigo);
    codigo("linha", reajuste.linha);
    codigo("coleção", reajuste.colecao);
    codigo("fornecedor", reajuste.fornecedor);
    codigo("fabricante", reajuste.fabricante);
    percentual("comissão", reajuste.comissao);
    if (reajuste.cestaBasica)
        mudancas << (*reajuste.cestaBasica ? "marcar como cesta básica" : "desmarcar como cesta básica");
    if (reajuste.inativa)
        mudancas << "inativar";
    return mudancas;
}

void ConfereCodigosFiscais(const Reajuste& reajuste)
{
    // A blank code means that it isn't being changed, and passes. Just the length is checked, here
    // and for the CEST.
    if (!reajuste.ncm.isEmpty() && reajuste.ncm.size() != digitosDoNcm)
        AbortaComMsg(QString("Código NCM deve ter %1 dígitos.").arg(digitosDoNcm));
    if (!reajuste.cest.isEmpty() && reajuste.cest.size() != digitosDoCest)
        AbortaComMsg(QString("Código CEST deve ter %1 dígitos.").arg(digitosDoCest));
}

// Keeps the products for which recalculating would give no price, those whose margin, new or
// present, isn't above 0. When the change doesn't recalculate, the result is empty. The list is
// taken by value, so the caller's own isn't altered.
QList<ProdutoListado> SemVendaPelaMargem(QList<ProdutoListado> produtos, const Reajuste& reajuste)
{
    produtos.removeIf([&](const ProdutoListado& produto) {
        return !reajuste.recalculaVenda || vendaPelaMargem(produto, reajuste) > 0;
    });
    return produtos;
}

QList<ProdutoListado> QueVenderaoAbaixoDoCusto(QList<ProdutoListado> produtos, const Reajuste& reajuste)
{
    produtos.removeIf([&](const ProdutoListado& produto) {
        const Currency custo = novoCusto(produto, reajuste), venda = vendaReajustada(produto, reajuste);
        // Compares the new price with the cost that will hold beside it: at 11.00, with the cost
        // going from 10.00 to 12.00, the product is kept. A price equal to the cost isn't below
        // it, and a product whose price the change doesn't set is dropped.
        return venda <= 0 || venda >= (custo > 0 ? custo : produto.custo);
    });
    return produtos;
}

QList<ProdutoListado> ComPrecoDemaisBaixo(QList<ProdutoListado> produtos, const Reajuste& reajuste)
{
    // Only a percentage on the price itself can get lost in the rounding.
    const bool percentual = reajuste.percentual && reajuste.venda != 0 && !reajuste.recalculaVenda;
    produtos.removeIf([&](const ProdutoListado& produto) {
        // Keeps those whose price is too small for the percentage to move it by a cent: 0.04 with
        // 10% is 0.044, which rounds back to 0.04.
        return !percentual || produto.venda <= 0 || novaVenda(produto, reajuste) != produto.venda;
    });
    return produtos;
}

QList<ProdutoListado> QueMudaramDeCusto(Banco& banco, const QList<ProdutoListado>& produtos)
{
    // Reads the products again instead of trusting the figures given, so the result has the
    // present costs and may differ from `produtos`.
    QList<ProdutoListado> atuais = ListaProdutos(banco, CampoDeCada(produtos, &ProdutoListado::codigo));
    atuais.removeIf([](const ProdutoListado& atual) { return !precificavel(atual) || atual.novoCusto == atual.custo; });
    return atuais;
}

void AplicaReajuste(Banco& banco, const QList<ProdutoListado>& produtos, const Reajuste& reajuste)
{
    // The permissions are asked for a direct change. A request needs neither, as it doesn't write
    // the product's figures here.
    if (reajuste.custo != 0 && !reajuste.comoSolicitacao && !PodeAlterarCusto())
        AbortaComMsg("Usuário sem permissão para alterar o custo dos produtos.");
    if (reajuste.lucro != 0 && !reajuste.comoSolicitacao && !PodeAlterarMargem())
        AbortaComMsg("Usuário sem permissão para alterar a margem de lucro dos produtos.");
    const NovosValores novos = novosValores(produtos, reajuste);
    EmTransacao(banco, [&] {
        // A request skips the lock and the comparison below. The return leaves just the lambda.
        if (reajuste.comoSolicitacao)
            return solicita(banco, novos, reajuste);
        // The lock has to come before the comparison; otherwise a figure could change between
        // being compared and being written.
        est_TravaProdutos(banco, novos.codigos);
        confereListados(banco, produtos, [&](const auto& produto) { return valoresUsados(produto, reajuste); });
        gravaCampos(banco, novos.codigos, reajuste);
        GravaValoresQueMudam(banco, novos.precos, novos.custos);
    });
}

QHash<int, QString> AcabadosMaisBaratos(const QList<ProdutoListado>& produtos)
{
    QHash<int, QString> precos;
    for (const ProdutoListado& produto : produtos) {
        // Says nothing of products that keep their price or go up; those that can't be priced are
        // left out as well.
        if (precificavel(produto) && produto.novoPreco < produto.venda)
            precos[produto.codigo] = "de " + CurrToStr2(produto.venda) + " para " + CurrToStr2(produto.novoPreco);
    }
    return precos;
}

ContaDoReajuste ReajustaAcabados(Banco& banco, const QList<ProdutoListado>& produtos)
{
    NovosValores novos;
    QList<ProdutoListado> precificados, semPreco;
    // Each part of the report begins with its title and a blank line, so the titles are there even
    // when no product falls under them.
    QStringList alterados{"Resultado do Reajuste de Preços e Margens", ""};
    QStringList recusados{"Produtos encontrados sem lucro/custo", ""};
    for (const ProdutoListado& produto : produtos) {
        const QString codigo = QString::number(produto.codigo);
        // Splits the products in two: those with a margin, a cost and a composition's cost get new
        // figures, and the others are reported and given back as `semPreco`.
        if (precificavel(produto)) {
            precificados << produto;
            novos.acrescenta(produto.codigo, produto.novoCusto, produto.novoPreco);
            alterados << codigo + " | Preço anterior: " + CurrToStr2(produto.venda)
                    + " | Novo Preço: " + CurrToStr2(produto.novoPreco);
        } else {
            semPreco << produto;
            recusados << codigo + " produto não alterado devido ao custo/lucro estar(em) com valor 0.";
        }
    }
    // The report was put together before anything is written. If the comparison ends the
    // operation, the function doesn't reach its return and no report comes out.
    EmTransacao(banco, [&] {
        est_TravaProdutos(banco, novos.codigos);
        // Compares only the products that will be written, which are also the ones locked.
        confereListados(banco, precificados, valoresDoAcabado);
        GravaValoresQueMudam(banco, novos.precos, novos.custos);
    });
    return {alterados + recusados, semPreco};
}
