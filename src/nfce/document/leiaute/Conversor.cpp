/*
 * Writes a note's data sets out as the XML of one schema version. ConverterAuto first computes the
 * access key and stores it in the data sets, then has an EscritorXml write infNFe, whose body is
 * made by one function for each part of the layout. Those functions share the writer and add to
 * its text in the order they are called, so the order of calls is the order of the elements.
 * Differences between schemas are settled by comparing `versao` with the version that brought a
 * field in, which relies on the enumerators being in order of age.
 */
#include "nfce/document/leiaute/Conversor.h"

#include "nfce/document/ChaveAcesso.h"
#include "nfce/document/Excecoes.h"

namespace {

// Builds the access key from fields of parts B and C and stores what follows from it. It has to
// run before the writer starts, because Id_A03, cNF_B03 and cDV_B23 are themselves written to the
// XML. An empty part B throws, since there would be no record to read or change.
void calculaChave(TDfeXMLDataSetNFCe& nota)
{
    TXmlDataSetNFCe& ide = nota.Parte("B");
    if (ide.RecordCount() == 0)
        throw EDfeNFCeDataSetsException("Parte B - Identificação da Nota Fiscal eletrônica não foi preenchida.");
    ide.First();

    // Values are trimmed, so stray blanks around a field do not get into the key.
    const auto valor = [&](std::string_view campo) { return nota.Campo(campo).texto().trimmed(); };
    const QString chave = MontaChaveAcessoManual5({.dhEmi = valor("dhEmi_B09"),
                                                   .cUF = valor("cUF_B02"),
                                                   .CNPJ = valor("CNPJ_C02"),
                                                   .mod = valor("mod_B06"),
                                                   .serie = valor("serie_B07"),
                                                   .nNF = valor("nNF_B08"),
                                                   .tpEmis = valor("tpEmis_B22"),
                                                   .cNF = valor("cNF_B03")});
    nota.Campo("Id_A03") = "NFe" + chave;
    nota.Parte("A").Post();
    // cNF is read back from the finished key rather than kept as given, so that the field and the
    // key agree. The check digit is the last character of the key.
    nota.Campo("cNF_B03") = DecodificaChave(chave).cNF;
    nota.Campo("cDV_B23") = chave.right(1);
    ide.Post();
}

// Field names for each kind of referenced document. The two tables below hold the same five kinds
// under different field codes, the second one from pl_008a on.
struct CamposDeReferencia {
    std::string_view refNFe, refNF, refNFP, refCTe, refECF;
};

constexpr CamposDeReferencia referenciasAntigas{
    "refNFe_B13", "cUF_B15 AAMM_B16 CNPJ_B17 mod_B18 serie_B19 nNF_B20",
    "cUF_B20b AAMM_B20c CNPJ_B20d CPF_B20e IE_B20f mod_B20g serie_B20h nNF_B20ha", "refCTe_B20i",
    "mod_B20k nECF_B20l nCOO_B20m"};
constexpr CamposDeReferencia referencias{"refNFe_BA02", "cUF_BA04 AAMM_BA05 CNPJ_BA06 mod_BA07 serie_BA08 nNF_BA09",
                                         "cUF_BA11 AAMM_BA12 CNPJ_BA13 CPF_BA14 IE_BA15 mod_BA16 serie_BA17 nNF_BA18",
                                         "refCTe_BA19", "mod_BA21 nECF_BA22 nCOO_BA23"};

// Each NREF row yields one reference at most: the alternatives are tried in order and the first
// that writes something ends the row. A row with both refNFe and refCTe filled thus gives only
// refNFe. A null group means that the field stands directly in NFref, with no element of its own
// around it.
void ConvPartRef(EscritorXml& xml, TVersaoEsquema versao)
{
    const CamposDeReferencia& campos = versao >= pl_008a ? referencias : referenciasAntigas;
    const std::pair<const char*, std::string_view> alternativas[]{{nullptr, campos.refNFe},
                                                                  {"refNF", campos.refNF},
                                                                  {"refNFP", campos.refNFP},
                                                                  {nullptr, campos.refCTe},
                                                                  {"refECF", campos.refECF}};
    xml.lista("NFref", "NREF", [&] {
        for (const auto& [grupo, nomes] : alternativas) {
            if (xml.escreve([&] { grupo ? xml.seHouver(grupo, "NREF", nomes) : xml.CamposXML("NREF", nomes); }))
                return;
        }
    });
}

void ConvPartB(EscritorXml& xml, TVersaoEsquema versao)
{
    xml.sempre("ide", [&] {
        xml.CamposXML("B", "cUF_B02 cNF_B03 natOp_B04");
        xml.CamposXML("B",
                      versao >= pl_009 ? "mod_B06 serie_B07 nNF_B08 dhEmi_B09 dhSaiEnt_B10"
                                       : "indPag_B05 mod_B06 serie_B07 nNF_B08 dhEmi_B09");
        xml.CamposXML("B", "tpNF_B11 idDest_B11a cMunFG_B12");
        // The references move with the schema: before pl_009 they come ahead of tpImp, from pl_009
        // on they close the group. The two tests exclude each other, so the list is written once.
        if (versao < pl_009)
            ConvPartRef(xml, versao);
        xml.CamposXML("B",
                      "tpImp_B21 tpEmis_B22 cDV_B23 tpAmb_B24 finNFe_B25 indFinal_B25a indPres_B25b procEmi_B26 "
                      "verProc_B27 dhCont_B28 xJust_B29");
        if (versao >= pl_009)
            ConvPartRef(xml, versao);
    });
}

void ConvPartC(EscritorXml& xml)
{
    xml.sempre("emit", [&] {
        xml.CamposXML("C", "CNPJ_C02 CPF_C02a xNome_C03 xFant_C04");
        xml.seHouver("enderEmit", "C",
                     "xLgr_C06 nro_C07 xCpl_C08 xBairro_C09 cMun_C10 xMun_C11 UF_C12 CEP_C13 cPais_C14 xPais_C15 "
                     "fone_C16");
        xml.CamposXML("C", "IE_C17 IEST_C18 IM_C19 CNAE_C20 CRT_C21");
    });
}

void ConvPartE(EscritorXml& xml, TVersaoEsquema versao)
{
    xml.seHouver("dest", [&] {
        // A buyer with no document and no name gets no dest at all, even if address or e-mail
        // fields are filled.
        if (!xml.escreve([&] { xml.CamposXML("E", "CNPJ_E02 CPF_E03 idEstrangeiro_E03a xNome_E04"); }))
            return;
        xml.seHouver("enderDest", "E",
                     "xLgr_E06 nro_E07 xCpl_E08 xBairro_E09 cMun_E10 xMun_E11 UF_E12 CEP_E13 cPais_E14 xPais_E15 "
                     "fone_E16");
        xml.CamposXML(
            "E", versao >= pl_008a ? "indIEDest_E16a IE_E17 ISUF_E18 IM_E18a email_E19" : "IE_E17 ISUF_E18 email_E19");
    });
}

// Writes the ICMS totals, in schema order. Before pl_009 a block is written only if the schema has
// reached the version given with it: vTotTrib_W16a appears at pl_007a, but vICMSDeson_W04a does
// not. From pl_009 on, all the blocks go through CamposExigidos instead, whatever their first
// version. A new total must be placed by its position in the schema, not by its age.
void totaisDoIcms(EscritorXml& xml, TVersaoEsquema versao)
{
    const auto desde = [&](TVersaoEsquema primeira, std::string_view campos) {
        if (versao >= pl_009)
            xml.CamposExigidos(campos);
        else if (versao >= primeira)
            xml.CamposXML("W", campos);
    };
    desde(pl_006n, "vBC_W03 vICMS_W04");
    desde(pl_008a, "vICMSDeson_W04a");
    desde(pl_008h, "vFCPUFDest_W04c vICMSUFDest_W04e vICMSUFRemet_W04g");
    desde(pl_009, "vFCP_W04h");
    desde(pl_006n, "vBCST_W05 vST_W06");
    desde(pl_009, "vFCPST_W06a vFCPSTRet_W06b");
    desde(pl_006n, "vProd_W07 vFrete_W08 vSeg_W09 vDesc_W10 vII_W11 vIPI_W12");
    desde(pl_009, "vIPIDevol_W12a");
    desde(pl_006n, "vPIS_W13 vCOFINS_W14 vOutro_W15 vNF_W16");
    desde(pl_007a, "vTotTrib_W16a");
}

void ConvPartW(EscritorXml& xml, TVersaoEsquema versao)
{
    xml.sempre("total", [&] {
        xml.sempre("ICMSTot", [&] { totaisDoIcms(xml, versao); });
        xml.seHouver("ISSQNtot", [&] {
            xml.CamposXML("W", "vServ_W18 vBC_W19 vISS_W20 vPIS_W21 vCOFINS_W22");
            if (versao >= pl_008a) {
                xml.CamposXML("W",
                              "dCompet_W22a vDeducao_W22b vOutro_W22c vDescIncond_W22d vDescCond_W22e "
                              "vISSRet_W22f cRegTrib_W22g");
            }
        });
        xml.seHouver("retTrib", "W",
                     "vRetPIS_W24 vRetCOFINS_W25 vRetCSLL_W26 vBCIRRF_W27 vIRRF_W28 vBCRetPrev_W29 vRetPrev_W30");
    });
}

void ConvPartX(EscritorXml& xml)
{
    xml.sempre("transp", [&] {
        xml.CamposXML("X", "modFrete_X02");
        xml.seHouver("transporta", "X", "CNPJ_X04 CPF_X05 xNome_X06 IE_X07 xEnder_X08 xMun_X09 UF_X10");
        xml.seHouver("retTransp", "X", "vServ_X12 vBCRet_X13 pICMSRet_X14 vICMSRet_X15 CFOP_X16 cMunFG_X17");
        xml.seHouver("veicTransp", "X", "placa_X19 UF_X20 RNTC_X21");
        xml.listaDeGrupos("reboque", "REBOQUE");
        xml.CamposXML("X", "vagao_X25a balsa_X25b");
        // The seals are listed inside the volume, while its row is the current one.
        xml.lista("vol", "VOL", [&] {
            xml.GrupoXML("VOL");
            xml.listaDeGrupos("lacres", "LACRE");
        });
    });
}

void ConvPartY(EscritorXml& xml)
{
    xml.seHouver("cobr", [&] {
        xml.seHouver("fat", "Y", "nFat_Y03 vOrig_Y04 vDesc_Y05 vLiq_Y06");
        xml.lista("dup", "DUP", [&] { xml.CamposXML("DUP", "nDup_Y08 dVenc_Y09 vDup_Y10"); });
    });
}

// Writes one payment. The card group is skipped when the payment itself wrote nothing, and for
// codes 01 and 02 even if card fields are filled.
void pagamento(EscritorXml& xml, TVersaoEsquema versao)
{
    const auto campos = versao >= pl_009 ? "indPag_YA01b tPag_YA02 xPag_YA02a vPag_YA03" : "tPag_YA02 vPag_YA03";
    if (!xml.escreve([&] { xml.CamposXML("YA", campos); }) || EstaEntre(xml.valor("tPag_YA02"), "01 02"))
        return;
    xml.seHouver("card", "YA",
                 versao >= pl_008g ? "tpIntegra_YA04a CNPJ_YA05 tBand_YA06 cAut_YA07"
                                   : "CNPJ_YA05 tBand_YA06 cAut_YA07");
}

// Before pl_009 each payment is a pag of its own. From pl_009 on a single pag holds one detPag for
// each payment, followed by the change, which belongs to the whole note and so comes from YA01,
// outside the list.
void ConvPartYA(EscritorXml& xml, TVersaoEsquema versao)
{
    if (versao < pl_009)
        return xml.lista("pag", "YA", [&] { pagamento(xml, versao); });
    xml.sempre("pag", [&] {
        xml.lista("detPag", "YA", [&] { pagamento(xml, versao); });
        xml.CamposXML("YA01", "vTroco_YA09");
    });
}

// For lists whose rows carry one field as an attribute and another as a child element, as obsCont
// does with xCampo and xTexto.
void listaComAtributo(EscritorXml& xml, const char* tag, std::string_view parte, std::string_view atributo,
                      std::string_view campo)
{
    xml.paraCada(parte, [&] { xml.comAtributos(tag, parte, atributo, [&] { xml.CamposXML(parte, campo); }); });
}

void ConvPartZ(EscritorXml& xml, TVersaoEsquema versao)
{
    xml.seHouver("infAdic", [&] {
        xml.CamposXML("Z", "infAdFisco_Z02 infCpl_Z03");
        listaComAtributo(xml, "obsCont", "OBSCONT", "xCampo_Z05", "xTexto_Z06");
        listaComAtributo(xml, "obsFisco", "OBSFISCO", "xCampo_Z08", "xTexto_Z09");
        xml.listaDeGrupos("procRef", "PROCREF");
    });
    // Both the names and the number of the export fields depend on the schema, so the two lists
    // cannot be merged.
    xml.seHouver("exporta", "Z",
                 versao >= pl_008a ? "UFSaidaPais_ZA02 xLocExporta_ZA03 xLocDespacho_ZA04"
                                   : "UFEmbarq_ZA02 xLocEmbarq_ZA03");
    xml.seHouver("compra", "Z", "xNEmp_ZB02 xPed_ZB03 xCont_ZB04");
    xml.seHouver("cana", [&] {
        xml.CamposXML("CANA", "safra_ZC02 ref_ZC03");
        listaComAtributo(xml, "forDia", "FORDIA", "dia_ZC05", "qtde_ZC06");
        xml.CamposXML("CANA", "qTotMes_ZC07 qTotAnt_ZC08 qTotGer_ZC09");
        xml.listaDeGrupos("deduc", "DEDUC");
        xml.CamposXML("CANA", "vFor_ZC13 vTotDed_ZC14 vLiqFor_ZC15");
    });
}

// The schema fixes the sequence of these elements, so a new part must be inserted at its place
// there and not simply added at the end. Parts that an older schema lacks, autXML and infRespTec,
// are guarded by version.
void corpoDaNota(EscritorXml& xml, TVersaoEsquema versao)
{
    ConvPartB(xml, versao);
    ConvPartC(xml);
    xml.grupoSeHouver("avulsa", "D");
    ConvPartE(xml, versao);
    xml.grupoSeHouver("retirada", "F");
    xml.grupoSeHouver("entrega", "G");
    if (versao >= pl_008a)
        xml.listaDeGrupos("autXML", "AUTXML");
    ConvPartItens(xml, versao);
    ConvPartW(xml, versao);
    ConvPartX(xml);
    ConvPartY(xml);
    ConvPartYA(xml, versao);
    ConvPartZ(xml, versao);
    if (versao >= pl_009)
        xml.seHouver("infRespTec", "ZD", "CNPJ_ZD02 xContato_ZD04 email_ZD05 fone_ZD06 idCSRT_ZD08 hashCSRT_ZD09");
}

} // namespace

QString ConverterAuto(TDfeXMLDataSetNFCe& nota, TVersaoEsquema versao)
{
    // This comes before anything is read, as nested lists such as the seals of a volume are
    // written while their outer row is current.
    nota.AtivaMestreDetalhe(true);
    calculaChave(nota);

    EscritorXml xml(nota);
    xml.comAtributos("infNFe", "A", "Id_A03 versao_A02", [&] { corpoDaNota(xml, versao); });
    // Written after infNFe has been closed, so it is a sibling of that element and not a child.
    if (versao >= pl_008g)
        xml.seHouver("infNFeSupl", "ZX", versao >= pl_009 ? "qrCode_ZX02 urlChave_ZX03" : "qrCode_ZX02");
    return xml.texto();
}
