/*
 * Changes products' sale prices and costs, along with the stores' copies, the prices by quantity
 * and the logs that depend on them. A new price or cost runs in a transaction: it locks and reads
 * the old rows, has `est_FixaPrecosDasFiliais` give the stores their copy of the old values,
 * writes the new ones and logs the change. That order matters, since once the product's row is
 * overwritten neither the log nor the stores could get the former value from it. `Valores` carries
 * products and amounts into the SQL as a table to join.
 */
#include "stock/Precos.h"

#include "core/Configuracao.h"
#include "core/PrecoUnitario.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "stock/Arquivamento.h"
#include "stock/PrecoDeVenda.h"

#include <map>

namespace {

/// The products as they stand before a change, locked.
std::map<int, Linha> cadastrosAnteriores(Banco& banco, const QList<int>& produtos)
{
    // Rows are locked in code order, so that two changes over the same products wait for each
    // other rather than deadlock. NO KEY UPDATE still lets other transactions insert rows that
    // refer to these products by foreign key.
    std::map<int, Linha> cadastros;
    for (const Linha& linha : banco.AbreSQL("SELECT codigo, venda, usrultvnd, custo FROM estoque "
                                            "WHERE codigo = ANY($1) ORDER BY codigo FOR NO KEY UPDATE",
                                            {produtos}))
        cadastros.emplace(linha["codigo"].inteiro(), linha);
    // `ANY` passes over a code that has no row. Raising here lets the callers look up each product
    // with `at` when they write the log.
    for (const int produto : produtos) {
        if (!cadastros.contains(produto))
            throw Erro(QString("Registro de estoque cód. %1 não encontrado.").arg(produto));
    }
    return cadastros;
}

MudancaDeCadastro mudanca(int produto, const QString& campo, const QString& anterior, const QString& novo)
{
    return {.pk = produto, .tabela = "ESTOQUE", .campo = campo, .valorAnterior = anterior, .valorNovo = novo};
}

/// Products, each with an amount.
struct Valores {
    // The two lists grow together, because `unnest` pairs them by position. The amounts travel as
    // text and the server casts them.
    QList<int> codigos;
    QStringList valores;

    void acrescenta(int codigo, Currency valor)
    {
        codigos << codigo;
        valores << valor.texto();
    }
    /// As the rows `n (codigo, valor)`.
    Sql tabela() const { return {"unnest($1::integer[], $2::numeric[]) n (codigo, valor)", {codigos, valores}}; }
};

void criaLinhasDasFiliais(Banco& banco, const QList<int>& produtos)
{
    // Crosses the products with all the stores; a row that already exists stays as it is.
    banco.ExecutaSQL("INSERT INTO estoque_aux (codigo, codfil) SELECT p, f.codigo FROM unnest($1::integer[]) p, "
                     "filiais f ON CONFLICT DO NOTHING",
                     {produtos});
}

void copiaParaFiliais(Banco& banco, const QList<int>& produtos, const QString& colunas)
{
    // The same list names the columns on both sides, so each must exist in both tables. It goes
    // into the statement as text, not as a parameter.
    banco.ExecutaSQL(Sql(QString("UPDATE estoque_aux a SET (%1) = (SELECT %1 FROM estoque WHERE codigo = a.codigo) "
                                 "WHERE codigo = ANY($1)")
                             .arg(colunas),
                         {produtos}));
}

void atualizaPrecosPorQuant(Banco& banco, const Valores& vendas)
{
    // `antes` reads the same table as it was before the update, so that RETURNING can give the old
    // and the new price together. With a new sale price of 20,00, a tier with 10 percent off goes
    // to 18,00; one whose `percdesc` is 0 is left alone and not logged.
    const Resultado faixas = banco.AbreSQL(
        "WITH mudadas AS (UPDATE est_precoporquant q SET valor = n.valor - n.valor * q.percdesc / 100 FROM"
        + vendas.tabela()
        + ", est_precoporquant antes WHERE q.codprod = n.codigo AND antes.codprod = q.codprod AND antes.quant = q.quant "
          "AND q.percdesc <> 0 "
          "RETURNING q.codprod, q.quant, antes.valor AS anterior, q.valor) "
          "SELECT * FROM mudadas ORDER BY codprod, quant");
    QList<MudancaDeCadastro> log;
    for (const Linha& faixa : faixas) {
        log << MudancaDeCadastro{
            .pk = faixa["codprod"].inteiro(),
            .tabela = "PRECODIF",
            .campo = "ALTERAÇÃO",
            .valorAnterior = "''",
            .valorNovo = QString("De '%1' para '%2'")
                             .arg(CurrToStr2(faixa["anterior"].valor()), CurrToStr2(faixa["valor"].valor()))};
    }
    est_GravaLogsCad(banco, log);
}

/// Where each store has its own price, the log names the one that it was changed at.
void registraPrecos(Banco& banco, const QList<NovoPreco>& precos, const std::map<int, Linha>& anteriores)
{
    const QString daLoja = tConfig::CompraCustoPorFilial() ? QString(" na loja %1").arg(CodFilialAtual()) : QString();
    QList<MudancaDeCadastro> log;
    for (const NovoPreco& preco : precos) {
        const Linha& anterior = anteriores.at(preco.codigo);
        log << mudanca(preco.codigo, "VENDA", CurrToStr2(anterior["venda"].valor()), CurrToStr2(preco.venda) + daLoja)
            << mudanca(preco.codigo, "USRULTVND", anterior["usrultvnd"].texto(), QString::number(CodUsuarioLogado()));
    }
    est_GravaLogsCad(banco, log);
}

// Keeps only the assignments to those columns, whatever their case. `valores` is a copy, so the
// caller's list stays whole.
Atribuicoes soAsColunas(Atribuicoes valores, const QStringList& colunas)
{
    std::erase_if(valores,
                  [&](const Atribuicao& valor) { return !colunas.contains(valor.coluna, Qt::CaseInsensitive); });
    return valores;
}

} // namespace

void est_AtualizaPrecoVenda(Banco& banco, const NovoPreco& preco)
{
    est_AtualizaPrecosVenda(banco, {preco});
}

void est_AtualizaPrecosVenda(Banco& banco, QList<NovoPreco> precos)
{
    precos.removeIf([](const NovoPreco& preco) { return preco.venda == 0; });
    if (precos.isEmpty())
        return;
    // `compras` runs parallel to the lists in `vendas` for the three-array `unnest` below. All are
    // filled from the filtered list, so the same position is the same product in each.
    Valores vendas;
    QList<int> compras;
    for (const NovoPreco& preco : precos) {
        vendas.acrescenta(preco.codigo, preco.venda);
        compras << preco.precific;
    }

    Transacao transacao(banco);
    auto anteriores = cadastrosAnteriores(banco, vendas.codigos);
    // The log must show this store's former price, so its rows replace the product's. A product
    // that the query doesn't return keeps the row already read.
    if (tConfig::CompraCustoPorFilial()) {
        for (const Linha& daLoja : banco.AbreSQL("SELECT codigo, venda, usrultvnd FROM" + SqlTabelaEstoqueFilial()
                                                 + Sql("e WHERE codigo = ANY($1)", {vendas.codigos})))
            anteriores.insert_or_assign(daLoja["codigo"].inteiro(), daLoja);
    }
    // Has to come before the new price is written: stores without a copy take the product's price
    // as it stands, and after the update that would be the new one.
    est_FixaPrecosDasFiliais(banco, vendas.codigos);
    if (VendePorQuantidade())
        atualizaPrecosPorQuant(banco, vendas);
    banco.ExecutaSQL("SELECT usp_AtuVendaEstoque(codigo, venda, compra, $4) "
                     "FROM unnest($1::integer[], $2::numeric[], $3::integer[]) n (codigo, venda, compra)",
                     {vendas.codigos, vendas.valores, compras, CodUsuarioLogado()});
    est_RenovaAssinatura(banco, vendas.codigos);
    if (tConfig::CompraCustoPorFilial()) {
        // SET reads the row as it was, so `ultvenda` gets the former price. The test on `venda`
        // protects it from a repeated price: going from 10,00 to 12,00 leaves 10,00 in `ultvenda`,
        // and a second 12,00 touches nothing.
        banco.ExecutaSQL(Sql("UPDATE estoque_aux a SET ultvenda = a.venda, venda = n.valor, usrultvnd = $1, "
                             "dtultvnd = localtimestamp FROM",
                             {CodUsuarioLogado()})
                         + vendas.tabela()
                         + Sql("WHERE a.codigo = n.codigo AND (a.codfil = $1 OR a.venda = 0) AND a.venda <> n.valor",
                               {CodFilialAtual()}));
    }
    registraPrecos(banco, precos, anteriores);
    transacao.confirma();
}

// `Currency(exato)` serves only to choose the number of decimals. The rounding itself starts from
// the exact fraction, so that no value is rounded twice.
Currency est_CustoUnitario(const Fracao& exato)
{
    return RoundToCurr(CasasDoUnitario(Currency(exato)), exato);
}

int est_CasasDoCusto(Currency custo)
{
    return CasasDoUnitario(custo);
}

QString est_TextoDoCusto(Currency custo)
{
    return TextoDoUnitario(custo);
}

void est_AtualizaCusto(Banco& banco, int produto, Currency custo)
{
    est_AtualizaCustos(banco, {NovoCusto{produto, custo}});
}

void est_AtualizaCustos(Banco& banco, const QList<NovoCusto>& custos, int filial)
{
    if (custos.isEmpty())
        return;
    Valores novos;
    for (const NovoCusto& custo : custos)
        novos.acrescenta(custo.codigo, custo.custo);

    Transacao transacao(banco);
    const auto anteriores = cadastrosAnteriores(banco, novos.codigos);
    est_FixaPrecosDasFiliais(banco, novos.codigos);
    banco.enfileira(Sql("SELECT usp_AtuCustoEstoque(codigo, valor, $1) FROM", {CodUsuarioLogado()}) + novos.tabela());
    if (tConfig::CompraCustoPorFilial()) {
        // On the right `a.custo` is still the old cost, which moves to `custoant`, where
        // `est_DevolveCustos` finds it again.
        banco.enfileira("UPDATE estoque_aux a SET custoant = a.custo, custo = n.valor FROM" + novos.tabela()
                        + Sql("WHERE a.codigo = n.codigo AND (a.codfil = $1 OR a.custo = 0)", {filial}));
        // Unlike the cost, `fatorc` is copied from the product to the rows of all stores, unless
        // the setting holds it back.
        if (!ConfigLigada("BloqueiaAlteFatProd"))
            copiaParaFiliais(banco, novos.codigos, "fatorc");
    } else {
        QList<MudancaDeCadastro> log;
        for (const auto& [produto, custo] : custos)
            log << mudanca(produto, "CUSTO", est_TextoDoCusto(anteriores.at(produto)["custo"].valor()),
                           est_TextoDoCusto(custo));
        est_GravaLogsCad(banco, log);
    }
    transacao.confirmaComAExterna();
}

void est_DevolveCustos(Banco& banco, const QList<NovoCusto>& dados, int filial)
{
    if (dados.isEmpty())
        return;
    Valores atuais;
    for (const NovoCusto& custo : dados)
        atuais.acrescenta(custo.codigo, custo.custo);

    Transacao transacao(banco);
    est_FixaPrecosDasFiliais(banco, atuais.codigos);
    // Swaps the two costs only where `custo` still equals the amount given, so a cost changed
    // since then is left alone. With 5,00 now and 4,00 before, giving 5,00 leaves 4,00 now and
    // 5,00 before. RETURNING shows the row after the swap, which is why the log takes `custoant`
    // as the old value.
    const Resultado devolvidos = banco.AbreSQL(
        Sql("UPDATE estoque e SET custo = e.custoant, custoant = e.custo, alterado = localtimestamp, "
            "useratu = $1 FROM",
            {CodUsuarioLogado()})
        + atuais.tabela() + "WHERE e.codigo = n.codigo AND e.custo = n.valor RETURNING e.codigo, e.custo, e.custoant");
    // This runs after the product's own row was handled, so `e.custo = 0` in the subquery tells
    // that the product is back to having no cost.
    if (tConfig::CompraCustoPorFilial()) {
        // Where the product had none, another store without one took it too, unless it has bought the product itself.
        banco.ExecutaSQL("UPDATE estoque_aux a SET custo = a.custoant, custoant = a.custo FROM" + atuais.tabela()
                         + Sql("WHERE a.codigo = n.codigo AND a.custo = n.valor "
                               "AND (a.codfil = $1 OR (a.custoant = 0 AND a.dtultco IS NULL "
                               "  AND EXISTS (SELECT FROM estoque e WHERE e.codigo = a.codigo AND e.custo = 0)))",
                               {filial}));
    } else {
        QList<MudancaDeCadastro> log;
        for (const Linha& produto : devolvidos)
            log << mudanca(produto["codigo"].inteiro(), "CUSTO", est_TextoDoCusto(produto["custoant"].valor()),
                           est_TextoDoCusto(produto["custo"].valor()));
        est_GravaLogsCad(banco, log);
    }
    transacao.confirma();
}

void est_AtualizaCampos(Banco& banco, const QList<int>& produtos, const Atribuicoes& valores)
{
    const Sql dosProdutos("codigo = ANY($1)", {produtos});
    Atribuicoes comAutor = valores;
    comAutor.insert(comAutor.end(), {{"alterado", Agora()}, {"useratu", CodUsuarioLogado()}});

    Transacao transacao(banco);
    banco.enfileira(SqlAtualiza("estoque", comAutor, dosProdutos));
    // Of the columns given, these four are also held per store; the rest go to the product alone.
    const Atribuicoes daFilial = soAsColunas(valores, {"lucro", "custofixo", "icms_sai", "aliquota"});
    if (tConfig::CompraCustoPorFilial() && !daFilial.empty()) {
        // The update below would silently touch nothing in a store that has no row for the product
        // yet.
        criaLinhasDasFiliais(banco, produtos);
        banco.enfileira(SqlAtualiza("estoque_aux", daFilial, dosProdutos + Sql("AND codfil = $1", {CodFilialAtual()})));
    }
    // A change of other columns, such as `lucro` alone, doesn't renew the check code.
    if (!soAsColunas(valores, {"nome", "icms_sai", "aliquota"}).empty())
        est_RenovaAssinatura(banco, produtos);
    transacao.confirmaComAExterna();
}

void est_MarcaMudancaDePreco(Banco& banco, int produto)
{
    const Atribuicoes autor = {{"dtultvnd", Agora()}, {"usrultvnd", CodUsuarioLogado()}};
    est_AtualizaCampos(banco, {produto}, autor);
    // The condition names no store, so the product's row in each of them is marked.
    // `est_AtualizaCampos` writes only the current store's row, and these two columns not even
    // there.
    if (tConfig::CompraCustoPorFilial())
        banco.atualiza("estoque_aux", autor, Sql("codigo = $1", {produto}));
}

void est_FixaPrecosDasFiliais(Banco& banco, const QList<int>& produtos)
{
    if (!tConfig::CompraCustoPorFilial())
        return;
    criaLinhasDasFiliais(banco, produtos);
    // `coalesce` fills only what is null, so a value that a store already has stays, 0 included.
    // The last condition spares the rows that have nothing to fill; otherwise each change of price
    // would rewrite them all.
    banco.ExecutaSQL(R"(
        UPDATE estoque_aux a
        SET venda = coalesce(a.venda, e.venda), ultvenda = coalesce(a.ultvenda, e.ultvenda),
            usrultvnd = coalesce(a.usrultvnd, e.usrultvnd), dtultvnd = coalesce(a.dtultvnd, e.dtultvnd, e.cadastro),
            custo = coalesce(a.custo, e.custo), custoant = coalesce(a.custoant, e.custoant)
        FROM estoque e
        WHERE e.codigo = a.codigo AND a.codigo = ANY($1)
          AND num_nulls(a.venda, a.ultvenda, a.dtultvnd, a.custo, a.custoant) > 0)",
                     {produtos});
}

// Doesn't ask `VendePorQuantidade`, as `est_AtualizaPrecosVenda` does before the same step.
void est_AtualizaPrecoPorQuant(Banco& banco, int produto, Currency venda)
{
    atualizaPrecosPorQuant(banco, {{produto}, {venda.texto()}});
}

void est_AtualizaDifVendaEmbalagens(Banco& banco, int produto, Currency venda)
{
    Transacao transacao(banco);
    for (const Linha& embalagem : banco.AbreSQL(
             "SELECT fator, difvenda, ean FROM estcod WHERE codigo = $1 AND un IS NOT NULL ORDER BY ean", {produto})) {
        const Currency fator = embalagem["fator"].valor();
        const Currency base = fator * venda;
        // Both `base` and `fator` are divisors below. When either the factor or the price is 0,
        // the package keeps the difference that it has.
        if (base == 0)
            continue;
        const Currency preco = base * (1 + embalagem["difvenda"].valor() / 100);
        // Rounds the price of one unit and multiplies it back. For 3 units at 1,99 with a
        // difference of -10, `base` is 5,97 and `preco` 5,373; a unit at 1,791 becomes 1,79, the
        // package 5,37, and the difference stored about -10,05.
        const Currency arredondado = fator * est_CustoUnitario(preco / fator);
        banco.ExecutaSQL("UPDATE estcod SET difvenda = $3 WHERE codigo = $1 AND ean = $2",
                         {produto, embalagem["ean"].texto(), (arredondado - base) / base * 100});
    }
    transacao.confirma();
}

void est_AtualizaPrecoSimilares(Banco& banco, AcaoNosSimilares acao, const NovoPreco& preco)
{
    // The product given isn't among them, so setting its own price is left to the caller.
    // `est_AtualizaPrecoVenda` doesn't spread a price to similar products, so this can't go round
    // in circles.
    for (const int codigo : est_Similares(banco, preco.codigo)) {
        if (acao == AcaoNosSimilares::Atualiza)
            est_AtualizaPrecoVenda(banco, {.codigo = codigo, .precific = preco.precific, .venda = preco.venda});
        else
            est_ArquivaProcesso(banco, {.codigo = codigo, .flagOp = "V", .valor = preco.venda});
    }
}

QList<int> est_Similares(Banco& banco, int produto)
{
    QList<int> similares;
    // `nullif` turns group 0 into null, which equals nothing, so products without a group aren't
    // taken for similar to one another.
    for (const Linha& similar : banco.AbreSQL(R"(
             SELECT codigo FROM estoque
             WHERE "similar" = (SELECT nullif("similar", 0) FROM estoque WHERE codigo = $1) AND codigo <> $1
             ORDER BY codigo)",
                                              {produto}))
        similares << similar[0].inteiro();
    return similares;
}

int est_ContaSimilares(Banco& banco, int produto)
{
    return int(est_Similares(banco, produto).size());
}

void AtualizaEstoqueAux(Banco& banco, int produto, const CopiaParaFiliais& copia)
{
    criaLinhasDasFiliais(banco, {produto});
    QStringList colunas;
    if (copia.venda)
        colunas << "venda"
                << "ultvenda"
                << "usrultvnd"
                << "dtultvnd";
    if (copia.custo)
        colunas << "custo"
                << "custoant";
    if (copia.fator)
        colunas << "fatorc";
    // Overwrites what the stores have, unlike `est_FixaPrecosDasFiliais`. With no flag set only
    // the missing rows are created, since an UPDATE needs at least one column.
    if (!colunas.isEmpty())
        copiaParaFiliais(banco, {produto}, colunas.join(", "));
}
