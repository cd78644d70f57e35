/*
 * Fills and writes block F: other operations that affect PIS and COFINS, and deductions for
 * returned goods. The two loading functions append to a store's RegF100 and RegF700, the first
 * from the database and the second from entries the caller has already read. sF000 only writes
 * what they left there, so both must have run for a store before it.
 */
#include "core/Operador.h"
#include "core/fiscal/Cfop.h"
#include "fiscal_files/escrituracao/CargaComum.h"
#include "fiscal_files/sped/Geracao.h"
#include "platform/Formatos.h"
#include "platform/Percentual.h"
#include "platform/Texto.h"

namespace {

/// F100 has no CFOP. It is summed under this one, whose credits are "other operations".
constexpr int cfopDeOutrasOperacoes = 1922;

/// IND_OPER: 0 gives credit, 1 is a taxed revenue, 2 an untaxed one.
QString tipoDaOperacao(int cst, const Linha& operacao)
{
    if (QList{1, 2, 3, 5}.contains(cst))
        return "1";
    if (QList{4, 6, 7, 8, 9, 49, 99}.contains(cst))
        return "2";
    if (cst >= 50 && cst <= 66)
        return "0";
    // CST 0, 67 to 98 and anything above 99 end up here. No return follows, so the function counts
    // on this call not coming back; the message carries what the user needs to find the operation.
    AbortaComMsg(QString("CST inválido em registro F100.\n   Pessoa: %1\n   Data: %2\n   Valor: %3")
                     .arg(operacao["nomeresp"].texto(), FormataData(operacao["dt_oper"].data()),
                          CurrToStr2(operacao["vl_oper"].valor())));
}

tF100 leOperacao(const Linha& operacao)
{
    const int cst = StrToInt2(TextoAparado(operacao, "cstpis")), natureza = operacao["nat_bc_cred"].inteiro();
    // The value is rounded to cents before the taxes are taken from it, and this one amount serves
    // as total, product value and both bases, so they cannot disagree in the file. COFINS likewise
    // takes its CST from the PIS one.
    const Currency valor = RoundToCurr(2, operacao["vl_oper"].valor());
    const Currency aliqPis = operacao["aliqpis"].valor(), aliqCofins = operacao["aliqcofins"].valor();
    return {.IND_OPER = tipoDaOperacao(cst, operacao),
            .COD_PART = soNumero(operacao["cpfcgc"].texto()),
            .DT_OPER = operacao["dt_oper"].data(),
            .item = {.codprod = operacao["item"].inteiro(),
                     .cfop = cfopDeOutrasOperacoes,
                     .cstPis = ComZeros(2, cst),
                     .cstCofins = ComZeros(2, cst),
                     .vBcPis = valor,
                     .aliqPis = aliqPis,
                     .vBcCofins = valor,
                     .aliqCofins = aliqCofins,
                     .vPis = Percentual(valor, aliqPis),
                     .vCofins = Percentual(valor, aliqCofins),
                     .naturezaPis = TextoAparado(operacao, "naturezapis"),
                     .vProduto = valor,
                     .vTotal = valor},
            .NAT_BC_CRED = natureza > 0 ? ComZeros(2, natureza) : QString(),
            .IND_ORIG_CRED = operacao["ind_orig_cred"].texto(),
            .DESC_DOC_OPER = operacao["desc_doc_oper"].texto()};
}

void sF100(GeracaoSped& sped, const t0140& loja)
{
    for (const tF100& operacao : loja.RegF100) {
        const tEscrit_Itens& item = operacao.item;
        sped.w("F100",
               {operacao.IND_OPER,
                operacao.COD_PART,
                item.codprod,
                operacao.DT_OPER,
                item.vTotal,
                item.cstPis,
                {item.vBcPis, 4},
                {item.aliqPis, 4},
                item.vPis,
                item.cstCofins,
                {item.vBcCofins, 4},
                {item.aliqCofins, 4},
                item.vCofins,
                operacao.NAT_BC_CRED,
                operacao.IND_ORIG_CRED,
                "",
                "",
                operacao.DESC_DOC_OPER});
    }
    for (const tF700& deducao : loja.RegF700)
        sped.w("F700",
               {"99", sped.cumulativa() ? "1" : "0", deducao.VL_DED_PIS, deducao.VL_DED_COFINS, deducao.VL_BC_OPER,
                deducao.CNPJ, ""});
}

} // namespace

void pF110_fEscrit(GeracaoSped& sped, t0140& loja)
{
    // The left joins keep an operation whose person or product is not found, so it is not dropped
    // silently; without a valid CST it stops in tipoDaOperacao instead. The end date is exclusive,
    // and the ordering keeps the records in the same sequence from one run to the next.
    for (const Linha& operacao : sped.banco.AbreSQL(R"(
            SELECT i.*, c.cpfcgc, c.nome AS nomeresp, p.cstpis, p.aliqpis, p.aliqcofins, p.naturezapis
            FROM fc_f100 i
            LEFT JOIN cliente c ON c.codigo = i.resp
            LEFT JOIN LATERAL usp_Escrit_Produto(i.item, i.codfil, i.tipoop = 'C') p ON true
            WHERE i.codfil = $1 AND i.dt_oper >= $2 AND i.dt_oper < $3 AND i.posicao = 'F'
            ORDER BY i.dt_oper, i.resp, i.item, i.vl_oper)",
                                                    sped.lojaEPeriodo(loja.filial.codigo))) {
        // The store has to know which people and items its records mention, so both are noted
        // along with the operation.
        loja.citados->IncPessoa(operacao["resp"].inteiro());
        loja.citados->IncItem(operacao["item"].inteiro());
        loja.RegF100 << leOperacao(operacao);
    }
}

void pF700_fEscrit(t0140& loja, const tEscrit_Registro& entrada)
{
    // Length alone tells a company from a person: this expects bare digits, as a CNPJ with its
    // punctuation has 18 characters and would be refused.
    const bool deEmpresa = entrada.resp.cpfcgc.size() == 14;
    for (const tEscrit_Itens& item : entrada.itens) {
        if (!deEmpresa || !CfopDevolveMercadoria(item.cfop) || item.vBcPis <= 0)
            continue;
        // Items add up in one line per CNPJ, across calls too: returns with bases of 100 and 50
        // from the same company leave a VL_BC_OPER of 150. Passing the same entry twice would
        // therefore double its deduction.
        tF700& deducao = loja.RegF700.linhaDe({.CNPJ = entrada.resp.cpfcgc});
        deducao.VL_DED_PIS += item.vPis;
        deducao.VL_DED_COFINS += item.vCofins;
        deducao.VL_BC_OPER += item.vBcPis;
    }
}

void sF000(GeracaoSped& sped)
{
    sped.blocoPorFilial('F', &t0140::TemBlocoF, [&](const t0140& loja) { sF100(sped, loja); });
}
