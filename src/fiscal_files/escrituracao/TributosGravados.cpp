/*
 * Reads and stores the tax code, the CFOP and the PIS and COFINS of a sale's lines in vendai. A
 * line that has its code is taken as stored, and one without it is worked out from the product
 * data in its row. GravaTributosDaVenda writes the outcome back, and TributaComoOsProdutos makes
 * it start afresh by copying the products' present taxes and clearing what was stored.
 */
#include "fiscal_files/escrituracao/TributosGravados.h"

#include "core/fiscal/GeracaoNfe.h"

namespace {

// The sale's own store decides both the tax regime and the product table used below.
int codfilDa(Banco& banco, int venda)
{
    return banco.escalar("SELECT codfil FROM venda WHERE codigo = $1", {venda}).inteiro();
}

} // namespace

IcmsDoProduto LeIcmsDaVenda(const Linha& linha)
{
    return {.letra = linha["icms_sai"].texto().trimmed(),
            .origem = linha["origem"].texto(),
            .aliquota = linha["aliqicm"].valor(),
            .aliqFcp = linha["aliqfcp"].valor(),
            .reducao = linha["reducaobasecalculo"].valor()};
}

TributosDaVenda LeTributosDaVenda(const Linha& linha, bool simples)
{
    const PisCofinsDoItem pisCofins{linha["cstpis"].texto().trimmed(), linha["aliqpis"].valor(),
                                    linha["aliqcofins"].valor()};
    // A null codtrib marks a line not yet stored. Only then does the regime matter; a stored line
    // keeps its code even if the store has changed regime since.
    if (linha["codtrib"].nulo()) {
        return fisco_TributosDaVenda({.tipo = linha["tipo"].texto(),
                                      .un = linha["un"].texto(),
                                      .base = linha["basenfce"].valor(),
                                      .icms = LeIcmsDaVenda(linha),
                                      .pisCofins = pisCofins},
                                     simples);
    }
    return {
        .codigo = linha["codtrib"].texto().trimmed(), .cfop = linha["cfop"].texto().toInt(), .pisCofins = pisCofins};
}

bool CodigoDoSimples(const TributosDaVenda& tributos, const IcmsDoProduto& icms)
{
    // Works out the code that the same ICMS data would have under the Simples and compares, so the
    // data must be that of the sale and not the product's present one.
    return tributos.codigo == fisco_CodigoDoItem(icms, true);
}

void GravaTributosDaVenda(Banco& banco, int venda)
{
    const auto loja = CarregaFilial(banco, codfilDa(banco, venda));
    // A store that is not found counts as outside the Simples.
    const bool simples = loja && loja->isSimplesNacional();
    for (const Linha& linha : banco.AbreSQL("SELECT l.* FROM usp_Escrit_NfceItens($1) l "
                                            "JOIN vendai i ON i.nvenda = $1 AND i.seq = l.seq "
                                            "WHERE i.codtrib IS NULL OR i.cst_piscofins = ''",
                                            {venda})) {
        // A line that lacks only its PIS/COFINS class gets back the codtrib that it had, because
        // LeTributosDaVenda works out only those where it is null.
        const TributosDaVenda tributos = LeTributosDaVenda(linha, simples);
        banco.atualiza("vendai",
                       {{"codtrib", tributos.codigo},
                        {"cfop", tributos.servico() ? QString() : QString::number(tributos.cfop)},
                        {"cst_piscofins", tributos.pisCofins.cst},
                        {"aliqpis", tributos.pisCofins.aliqPis},
                        {"aliqcofins", tributos.pisCofins.aliqCofins}},
                       {"nvenda = $1 AND seq = $2", {venda, linha["seq"].inteiro()}});
    }
}

void TributaComoOsProdutos(Banco& banco, int venda, int seq)
{
    // A seq of 0 matches every line. The rate is written into aliquota in hundredths, so T at 18
    // becomes "T1800" and at 7 "T0700". Cancelled lines stay as they are, and IS DISTINCT FROM
    // lets in those whose aliquota is null, which <> would drop.
    banco.ExecutaSQL(
        Sql("UPDATE vendai i SET cst = e.icms_sai, aliqicm = coalesce(a.valor, 0), aliqfcp = coalesce(a.aliq_fcp, 0), "
            "reducaobasecalculo = coalesce(a.reducaobasecalculo, 0), aliquota = CASE e.icms_sai "
            "WHEN 'T' THEN 'T' || to_char(coalesce(a.valor, 0) * 100, 'FM0000') ELSE e.icms_sai END, "
            "codtrib = NULL, cfop = NULL, cst_piscofins = NULL, aliqpis = NULL, aliqcofins = NULL FROM")
        + SqlTabelaEstoqueDoEmitente(codfilDa(banco, venda))
        + Sql("e LEFT JOIN aliquota a ON a.codigo = e.aliquota WHERE e.codigo = i.codprod AND i.nvenda = $1 "
              "AND $2 IN (0, i.seq) AND i.aliquota IS DISTINCT FROM 'CANC'",
              {venda, seq}));
    // Relies on the nulls just written to find the lines. It covers the whole sale, so other lines
    // still without taxes are filled in too, even when seq names one.
    GravaTributosDaVenda(banco, venda);
}
