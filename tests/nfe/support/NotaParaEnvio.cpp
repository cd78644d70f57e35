/*
 * Stores an invoice and its items in one transaction, building each row from usual columns that
 * the caller's own columns override. The header goes in first under a freshly drawn number, the
 * items follow through the queue, and two updates then derive the totals from the stored items.
 * Total columns given in the header are therefore overwritten; to change a total, change an item.
 */
#include "nfe/support/NotaParaEnvio.h"

#include "core/Dados.h"
#include "platform/Relogio.h"

namespace {

Atribuicoes com(Atribuicoes usuais, const Atribuicoes& proprias)
{
    for (const Atribuicao& propria : proprias) {
        // Dropping the usual entry first keeps a column from being named twice in the insert: a
        // usual quant of 10 with an own quant of 2 leaves only 2.
        std::erase_if(usuais, [&](const Atribuicao& usual) { return usual.coluna == propria.coluna; });
        usuais.push_back(propria);
    }
    return usuais;
}

} // namespace

int GravaNotaParaEnvio(Banco& banco, const std::vector<Atribuicoes>& itens, const Atribuicoes& cabecalho)
{
    Transacao transacao(banco);
    const int nota = PegaProximoNumero(banco, "nfe");
    banco.insere("fc_nf",
                 com({{"codigo", nota},
                      {"numero", nota},
                      {"serie", "001"},
                      {"natureza", "VENDA"},
                      {"emissao", Hoje()},
                      {"resp", 1},
                      {"uf", "SP"},
                      {"crt", "3"},
                      {"codfil", 1},
                      {"transport_mode", "S"}},
                     cabecalho));
    const Atribuicoes usual{{"codigo", nota}, {"codprod", 1},   {"un", "UN"},       {"quant", 10},
                            {"unitario", 10}, {"cfop", 5102},   {"cst", "000"},     {"bicms", 100},
                            {"aicms", 18},    {"cstpis", "06"}, {"cstcofins", "06"}};
    for (const Atribuicoes& item : itens)
        banco.enfileira(SqlInsere("fc_nfi", com(usual, item)));
    // The usual item gives totitens 10 * 10 = 100 and vicms 100 * 18 / 100 = 18. The tax base is
    // its own column, so changing quant alone leaves bicms at 100.
    banco.ExecutaSQL(R"(
        UPDATE fc_nf SET (totitens, desconto, frete, seguro, outros, ipi, bicms, vicms, vsubst, vl_fcpst, vl_icmsdeson) = (
            SELECT sum(round(quant * unitario, 2)), sum(descto), sum(frete), sum(seguro), sum(outros), sum(vipi), sum(bicms),
                   sum(round(bicms * aicms / 100, 2)), sum(CASE WHEN cst LIKE '_60' THEN 0 ELSE vst END), sum(vl_fcpst),
                   sum(valor_icmsdeson)
            FROM fc_nfi WHERE codigo = $1)
        WHERE codigo = $1)",
                     {nota});
    // This is a second statement because an UPDATE reads the row's old values, so the sums must
    // already be stored.
    banco.ExecutaSQL("UPDATE fc_nf SET totnf = totitens - desconto + frete + seguro + outros + ipi + vsubst + vl_fcpst "
                     "- vl_icmsdeson WHERE codigo = $1",
                     {nota});
    transacao.confirma();
    return nota;
}
