/*
 * Builds notes from "field=value" text, saves them as XML and checks the result against the
 * official schemas, the signature tool, expected fragments and error messages. A note is opened
 * with abreNota, filled by item, registro and preenche, turned into XML by salva and signed by
 * assina; notaCompleta gives a whole saved note in one call. The table of ICMS cases serves two
 * tests, one per layout. The failure tests also rely on the state the shared nota keeps between
 * calls, so the order of their steps matters.
 */
#include "nfce/document/ChaveAcesso.h"
#include "nfce/document/Excecoes.h"
#include "nfce/document/IDfeUtilitarios.h"
#include "nfce/document/support/TesteDeNota.h"
#include "platform/Arquivos.h"

using Escrita = TesteDeNota;

namespace {

// These fragments begin with a semicolon so that they can be chained after a CST or CSOSN. The tax
// is 18% of 10.00.
const QString proprio = ";modBC_N13=3;vBC_N15=10.00;pICMS_N16=18.00;vICMS_N17=1.80";
const QString reducao = ";pRedBC_N14=10.00";
const QString fcp = ";vBCFCP_N17a=10.00;pFCP_N17b=2.00;vFCP_N17c=0.20";
const QString st = ";modBCST_N18=4;pMVAST_N19=40.00;pRedBCST_N20=1.00;vBCST_N21=14.00;pICMSST_N22=18.00;"
                   "vICMSST_N23=0.72;vBCFCPST_N23a=14.00;pFCPST_N23b=2.00;vFCPST_N23d=0.28";
// The same amount is given under two field ids, N28a and N27a, yet a group may write the tag only
// once.
const QString desonerado = ";vICMSDeson_N28a=0.50;vICMSDeson_N27a=0.50;motDesICMS_N28=9";
// The effective base is 10.00 less 1%, so 9.90, and 18% of it gives 1.78.
const QString retido =
    ";vBCSTRet_N26=9.00;pST_N26a=18.00;vICMSSTRet_N27=1.62;vBCFCPSTRet_N27a=9.00;pFCPSTRet_N27b=2.00;"
    "vFCPSTRet_N27d=0.18;pRedBCEfet_N34=1.00;vBCEfet_N35=9.90;pICMSEfet_N36=18.00;vICMSEfet_N37=1.78";
const QString credito = ";pCredSN_N29=1.25;vCredICMSSN_N30=0.13";
// Deferring 100% makes the deferred amount equal to the whole tax of 1.80.
const QString diferido = ";vICMSOp_N16a=1.80;pDif_N16b=100.00;vICMSDif_N16c=1.80";

/// Every ICMS field at once: a group must pick its own.
const QString tudo = proprio + reducao + fcp + st + desonerado + credito + diferido;

// Pairs the fields supplied with the single group they must lead to. The CST alone does not
// decide: 41 gives ICMS40, but ICMSST once vBCSTDest is present, and 90 gives ICMSPart when pBCOp
// and UFST are present.
const struct {
    const char* grupo;
    // When both codes are supplied the CSOSN wins, as the ICMSSN102 row with CST 00 shows.
    QString campos;
    // Number of direct children expected in the group, origin and code included. ICMS00 has 8:
    // orig, CST, modBC, vBC, pICMS, vICMS, pFCP and vFCP. A surplus field that slips in changes
    // the count.
    size_t membros;
} gruposDeIcms[]{
    {"ICMS00", "CST_N12=00" + tudo, 8},
    {"ICMS10", "CST_N12=10" + tudo, 18},
    {"ICMS20", "CST_N12=20" + tudo, 12},
    {"ICMS30", "CST_N12=30" + tudo, 13},
    {"ICMS40", "CST_N12=40" + tudo, 4},
    {"ICMS40", "CST_N12=41", 2},
    {"ICMS40", "CST_N12=50", 2},
    {"ICMSST", "CST_N12=41;vBCSTDest_N31=9.00;vICMSSTDest_N32=1.00" + retido, 6},
    {"ICMS51", "CST_N12=51" + tudo, 13},
    {"ICMS60", "CST_N12=60" + tudo + retido, 12},
    {"ICMS70", "CST_N12=70" + tudo, 21},
    {"ICMS90", "CST_N12=90" + tudo, 21},
    {"ICMSPart", "CST_N12=90;pBCOp_N25=50.00;UFST_N24=RJ" + tudo, 15},
    {"ICMSSN101", "CSOSN_N12a=101" + tudo, 4},
    {"ICMSSN102", "CST_N12=00;CSOSN_N12a=102" + tudo, 2},
    {"ICMSSN102", "CSOSN_N12a=400", 2},
    {"ICMSSN201", "CSOSN_N12a=201" + tudo, 13},
    {"ICMSSN202", "CSOSN_N12a=203" + tudo, 11},
    {"ICMSSN500", "CSOSN_N12a=500" + tudo + retido, 12},
    {"ICMSSN900", "CSOSN_N12a=900" + tudo, 18},
};

} // namespace

TEST_F(Escrita, EachIcmsGroupMakesANoteThatTheSchemaAndTheSignatureCheckAccept)
{
    PRECISA_DOS_ESQUEMAS();
    for (const auto& [grupo, campos, membros] : gruposDeIcms) {
        // Several rows share a group name, so a failure shows the group but not which of its rows
        // it came from.
        SCOPED_TRACE(grupo);
        abreNota();
        item(campos);
        registro("YA", "tPag_YA02=01;vPag_YA03=20.00");
        const QString assinada = assina(salva());

        EXPECT_EQ(DocumentoXml(assinada).raiz().busca("ICMS").filho(grupo).filhos().size(), membros);
        // Both tools return their complaints as text, so an empty sum means that neither objected.
        EXPECT_EQ(queixasDoXmllint(assinada, "nfe_v4.00.xsd") + queixasDoXmlsec(assinada), "");
        // Checked again inside the protocol wrapper, because wrapping must not disturb the signed
        // content.
        EXPECT_EQ(queixasDoXmllint(nfeProcDe(assinada), "procNFe_v4.00.xsd") + queixasDoXmlsec(nfeProcDe(assinada)),
                  "");
    }
}

TEST_F(Escrita, ANoteWithEveryOptionalGroupFollowsTheSchema)
{
    PRECISA_DOS_ESQUEMAS();
    // Key of another note, used both as a reference and in the export data.
    const QString chave = "35260311222333000181550010000000011000000019";
    abreNota("CNPJ_D02=11222333000181;xOrgao_D03=Posto;matr_D04=1;xAgente_D05=Ana;UF_D07=SP;repEmi_D11=Centro;"
             "CPF_E03=52998224725;xNome_E04=Maria;xLgr_E06=Rua A;nro_E07=1;xBairro_E09=Sé;cMun_E10=3550308;"
             "xMun_E11=São Paulo;UF_E12=SP;indIEDest_E16a=9;email_E19=m@x.br;CPF_F02a=52998224725;xLgr_F03=Rua B;"
             "nro_F04=2;xBairro_F06=Sé;cMun_F07=3550308;xMun_F08=São Paulo;UF_F09=SP;CPF_GA03=52998224725;"
             "vServ_W18=10.00;dCompet_W22a=2026-03-05;vRetPIS_W24=1.00;xNome_X06=Entregas;placa_X19=ABC1234;"
             "placa_X23=ABC1235;qVol_X27=1;nLacre_X34=L1;nFat_Y03=1;infCpl_Z03=Volte;xCampo_Z05=caixa;xTexto_Z06=1;"
             "xCampo_Z08=f;xTexto_Z09=2;nProc_Z11=9;indProc_Z12=0;UFSaidaPais_ZA02=SP;xLocExporta_ZA03=Santos;"
             "xPed_ZB03=8;safra_ZC02=2026;ref_ZC03=03/2026;dia_ZC05=1;qtde_ZC06=1;qTotMes_ZC07=1;qTotAnt_ZC08=1;"
             "qTotGer_ZC09=2;xDed_ZC11=d;vDed_ZC12=1.00;vFor_ZC13=2.00;vTotDed_ZC14=1.00;vLiqFor_ZC15=1.00;"
             "CNPJ_ZD02=11222333000181;xContato_ZD04=Rui;email_ZD05=rui@x.com.br;fone_ZD06=1133334444");
    // This record also carries mod_BA21, but the key must win: one refNFe and one refECF are
    // expected from the two records.
    registro("NREF", "refNFe_BA02=" + chave + ";mod_BA21=2D");
    registro("NREF", "mod_BA21=2D;nECF_BA22=1;nCOO_BA23=5");
    registro("DUP", "nDup_Y08=001;dVenc_Y09=2026-04-05;vDup_Y10=20.00");
    // The tax codes are spread over the items so that each variant turns up once: here IPI 50
    // gives IPITrib, PIS 01 gives PISAliq and COFINS 03 gives COFINSQtde.
    item(icmsIntegral
         + ";CEST_I05c=1704900;vTotTrib_M02=1.00;nDI_I19=1;dDI_I20=2026-01-01;xLocDesemb_I21=Santos;"
           "UFDesemb_I22=SP;dDesemb_I23=2026-01-02;tpViaTransp_I23a=4;tpIntermedio_I23c=1;cExportador_I24=X;"
           "nSeqAdic_I27=1;cFabricante_I28=Y;nRE_I53=1;chNFe_I54="
         + chave
         + ";qExport_I55=1;xPed_I60=5;nLote_I81=A;"
           "qLote_I82=1;dFab_I83=2026-01-01;dVal_I84=2027-01-01;cProdANVISA_K01a=ISENTO;vPMC_K06=5.00;clEnq_O02=1;"
           "cEnq_O06=999;CST_O09=50;vBC_O10=10.00;pIPI_O13=5.00;vIPI_O14=0.50;vBC_P02=1.00;vDespAdu_P03=1.00;"
           "vII_P04=1.00;vIOF_P05=1.00;CST_Q06=01;vBC_Q07=10.00;pPIS_Q08=1.65;vPIS_Q09=0.17;vBC_R02=1.00;pPIS_R03=1.00;"
           "vPIS_R06=0.01;CST_S06=03;qBCProd_S09=2;vAliqProd_S10=0.1;vCOFINS_S11=0.20;vBC_T02=1.00;pCOFINS_T03=1.00;"
           "vCOFINS_T06=0.01;vBCUFDest_NA03=1.00;pICMSUFDest_NA07=18.00;pICMSInter_NA09=12.00;pICMSInterPart_NA11=100;"
           "vICMSUFDest_NA15=0.06;vICMSUFRemet_NA17=0.00;infAdProd_V01=Quentinho");
    // Takes the other variants: IPI 52 gives IPINT, PIS 05 gives PISNT and COFINS 99 gives
    // COFINSOutr.
    item(icmsIntegral
         + ";cEnq_O06=301;CST_O09=52;CST_Q06=05;CST_S06=99;vBC_S07=0;pCOFINS_S08=0;vCOFINS_S11=0;"
           "cProdANP_LA02=320102001;descANP_LA03=Gasolina;UFCons_LA06=SP;qBCProd_LA08=1;vAliqProd_LA09=0.1000;"
           "vCIDE_LA10=0.10;nBico_LA12=1;nTanque_LA14=1;vEncIni_LA15=1.000;vEncFin_LA16=3.000");
    // A service item. ISSQN takes the place of ICMS, and PIS code 10 must produce no PIS group at
    // all.
    item("vBC_U02=10.00;vAliq_U03=5.00;vISSQN_U04=0.50;cMunFG_U05=3550308;cListServ_U06=14.01;indISS_U12=1;"
         "indIncentivo_U17=2;CST_Q06=10;tpArma_L02=0;nSerie_L03=1;nCano_L04=1;descr_L05=Pistola");
    registro("YA", "tPag_YA02=99;xPag_YA02a=Vale;vPag_YA03=20.00");
    const QString xml = salva();

    EXPECT_EQ(queixasDoXmllint(assina(xml), "nfe_v4.00.xsd"), "");
    const DocumentoXml documento(xml);
    const NoXml infNFe = documento.raiz();
    // Exactly one of each, so a missing group and a duplicated one both fail.
    for (const char* tag :
         {"refNFe",     "refECF",    "avulsa",    "enderDest", "retirada",   "autXML",     "DI",         "adi",
          "exportInd",  "rastro",    "med",       "arma",      "CIDE",       "encerrante", "IPITrib",    "IPINT",
          "II",         "ISSQN",     "PISAliq",   "PISNT",     "PISST",      "COFINSQtde", "COFINSOutr", "COFINSST",
          "ICMSUFDest", "infAdProd", "ISSQNtot",  "retTrib",   "transporta", "veicTransp", "reboque",    "lacres",
          "fat",        "dup",       "xPag",      "obsCont",   "obsFisco",   "procRef",    "exporta",    "compra",
          "forDia",     "deduc",     "infRespTec"})
        EXPECT_EQ(infNFe.buscaTodos(tag).size(), 1u) << tag;
    // Index 2 is the third item, the service.
    EXPECT_FALSE(infNFe.filhos("det").at(2).busca("PIS"));
    EXPECT_FALSE(infNFe.filhos("det").at(2).busca("ICMS"));
}

TEST_F(Escrita, Layout310TaxGroupsFollowTheirSchema)
{
    PRECISA_DOS_ESQUEMAS();
    usaEsquema(pl_008i);
    abreNota("versao_A02=3.10;indPag_B05=0");
    // The whole table goes into one note, an item per row. The blanks come last so that they
    // override values set earlier: vICMS_N17 is 1.80 in the CST 40 row until it is emptied here.
    for (const auto& caso : gruposDeIcms)
        item(caso.campos + ";cEAN_I03=;cEANTrib_I12=" + (caso.campos.startsWith("CST_N12=40") ? ";vICMS_N17=" : ""));
    registro("YA", "tPag_YA02=01;vPag_YA03=20.00");
    const QString xml = salva();
    assina(xml);
    // SignXml is given the full NFe element with its namespace, whereas assina takes the bare
    // infNFe that salva returns.
    const QString nfe = "<NFe xmlns=\"" + NamespaceNFe + "\">" + xml + "</NFe>";
    EXPECT_EQ(queixasDoXmllint(servidor.SignXml(nfe, GetIdNota(nfe)), "nfe_v3.10.xsd"), "");
}

TEST_F(Escrita, EachSchemaVersionWritesOnlyWhatItHas)
{
    // A fragment includes neighbouring tags where position matters. References stand before tpImp
    // up to pl_008i1 and after verProc in pl_009; likewise each payment has its own pag until
    // pl_009 gathers them as detPag.
    const struct {
        const char* trecho;
        // First and last version that write the fragment, both inclusive.
        TVersaoEsquema desde, ate;
    } casos[]{
        {"<indPag>0</indPag><mod>", pl_006n, pl_008i1},
        {"<refNFe>1</refNFe></NFref><tpImp>", pl_006n, pl_007a},
        {"<refNFe>2</refNFe></NFref><tpImp>", pl_008a, pl_008i1},
        {"</verProc><NFref><refNFe>2<", pl_009, pl_009},
        {"<indIEDest>", pl_008a, pl_009},
        {"<vTotTrib>", pl_007a, pl_009},
        {"<CEST>", pl_008h, pl_009},
        {"<vICMSDeson>", pl_008a, pl_009},
        {"<vFCP>", pl_009, pl_009},
        {"<UFEmbarq>", pl_006n, pl_007a},
        {"<card><tBand>01</tBand></card></pag><pag><tPag>01</tPag><vPag>1</vPag></pag>", pl_006n, pl_008f},
        {"<card><tpIntegra>2</tpIntegra><tBand>01</tBand></card>", pl_008g, pl_009},
        {"<detPag><tPag>01</tPag><vPag>1</vPag></detPag></pag>", pl_009, pl_009},
        {"</infNFe><infNFeSupl><qrCode>q</qrCode></infNFeSupl>", pl_008g, pl_008i1},
        {"<urlChave>u</urlChave></infNFeSupl>", pl_009, pl_009},
    };
    for (int versao = pl_006n; versao <= pl_009; ++versao) {
        usaEsquema(TVersaoEsquema(versao));
        // The two reference fields hold different values, 1 and 2, which shows which of them a
        // version reads.
        abreNota("indPag_B05=0;refNFe_B13=1;refNFe_BA02=2;xNome_E04=Maria;indIEDest_E16a=9;UFEmbarq_ZA02=SP;"
                 "qrCode_ZX02=q;urlChave_ZX03=u");
        item("vTotTrib_M02=1.00;CEST_I05c=1704900");
        registro("YA", "tPag_YA02=03;vPag_YA03=1;tpIntegra_YA04a=2;tBand_YA06=01");
        // Card data is given for a cash payment too, and must not be written: the expected
        // fragments show type 01 without a card element.
        registro("YA", "tPag_YA02=01;vPag_YA03=1;tpIntegra_YA04a=2;tBand_YA06=01");
        const QString xml = salva();
        // Comparing for equality catches a fragment that appears outside its range as well as one
        // missing within it.
        for (const auto& [trecho, desde, ate] : casos)
            EXPECT_EQ(xml.contains(trecho), versao >= desde && versao <= ate) << trecho << " in version " << versao;
    }
}

TEST_F(Escrita, ValuesAreCutTrimmedAndEscapedAndTheKeyIsComputed)
{
    // Field names match whatever their case. The street has 59 letters, a blank and more text:
    // cutting at 60 leaves the blank at the end, so trimming must also follow the cut.
    const QString xml = notaCompleta(
        "XFANT_c04= <A>\r\n\"B\" ;xCpl_C08=null;email_E19=m@x.br;xLgr_C06=" + QString(59, 'a') + " cortado");
    // CR and LF become a blank each, hence the two before the quote. The text "null" counts as no
    // value, so xBairro follows nro with no xCpl between them.
    EXPECT_THAT(xml,
                Contem("<xNome>Pão &amp; Cia Ltda</xNome><xFant>&lt;A&gt;  &quot;B&quot;</xFant><enderEmit><xLgr>"
                       + QString(59, 'a') + "</xLgr><nro>100</nro><xBairro>"));
    // An e-mail alone does not make a recipient, so no dest element stands between issuer and
    // items.
    EXPECT_THAT(xml, Contem("</emit><det nItem=\"1\"><prod>"));
    EXPECT_TRUE(xml.endsWith("<vTroco>5.00</vTroco></pag></infNFe>"));
    EXPECT_EQ(xml.count("<detPag>"), 2);

    const QString chave = GetChaveDoId(xml);
    EXPECT_TRUE(
        xml.startsWith("<infNFe Id=\"NFe" + chave + "\" versao=\"4.00\"><ide><cUF>35</cUF><cNF>00001234</cNF>"));
    EXPECT_TRUE(ChaveAcessoValida(chave));
    // The check digit is written both in its own tag and as the last digit of the key.
    EXPECT_EQ(GetValorTag("cDV", xml), chave.right(1));
}

TEST_F(Escrita, AFailedNoteIsReportedAndDoesNotBlockTheNext)
{
    abreNota();
    EXPECT_EQ(
        falhaDe([&] { item("NCM_I05=  "); }),
        "O Campo [NCM_I05] referente a [NCM] deve ser preenchido.\r\nDica: Informe o NCM no cadastro do produto.");
    // The rejected item is still pending, so starting another one is refused.
    EXPECT_EQ(falhaDe([&] { nota.IncluirItem(); }), "Item não salvo");
    EXPECT_THAT(falhaDe([&] { notaCompleta("tpAmb_B24=3"); }), Contem("Conteúdo 3 é inválido para o campo tpAmb_B24"));
    // The key needs 43 digits before its check digit: 2 + 4 + 14 + 2 + 3 + 9 + 1 + 8. A CNPJ one
    // digit short leaves 42.
    EXPECT_THAT(falhaDe([&] { notaCompleta("CNPJ_C02=1122233300018"); }), Contem("43 dígitos"));
    // A failed note stays out of the batch but remains open for editing, which lets the next step
    // correct a single field and save again.
    EXPECT_EQ(nota.LoteNFCe.size(), 0);
    EXPECT_EQ(nota.State(), dsInsert);

    preenche("CNPJ_C02=11222333000181");
    const QString corrigida = salva();
    // Equal item counts show that the failed attempts left no extra items in the corrected note.
    EXPECT_EQ(notaCompleta().count("<det "), corrigida.count("<det "));
    EXPECT_EQ(nota.LoteNFCe.size(), 2);
    EXPECT_EQ(nota.State(), dsBrowse);
    EXPECT_EQ(nota.StateItem(), dsBrowse);
}

TEST_F(Escrita, AMissingOrFaultyDictionaryIsNamed)
{
    EXPECT_EQ(nota.XMLDicionario(), DicionarioEmbutido);
    // Swaps a text in a copy of the embedded dictionary and returns the resulting message, whether
    // loading the copy or saving a note with it failed.
    const auto comDicionario = [&](const QByteArray& de, const QByteArray& para) {
        GravaArquivo(pasta + "d.xml", LeArquivo(DicionarioEmbutido).replace(de, para));
        return falhaDe([&] {
            nota.SetXMLDicionario(pasta + "d.xml");
            notaCompleta();
        });
    };
    EXPECT_EQ(comDicionario("<ligacao/>", ""), "Erro no arquivo " + pasta + "d.xml .");
    EXPECT_EQ(comDicionario("mastersource=\"DI\"", "mastersource=\"ADI\""), "Erro no arquivo " + pasta + "d.xml .");
    EXPECT_EQ(comDicionario("MANAGER", "OUTRA"), "Parte MANAGER não encontrada.");
    EXPECT_EQ(comDicionario("vTotTrib_W16a", "x"), "Campo vTotTrib_W16a não encontrado");
    EXPECT_THROW(nota.SetXMLDicionario(pasta + "ausente.xml"), EDfeDataSetFileNotFoundException);
    // With no usable dictionary, saving fails on the configuration before the note itself is
    // looked at.
    EXPECT_THROW(nota.Salvar(), EDfeNFCeDataSetConfigException);
    EXPECT_THROW(nota.SetVersaoEsquema(TVersaoEsquema(16)), EDfeNFCeVersaoEsquemaInvalidaException);

    // Choosing a schema makes the component usable again, so the complaint is now about the note's
    // part B.
    usaEsquema(pl_009);
    EXPECT_THAT(falhaDe([&] { nota.Salvar(); }), Contem("Parte B"));
}
