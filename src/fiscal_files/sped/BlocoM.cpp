/*
 * Writes the PIS and COFINS assessment as block M, the credits of earlier periods as block 1, and
 * a summary for a report. The amounts arrive ready in an ApuracaoPisCof, and little more than the
 * balance due is worked out here. Both taxes go through the same functions: a LeiauteDoTributo
 * supplies the record names and the member that holds the tax's figures, and each block runs
 * through PIS completely before COFINS.
 */
#include "fiscal_files/sped/ApuracaoPisCof.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"

namespace {

const Currency zero;

/// What tells PIS from COFINS in the file.
struct LeiauteDoTributo {
    const char *M100, *M105, *M200, *M205, *M210, *M400, *M410, *R1100;
    const char *receitaNaoCumulativa, *receitaCumulativa;
    // Pointer to a member of ApuracaoPisCof, applied with .* to reach the figures of the tax being
    // written.
    ContribuicaoApurada ApuracaoPisCof::*tributo;
};

// The values follow the order of the struct's fields. Swapping the two revenue codes would still
// compile and put the payment under the wrong regime.
constexpr LeiauteDoTributo leiautes[] = {
    {"M100", "M105", "M200", "M205", "M210", "M400", "M410", "1100", "691201", "810902", &ApuracaoPisCof::pis},
    {"M500", "M505", "M600", "M605", "M610", "M800", "M810", "1500", "585601", "217208", &ApuracaoPisCof::cofins},
};

void escreveCreditos(GeracaoSped& sped, const LeiauteDoTributo& leiaute, const ContribuicaoApurada& tributo)
{
    for (const tM100& credito : tributo.ListaM100) {
        sped.w(leiaute.M100,
               {credito.COD_CRED, "0", SePositivo(credito.base(), 2), SePositivo(credito.ALIQ, 4), "", "",
                credito.credito(), zero, zero, zero, credito.credito(), credito.parcial ? "1" : "0",
                credito.descontado(), credito.SLD_CRED});
        // The bases of a credit come right after it, as the file ties a child record to its parent
        // only by position.
        for (const tM105& base : credito.RegM105)
            sped.w(leiaute.M105,
                   {base.NAT_BC_CRED, base.CST, base.VL_BC, zero, base.VL_BC, base.VL_BC, "", "",
                    base.NAT_BC_CRED == "13" ? "CREDITO" : ""});
    }
}

void escreveConsolidacao(GeracaoSped& sped, const LeiauteDoTributo& leiaute, const ContribuicaoApurada& tributo)
{
    // The regime is the whole file's, so the entire contribution falls on one side and the other
    // is zero. Outside the cumulative regime, 500 less 300 of credits and 50 of earlier ones
    // leaves 150 due; within it, 500 less deductions of 20 leaves 480.
    const Currency naoCumulativa = sped.cumulativa() ? zero : tributo.contribuicao();
    const Currency cumulativa = tributo.contribuicao() - naoCumulativa;
    const Currency deducoes = tributo.RegM210.isEmpty() ? zero : tributo.deducoes;
    const Currency naoCumulativaDevida =
        naoCumulativa - tributo.creditosDescontados() - tributo.anterioresDescontados();
    // Only this side has a floor. The credits discounted above must already be limited to the
    // contribution by whoever filled them in.
    const Currency cumulativaDevida = std::max(cumulativa - deducoes, zero);
    const Currency total = naoCumulativaDevida + cumulativaDevida;
    sped.w(leiaute.M200,
           {naoCumulativa, tributo.creditosDescontados(), tributo.anterioresDescontados(), naoCumulativaDevida, zero,
            zero, naoCumulativaDevida, cumulativa, zero, deducoes, cumulativaDevida, total});
    // The first value is the number of the M200 field being detailed, counting the record name as
    // field 1: 08 is naoCumulativaDevida and 12 is cumulativaDevida.
    if (total > 0)
        sped.w(leiaute.M205,
               {sped.cumulativa() ? "12" : "08",
                sped.cumulativa() ? leiaute.receitaCumulativa : leiaute.receitaNaoCumulativa, total});

    // The layout gained three fields in 2019: two adjustments, zero here, and the adjusted base,
    // which therefore repeats the base.
    const bool comAjustesDaBase = sped.DataIni.year() >= 2019;
    const CampoSped ajuste = SeExiste(comAjustesDaBase, zero);
    for (const tM210& receita : tributo.RegM210) {
        // VL_BC_CONT holds money or a quantity. Taxed by unit, it moves to the quantity column
        // with three decimals and the rate moves to the column beside it, leaving the percentage
        // pair empty; otherwise the reverse.
        const bool porUnidade = receita.porUnidade;
        const CampoSped base = VazioSe(receita.ALIQ <= 0 || porUnidade, receita.VL_BC_CONT);
        const CampoSped aliquota = SePositivo(receita.ALIQ, 4);
        sped.w(leiaute.M210,
               {receita.COD_CONT, receita.VL_REC_BRT, base, ajuste, ajuste, SeExiste(comAjustesDaBase, base),
                VazioSe(porUnidade, aliquota), VazioSe(!porUnidade, {receita.VL_BC_CONT, 3}),
                VazioSe(!porUnidade, aliquota), receita.contribuicao(), zero, zero, zero, zero,
                receita.contribuicao()});
    }
}

void escreveNaoTributadas(GeracaoSped& sped, const LeiauteDoTributo& leiaute, const Agrupados<tM400>& receitas)
{
    for (const tM400& receita : receitas) {
        // The total is summed from the very M410 lines written below it, so parent and children
        // always agree.
        sped.w(leiaute.M400, {receita.CST, SomaDe(receita.RegM410, &tM410::VL_REC), SePositivo(receita.COD_CTA), ""});
        for (const tM410& natureza : receita.RegM410)
            sped.w(leiaute.M410, {natureza.NAT_REC, natureza.VL_REC, SePositivo(natureza.COD_CTA), ""});
    }
}

QString linhaDoResumo(const QString& titulo, std::initializer_list<Currency> valores)
{
    QString linha = titulo + u'|';
    for (const Currency valor : valores)
        linha += CurrToStr(valor) + u'|';
    return linha;
}

} // namespace

void sM100(GeracaoSped& sped, const ApuracaoPisCof& apuracao)
{
    // The PIS lists decide for both taxes, so the COFINS ones are expected to be filled in step
    // with them.
    const bool temCreditos = !sped.cumulativa() && !apuracao.pis.ListaM100.isEmpty();
    sped.arquivo.bloco('M', temCreditos || !apuracao.pis.RegM210.isEmpty() || !apuracao.ListaM400.isEmpty(), [&] {
        for (const LeiauteDoTributo& leiaute : leiautes) {
            if (temCreditos)
                escreveCreditos(sped, leiaute, apuracao.*leiaute.tributo);
            escreveConsolidacao(sped, leiaute, apuracao.*leiaute.tributo);
            escreveNaoTributadas(sped, leiaute, apuracao.ListaM400);
        }
    });
}

void s1100(GeracaoSped& sped, const ApuracaoPisCof& apuracao)
{
    sped.arquivo.bloco('1', !apuracao.pis.Lista1100.isEmpty(), [&] {
        for (const LeiauteDoTributo& leiaute : leiautes) {
            for (const t1100& credito : (apuracao.*leiaute.tributo).Lista1100) {
                // The last field is what remains for later periods: 1000 available with 300 used
                // leaves 700.
                const Currency valor = credito.SD_CRED_DISP_EFD, usado = credito.VL_CRED_DESC_EFD;
                sped.w(leiaute.R1100,
                       {credito.PER_APU_CRED, "01", "", credito.COD_CRED, valor, zero, valor, zero, zero, zero, valor,
                        usado, zero, zero, zero, zero, valor - usado});
            }
        }
    });
}

void sRelPisCof(const QString& arquivo, const ApuracaoPisCof& apuracao)
{
    QStringList linhas;
    // The title already contains a separator, so these rows open with two key columns, while the
    // totals below open with one.
    for (const tEscrit_ApuracaoPisCof& linha : apuracao.ListaApuracaoPisCof)
        linhas << linhaDoResumo(QString::number(linha.Cfop) + u'|' + linha.Cst,
                                {linha.VlLiquido, linha.VlBruto, linha.VlBase,
                                 ValorDaContribuicao(linha.VlBase, linha.AliqPis, linha.porUnidade),
                                 ValorDaContribuicao(linha.VlBase, linha.AliqCofins, linha.porUnidade)});

    const ContribuicaoApurada &pis = apuracao.pis, &cofins = apuracao.cofins;
    linhas << linhaDoResumo("BLOCOM_TOT",
                            {pis.contribuicao(), cofins.contribuicao(), pis.creditos(), cofins.creditos()});
    // This row and the next appear only when either tax has an amount, so a reader must find them
    // by title and not by position.
    if (pis.anterioresDescontados() > 0 || cofins.anterioresDescontados() > 0)
        linhas << linhaDoResumo("CREDITO_ANT",
                                {pis.anterioresDescontados(), cofins.anterioresDescontados(),
                                 SomaDe(pis.Lista1100, &t1100::SD_CRED_DISP_EFD),
                                 SomaDe(cofins.Lista1100, &t1100::SD_CRED_DISP_EFD)});
    if (pis.deducoes > 0 || cofins.deducoes > 0)
        linhas << linhaDoResumo("OUTRAS_DEDUC", {pis.deducoes, cofins.deducoes});
    GravaLinhas(arquivo, linhas);
}
