/*
 * Writes the tax groups of the current item. ICMS is driven by tables: a situation code selects a
 * GrupoIcms, and its Trecho entries are written in order, leaving out those that the schema
 * version does not have. IPI picks between two groups by its code, while PIS and COFINS share one
 * routine fed with their own field names. ConvImposto calls them all in the order of the layout.
 */
#include "nfce/document/leiaute/Conversor.h"

#include "nfce/document/Codigos.h"

namespace {

/// Fields that the ICMS groups share, and the schema versions that have them.
struct Trecho {
    std::string_view campos;
    // Both ends of the range are included. The default upper end is pl_009, so a later schema
    // would lose each of these blocks until the limit is raised.
    TVersaoEsquema desde = pl_006n;
    TVersaoEsquema ate = pl_009;
};

constexpr Trecho cst{"orig_N11 CST_N12"};
constexpr Trecho csosn{"orig_N11 CSOSN_N12a"};
constexpr Trecho proprio{"modBC_N13 vBC_N15 pICMS_N16 vICMS_N17"};
constexpr Trecho reduzido{"modBC_N13 pRedBC_N14 vBC_N15 pICMS_N16 vICMS_N17"};
// The same fields as `reduzido`, but with vBC ahead of pRedBC, as the groups for 90 and 900 and
// the ICMSPart group need.
constexpr Trecho reduzidoAposBase{"modBC_N13 vBC_N15 pRedBC_N14 pICMS_N16 vICMS_N17"};
constexpr Trecho fcp{"vBCFCP_N17a pFCP_N17b vFCP_N17c", pl_009};
constexpr Trecho st{"modBCST_N18 pMVAST_N19 pRedBCST_N20 vBCST_N21 pICMSST_N22 vICMSST_N23"};
constexpr Trecho fcpSt{"vBCFCPST_N23a pFCPST_N23b vFCPST_N23d", pl_009};
// The ranges of this block and the next do not overlap, so a group can list both and get one at
// most. The `retido` pair works in the same way.
constexpr Trecho desonerado310{"vICMSDeson_N27a motDesICMS_N28", pl_008a, pl_008i1};
constexpr Trecho desonerado{"vICMSDeson_N28a motDesICMS_N28", pl_009};
constexpr Trecho retido310{"vBCSTRet_N26 vICMSSTRet_N27", pl_006n, pl_008i1};
constexpr Trecho retido{"vBCSTRet_N26 pST_N26a vICMSSTRet_N27 vBCFCPSTRet_N27a pFCPSTRet_N27b vFCPSTRet_N27d "
                        "pRedBCEfet_N34 vBCEfet_N35 pICMSEfet_N36 vICMSEfet_N37",
                        pl_009};
constexpr Trecho credito{"pCredSN_N29 vCredICMSSN_N30"};

struct GrupoIcms {
    std::string_view codigos;
    const char* tag;
    std::vector<Trecho> trechos;
};

// Codes listed together share one element, and the CST inside tells them apart. In ICMS40 the
// separate motDesICMS block ends at pl_007a because `desonerado310` brings that field from pl_008a
// on; a longer range would write it twice.
const std::vector<GrupoIcms> gruposPorCst{
    {"00", "ICMS00", {cst, proprio, {"pFCP_N17b vFCP_N17c", pl_009}}},
    {"10", "ICMS10", {cst, proprio, fcp, st, fcpSt}},
    {"20", "ICMS20", {cst, reduzido, fcp, desonerado310, desonerado}},
    {"30", "ICMS30", {cst, st, fcpSt, desonerado310, desonerado}},
    {"40 41 50",
     "ICMS40",
     {cst, {"vICMS_N17", pl_006n, pl_008i1}, {"motDesICMS_N28", pl_006n, pl_007a}, desonerado310, desonerado}},
    {"51",
     "ICMS51",
     {cst,
      {"modBC_N13 pRedBC_N14 vBC_N15 pICMS_N16"},
      {"vICMSOp_N16a pDif_N16b vICMSDif_N16c", pl_008a},
      {"vICMS_N17"},
      fcp}},
    {"60", "ICMS60", {cst, retido310, retido}},
    {"70", "ICMS70", {cst, reduzido, fcp, st, fcpSt, desonerado310, desonerado}},
    {"90", "ICMS90", {cst, reduzidoAposBase, fcp, st, fcpSt, desonerado310, desonerado}},
};

const std::vector<GrupoIcms> gruposPorCsosn{
    {"101", "ICMSSN101", {csosn, credito}},
    {"102 103 300 400", "ICMSSN102", {csosn}},
    {"201", "ICMSSN201", {csosn, st, fcpSt, credito}},
    {"202 203", "ICMSSN202", {csosn, st, fcpSt}},
    {"500", "ICMSSN500", {csosn, retido310, retido}},
    {"900", "ICMSSN900", {csosn, reduzidoAposBase, st, fcpSt, credito}},
};

// These two groups reuse codes that `gruposPorCst` also lists, so the code alone cannot select
// them; escolheGrupoIcms looks at other fields as well.
const GrupoIcms partilha{"10 90", "ICMSPart", {cst, reduzidoAposBase, st, {"pBCOp_N25 UFST_N24"}}};
const GrupoIcms repasse{"41", "ICMSST", {cst, {"vBCSTRet_N26 vICMSSTRet_N27 vBCSTDest_N31 vICMSSTDest_N32"}}};

// The result points into a constant table, so it stays valid; null means that no group lists the
// code.
const GrupoIcms* grupoDoCodigo(const std::vector<GrupoIcms>& grupos, const QString& codigo)
{
    const auto grupo = std::ranges::find_if(grupos, [&](const GrupoIcms& um) { return EstaEntre(codigo, um.codigos); });
    return grupo == grupos.end() ? nullptr : &*grupo;
}

// A known CSOSN wins over any CST. The two special groups must be tried before the general table,
// which would otherwise take their codes: CST 41 with vBCSTRet_N26 filled gives ICMSST, and with
// none of the three fields tested it gives ICMS40.
const GrupoIcms* escolheGrupoIcms(const EscritorXml& xml)
{
    if (const GrupoIcms* doSimples = grupoDoCodigo(gruposPorCsosn, xml.valor("CSOSN_N12a")))
        return doSimples;
    const QString& situacao = xml.valor("CST_N12");
    const auto tem = [&](std::string_view campo) { return !xml.valor(campo).isEmpty(); };
    if (EstaEntre(situacao, partilha.codigos) && tem("UFST_N24"))
        return &partilha;
    if (EstaEntre(situacao, repasse.codigos) && (tem("vBCSTRet_N26") || tem("vICMSSTRet_N27") || tem("vBCSTDest_N31")))
        return &repasse;
    return grupoDoCodigo(gruposPorCst, situacao);
}

void ConvPartN(EscritorXml& xml, TVersaoEsquema versao)
{
    const GrupoIcms* grupo = escolheGrupoIcms(xml);
    if (!grupo)
        return;
    xml.seHouver(grupo->tag, [&] {
        for (const Trecho& trecho : grupo->trechos) {
            if (versao >= trecho.desde && versao <= trecho.ate)
                xml.CamposXML("N", trecho.campos);
        }
    });
}

// A code in neither list, an empty one included, returns before anything is written, so the fields
// common to both groups do not appear without a group.
void ConvPartO(EscritorXml& xml, TVersaoEsquema versao)
{
    const bool tributado = EstaEntre(xml.valor("CST_O09"), "00 49 50 99");
    if (!tributado && !EstaEntre(xml.valor("CST_O09"), "01 02 03 04 05 51 52 53 54 55"))
        return;
    if (versao < pl_009)
        xml.CamposXML("O", "clEnq_O02");
    xml.CamposXML("O", "CNPJProd_O03 cSelo_O04 qSelo_O05 cEnq_O06");
    if (tributado)
        xml.seHouver("IPITrib", "O", "CST_O09 vBC_O10 pIPI_O13 qUnid_O11 vUnid_O12 vIPI_O14");
    else
        xml.seHouver("IPINT", "O", "CST_O09");
}

/// PIS and COFINS are laid out alike.
struct Contribuicao {
    // A std::string, unlike the views below, because the group suffix is appended to it.
    std::string tag;
    std::string_view parte, situacao, porAliquota, porQuantidade, valor;
};

const Contribuicao pis{"PIS", "Q", "CST_Q06", "vBC_Q07 pPIS_Q08", "qBCProd_Q10 vAliqProd_Q11", "vPIS_Q09"};
const Contribuicao cofins{"COFINS", "S", "CST_S06", "vBC_S07 pCOFINS_S08", "qBCProd_S09 vAliqProd_S10", "vCOFINS_S11"};

// The code decides the suffix and the fields. PIS with code 01 becomes PISAliq inside PIS, holding
// CST_Q06, vBC_Q07, pPIS_Q08 and vPIS_Q09; with code 04 it becomes PISNT, holding the code alone.
// SituacaoPisCofinsTemValor is asked last, so it decides only for codes that the lists above do
// not name. If it declines too, not even the outer element is written.
void convContribuicao(EscritorXml& xml, const Contribuicao& tributo)
{
    const auto grupo = [&](const char* sufixo, std::initializer_list<std::string_view> trechos) {
        xml.sempre(tributo.tag.c_str(), [&] {
            xml.sempre((tributo.tag + sufixo).c_str(), [&] {
                for (const std::string_view campos : trechos)
                    xml.CamposXML(tributo.parte, campos);
            });
        });
    };
    const QString& situacao = xml.valor(tributo.situacao);
    if (EstaEntre(situacao, "01 02"))
        grupo("Aliq", {tributo.situacao, tributo.porAliquota, tributo.valor});
    else if (EstaEntre(situacao, "03"))
        grupo("Qtde", {tributo.situacao, tributo.porQuantidade, tributo.valor});
    else if (EstaEntre(situacao, "04 05 06 07 08 09"))
        grupo("NT", {tributo.situacao});
    else if (SituacaoPisCofinsTemValor(situacao))
        grupo("Outr", {tributo.situacao, tributo.porAliquota, tributo.porQuantidade, tributo.valor});
}

// The FCP base exists from pl_009 on and must directly follow vBCUFDest, hence the separate first
// call.
void ConvPartICMSUFDest(EscritorXml& xml, TVersaoEsquema versao)
{
    xml.CamposXML("ICMSUFDEST", versao >= pl_009 ? "vBCUFDest_NA03 vBCFCPUFDest_NA04" : "vBCUFDest_NA03");
    xml.CamposXML("ICMSUFDEST",
                  "pFCPUFDest_NA05 pICMSUFDest_NA07 pICMSInter_NA09 pICMSInterPart_NA11 vFCPUFDest_NA13 "
                  "vICMSUFDest_NA15 vICMSUFRemet_NA17");
}

} // namespace

void ConvImposto(EscritorXml& xml, TVersaoEsquema versao)
{
    if (versao >= pl_007a)
        xml.CamposXML("M", "vTotTrib_M02");
    // ConvPartN writes nothing when no group fits, and the ICMS element is then left out as well.
    xml.seHouver("ICMS", [&] { ConvPartN(xml, versao); });
    xml.seHouver("IPI", [&] { ConvPartO(xml, versao); });
    xml.grupoSeHouver("II", "P");
    xml.grupoSeHouver("ISSQN", "U");
    convContribuicao(xml, pis);
    xml.grupoSeHouver("PISST", "R");
    convContribuicao(xml, cofins);
    xml.grupoSeHouver("COFINSST", "T");
    if (versao >= pl_008h)
        xml.seHouver("ICMSUFDest", [&] { ConvPartICMSUFDest(xml, versao); });
}
