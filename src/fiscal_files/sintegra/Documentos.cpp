/*
 * Writes the invoices, their items, the freight documents and the list of products. r50 reads the
 * booked totals of purchases and then of our own invoices, and adds each party to the accountant's
 * list. r54 goes over the items of the same two groups, which itemDeCompra and itemDeNota bring to
 * a common form for escreveItem. r75 has to be called after all the records that mention products,
 * for it describes the ones that incItem has gathered by then.
 */
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/CodigosDaNota.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "fiscal_files/escrituracao/Carga.h"
#include "fiscal_files/sintegra/Arquivo.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

namespace {

// These two lists divide the book of entries: the first goes to records 50 and 54, the second to
// record 70. A kind in neither list is not written by these queries.
const QStringList especiesDeCompra = {"NF", "01", "1B", "04", "06", "21", "22", modeloNFe};
const QStringList especiesDeTransporte = {"07", "08", "8B", "09", "10", "11", "26", "27", "57"};

QString modeloDe(const QString& especie)
{
    return especie == "NF" || especie == "1B" ? "01" : especie;
}

/// Takes the rows of a book, each with the party's `resp` and, where the document says it, state, and gives them by
/// booking, CFOP and rate.
Sql comPessoa(const Sql& livro)
{
    // The inner query adds up the lines that share booking, CFOP and rate, so two lines at 18%
    // under one CFOP become a single record. The party is joined afterwards with LEFT JOIN, so a
    // booking is kept even if its party or city is not found. The state on the document wins over
    // that of the party's city. The site is filled in for purchases only.
    return R"(SELECT d.*, r.cpfcgc, r.inscestrg, r.nome, r.endereco, nullif(r.numero, 0) AS nendereco, r.complem, r.cep,
                     r.bairro, r.fone1, r.fax, r.email, CASE d.emitente WHEN 'T' THEN r.site END AS url,
                     m.nome AS cidade, m.uf, m.ibge, coalesce(nullif(trim(d.ufnanota), ''), m.uf) AS ufdodocumento
              FROM (SELECT codigo, emitente, resp, ufnanota, emissao, especie, serie, numero, codfisco, aliq, sum(basecalc) AS basecalc,
                           sum(tributado) AS tributado, sum(isento) AS isento, sum(outros) AS outros, sum(ipi) AS ipi
                    FROM ()"
        + livro + R"() l GROUP BY 1, 2, 3, 4, 5, 6, 7, 8, 9, 10) d
              LEFT JOIN cliente r ON r.codigo = d.resp
              LEFT JOIN cidades m ON m.codigo = r.municipio
              ORDER BY d.emissao, d.codigo, d.codfisco, d.aliq)";
}

Currency totalDe(const Linha& linha)
{
    // Others enter with their sign, even when their own field will be written as zero through
    // OutrosDe.
    return linha["basecalc"].valor() + linha["isento"].valor() + linha["outros"].valor();
}

void escreveDocumento(ArquivoSintegra& arquivo, const Linha& linha)
{
    const QString cpfCgc = linha["cpfcgc"].texto();
    RegistroSintegra registro("50");
    // Only a CNPJ, with its 14 digits, takes the registered inscription. For the rest the empty
    // text makes fInscEst write "ISENTO".
    registro.fCpfCgc(cpfCgc).fInscEst(soNumero(cpfCgc).size() == 14 ? linha["inscestrg"].texto() : QString());
    registro.fData(linha["emissao"].data()).texto(2, linha["ufdodocumento"].texto());
    registro.texto(2, modeloDe(linha["especie"].texto().trimmed())).texto(3, linha["serie"].texto());
    registro.documento(linha["numero"].inteiro()).numero(4, linha["codfisco"].inteiro());
    // The IPI is kept apart from the three book amounts, so it is added here to reach the
    // document's total.
    registro.texto(1, linha["emitente"].texto()).valor(13, totalDe(linha) + linha["ipi"].valor());
    registro.valor(13, linha["basecalc"].valor()).valor(13, linha["tributado"].valor());
    registro.valor(13, linha["isento"].valor()).valor(13, OutrosDe(linha)).valor(4, linha["aliq"].valor());
    arquivo.escreve(registro.texto(1, "N"));
    // A party appears once in that list, however many records it has here.
    arquivo.wProSoft(linha);
}

/// What record 54 works out differently for purchases and for our own invoices.
struct ItemDeDocumento {
    QString cst;
    // When false, both the base and the rate go out as zero, whatever the row holds.
    bool tributado = false;
    // Already multiplied by the packaging factor.
    Currency quant;
    Currency valor;
    // An amount, not a percentage.
    Currency desconto;
    Currency ipi;
};

void escreveItem(ArquivoSintegra& arquivo, const Linha& linha, const ItemDeDocumento& item)
{
    RegistroSintegra registro("54");
    registro.fCpfCgc(linha["cpfcgc"].texto()).texto(2, modeloDe(linha["especie"].texto().trimmed()));
    registro.texto(3, linha["serie"].texto()).documento(linha["numero"].inteiro()).numero(4, linha["cfop"].inteiro());
    registro.texto(3, item.cst)
        .numero(3, linha["item"].inteiro())
        .texto(14, arquivo.incItem(linha["codprod"].inteiro()));
    registro.quant(11, item.quant).valor(12, item.valor).valor(12, item.desconto);
    // The base and the rate at the end follow the same flag, so the record cannot show one without
    // regard to the other.
    registro.valor(12, item.tributado ? linha["basecalc"].valor() : 0).valor(12, 0).valor(12, item.ipi);
    arquivo.escreve(registro.valor(4, item.tributado ? linha["icms"].valor() : 0));
}

ItemDeDocumento itemDeCompra(const Linha& linha)
{
    // As it was booked, whatever the store's regime is by now.
    const Codre codRe = Codre(StrToInt2(linha["codre"].texto().trimmed()));
    // The number comes from text and is cast to the enum unchecked, so the range is tested before
    // anything relies on it. The message names the document and the product to look for.
    if (codRe < Codre::Tributado || codRe > Codre::Outros)
        AbortaComMsg("Operação de tributação nos itens (Cód.RE) desconhecido.\nDocumento: " + linha["numero"].texto()
                     + "\nCódigo do item: " + linha["codprod"].texto());

    // A row imported from the supplier's XML keeps the invoice's own amounts.
    const auto daNotaOu = [&](const char* coluna, const Fracao& calculado) {
        // Only null leads to the calculation; an amount of zero from the invoice is kept.
        return linha[coluna].nulo() ? RoundToCurr(2, calculado) : linha[coluna].valor();
    };
    const Currency quant = linha["quant"].valor();
    // Without amounts from the invoice, 10 units at 2.50 with a 4% discount give 25.00 and 1.00.
    // With 0.60 in fc_descrateio the operation is 24.60, and an IPI of 5% on it is 1.23.
    const Currency valor = daNotaOu("vprod_nf", quant * linha["unitario"].valor());
    const Currency desconto = daNotaOu("vdesc_nf", valor * linha["desconto"].valor() / 100);
    const Currency vl_Opr = valor - desconto + linha["fc_descrateio"].valor();
    const Currency vIpi = linha["vipi"].valor();
    return {.cst = Escrit_CstDeEntrada(linha["cst"].texto().trimmed(), codRe, StrToInt2(linha["crt"].texto())),
            .tributado = codRe == Codre::Tributado,
            .quant = quant * linha["fator"].valor(),
            .valor = valor,
            .desconto = desconto,
            .ipi = vIpi > 0 ? vIpi : RoundToCurr(2, vl_Opr * linha["ipi"].valor() / 100)};
}

ItemDeDocumento itemDeNota(const Linha& linha)
{
    const QString cst = linha["cst"].texto();
    // The store's regime may be another by now.
    const int gravado = StrToInt2(linha["crt"].texto());
    // A recorded regime from 1 to 3 is trusted as it stands, so 2 is not "simples" even if the
    // store is at 1 today. Just a missing or different number falls back on the current store.
    const bool simples = (gravado >= 1 && gravado <= 3 ? gravado : PegaFilialAtual().enquadFisco) == 1;
    // As in the book, a rate beside an empty base has only served the substitution.
    return {.cst = cst,
            .tributado = !fisco_IsentoDeIcms(cst.trimmed(), simples) && !fisco_SemIcmsProprio(cst.trimmed(), simples)
                && linha["basecalc"].valor() > 0,
            .quant = linha["quant"].valor() * linha["fator"].valor(),
            .valor = RoundToCurr(2, linha["quant"].valor() * linha["unitario"].valor()),
            .desconto = linha["descto"].valor(),
            .ipi = linha["vipi"].valor()};
}

} // namespace

void r50(ArquivoSintegra& arquivo)
{
    // Gives the same columns as the query for our own invoices, so that comPessoa can take either.
    // The date of entry fills the emission column, and is the one written for purchases. The join
    // with the supplier adds no column, but leaves out a booking whose supplier is not registered.
    const Sql entradas(R"(
        SELECT l.codigo, 'T' AS emitente, l.resp, '' AS ufnanota, l.dtentrada AS emissao, l.especie, c.serie, l.numero,
               i.codfisco, i.aliq, i.basecalc, i.tributado, i.isento, i.outros, i.ipi
        FROM fc_rege l
        JOIN fc_regei i ON i.codigo = l.codigo
        JOIN compra c ON c.codigo = l.codvinculado
        JOIN cliente fornecedor ON fornecedor.codigo = l.resp
        WHERE l.posicao = 'F' AND l.codfil = $1 AND l.dtentrada >= $2 AND l.dtentrada < $3 AND l.especie = ANY($4))",
                       arquivo.lojaEPeriodo({especiesDeCompra}));
    // Series ECF stays out, as r60 writes those. The invoice must be final, must not be of model
    // 02 and must not be among those listed by usp_NfeDeEnsaio; r54 repeats these tests so that
    // its items belong to invoices found here.
    const Sql saidas(R"(
        SELECT l.codigo, 'P' AS emitente, l.resp, n.uf AS ufnanota, l.dtemissao::date AS emissao, l.especie, l.serie, l.numero,
               i.codfisco, i.aliq, i.basecalc, i.tributado, i.isento, i.outros, i.ipi
        FROM fc_regs l
        JOIN fc_regsi i ON i.codigo = l.codigo
        JOIN fc_nf n ON n.codigo = l.codvinculado AND n.posicao = 'F' AND n.modelo <> '02'
        WHERE l.posicao = 'F' AND l.serie <> 'ECF' AND l.codfil = $1 AND l.dtemissao >= $2 AND l.dtemissao < $3
          AND l.codvinculado > 0 -- an NFC-e has none
          AND n.codigo NOT IN (SELECT codigo FROM usp_NfeDeEnsaio($1)))",
                     arquivo.lojaEPeriodo());
    for (const Sql& livro : {entradas, saidas})
        arquivo.percorre(comPessoa(livro), [&](const Linha& linha) { escreveDocumento(arquivo, linha); });
}

void r54(ArquivoSintegra& arquivo)
{
    // Items are numbered from 1 within each purchase by row_number, so gaps in seq do not reach
    // the file. The kind is taken from the start of refcia, while the filter uses the one in the
    // book.
    const Sql deCompras(R"(
        SELECT r.cpfcgc, left(c.refcia, 2) AS especie, c.serie, l.numero, i.cfop_dest AS cfop, i.codprod, i.codre,
               i.cst, c.crt, row_number() OVER (PARTITION BY c.codigo ORDER BY i.seq) AS item, i.quant,
               fator_da_embalagem(i.fator) AS fator, i.unitario,
               i.desconto, i.vprod_nf, i.vdesc_nf, i.fc_descrateio, i.ipi, i.vipi, i.basecalc, i.icms
        FROM fc_rege l
        JOIN compra c ON c.codigo = l.codvinculado AND c.posicao = 'F'
        JOIN icompra i ON i.codigo = c.codigo
        JOIN cliente r ON r.codigo = c.fornec
        WHERE l.posicao = 'F' AND l.codfil = $1 AND l.dtentrada >= $2 AND l.dtentrada < $3 AND l.especie = ANY($4)
        ORDER BY r.cpfcgc, c.serie, c.refcia, c.codigo, item)",
                        arquivo.lojaEPeriodo({especiesDeCompra}));
    arquivo.percorre(deCompras, [&](const Linha& linha) { escreveItem(arquivo, linha, itemDeCompra(linha)); });

    // The rate is the sum of the ICMS and the FCP: 18 and 2 give 20, written as 2000.
    // fator_do_item runs once for each item and can read its columns because a function in FROM
    // sees the tables before it. It must return a row, or the CROSS JOIN would drop the item.
    const Sql deNotas(R"(
        SELECT r.cpfcgc, l.especie, n.serie, n.numero, n.crt, i.cfop, i.cst, i.codprod,
               row_number() OVER (PARTITION BY n.codigo ORDER BY i.id) AS item, i.quant, i.unitario, i.descto, i.vipi,
               f.fator, i.bicms AS basecalc, i.aicms + i.aliq_fcp AS icms
        FROM fc_regs l
        JOIN fc_nf n ON n.codigo = l.codvinculado AND n.posicao = 'F' AND n.modelo <> '02'
        JOIN fc_nfi i ON i.codigo = n.codigo
        CROSS JOIN fator_do_item(i.fatorean, i.codprod, i.eannf) f
        LEFT JOIN cliente r ON r.codigo = n.resp
        WHERE l.posicao = 'F' AND l.codfil = $1 AND l.dtemissao >= $2 AND l.dtemissao < $3
          AND l.codvinculado > 0
          AND n.codigo NOT IN (SELECT codigo FROM usp_NfeDeEnsaio($1))
        ORDER BY n.codigo, item)",
                      arquivo.lojaEPeriodo());
    arquivo.percorre(deNotas, [&](const Linha& linha) { escreveItem(arquivo, linha, itemDeNota(linha)); });
}

void r70(ArquivoSintegra& arquivo)
{
    // The lines are not added together as in record 50: each line of the booking gives a record of
    // its own. The supplier must be registered, but the city may be missing.
    const Sql fretes(R"(
        SELECT r.cpfcgc, r.inscestrg, m.uf, l.dtentrada, l.especie, l.serie, l.numero, i.codfisco, i.basecalc,
               i.tributado, i.isento, i.outros
        FROM fc_rege l
        JOIN fc_regei i ON i.codigo = l.codigo
        JOIN cliente r ON r.codigo = l.resp
        LEFT JOIN cidades m ON m.codigo = r.municipio
        WHERE l.posicao = 'F' AND l.codfil = $1 AND l.dtentrada >= $2 AND l.dtentrada < $3 AND l.especie = ANY($4)
        ORDER BY l.dtentrada, l.codigo, i.id)",
                     arquivo.lojaEPeriodo({especiesDeTransporte}));
    arquivo.percorre(fretes, [&](const Linha& linha) {
        RegistroSintegra registro("70");
        registro.fCpfCgc(linha["cpfcgc"].texto()).fInscEst(linha["inscestrg"].texto()).fData(linha["dtentrada"].data());
        // The kind goes out as it is, without modeloDe, and the series is cut to one character.
        registro.texto(2, linha["uf"].texto()).texto(2, linha["especie"].texto()).texto(1, linha["serie"].texto());
        registro.brancos(2).documento(linha["numero"].inteiro()).numero(4, linha["codfisco"].inteiro());
        // The total has 13 positions and the amounts after it 14, so the widths cannot be made
        // uniform.
        registro.valor(13, totalDe(linha)).valor(14, linha["basecalc"].valor()).valor(14, linha["tributado"].valor());
        arquivo.escreve(registro.valor(14, linha["isento"].valor()).valor(14, OutrosDe(linha)).texto(2, "0N"));
    });
}

void r75(ArquivoSintegra& arquivo)
{
    // The set has no order of its own, so the query sorts by name and then by code, which keeps
    // the result stable. An empty set gives no rows and so no record 75. A product without a known
    // rate still gets its record, thanks to the LEFT JOIN, but one absent from the store's table
    // does not.
    const Sql produtos = Sql("SELECT e.codigo, e.nome, e.un, e.codncm, a.valor AS aliqicm "
                             "FROM unnest($1::integer[]) usado (codigo) JOIN",
                             {arquivo.produtos.values()})
        + SqlTabelaEstoqueFilial()
        + "e USING (codigo) LEFT JOIN aliquota a ON a.codigo = e.aliquota ORDER BY e.nome, e.codigo";
    arquivo.percorre(produtos, [&](const Linha& produto) {
        RegistroSintegra registro("75");
        // The description is declared valid for the whole period of the file, from its first day
        // to its last.
        registro.fData(arquivo.opcoes.inicio).fData(arquivo.opcoes.fim).texto(14, produto["codigo"].texto());
        registro.texto(8, produto["codncm"].texto()).texto(53, produto["nome"].texto()).texto(6, produto["un"].texto());
        arquivo.escreve(registro.valor(5, 0).valor(4, produto["aliqicm"].valor()).valor(5, 0).valor(13, 0));
    });
}
