/*
 * Builds the query that prints a document's lines, one builder for each kind of document. They
 * read `netiq` as `x`, which the caller's text must define in front of them and which has the
 * document's row once for each label, so the joined lines repeat with it. The builders glue SQL
 * pieces together: most close their select list with `eAFilial`, which brings the FROM, and then
 * add joins that use its aliases. A sale differs, as its instalments become numbered columns and
 * so must be read from the database before the query's text can be finished. `ConsultaDoDocumento`
 * picks the builder.
 */
#include "labels/FontesDeDocumentos.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "labels/Fontes.h"
#include "platform/Relogio.h"
#include "stock/TelasDeEtiquetas.h"

namespace {

/// Ends a select list with the document's store, and begins the FROM with the documents `x`.
const char* const eAFilial = R"(,
    fil.nome AS estab, fil.cnpj AS cnpjestab, concat_ws(' ', fil.endereco, nullif(fil.numero, 0)) AS enderecoestab,
    fil.complem AS comptoestab, fil.bairro AS bairroestab, cfil.nome AS cidadeestab, cfil.uf AS ufestab,
    fil.cep AS cepestab, fil.fone AS foneestab, fil.email AS emailestab, fil.inscest AS inscestestab,
    fil.fantasia AS fantasiaestab, fil.inscm AS inscmestab
    FROM netiq x
    LEFT JOIN filiais fil ON fil.codigo = x.codfil
    LEFT JOIN cidades cfil ON cfil.codigo = fil.cidade)";

/// The document's customer `c`, of the city `cit`.
const char* const comOCliente = R"(
    LEFT JOIN cliente c ON c.codigo = x.resp
    LEFT JOIN cidades cit ON cit.codigo = c.municipio)";

// Needs the joins of `comOCliente` for `c` and `cit`. It ends in a comma, so another column has to
// follow. A house number of 0 comes out as null.
const char* const colunasDoCliente = R"(
    x.resp, c.nome AS respnome, c.endereco, nullif(c.numero, 0) AS endereconum, c.complem AS compto, c.bairro, c.referencia,
    cit.nome AS cidade, cit.uf, c.cep, c.fone1, c.fone2, c.email, c.cpfcgc, c.inscestrg,)";

/// A blank and the description of the package with that barcode, when it has one.
Sql descricaoDaEmbalagem(const char* ean)
{
    // `max` gives one row even when no package matches, so the subquery yields null instead of
    // failing on two matches. An empty `obs` also becomes null, the blank in front goes with it,
    // and the outer `coalesce` turns that into ''. The callers append this to `e.nome` with `||`,
    // where a null would wipe out the whole name. The surrounding query must have the product as
    // `e`.
    return "coalesce((SELECT ' ' || nullif(max(obs), '') FROM estcod WHERE codigo = e.codigo AND ean =" + Sql(ean)
        + "), '')";
}

// What both delivery queries share, with one row for each line in `entrega_i`; a delivery without
// lines gives none. `colunas` ends the select list and must not end in a comma, because `eAFilial`
// begins with one. `fim` follows the last join, so it may add joins, a WHERE and the order, and
// both pieces may use the aliases declared here.
Sql daEntrega(const Sql& colunas, const Sql& fim)
{
    // `pp` is an aggregate without GROUP BY, so it has exactly one row for each line and the CROSS
    // JOIN loses nothing. Its sums are 0 rather than null when nothing matches, which the
    // arithmetic in `expedicoes` relies on. `cit` is the city of the delivery itself, not of the
    // customer's record, which is why `comOCliente` is not used here.
    return R"(
        SELECT x.codigo, x.data, x.resp, x.endereco, x.bairro, cit.nome AS cidade, cit.uf, x.cep, x.fone,
               left(x.obs, 2000) AS obs, c.complem AS complemento, c.referencia, dav.pagtodn, dav.pagtotk, dav.pagtoch,
               dav.pagtoct, dav.pagtocc, pl.nome AS planovenda, e.multiplo, l.nome AS local, e.pesob AS pesobruto,
               fab.nome AS fabricante, lt.nome AS loteitem, i.qtentregar, pp.entregue AS qtentregue, i.qtdevolvida,)"
        + colunas + eAFilial + R"(
        JOIN entrega_i i ON i.codigo = x.codigo
        CROSS JOIN LATERAL (SELECT coalesce(sum(qt) FILTER (WHERE posicao = 'F'), 0) AS entregue,
                                   coalesce(sum(qt) FILTER (WHERE posicao = 'A'), 0) AS programada
                            FROM entrega_p WHERE codigo = i.codigo AND seq = i.seq) pp
        LEFT JOIN davpre dav ON dav.codigo = x.davpre
        LEFT JOIN at_planove pl ON pl.codigo = dav.planove
        LEFT JOIN cliente c ON c.codigo = x.resp
        LEFT JOIN cidades cit ON cit.codigo = x.cidade
        LEFT JOIN estlote lt ON lt.codigo = i.lote
        LEFT JOIN estoque e ON e.codigo = i.codprod
        LEFT JOIN locais l ON l.codigo = e.local
        LEFT JOIN cliente fab ON fab.codigo = e.fabric)"
        + fim;
}

// Adds the sale behind the delivery's DAV, its salesman and the customer's route, all by left
// joins, so a delivery without a DAV or a sale still prints. The order begins with `qtentregar`
// over the whole selection and only then goes by document; it does not follow `ordem_etiq`.
Sql entregas()
{
    // `codvenda` is the lowest `coo` linked to the sale. With none, `min` is null and `codoff`
    // takes its place.
    return daEntrega(R"(
        c.nome AS cliente, c.cpfcgc, c.fone1, c.fone2, rota.nome AS rota, p.funario AS codvendor, f.nome AS nomevendor,
        i.codprod AS coditem, e.nome AS descricaoitem, e.un AS unitem, i.qtfonte, pp.programada AS qtprogramada,
        coalesce((SELECT min(coo) FROM fc_ecfops WHERE codvnd = v.codigo), v.codoff) AS codvenda)",
                     R"(
        LEFT JOIN venda v ON v.codigo = dav.nvenda
        LEFT JOIN at_pedido p ON p.codigo = v.codigo
        LEFT JOIN at_funario f ON f.codigo = p.funario
        LEFT JOIN at_rota rota ON rota.codigo = c.at_rota
        ORDER BY i.qtentregar DESC, x.codigo, e.busca, i.codprod, i.seq)");
}

// Lists only the lines that still have something left over, by the same sum in the WHERE as in
// `quant`. With `qtfonte` 10, `qtentregar` 3, 2 delivered and 1 returned, `quant` is 4; if 4 more
// are delivered, the line disappears. The two expressions have to change together.
Sql expedicoes()
{
    // `item` mixes `concat`, which skips nulls, with `||`, which yields null if either side is
    // null. So a line without a lot loses the whole ' [Lote: ...]' and not just the name in it,
    // and the CASE without ELSE drops the size and colour in the same way.
    return daEntrega(R"(
        c.nome, dav.operacao, x.dtstatus, x.posicao, dav.codoff AS davpre, dav.vendor AS codvendedor,
        f.nome AS vendedor, i.codprod, e.un, forn.nome AS fornecedor,
        concat(e.nome, CASE WHEN i.grade > 0 THEN concat(' [', g.nome, '/', k.nome, '] ') END,
               ' [Lote: ' || lt.nome || ']') AS item,
        i.qtfonte - i.qtentregar - pp.entregue - i.qtdevolvida AS quant)",
                     R"(
        LEFT JOIN at_funario f ON f.codigo = dav.vendor
        LEFT JOIN cliente forn ON forn.codigo = e.fornec
        LEFT JOIN grade g ON g.codigo = i.grade
        LEFT JOIN cor k ON k.codigo = i.cor
        WHERE i.qtentregar + pp.entregue + i.qtdevolvida < i.qtfonte
        ORDER BY i.qtentregar DESC, e.busca, i.codprod, x.ordem_etiq, i.seq)");
}

// Lines come from the postings in `razaloja` and, unless `posicao` is 'P', also from `movint_tmp`;
// UNION ALL keeps lines that happen to be equal. Postings are converted to packages, dividing the
// quantity and multiplying the price by the same factor so that the total stays: 24 at 2.00 with
// factor 12 become 2 at 24.00. Saved lines are taken as they are. A movement without lines still
// gives one row, with the product's columns null. The line's own barcode goes before the
// product's.
Sql movimentacoes()
{
    // A pending movement keeps its saved lines beside their postings.
    return R"(
        SELECT x.codigo, x.movint, m.nome AS descmovint, x.dtstatus, x.posicao, x.tipo, left(x.obs, 2000) AS obs, x.resp,
               c.nome AS respnome, c.endereco AS respendereco, nullif(c.numero, 0) AS respnumero, c.complem AS respcomplem,
               c.cep AS respcep, c.bairro AS respbairro, c.referencia, cit.nome AS respcidade, cit.uf AS respuf,
               c.fone1 AS respfone1, c.cpfcgc AS respcpfcgc, c.inscestrg AS respie_rg, x.vendor, f.nome AS vendornome,
               x.reptante, rep.nome AS reptantenome, e.custo, e.venda, x.coduser || '.' || u.nome AS usuario, x.filop,
               outra.nome AS filopnome, i.codprod, e.descresumo, coalesce(nullif(i.unemb, ''), e.un) AS unprod,
               e.codaux1, e.codaux2, e.codaux3, e.varcompra, e.fatorcusto, i.quant, i.unitario, e.local AS codlocal,
               l.nome AS localestoque, i.lote, lt.nome AS descricaolote, lt.dtvalid AS venctolote,
               coalesce(nullif(i.eanemb, ''),)"
        + SqlEanDoProduto("i.codprod") + ") AS ean, e.nome ||" + descricaoDaEmbalagem("i.eanemb") + "AS descprod"
        + eAFilial + comOCliente + R"(
        LEFT JOIN movint m ON m.codigo = x.movint
        LEFT JOIN at_funario f ON f.codigo = x.vendor
        LEFT JOIN cliente rep ON rep.codigo = x.reptante
        LEFT JOIN usuario u ON u.codigo = x.coduser
        LEFT JOIN filiais outra ON outra.codigo = x.filop
        LEFT JOIN LATERAL (
            SELECT r.chavepri AS ordem, r.codigo AS codprod, r.quant / fator AS quant, r.unitario * fator AS unitario,
                   r.unemb, r.lote, (SELECT max(eanemb) FROM razaloja_emb WHERE razaloja = r.chavepri) AS eanemb
            FROM razaloja r, fator_da_embalagem(r.fatorve) fator
            WHERE r.processo = x.codigo::text AND r.movto = 'MI' AND r.info IS DISTINCT FROM 'TRANSF'
            UNION ALL
            SELECT id, codprod, quant, unitario, unemb, lote, eanemb FROM movint_tmp
            WHERE codigo = x.codigo AND x.posicao <> 'P') i ON true
        LEFT JOIN)"
        + SqlTabelaEstoqueFilial() + R"(e ON e.codigo = i.codprod
        LEFT JOIN locais l ON l.codigo = e.local
        LEFT JOIN estlote lt ON lt.codigo = i.lote
        ORDER BY x.ordem_etiq, i.ordem)";
}

// One row for each line whose `posicao` is not 'C'. That test stands in the join and not in a
// WHERE, so a DAV with no such line still prints its header data, and IS DISTINCT FROM also lets a
// null `posicao` through. What could match several times is cut to one, the delivery by LIMIT 1
// and the line's `funario` by `min`, since a second match would duplicate or break the rows.
Sql davs()
{
    // `codigo` is the document's `codoff`, not the key that the joins use. `idadeanimal` counts
    // completed years up to today's date, which is `$1` of this piece: born on 10 May 2020, it is
    // 3 on 9 May 2024 and 4 the day after.
    return "SELECT" + Sql(colunasDoCliente)
        + Sql(R"(
               x.codoff AS codigo, x.emissao, x.previsto, x.planove, x.operacao, x.posicao || x.operacao AS pos_op,
               pl.nome AS descplano, x.comanda, x.dtpreventrega, x.dtvalid, x.vendor, f.nome AS vendornome, x.posicao,
               x.davop, op.nome AS davopdesc, left(x.obs, 2000) AS obs, x.condicao, x.pagtodn, x.pagtotk, x.pagtoch,
               x.pagtoct, x.pagtocc, x.nparcelas, x.ecfcoo, x.ecfccf, x.descacres, x.total, i.seq, i.codprod,
               concat(e.nome, ' - ' || emb.nome, CASE i.encomenda WHEN 'S' THEN ' ( ENCOMENDA ) ' END) AS descitem,
               i.descricao_aux AS descricaoaux, e.descresumo, e.un, e.local, e.codaux1, e.codaux2, e.codaux3,
               e.varcompra, (SELECT min(funario) FROM davpre_if WHERE codigo = i.codigo AND seq = i.seq) AS funario_item,
               l.nome AS desclocal, i.posicao AS posicitem, i.quant, i.unitario, i.descacres AS descacres_item, i.grade,
               g.nome AS descgrade, i.cor, k.nome AS desccor, i.lote, lt.nome AS desclote, lt.dtvalid AS validlote,
               x.coduser, u.nome AS nomeuser, ent.endereco AS endereco_entrega, ent.bairro AS bairro_entrega,
               cent.nome AS cidade_entrega, cent.uf AS uf_entrega, ent.cep AS cep_entrega, ent.obs AS obs_entrega,
               x.reptante AS codrepresentante, rep.nome AS representante, se.modelo AS itemservico,
               se.fabricante AS fabricservico, se.cor AS corservico, se.placa AS placaservico,
               se.chassi AS chassiservico, se.ano AS anoservico, se.nascimento AS nascimentoanimal,
               extract(year FROM age($1::date, se.nascimento))::integer AS idadeanimal, se.obs AS obsservico)",
              {Hoje()})
        + eAFilial + comOCliente + R"(
        LEFT JOIN davpre_i i ON i.codigo = x.codigo AND i.posicao IS DISTINCT FROM 'C'
        LEFT JOIN estoque e ON e.codigo = i.codprod
        LEFT JOIN embalagem emb ON emb.codigo = i.embalagem
        LEFT JOIN locais l ON l.codigo = e.local
        LEFT JOIN grade g ON g.codigo = i.grade
        LEFT JOIN cor k ON k.codigo = i.cor
        LEFT JOIN estlote lt ON lt.codigo = i.lote
        LEFT JOIN at_planove pl ON pl.codigo = x.planove
        LEFT JOIN at_funario f ON f.codigo = x.vendor
        LEFT JOIN davop op ON op.codigo = x.davop
        LEFT JOIN usuario u ON u.codigo = x.coduser
        LEFT JOIN cliente rep ON rep.codigo = x.reptante
        LEFT JOIN itemse se ON se.codigo = x.itemse
        LEFT JOIN LATERAL (SELECT * FROM entrega WHERE davpre = x.codigo ORDER BY codigo LIMIT 1) ent ON true
        LEFT JOIN cidades cent ON cent.codigo = ent.cidade
        ORDER BY x.ordem_etiq, i.seq)";
}

// Unlike in `davs`, the lines are an inner join, so a quote whose lines all have `posicao` 'C'
// prints nothing. Within a quote the setting decides whether the lines follow `seq` or the
// product's `busca`; the other one then only settles ties.
Sql orcamentos()
{
    // The text breaks off after `e.nome ||`, so the package's description has to be the very next
    // piece.
    return "SELECT" + Sql(colunasDoCliente) + R"(
               x.codigo, x.emissao, x.dtvalid, x.planove, pl.nome AS descplano, x.funario, f.nome AS vendornome, x.obs,
               x.npedido, x.descacres, x.total, i.codprod, i.eanemb AS ean, e.descresumo,
               coalesce(nullif(i.unemb, ''), e.un) AS un, e.local, e.codaux1, e.codaux2, e.codaux3, e.varcompra,
               l.nome AS desclocal, i.quant, i.unitario, i.descacres AS descacres_item, x.useratu, u.nome AS nomeuser,
               e.nome ||)"
        + descricaoDaEmbalagem("i.eanemb") + "AS descitem" + eAFilial + comOCliente + R"(
        JOIN at_orcpedi i ON i.codigo = x.codigo AND i.posicao IS DISTINCT FROM 'C'
        LEFT JOIN estoque e ON e.codigo = i.codprod
        LEFT JOIN locais l ON l.codigo = e.local
        LEFT JOIN at_planove pl ON pl.codigo = x.planove
        LEFT JOIN at_funario f ON f.codigo = x.funario
        LEFT JOIN usuario u ON u.codigo = x.useratu
        ORDER BY x.ordem_etiq,)"
        + (ConfigLigada("AtOdernarItensOrcamento") ? "i.seq, e.busca" : "e.busca, e.codigo, i.seq");
}

// The partner here is the supplier `f`, so the customer's joins are left out, while `fab` is the
// maker of each product. Quantity, cost and factor are given as stored, without converting one by
// the other. An order without lines keeps one row with the product's columns null.
Sql pedidosDeCompra()
{
    return Sql(R"(
        SELECT x.codigo, x.emissao, x.fornec, f.nome AS fornecnome, x.entrega, x.total, x.observ AS obs, i.codprod,
               e.nome AS descricaoitem, e.descresumo, e.un, e.codaux1, e.codaux2, e.codaux3, i.quant, i.custo, i.fator,
               e.fabric AS codfabric, fab.nome AS fabricante)")
        + eAFilial + R"(
        LEFT JOIN cliente f ON f.codigo = x.fornec
        LEFT JOIN ipedido i ON i.codigo = x.codigo
        LEFT JOIN estoque e ON e.codigo = i.codprod
        LEFT JOIN cliente fab ON fab.codigo = e.fabric
        ORDER BY x.ordem_etiq, e.busca, i.id)";
}

// Adds up the 'CS' postings of each product into one line and turns the sign round: postings of -5
// and 2 print as 3. A product that comes to 0 is still listed. Postings without a price are left
// out, and where prices differ the highest is shown. The joined texts such as `rota` are null when
// either part is. A consignment without postings still gives one row.
Sql consignacoes()
{
    return Sql(R"(
        SELECT x.codigo, x.data, x.valor, x.posicao, x.resp AS cliente, c.nome, c.fantasia, c.cpfcgc, c.inscestrg,
               concat_ws(' ', c.endereco, nullif(c.numero, 0)) AS endereco, c.bairro, c.cep, c.complem,
               cit.nome AS cidade, cit.uf, c.dtultvnd, c.fone1, c.fone2, c.fax, c.email,
               rota.codigo || '.' || rota.nome AS rota, o.obs AS obs_rota, x.obs AS obs_consig,
               f.codigo || '.' || f.nome AS vendedor, r.codprod, e.nome AS descricao, e.descresumo, e.un, r.unitario,
               r.quant)")
        + eAFilial + comOCliente + R"(
        LEFT JOIN at_rota rota ON rota.codigo = c.at_rota
        LEFT JOIN obs o ON o.codigo = rota.obs
        LEFT JOIN at_funario f ON f.codigo = c.at_funario
        LEFT JOIN LATERAL (SELECT codigo AS codprod, max(unitario) AS unitario, -sum(quant) AS quant FROM razaloja
                           WHERE processo = x.codigo::text AND movto = 'CS' AND unitario IS NOT NULL
                           GROUP BY codigo) r ON true
        LEFT JOIN estoque e ON e.codigo = r.codprod
        ORDER BY x.ordem_etiq, e.busca, r.codprod)";
}

// An instalment, either reckoned from the plan or read from a title. One that does not exist is an
// empty optional, not a `Parcela` of zeros.
struct Parcela {
    int numero;
    QDate vencto;
    Currency valor;
};

/// Its three columns, with that ending to their names; empty ones for an instalment that there is not.
Sql colunasDaParcela(const QString& sufixo, const std::optional<Parcela>& parcela)
{
    // `arg` replaces each %1 and leaves `$1` to `$3` as parameters: the suffix "_plano2" gives
    // `parcela_plano2`, `vencto_plano2` and `valor_plano2`. The casts give the columns their types
    // even when the values are null.
    const QString colunas =
        QString(", $1::integer AS parcela%1, $2::date AS vencto%1, $3::numeric AS valor%1").arg(sufixo);
    // The columns stay, with nulls, so a layout that names them still finds them.
    if (!parcela)
        return Sql(colunas, {std::nullopt, std::nullopt, std::nullopt});
    return Sql(colunas, {parcela->numero, parcela->vencto, parcela->valor});
}

/// When each instalment falls due, by its number. What was paid down by cheque or card has numbers of its own.
QMap<int, QDate> vencimentosDe(const Resultado& titulos)
{
    QMap<int, QDate> vencimentos;
    // Titles with `emcarteira` go last so that they overwrite the others of the same number. If
    // number 1 exists in both groups, due on the 5th and, in `emcarteira`, on the 30th, the 30th
    // stays. Within a group the later title in the list wins.
    for (const bool emCarteira : {false, true}) {
        for (const Linha& titulo : titulos) {
            if (titulo["emcarteira"].logico() == emCarteira)
                vencimentos[titulo["parcela"].inteiro()] = titulo["vencto"].data();
        }
    }
    return vencimentos;
}

// The `_plano` columns, as the sale was agreed. They run from 1 to the largest of 1, the sale's
// own number of instalments and the plan's, and those beyond the sale's number are empty.
// `_plano1` therefore exists even for free goods, where `vezes` is 0.
Sql colunasDoPlano(const Linha& venda, const QMap<int, QDate>& vencimentos)
{
    // Nobody owes free goods.
    const int vezes = venda["bonificacao"].logico() ? 0 : std::max(1, venda["parcela"].inteiro());
    const Currency aPrazo = venda["valor"].valor() - venda["entrada"].valor();
    // With `vezes` 0 the divisor must still be 1.
    const Currency prestacao = RoundToCurr(2, aPrazo / std::max(1, vezes));
    Sql colunas;
    for (int i = 1; i <= std::max({1, vezes, venda["nparcelas"].inteiro()}); ++i) {
        // Used only when no title has this number. From a base of 10 March, with `diasprazo` 30
        // and `ndiasparc` 30, the third instalment falls 90 days later, on 8 June.
        const QDate previsto =
            venda["base"].data().addDays(venda["diasprazo"].inteiro() + (i - 1) * venda["ndiasparc"].inteiro());
        // The last instalment takes what rounding left over, so that they add up to `aPrazo`:
        // 100.00 in 3 gives 33.33, 33.33 and 33.34. A single one takes the whole amount. Past
        // `vezes` this value is reckoned too but not used.
        const Parcela parcela{.numero = i,
                              .vencto = vencimentos.value(i, previsto),
                              .valor = i < vezes ? prestacao : Currency(aPrazo - prestacao * (vezes - 1))};
        colunas += colunasDaParcela(QString("_plano%1").arg(i), i <= vezes ? std::optional(parcela) : std::nullopt);
    }
    return colunas;
}

// Two sets of columns for one sale: those of the plan, with `_plano` in their names, and those of
// the titles that exist, with a bare number.
Sql colunasDasParcelas(Banco& banco, int codigo)
{
    // Both queries go in one call, and their results come back by position: 0 is the sale with its
    // plan, 1 its titles. Due dates count from the delivery date if there is one, otherwise from
    // the sale's. The order by number and then `codigo` fixes both the numbering below and which
    // title wins in `vencimentosDe`.
    const std::vector<Resultado> lidos = banco.AbreVarias({{R"(
        SELECT coalesce(p.dtentrega, v.data) AS base, v.valor, p.tipo = 'B' AS bonificacao, p.parcela, p.entrada,
               pl.diasprazo, pl.nparcelas, pl.ndiasparc
        FROM venda v LEFT JOIN at_pedido p ON p.codigo = v.codigo LEFT JOIN at_planove pl ON pl.codigo = p.planove
        WHERE v.codigo = $1)",
                                                            {codigo}},
                                                           {R"(
        SELECT r.parcela, r.vencto, r.valor, especie_do_titulo(r) = 'CC' AS emcarteira
        FROM venda v JOIN receber r ON r.processo = v.codigo AND r.resp = v.resp
        WHERE v.codigo = $1 AND titulo_de_venda(r) AND r.posicao <> 'CA' ORDER BY r.parcela, r.codigo)",
                                                            {codigo}}});
    Sql colunas = lidos[0].vazio() ? Sql() : colunasDoPlano(lidos[0][0], vencimentosDe(lidos[1]));
    int ordem = 0;
    for (const Linha& titulo : lidos[1]) {
        // The name takes the title's place in the list, not its instalment number, which may
        // repeat: titles numbered 1, 1 and 2 become `parcela1`, `parcela2` and `parcela3`, holding
        // 1, 1 and 2. This keeps the column names distinct.
        colunas +=
            colunasDaParcela(QString::number(++ordem),
                             Parcela{titulo["parcela"].inteiro(), titulo["vencto"].data(), titulo["valor"].valor()});
    }
    return colunas;
}

// One row for each line of the sales in `netiq`, or a single one for a sale without lines. The
// instalments are those of `primeira`, put in as constants that are the same in each row.
Sql vendas(Banco& banco, int primeira)
{
    // Quantities print without their sign and in packages, with the price scaled the other way:
    // -24 at 2.00 with factor 12 prints as 2 at 24.00. `parcela` is 0 for type 'B', in step with
    // `colunasDoPlano`. The laterals `pg` and `emb` are aggregates and have one row each, so they
    // neither drop nor multiply lines. This text ends in a comma and needs a column next.
    Sql consulta = R"(
        SELECT x.codoff AS codigo, p.dtentrega, p.tipo AS natureza,
               CASE WHEN x.cancelado IS NULL THEN p.posicao ELSE 'C' END AS posicao, c.at_rota AS codrota, rota.nome AS nomerota,
               x.resp AS cliente, c.nome, c.fantasia, concat_ws(' - ', c.endereco, nullif(c.numero, 0)) AS endereco,
               (SELECT d.obs FROM fc_ecfops o JOIN dav d ON d.ecfcod = o.ecfcod AND d.ecfcoo = o.coo
                WHERE o.codvnd = x.codigo ORDER BY d.codigo LIMIT 1) AS davobs,
               c.complem AS complemento, c.referencia, c.bairro, cit.nome AS cidade, cit.uf AS estado, c.cep,
               c.inscestrg, c.cpfcgc, c.fone1, c.fone2, c.fax, c.email, c.ordembarque, p.reptante,
               rep.nome AS reptante_nome, p.funario AS vendedor, f.nome AS vendedornome,
               coalesce(lt.nome, '') AS lotenome, coalesce(to_char(lt.dtvalid, 'DD.MM.YYYY'), '') AS lotedtvalid,
               x.data, x.valor, x.descacres, pl.nome AS planovenda,
               CASE WHEN p.tipo = 'B' THEN 0 ELSE p.parcela END AS parcela, pl.diasprazo, pl.nparcelas, pl.ndiasparc,
               p.entrada, r.codigo AS codprod, e.codaux1, e.codaux2, e.codaux3, e.varcompra,
               coalesce(nullif(r.unemb, ''), e.un) AS un, e.pesol, e.pesob, abs(r.quant) / emb.fator AS quant,
               r.custo AS customov, e.custo, r.unitario * emb.fator AS unitario, r.descacres AS descacresitem,
               r.info AS volume, left(x.obs, 5000) AS obs, left(p.obsnf, 5000) AS obsnf, p.pagtodn, p.pagtoch,
               p.pagtocc, p.pagtobo, p.pagtoct, p.pagtocr, l.nome AS local, pg.*,)";
    if (tConfig::EstEmbalagemPorItem())
        consulta += "coalesce(emb.ean, '') AS eanemb, e.nome ||" + descricaoDaEmbalagem("emb.ean");
    else
        consulta += "e.nome";
    // Completes the expression that either branch above left open. `tam.nome` is '' and not null
    // for a product without sizes, as a null would erase the description.
    consulta += "|| tam.nome AS descricaoitem";
    // The instalment columns may be no text at all; each begins with its own comma, as `eAFilial`
    // does, so the list stays valid either way. They are read here, while the query is being put
    // together, on the same `banco` and so within the transaction that `DadosDoLayout` holds open.
    return consulta + colunasDasParcelas(banco, primeira) + eAFilial + comOCliente + R"(
        LEFT JOIN at_pedido p ON p.codigo = x.codigo
        LEFT JOIN at_rota rota ON rota.codigo = c.at_rota
        LEFT JOIN cliente rep ON rep.codigo = p.reptante
        LEFT JOIN at_funario f ON f.codigo = p.funario
        LEFT JOIN at_planove pl ON pl.codigo = p.planove
        CROSS JOIN LATERAL (
            SELECT sum(valor) FILTER (WHERE especie = 'DN') AS valordn, sum(valor) FILTER (WHERE especie = 'CH') AS valorch,
                   sum(valor) FILTER (WHERE especie = 'CC') AS valorcc, sum(valor) FILTER (WHERE especie = 'BO') AS valorbo,
                   sum(valor) FILTER (WHERE especie = 'CT') AS valorct, sum(valor) FILTER (WHERE especie = 'CR') AS valorcr
            FROM at_pedpg WHERE codigo = x.codigo) pg
        LEFT JOIN linhas_da_venda(x.codigo) r ON true
        CROSS JOIN LATERAL (SELECT fator_da_embalagem(r.fatorve) AS fator, max(eanemb) AS ean
                            FROM razaloja_emb WHERE razaloja = r.chavepri) emb
        LEFT JOIN grade g ON g.codigo = r.grade
        LEFT JOIN cor k ON k.codigo = r.cor
        CROSS JOIN LATERAL (SELECT CASE WHEN r.grade > 0 THEN format(' [%s/%s]', g.nome, k.nome) ELSE '' END AS nome) tam
        LEFT JOIN estoque e ON e.codigo = r.codigo
        LEFT JOIN estlote lt ON lt.codigo = r.lote
        LEFT JOIN locais l ON l.codigo = e.local
        ORDER BY x.ordem_etiq, e.busca, r.chavepri)";
}

} // namespace

// `primeiro` matters only for a sale; the others take their documents from `netiq` alone.
Sql ConsultaDoDocumento(Banco& banco, const QString& fonte, int primeiro)
{
    using namespace FonteDoLayout;
    // Holds the functions and not their queries, because the table is built once, while today's
    // date and the settings must be read anew for each print.
    static const QHash<QString, Sql (*)()> consultas{
        {entrega, entregas},     {expedicao, expedicoes},           {movimentacao, movimentacoes}, {dav, davs},
        {orcamento, orcamentos}, {pedidoDeCompra, pedidosDeCompra}, {consignacao, consignacoes}};
    if (fonte == venda)
        return vendas(banco, primeiro);
    // Looking up an unknown source would give a null function pointer, and the call below would
    // then crash. Sources that `etiq_MontaSQL` answers itself, such as customers and credits, also
    // end here if passed in.
    if (!consultas.contains(fonte))
        throw Erro("Tipo desconhecido: '" + fonte + "'");
    return consultas[fonte]();
}
