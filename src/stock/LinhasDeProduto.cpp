/*
 * Builds a single query that turns product keys into complete rows. The keys travel as two
 * parallel arrays and become the table `k`; the product `e`, its barcode `s`, the prices and the
 * balances `q` are joined to it. The column pieces are concatenated as text and share these
 * aliases, so renaming one in a piece breaks the others. A piece of columns ends in a comma
 * because another follows, and `k.ordem` closes the list. `LinhaDoProduto` runs the same query for
 * one key.
 */
#include "stock/LinhasDeProduto.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "stock/PrecoDoCodBarras.h"

namespace {

constexpr const char* colunasDoCadastro = R"(
    e.descresumo, e.un, e.situacao, e.codaux1, e.codaux2, e.codaux3, e.icms_sai, e.subgrupo, e.alterado, e.quantm,
    e.lucro, e.custoant, e.custo, e.promocdt1, e.promocdt2, e.promocv, e.balanca, e.balancaval, e.useratu, e.ultvenda,
    e.usrultvnd, e.dtultvnd, e.cadastro, e.aliquota, e.iat, e.ippt, e.pesol, e.pesob, e.quantmax, e.codncm, e.icmreduc,
    e.mrgsubst, e.ipi, e.descitem, e.descplano, e.estgen, e.tipo, e.promocsinc, e.comissao, e.assinatura, e.fornec,
    e.multiplo, e.obs, e.local, e.piscof, e.artigo, e.linha, e.colecao, e.fatorc, e.desccomp, e.fabric, e.lote,
    e.emblink, e.dtultve, e.dtultco, e.indexador, e.varcompra, e.fatorcusto, e.comissionado, e.custofixo, e.origem,
    e.tpconsumo, e.selink, e.situacaocompra, e.chkfunariovnd, e."similar", e.natrecpiscof, e.codcest, e.prodweb,
    e.codanp, e.planocontaent, e.planocontasaida, e.dtultbalanco, e.codfil_aux, e.descanp, e.vlpart, e.pglp, e.pgnn,
    e.pgni, e.flag_comparapeso, e.curva_abc, e.cesta_basica,)";

// Subqueries rather than joins: twenty more joins would take longer to plan than the query takes to run.
constexpr const char* colunasRelacionadas = R"(
    sub.nome AS nomesub, sub.qntint, sub.descmaxitem,
    a.valor AS valoraliq, a.valor AS aliqicm, a.reducaobasecalculo AS reducaobase, a.aliq_fcp,
    pc.descricao AS piscofdesc, pc.saida AS cst_piscofins, pc.aliqpis AS aliq_pis, pc.aliqcofins AS aliq_cofins,
    ix.nome AS indexadornome, ix.valor AS indexadorvalor, ix.pesol AS indexadorpesol,
    (SELECT nome FROM cliente WHERE codigo = e.fornec) AS fornecnome,
    (SELECT nome FROM cliente WHERE codigo = e.fabric) AS fabricnome,
    (SELECT nome FROM locais WHERE codigo = e.local) AS localnome,
    (SELECT nome FROM artigo WHERE codigo = e.artigo) AS artigonome,
    (SELECT nome FROM linha WHERE codigo = e.linha) AS linhanome,
    (SELECT nome FROM colecao WHERE codigo = e.colecao) AS colecaonome,
    (SELECT nome FROM estoque WHERE codigo = e.selink) AS selinknome,
    (SELECT nome FROM "similar" WHERE codigo = e."similar") AS similarnome,
    (SELECT min(nome) FROM fisco_planocontacontabil WHERE codigo = e.planocontasaida) AS nomeplanocontasaida,
    (SELECT min(nome) FROM fisco_planocontacontabil WHERE codigo = e.planocontaent) AS nomeplanocontaent,
    (SELECT obs FROM obs WHERE codigo = e.obs) AS obs_item,
    q.qtl, q.qtd, q.qtl + q.qtd AS qt,)";

// LEFT JOINs, so a product without a subgroup, rate or index still has its row. These tables give
// three or more columns each, which one join serves better than a subquery for each column.
constexpr const char* juncoesRelacionadas = R"(
    LEFT JOIN subgrupo sub ON sub.codigo = e.subgrupo
    LEFT JOIN aliquota a ON a.codigo = e.aliquota
    LEFT JOIN piscof pc ON pc.codigo = e.piscof
    LEFT JOIN indexador ix ON ix.codigo = e.indexador)";

/// What a query needs to show each product's prices.
struct Precos {
    Sql colunas;
    // The promotion's join is there with or without a price table; those of the tables are added
    // after it.
    Sql juncoes = SqlPromocaoDaLoja();
};

// Gives the price in force, the standard one and a column for each listed table, all worked out
// from the same standard price.
Precos precosDe(const FormatoDaLinha& formato)
{
    const Sql padrao = SqlPadraoDoCodBarras("e.venda");
    const SqlDoPreco emVigor = SqlPrecoEmVigor(formato.tabela, padrao);
    Precos precos;
    // The two dates are null unless the promotion applies to the price in force, and
    // `flagpromocao` is then 0. They can therefore differ from the dates in the product's own
    // columns.
    precos.colunas = SqlPrecoDoCodBarras(emVigor.unitario) + "AS venda," + SqlPrecoDoCodBarras(padrao)
        + "AS vendapadrao, (" + emVigor.promocao + "IS NOT NULL)::integer AS flagpromocao, CASE WHEN" + emVigor.promocao
        + "IS NOT NULL THEN ip.data1 END AS promocdt1_1, CASE WHEN" + emVigor.promocao
        + "IS NOT NULL THEN ip.data2 END AS promocdt2_1,";
    if (formato.tabela.codigo > 0)
        precos.juncoes += emVigor.juncao;
    for (const tTabela& tabela : formato.precosPorTabela) {
        const SqlDoPreco naTabela = SqlPrecoEmVigor(tabela, padrao);
        precos.colunas += SqlPrecoDoCodBarras(naTabela.unitario) + Sql("AS " + tabela.coluna() + ",");
        // The join of the table in force is in already. With table 2 in force and 1, 2 and 3
        // listed, the joins are those of 2, 1 and 3, while the three columns are all added.
        if (tabela.codigo != formato.tabela.codigo)
            precos.juncoes += naTabela.juncao;
    }
    return precos;
}

Sql colunasDeIdentificacao(const FormatoDaLinha& formato)
{
    Sql colunas = "e.codigo,";
    // With packages per item the name tells the package: a unit "CX" with factor 12.000 adds "
    // (CX/12)", as `trim_scale` drops the zeros at the end. A factor of 1 adds nothing.
    colunas += tConfig::EstEmbalagemPorItem()
        ? "e.nome || CASE WHEN fator_da_embalagem(s.fator) <> 1 THEN format(' (%s/%s)', s.un, trim_scale(s.fator)) ELSE '' END "
          "AS nome, s.fator AS fatorean, s.un AS unean,"
        : "e.nome,";
    // Whoever prices a package again finds it only by its barcode.
    if (formato.comEan || tConfig::EstEmbalagemPorItem())
        colunas += "s.ean,";
    if (formato.gradeCor.grade > 0 || formato.gradeCor.cor > 0) {
        // The codes are read back from their tables, so one that is not registered comes as null.
        // They are the same on each row, since they come from the label read and not from the
        // product. Parameters are numbered from $1 within each `Sql` piece.
        colunas += Sql("(SELECT codigo FROM grade WHERE codigo = $1) AS grade, "
                       "(SELECT nome FROM grade WHERE codigo = $1) AS descgrade, "
                       "(SELECT codigo FROM cor WHERE codigo = $2) AS cor, "
                       "(SELECT nome FROM cor WHERE codigo = $2) AS desccor,",
                       {formato.gradeCor.grade, formato.gradeCor.cor});
    }
    return colunas;
}

} // namespace

// Reads `e.codigo` from the query around it, so it works only where the product has that alias. A
// product without balance rows gets 0 and not null.
Sql SqlSaldosDoProduto(const tEst_CodbarGradeCor& gradeCor)
{
    Sql saldos =
        "SELECT coalesce(sum(qtl), 0) AS qtl, coalesce(sum(qtd), 0) AS qtd FROM estqt WHERE codprod = e.codigo";
    // With the setting on, the balances of all stores are added up.
    if (!ConfigLigada("Est_exibeQuantConAuxTotFil"))
        saldos += Sql("AND codfil = $1", {CodFilialAtual()});
    // The size decides whether the label narrows the balance; the colour is then compared even
    // when it is 0.
    if (gradeCor.grade > 0)
        saldos += Sql("AND grade = $1 AND cor = $2", {gradeCor.grade, gradeCor.cor});
    return saldos;
}

Sql SqlLinhasDeProduto(const QList<ChaveDeProduto>& chaves, const FormatoDaLinha& formato)
{
    // Both lists must keep the same length and order, as `unnest` pairs them by position.
    QList<int> codigos;
    QStringList eans;
    for (const ChaveDeProduto& chave : chaves) {
        codigos << chave.codigo;
        eans << chave.ean;
    }
    const Precos precos = precosDe(formato);
    // Starting from `k`, a key whose product does not exist still gives a row, with `e.codigo`
    // null. The balances are sums without grouping, so they give exactly one row and the CROSS
    // JOIN drops no key. The rows come in no promised order: a caller that needs one sorts by
    // `k.ordem`.
    return "SELECT" + colunasDeIdentificacao(formato) + precos.colunas + colunasDoCadastro + colunasRelacionadas
        + Sql("k.ordem FROM unnest($1::integer[], $2::text[]) WITH ORDINALITY k (codigo, ean, ordem)", {codigos, eans})
        + "LEFT JOIN" + SqlTabelaEstoqueFilial() + "e ON e.codigo = k.codigo" + juncoesRelacionadas
        + SqlJuncaoDoCodBarras("k.codigo", "k.ean") + precos.juncoes + "CROSS JOIN LATERAL ("
        + SqlSaldosDoProduto(formato.gradeCor) + ") q";
}

std::optional<Linha> LinhaDoProduto(Banco& banco, const ChaveDeProduto& chave, int tabelaPreco)
{
    const auto linha =
        banco.linha(SqlLinhasDeProduto({chave}, {.tabela = TabelaEmVigor(banco, tabelaPreco), .comEan = true}));
    // The query answers a row even for an unknown product, so a null code is what tells that it
    // does not exist.
    return (*linha)["codigo"].nulo() ? std::nullopt : linha;
}
