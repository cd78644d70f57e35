/*
 * Keeps the codes a product is sold or bought under: their package data in `estcod`, and a store's
 * own price and difference in `estcodemb`. A new code is checked as typed and then written inside
 * `AlteraProduto`, through one path that refuses a code in use. The price difference lives in both
 * tables, and when read the store's own wins over the general one, so a change has to reach the
 * two in a set order. Listing merges them for the current store, and a package as read is later
 * the base for telling what was changed.
 */
#include "products/cadastro/CodigosDeBarras.h"

#include "core/Configuracao.h"
#include "core/Documentos.h"
#include "core/MudancasDaTela.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "products/cadastro/CadastroDeProdutos.h"
#include "stock/Arquivamento.h"
#include "stock/Precos.h"
#include "stock/ProdutosLidos.h"

namespace {

// The code alone isn't enough to find a row, since older rows may repeat it under another product.
Sql doCodigo(int produto, const QString& ean)
{
    return {"codigo = $1 AND ean = $2", {produto, ean}};
}

// An empty unit is stored as NULL and the note is cut to 20 characters. The inactive flags are
// left out, so a new code gets the table's defaults for them.
Atribuicoes dadosDaEmbalagem(const CodigoDoProduto& codigo)
{
    return {{"un", codigo.un.isEmpty() ? std::nullopt : std::optional(codigo.un)},
            {"fator", codigo.fator},
            {"difvenda", codigo.difVenda},
            {"obs", codigo.obs.left(20)}};
}

// Writes the current store's row. With `comUnitario`, a price equal to the store's becomes NULL:
// where the product sells at 5.00, 5.00 is stored as NULL and 4.80 as 4.80. Without it, a new row
// gets no price and an existing one keeps its own.
void gravaPrecoDaFilial(Banco& banco, int produto, const CodigoDoProduto& codigo, bool comUnitario)
{
    if (!tConfig::CompraCustoPorFilial())
        return;
    // At the store's price it has none of its own, and follows that one when it changes.
    banco.ExecutaSQL(
        "INSERT INTO estcodemb (ean, codfil, codprod, venda, difvenda) "
        "SELECT $1::text, $2, codigo, CASE WHEN $6 THEN nullif($4, venda) END, $5::numeric "
        "FROM function_estoque_auxiliar($2) WHERE codigo = $3 "
        "ON CONFLICT (ean, codfil) DO UPDATE SET (codprod, venda, difvenda) = "
        "  (excluded.codprod, CASE WHEN $6 THEN excluded.venda ELSE estcodemb.venda END, excluded.difvenda)",
        {codigo.ean, CodFilialAtual(), produto, codigo.unitario, codigo.difVenda, comUnitario});
}

/// Each store sells the package under that code at what it costs there by now under the model's, which may be the same:
/// then the general difference can change, and the stores keep theirs.
void fixaPrecosDasFiliais(Banco& banco, int produto, const QString& modelo, const QString& ean)
{
    if (!tConfig::CompraCustoPorFilial())
        return;
    // The difference copied is the store's own or else the one in `estcod`, so this must run while
    // `estcod` still holds the old value. `DISTINCT ON` leaves one row per store even where
    // `estcod` repeats the code, because PostgreSQL refuses an upsert that touches the same row
    // twice.
    banco.ExecutaSQL(
        "INSERT INTO estcodemb (ean, codfil, codprod, venda, difvenda) "
        "SELECT DISTINCT ON (f.codigo) $1, f.codigo, c.codigo, emb.venda, coalesce(emb.difvenda, c.difvenda) "
        "FROM filiais f JOIN estcod c ON c.codigo = $2 AND c.ean = $3 "
        "LEFT JOIN estcodemb emb ON emb.ean = c.ean AND emb.codfil = f.codigo "
        "ON CONFLICT (ean, codfil) DO UPDATE SET difvenda = excluded.difvenda",
        {ean, produto, modelo});
}

[[noreturn]] void recusaCodigoDe(const DonoDoCodigo& dono)
{
    AbortaComMsg("Código já cadastrado para: \n" + QString::number(dono.produto) + " - " + dono.nome);
}

// The check for zeros leaves an exact match to `IncluiCodBarrasSeLivre`, which looks under a lock.
// A code that differs only in zeros from another of the same product is let through.
void incluiOuRecusa(Banco& banco, int produto, const CodigoDoProduto& codigo, const QString& seJaForDele)
{
    // A scanner takes a code that differs only in zeros in front for the same one.
    if (const auto outro = est_ProdutoLido(banco, {.codBarras = codigo.ean});
        outro && outro->codigo != produto && outro->ean != codigo.ean)
        recusaCodigoDe({outro->codigo, outro->nome});
    const auto dono = IncluiCodBarrasSeLivre(banco, produto, codigo);
    if (!dono)
        return;
    // The asking product is answered first when it is among the owners, so this message wins over
    // naming another one.
    if (dono->produto == produto)
        AbortaComMsg(seJaForDele);
    recusaCodigoDe(*dono);
}

} // namespace

QString EanInterno(int produto)
{
    // One digit, six for the product and five zeros make the 12 that the check digit completes:
    // product 123 gives 300012300000, and then 3000123000007.
    return CompletaDigitoEan("3" + ComZeros(6, produto) + "00000");
}

QString CodBarrasDigitado(const QString& texto)
{
    // Upper case comes before the checks, so "f12" is refused just like "F12".
    const QString codigo = texto.trimmed().toUpper();
    if (codigo.contains(u'|') || codigo.startsWith(u'F') || codigo.size() > tamanhoDoCodBarras)
        throw CampoRecusado("ean", "Caracter inválido no código, revise.");
    return codigo;
}

QList<CodigoDoProduto> CodigosDoProduto(Banco& banco, int produto)
{
    // A store's price counts only when it isn't zero, while its difference counts even at zero,
    // since only NULL falls back to `estcod`. With the setting for costs by store off, `$2` is
    // false and no store row is joined. "F12|ABC" takes the name from row 12 of `cliente`; the
    // limit of nine digits keeps the cast to integer from overflowing.
    const Sql consulta(R"(
        SELECT c.ean, c.un, c.fator, coalesce(emb.difvenda, c.difvenda) AS difvenda, coalesce(f.nome, c.obs) AS obs,
               c.inativo, c.emb_inativarcaixa, coalesce(nullif(emb.venda, 0), e.venda) AS venda
        FROM estcod c
        LEFT JOIN estcodemb emb ON emb.ean = c.ean AND emb.codfil = $1 AND $2
        LEFT JOIN cliente f ON f.codigo = substring(c.ean FROM '^F *([0-9]{1,9}) *\|')::integer
        JOIN)",
                       {CodFilialAtual(), tConfig::CompraCustoPorFilial()});
    // False sorts before true, so the suppliers' codes come last.
    const Sql doProduto("e ON e.codigo = c.codigo WHERE c.codigo = $1 ORDER BY c.ean LIKE 'F%', c.fator, c.ean",
                        {produto});
    QList<CodigoDoProduto> codigos;
    for (const Linha& linha : banco.AbreSQL(consulta + SqlTabelaEstoqueFilial() + doProduto)) {
        codigos << CodigoDoProduto{.ean = linha["ean"].texto(),
                                   .un = linha["un"].texto().trimmed(),
                                   .fator = linha["fator"].valor(),
                                   .difVenda = linha["difvenda"].valor(),
                                   .obs = linha["obs"].texto().trimmed(),
                                   .inativo = linha["inativo"].logico(),
                                   .inativoNoCaixa = linha["emb_inativarcaixa"].logico(),
                                   .unitario = linha["venda"].valor()};
    }
    return codigos;
}

CodigoDoProduto CodigoExistente(Banco& banco, int produto, const QString& ean)
{
    const QList<CodigoDoProduto> codigos = CodigosDoProduto(banco, produto);
    const auto codigo = std::ranges::find(codigos, ean, &CodigoDoProduto::ean);
    if (codigo == codigos.end())
        AbortaComMsg("Registro não encontrado.");
    return *codigo;
}

QList<int> ProdutosPorCodBarras(Banco& banco, const QString& padrao)
{
    QList<int> produtos;
    for (const Linha& linha : banco.AbreSQL("SELECT codigo FROM estoque WHERE codigo IN "
                                            "(SELECT codigo FROM estcod WHERE ean LIKE $1 ESCAPE '') "
                                            "ORDER BY busca, codigo",
                                            {padrao.trimmed().toUpper()}))
        produtos << linha["codigo"].inteiro();
    // Only when the pattern finds nothing is the text looked up as a read code, which can match
    // despite different zeros in front.
    if (const auto lido = produtos.isEmpty() ? est_ProdutoLido(banco, {.codBarras = padrao}) : std::nullopt)
        produtos << lido->codigo;
    return produtos;
}

// No value means that the code was written. The lock lasts until the transaction ends, so a
// workstation that waited then sees the row that the first one committed.
std::optional<DonoDoCodigo> IncluiCodBarrasSeLivre(Banco& banco, int produto, const CodigoDoProduto& codigo)
{
    // A shop's older rows may repeat a code, so no unique index can do this.
    banco.enfileira("SELECT pg_advisory_xact_lock(hashtext('estcod'), hashtext($1))", {codigo.ean});
    // The join passes over rows whose product no longer exists. Among repeated ones the asking
    // product comes first, then the lowest code.
    if (const auto dono = banco.linha("SELECT c.codigo, e.nome FROM estcod c JOIN estoque e ON e.codigo = c.codigo "
                                      "WHERE c.ean = $1 ORDER BY c.codigo <> $2, c.codigo",
                                      {codigo.ean, produto}))
        return DonoDoCodigo{(*dono)["codigo"].inteiro(), (*dono)["nome"].texto().trimmed()};

    // Whatever is left of the code belongs to a product that is gone.
    banco.enfileira("DELETE FROM estcod WHERE ean = $1", {codigo.ean});
    // Left in place, these rows would hand their old prices and differences to the new owner.
    banco.enfileira("DELETE FROM estcodemb WHERE ean = $1", {codigo.ean});
    Atribuicoes valores = dadosDaEmbalagem(codigo);
    valores.insert(valores.end(), {{"codigo", produto}, {"ean", codigo.ean}});
    banco.insere("estcod", valores);
    return std::nullopt;
}

// The code starts as a single unit: factor 1, no difference and no unit name. A refused text
// throws before the transaction begins.
QString IncluiCodBarras(Banco& banco, int produto, const QString& digitado, const QString& obs)
{
    const CodigoDoProduto codigo{.ean = CodBarrasDigitado(digitado), .obs = obs};
    AlteraProduto(banco, produto, [&] { incluiOuRecusa(banco, produto, codigo, "Código já cadastrado."); });
    return codigo.ean;
}

QString ReplicaCodBarras(Banco& banco, int produto, const QString& modelo, const QString& digitado)
{
    const QString novo = CodBarrasDigitado(digitado);
    AlteraProduto(banco, produto, [&] {
        // The difference read here, as the current store has it, becomes the new code's general
        // one. The stores' own are copied afterwards, once the code has been accepted.
        CodigoDoProduto codigo = CodigoExistente(banco, produto, modelo);
        codigo.ean = novo;
        incluiOuRecusa(banco, produto, codigo, " Código de barras já cadastrado.");
        fixaPrecosDasFiliais(banco, produto, modelo, novo);
    });
    return novo;
}

void ExcluiCodBarras(Banco& banco, int produto, const QString& ean)
{
    AlteraProduto(banco, produto, [&] {
        if (est_EmbalagemMovimentada(banco, ean))
            AbortaComMsg(" Esta embalagem possui movimento de venda e não pode ser apagada.\n"
                         "Se for de outro produto, passe-a a ele com F6 ao importar o XML da compra, e depois refaça a "
                         "embalagem nele (F11, Ctrl+E).\n"
                         "Na importação, responda \"Sim\" ao Código de Barras e à troca de produto.");
        banco.ExecutaSQL("DELETE FROM estcod WHERE" + doCodigo(produto, ean));
        // With this product's row already deleted, `NOT EXISTS` tells whether another product
        // still has the code. If one does, only the store rows under this product go.
        banco.ExecutaSQL("DELETE FROM estcodemb WHERE ean = $1 AND (codprod = $2 OR NOT EXISTS "
                         "(SELECT FROM estcod WHERE ean = $1))",
                         {ean, produto});
    });
}

void InativaCodBarras(Banco& banco, int produto, const QString& ean)
{
    banco.atualiza("estcod", {{"inativo", true}}, doCodigo(produto, ean));
}

// Both arguments must carry the same code: `ean` isn't among the compared columns, and the update
// finds its row by it. Only the columns that differ are written, so a change made elsewhere to the
// others survives.
void GravaEmbalagem(Banco& banco, int produto, const CodigoDoProduto& lida, const CodigoDoProduto& embalagem)
{
    const auto colunas = [](const CodigoDoProduto& codigo) {
        Atribuicoes valores = dadosDaEmbalagem(codigo);
        valores.insert(valores.end(), {{"inativo", codigo.inativo}, {"emb_inativarcaixa", codigo.inativoNoCaixa}});
        return valores;
    };
    const Atribuicoes mudadas = ColunasMudadas(colunas(lida), colunas(embalagem));
    const bool novaDiferenca = embalagem.difVenda != lida.difVenda;
    // It is one once its unit has been named.
    const bool novaEmbalagem = lida.un.isEmpty() && !embalagem.un.isEmpty();
    AlteraProduto(banco, produto, [&] {
        // The stores are settled before `estcod` takes the new difference. When the general one
        // goes from 10 to 15, a store with its own 12 keeps it and one with none is given 10; then
        // `gravaPrecoDaFilial` puts 15 in the current store. A package just named clears the
        // stores' differences instead, so that they follow the general one.
        if (novaDiferenca && novaEmbalagem)
            banco.ExecutaSQL("UPDATE estcodemb SET difvenda = NULL WHERE ean = $1", {embalagem.ean});
        else if (novaDiferenca)
            fixaPrecosDasFiliais(banco, produto, embalagem.ean, embalagem.ean);
        // The unit price isn't one of these columns, so a change of price alone skips this and
        // goes on to the store's row.
        if (!mudadas.empty() && banco.atualiza("estcod", mudadas, doCodigo(produto, embalagem.ean)) == 0)
            AbortaComMsg("Registro não encontrado.");
        const bool novoUnitario = embalagem.unitario != lida.unitario;
        if (novoUnitario || novaDiferenca)
            gravaPrecoDaFilial(banco, produto, embalagem, novoUnitario);
    });
}

PrecoAjustado AjustaPrecoDaEmbalagem(const CodigoDoProduto& embalagem, Currency desejado)
{
    // Both the factor and the full price are divisors below, and this is zero when the factor is.
    const Currency cheio = embalagem.precoCheio();
    if (cheio == 0)
        return {};
    if (desejado == 0)
        desejado = RoundToCurr(2, cheio);
    // With 10.00 wanted for 3 units, each would cost 3.333...; if `est_CustoUnitario` answers
    // 3.33, the price becomes 9.99.
    Currency preco = RoundToCurr(2, embalagem.fator * est_CustoUnitario(desejado / embalagem.fator));
    if (preco == 0)
        preco = RoundToCurr(2, cheio);
    if (preco != desejado)
        Alo("::ATENÇÃO:: O valor do Seu preço de R$" + CurrToStr2(desejado) + " dividido pelo fator gera uma dízima."
            + " Por isso o Seu Preço será ajustado para R$" + CurrToStr2(preco) + ".");
    // Against a full price of 30.00, a price of 27.00 gives (27 / 30 - 1) * 100 = -10, a discount.
    return {.preco = preco, .difVenda = (preco / cheio - 1) * 100};
}
