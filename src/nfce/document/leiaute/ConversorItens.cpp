/*
 * Writes the item elements of a note through the EscritorXml it is given, choosing the fields by
 * schema version. ConvPartItens makes one H record after another current, and the helpers read the
 * parts in that state, so they must run inside its loop. The order of the calls is the order of
 * the elements in the XML, so moving a call or a name changes the document.
 */
#include "nfce/document/leiaute/Conversor.h"

namespace {

void ConvPartL1(EscritorXml& xml, TVersaoEsquema versao)
{
    xml.seHouver("comb", [&] {
        if (versao < pl_008a) {
            xml.CamposXML("L1", "cProdANP_L102 CODIF_L103 qTemp_L104 UFCons_L120");
            xml.seHouver("CIDE", "L1", "qBCProd_L106 vAliqProd_L107 vCIDE_L108");
            return;
        }
        xml.CamposXML("L1",
                      versao >= pl_009 ? "cProdANP_LA02 descANP_LA03 pGLP_LA03a pGNn_LA03b pGNi_LA03c vPart_LA03d"
                                       : "cProdANP_LA02 pMixGN_LA03");
        xml.CamposXML("L1", "CODIF_LA04 qTemp_LA05 UFCons_LA06");
        xml.seHouver("CIDE", "L1", "qBCProd_LA08 vAliqProd_LA09 vCIDE_LA10");
        if (versao >= pl_008g)
            xml.seHouver("encerrante", "L1", "nBico_LA12 nBomba_LA13 nTanque_LA14 vEncIni_LA15 vEncFin_LA16");
    });
}

void comercioExterior(EscritorXml& xml, TVersaoEsquema versao)
{
    xml.lista("DI", "DI", [&] {
        xml.GrupoXML("DI");
        xml.listaDeGrupos("adi", "ADI");
    });
    if (versao < pl_008a)
        return;
    xml.lista("detExport", "DETEXPORT", [&] {
        xml.GrupoXML("DETEXPORT");
        xml.listaDeGrupos("exportInd", "EXPORTIND");
    });
}

void produtosEspecificos(EscritorXml& xml, TVersaoEsquema versao)
{
    xml.grupoSeHouver("veicProd", "J");
    // From pl_009 on, med comes once, from the current K record, and the lots go into rastro;
    // before that, K gives one med per record. Two K records at pl_008h make two med elements.
    if (versao >= pl_009)
        xml.seHouver("med", "K", "cProdANVISA_K01a vPMC_K06");
    else
        xml.lista("med", "K", [&] { xml.CamposXML("K", "nLote_K02 qLote_K03 dFab_K04 dVal_K05 vPMC_K06"); });
    xml.listaDeGrupos("arma", "L");
    ConvPartL1(xml, versao);
}

void ConvPartI(EscritorXml& xml, TVersaoEsquema versao)
{
    xml.CamposXML("I", "cProd_I02 cEAN_I03 xProd_I04 NCM_I05");
    if (versao >= pl_008h)
        xml.CamposXML("I", versao >= pl_009 ? "CEST_I05c indEscala_I05d CNPJFab_I05e cBenef_I05f" : "CEST_I05c");
    xml.CamposXML("I",
                  "EXTIPI_I06 CFOP_I08 uCom_I09 qCom_I10 vUnCom_I10a vProd_I11 cEANTrib_I12 uTrib_I13 qTrib_I14 "
                  "vUnTrib_I14a vFrete_I15 vSeg_I16 vDesc_I17 vOutro_I17a indTot_I17b");
    comercioExterior(xml, versao);
    // The tag is the name up to the underscore, so both choices write xPed and nItemPed; just the
    // field they are read from differs.
    xml.CamposXML("I", versao >= pl_009 ? "xPed_I60 nItemPed_I61" : "xPed_I30 nItemPed_I31");
    if (versao >= pl_008a)
        xml.CamposXML("I", "nFCI_I70");
    if (versao >= pl_009)
        xml.lista("rastro", "I80", [&] { xml.CamposXML("I80", "nLote_I81 qLote_I82 dFab_I83 dVal_I84 cAgreg_I85"); });
    produtosEspecificos(xml, versao);
}

} // namespace

void ConvPartItens(EscritorXml& xml, TVersaoEsquema versao)
{
    xml.paraCada("H", [&] {
        // prod and imposto are written even when empty, so det has content and is kept for each
        // item.
        xml.comAtributos("det", "H", "nItem_H02", [&] {
            xml.sempre("prod", [&] { ConvPartI(xml, versao); });
            xml.sempre("imposto", [&] { ConvImposto(xml, versao); });
            xml.GrupoXML("V");
        });
    });
}
