/*
 * Works out which goods of the cited notes are already back in stock, so that a return doesn't
 * bring them in twice. MercadoriasDeVolta compares, product by product, what the notes state with
 * what their sales still have and what other returns have documented. JaVoltouComAVenda spreads
 * the undocumented part over the sizes of a return about to be entered, and lets the operator
 * overrule it. DocumentoQueTrouxe starts from a single sale instead and finds the document that
 * brought its goods in and still keeps them there.
 */
#include "sales/MercadoriaDeVolta.h"

#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Operador.h"
#include "platform/Formatos.h"
#include "sales/Devolucao.h"
#include "stock/NomesDeProdutos.h"

// Balances by product: `declarada` is what the invoices state plus what left under sales without
// one, `ficou` what the sales still hold. Ten invoiced, three back and none documented give
// least(10, 10) - 7 - 0 = 3 in `semnota`. Had the invoice stated 12, least(12, 10) would still
// give 3, as no more can be back than left. `arredondado` forgives 0.00005 of a package per
// invoice line: two units of a package of three are 0.6667, or 2.0001 units, and the tolerance of
// 0.00015 hides that difference.
QList<MercadoriaDeVolta> MercadoriasDeVolta(Banco& banco, const NotasCitadas& notas, int movimento)
{
    // Only goods that came back or lost a line count, since other items may have been typed in the invoice. Sums are
    // compared, as the sales' lines are invoiced together, less what a quantity in packages loses to its four decimals.
    // What a movement documented without leaving it in stock has a counter-posting, or was reversed under an NF-e that
    // stands; of a customer's own NF-e it is what wasn't posted.
    const Resultado produtos = banco.AbreSQL(Sql(R"(
        WITH citada AS (SELECT codvnd, bool_or(codnf IS NOT NULL) AS nfe FROM vendas_citadas($1, $2) GROUP BY codvnd),
        vendido AS (
            SELECT r.codigo, r.grade, r.cor, c.nfe, greatest(-r.quant, 0) AS saiu,
                   CASE WHEN linha_de_venda(r) AND v.cancelado IS NULL THEN -r.quant ELSE 0 END AS valida,)")
                                             + DevolvidoDoMovimento("c.codvnd", "r.chavepri")
                                             + Sql(R"(AS devolvida
            FROM citada c JOIN razaloja r ON r.processo = c.codvnd::text AND r.movto IN ('VE', 'VE-')
            LEFT JOIN venda v ON v.codigo = c.codvnd),
        devolucao AS (SELECT * FROM devolucoes_das_vendas(ARRAY(SELECT codvnd FROM citada))),
        documentado AS (
            SELECT codigo, grade, cor, sum(quant) AS quant
            FROM (SELECT r.codigo, r.grade, r.cor, abs(r.quant) AS quant
                  FROM devolucao d JOIN razaloja r ON r.processo = d.movimento::text
                  WHERE d.movimento <> $3
                    AND (r.movto = 'MI' AND r.info = 'TRANSF'
                         OR r.movto = 'XX' AND r.quant > 0
                            AND EXISTS (SELECT FROM usp_NfVinculada(d.movimento, 'M') WHERE nfe_sit = 'A'))
                  UNION ALL SELECT i.codprod, 0, 0, round(i.quant * fator_da_embalagem(i.fator), 4)
                            FROM devolucao d JOIN icompra i ON i.codigo = d.compra
                  UNION ALL SELECT r.codigo, 0, 0, -r.quant
                            FROM devolucao d JOIN razaloja r ON r.info = d.compra::text AND r.movto = 'CO') parcela
            GROUP BY codigo, grade, cor)
        SELECT v.codigo, v.grade, v.cor, concat(' [', t.nome, '/', k.nome, ']') AS tamanho, q.declarada, v.ficou, n.cupom,
               CASE WHEN q.declarada - coalesce(n.arredondado, 0) > v.ficou + q.documentada
                    THEN least(q.declarada, v.saiu) - v.ficou - q.documentada ELSE 0 END AS semnota,
               v.voltou - coalesce(g.quant, 0) AS semnotanagrade
        FROM (SELECT codigo, grade, cor, sum(saiu - valida + devolvida) AS voltou, sum(sum(saiu)) OVER produto AS saiu,
                     sum(sum(CASE WHEN nfe THEN 0 ELSE saiu END)) OVER produto AS nanfce,
                     sum(sum(valida - devolvida)) OVER produto AS ficou
              FROM vendido GROUP BY codigo, grade, cor WINDOW produto AS (PARTITION BY codigo)) v
        LEFT JOIN (SELECT i.codprod, sum(i.quant * f.fator) AS quant, sum(0.00005 * f.fator) AS arredondado,
                          bool_or(i.cfop IN (5929, 6929)) AS cupom
                   FROM fc_nfi i CROSS JOIN fator_do_item(i.fatorean, i.codprod, i.eannf) f
                   WHERE i.codigo IN (SELECT codnf FROM vendas_citadas($1, $2)) GROUP BY i.codprod) n
               ON n.codprod = v.codigo
        LEFT JOIN (SELECT codigo, sum(quant) AS quant FROM documentado GROUP BY codigo) d ON d.codigo = v.codigo
        LEFT JOIN documentado g ON (g.codigo, g.grade, g.cor) = (v.codigo, v.grade, v.cor)
        LEFT JOIN grade t ON t.codigo = v.grade LEFT JOIN cor k ON k.codigo = v.cor
        CROSS JOIN LATERAL (SELECT coalesce(n.quant, 0) + v.nanfce AS declarada,
                                   coalesce(d.quant, 0) AS documentada) q
        WHERE v.voltou > 0 AND q.declarada - coalesce(n.arredondado, 0) > v.ficou ORDER BY v.codigo, v.grade, v.cor)",
                                                   {notas.nota, notas.chaves, movimento}));
    QList<MercadoriaDeVolta> voltaram;
    // A product has a row for each size and colour with goods back. `declarada`, `ficou` and
    // `semNota` belong to the whole product and repeat on those rows, so they mustn't be added up.
    for (const Linha& produto : produtos) {
        const int grade = produto["grade"].inteiro();
        // concat skips nulls, so a product without a size would still get " [/]" from the query;
        // the text is used only for a real `grade`.
        voltaram << MercadoriaDeVolta{.produto = {produto["codigo"].inteiro(), grade, produto["cor"].inteiro()},
                                      .tamanho =
                                          grade > 0 && tConfig::EstGradeCor() ? produto["tamanho"].texto() : QString(),
                                      .declarada = produto["declarada"].valor(),
                                      .ficou = produto["ficou"].valor(),
                                      .semNota = produto["semnota"].valor(),
                                      .semNotaNaGrade = produto["semnotanagrade"].valor(),
                                      .cupom = produto["cupom"].logico()};
    }
    return voltaram;
}

// Gives each size the smallest of three limits and asks the operator only when something remains.
// The answer may cover just a part of `aEntrar`. That map is a copy, so reading an absent key with
// operator[] adds it here and not in the caller's.
QuantNaGrade JaVoltouComAVenda(Banco& banco, const NotasCitadas& notas, QuantNaGrade aEntrar, int movimento)
{
    QuantNaGrade jaVoltou;
    QHash<int, Currency> doProduto;
    QHash<int, QString> quantidades;
    for (const MercadoriaDeVolta& item : MercadoriasDeVolta(banco, notas, movimento)) {
        const int codigo = item.produto.codigo;
        // `semNota` is shared by the product's sizes, so what the earlier ones took comes off
        // first. With `semNota` 3 and two sizes that each have 2 back and 2 entering, the first
        // gets min(3, 2, 2) = 2 and the second min(3 - 2, 2, 2) = 1. Without `doProduto` both
        // would get 2, one more than is undocumented.
        const Currency quant = std::min({item.semNota - doProduto[codigo], item.semNotaNaGrade, aEntrar[item.produto]});
        if (quant <= 0)
            continue;
        jaVoltou[item.produto] = quant;
        doProduto[codigo] += quant;
        quantidades[codigo] += (quantidades[codigo].isEmpty() ? "" : ", ") + CurrToStr(quant) + item.tamanho;
    }
    // With nothing back yet, the && stops before the dialog and the empty map is the answer.
    const bool entra = !jaVoltou.empty()
        && PerguntaDefNao(
            "Esta mercadoria já voltou ao estoque com o pedido ou a venda da nota:"
            + est_NomesDeProdutos(banco, quantidades.keys(), quantidades)
            + "\n\nA NF-e da devolução não depende da resposta.\nLançar a mercadoria outra vez no estoque? "
              "Se ela só voltou agora, responda Sim.");
    // A yes drops the whole deduction, for all the products at once.
    return entra ? QuantNaGrade() : jaVoltou;
}

// Keeps the sale's returns whose ledger rows for the wanted goods still add up to more than zero,
// so a document whose goods were taken out again is passed over. The lowest movement number wins;
// PostgreSQL sorts nulls last, so a purchase is named only when no internal movement qualifies.
std::optional<DocumentoDeVolta> DocumentoQueTrouxe(Banco& banco, int venda, const QList<ProdutoNaGrade>& produtos)
{
    // unnest pairs the three lists by position, so they must be filled together. If they stay
    // empty, the cardinality test brings in the sale's own lines instead.
    QList<int> codigos, grades, cores;
    for (const ProdutoNaGrade& produto : produtos) {
        codigos << produto.codigo;
        grades << produto.grade;
        cores << produto.cor;
    }
    // The note's number is `refcia` without its first three characters and the zeros that follow:
    // "001000457" becomes "457".
    const auto documento = banco.linha(
        R"(SELECT d.movimento, ltrim(substr(c.refcia, 4), '0') AS nota
           FROM devolucoes_das_vendas(ARRAY[$1::integer]) d LEFT JOIN compra c ON c.codigo = d.compra
           CROSS JOIN LATERAL (SELECT * FROM razaloja WHERE processo = d.movimento::text AND movto = 'MI'
                               UNION ALL SELECT * FROM razaloja WHERE info = d.compra::text AND movto = 'CO') r
           WHERE (r.codigo, r.grade, r.cor) IN (SELECT * FROM unnest($2::integer[], $3::integer[], $4::integer[])
                                                UNION SELECT codigo, grade, cor FROM linhas_da_venda($1)
                                                      WHERE cardinality($2::integer[]) = 0)
           GROUP BY d.movimento, c.codigo HAVING sum(r.quant) > 0 ORDER BY d.movimento, c.codigo LIMIT 1)",
        {venda, codigos, grades, cores});
    if (!documento)
        return {};
    const Linha& linha = *documento;
    // A row without a movement comes from a purchase, so the customer's note is the document to
    // name.
    if (linha["movimento"].nulo())
        return DocumentoDeVolta{.nome = "A NF-e nº " + linha["nota"].texto() + " do cliente, lançada em Compras,",
                                .antes = "retire-a do estoque",
                                .onde = Caminho::balanco};
    return DocumentoDeVolta{.nome = "A Movimentação Interna nº " + linha["movimento"].texto(),
                            .antes = "autorize a NF-e dela e estorne os itens",
                            .onde = Caminho::abrirMovimentacaoInterna + ", F3"};
}
