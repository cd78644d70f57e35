/*
 * Checks the business rules of a note by spoiling a good one. A table pairs a rule and its
 * rejection code with the fields that break it; notaCom() builds a note with two items and two
 * payments and writes those fields over it, then veredito() runs the rules and turns a rejection
 * into text. Both work on the note held by the base fixture, so it has to be filled before
 * veredito() is called. Further tests cover near misses that must pass, the number of rules under
 * four manuals, skipping rules by name, and rules that run during the save.
 */
#include "nfce/document/Excecoes.h"
#include "nfce/document/regras/Regra.h"
#include "nfce/document/support/TesteDeNota.h"
#include "platform/Relogio.h"

namespace {

// One row of the fault table. A rule may have several rows, as GB12a does with another field under
// pl_007a, and one fault may serve several rules: CFOP 3102 breaks GI08.7, GI08.7a and GI08.7b,
// with codes 525, 597 and 599.
struct Falta {
    const char* regra;
    int codigo;
    QString campos; ///< Written over the good note; item and payment fields go to the second of each.
    // Rows name a schema when the rule or field has to be tried under another one. Series 890 is
    // caught by GB26_1 under this default and by GB07 under pl_007a, both with code 266.
    TVersaoEsquema versao = pl_009;
};

// Prefix for rows that need an identified recipient. It ends in a semicolon so that more fields
// can follow. The CPF has sound check digits; the same number ending in 6 is what the GE03 row
// uses as its fault.
const QString destinatario = "CPF_E03=52998224725;xLgr_E06=Rua A;";
// Has no closing semicolon, so it must come last in a row. On its own it breaks GZA01_2; placed
// after idDest_B11a=3 the same fields pass that rule.
const QString exportacao = "UFSaidaPais_ZA02=SP;xLocExporta_ZA03=Santos;xLocDespacho_ZA04=Porto";

// The clock reads 2026-03-20T12:00:00-03:00.
const Falta faltas[]{
    {"GA03", 502, "cDV_B23=X"},
    {"GB26_1", 266, "serie_B07=890"},
    {"GB07", 266, "serie_B07=890", pl_007a},
    {"GB07_1", 503, "tpEmis_B22=3"},
    {"GB09.1", 703, "dhEmi_B09=2026-03-21T12:00:00-03:00"},
    {"GB09_4", 704, "dhEmi_B09=2026-03-19T12:00:00-03:00"},
    {"GB09_5", 776, "tpEmis_B22=9;dhEmi_B09=2026-03-12T12:00:00-03:00"},
    {"GB11", 706, "tpNF_B11=0"},
    {"GB11a", 707, "idDest_B11a=2"},
    {"GB12", 270, "cMunFG_B12=3550309"},
    {"GB12.1", 271, "cMunFG_B12=3304557"},
    {"GB12a", 708, "refNFe_BA02=1"},
    {"GB12a", 708, "refNFe_B13=1", pl_007a},
    {"GB21", 709, "tpImp_B21=1"},
    {"GB22_3", 570, "tpEmis_B22=6"},
    {"GB22_5", 782, "tpEmis_B22=3"},
    {"GB22_6", 713, "tpEmis_B22=7"},
    {"GB23", 253, "Id_A03=NFe35260311222333000181650010000001231000012340"},
    {"GB25_NFCe", 715, "finNFe_B25=2"},
    {"GB25a", 716, "indFinal_B25a=0"},
    {"GB25b", 717, "indPres_B25b=2"},
    {"GB26", 451, "procEmi_B26=1"},
    {"GB26_3", 370, "procEmi_B26=2;tpEmis_B22=9"},
    {"GB22.1", 557, "tpEmis_B22=9;xJust_B29=Sem internet na loja"},
    {"GB28", 558, "dhCont_B28=2026-03-21T00:00:00-03:00"},
    {"GB28a", 569, "dhCont_B28=2026-02-17T12:00:00-03:00"},
    {"GC02", 207, "CNPJ_C02=11222333000182"},
    {"GC02a.1", 401, "CPF_C02a=52998224726"},
    {"GC10", 272, "cMun_C10=3550309"},
    {"GC10.1", 273, "cMun_C10=3304557"},
    {"GC17", 229, "IE_C17="},
    {"GC18", 718, "IEST_C18=1"},
    {"GD01", 403, "xOrgao_D03=Posto"},
    {"GD01_2", 369, "procEmi_B26=1"},
    {"GE02.2", 208, "CNPJ_E02=11222333000182"},
    {"GE02_20", 220, "CNPJ_E02=11222333000181"},
    {"GE03", 237, "CPF_E03=52998224726"},
    {"GE03a_60", 372, "idEstrangeiro_E03a=AB#123"},
    {"GE04", 598, destinatario + "tpAmb_B24=2"},
    {"GE10", 274, destinatario + "cMun_E10=3550309"},
    {"GE10.1", 275, "UF_E12=RJ;cMun_E10=3550308"},
    {"GE12", 773, destinatario + "UF_E12=RJ"},
    {"GE14_1", 511, destinatario + "cPais_E14=0639"},
    {"GE18-a", 730, "ISUF_E18=12345678"},
    {"GF02", 512, "CNPJ_F02=1"},
    {"GF02a", 540, "CPF_F02a=1"},
    {"GF07", 513, "UF_F09=EX;cMun_F07=3550308"},
    {"GF07.1", 276, "UF_F09=SP;cMun_F07=3550309"},
    {"GF07.2", 277, "UF_F09=RJ;cMun_F07=3550308"},
    {"GG02", 514, "CNPJ_G02=1"},
    {"GG02a", 541, "CPF_G02a=1"},
    {"GG07", 515, "UF_G09=EX;cMun_G07=3550308"},
    {"GG07.1", 278, "UF_G09=SP;cMun_G07=3550309"},
    {"GG07.2", 279, "UF_G09=RJ;cMun_G07=3550308"},
    {"GI03", 611, "cEAN_I03=0000000000000"},
    {"GI04_1", 373, "tpAmb_B24=2"},
    {"GI08_160", 374, "CFOP_I08=5933"},
    {"GI08_170", 374, "vBC_U02=1.00"},
    {"GI17_100", 483, "vDesc_I17=10.01"},
    {"GI08.1", 519, "tpNF_B11=0"},
    {"GI08.1c", 733, "idDest_B11a=2"},
    {"GI08.4", 522, destinatario + "UF_E12=RJ", pl_007a},
    {"GI08.5", 523, "CFOP_I08=6102;UF_E12=SP"},
    {"GI08.6", 524, "CFOP_I08=7101;NCM_I05=19"},
    {"GI08.7", 525, "CFOP_I08=3102"},
    {"GI08.7a", 597, "CFOP_I08=3102"},
    {"GI08.7b", 599, "CFOP_I08=3102"},
    {"GI08.8", 526, "CFOP_I08=7101"},
    {"GI08.9", 725, "CFOP_I08=5949"},
    {"GI10.a", 629, "vProd_I11=10.02"},
    {"GI10.a1", 630, "qTrib_I14=2.0040"},
    {"GI14.a", 630, "vUnTrib_I14a=5.01"},
    {"GI12", 612, "cEANTrib_I12=7891000100104"},
    {"GI17b", 774, "indTot_I17b=0"},
    {"GJ01", 736, "tpOp_J02=1"},
    {"GL01", 738, "tpArma_L02=0"},
    {"GL101", 739, "cProdANP_L102=1", pl_007a},
    {"GN12_1", 590, "CRT_C21=1"},
    {"GN12_1a", 766, "CST_N12=50"},
    {"GN12_1b", 740, "CST_N12=51"},
    {"GN12_1c", 741, "UFST_N24=RJ;pBCOp_N25=50"},
    {"GN12a", 591, "CSOSN_N12a=102"},
    {"GN17", 528, "vICMS_N17=2.81"},
    {"GN28", 625, "motDesICMS_N28=7"},
    {"GN28.2", 627, "motDesICMS_N28=9;vICMS_N17=0.00"},
    {"GO01", 742, "CST_O09=53"},
    {"GO07", 529, "CST_O09=50;NCM_I05=19"},
    {"GP01", 743, "vII_P04=1"},
    {"GR01", 746, "vPIS_R06=1"},
    {"GT01", 749, "vCOFINS_T06=1"},
    {"GU01", 530, "vBC_U02=1"},
    {"GU01_1", 592, "vBC_U02=1;orig_N11=;CST_N12=;modBC_N13=;vBC_N15=;pICMS_N16=;vICMS_N17="},
    {"GU05", 287, "cMunFG_U05=9999999"},
    {"GW03", 531, "vBC_W03=20.51"},
    {"GW04", 532, "CST_N12=40;motDesICMS_N28=7"},
    {"GW04a_10", 795, "vICMSDeson_N27a=0.51", pl_008h},
    {"GW04a_10", 795, "vICMSDeson_N28a=0.51"},
    {"GW05", 533, "vBCST_N21=1"},
    {"GW06", 534, "vICMSST_N23=1"},
    {"GW07", 564, "indTot_I17b=0"},
    {"GW08", 535, "vFrete_I15=1"},
    {"GW09", 536, "vSeg_I16=1"},
    {"GW10", 537, "vDesc_I17=1"},
    {"GW11", 601, "vII_P04=1"},
    {"GW12", 538, "vIPI_O14=1"},
    {"GW13", 602, "vPIS_Q09=1"},
    {"GW14", 603, "vCOFINS_S11=1"},
    {"GW15", 604, "vOutro_I17a=1"},
    {"GW16", 610, "vNF_W16=20.60", pl_008h},
    {"GW16", 610, "vICMSDeson_W04a=0.01"},
    {"GW16b", 750, "vNF_W16=10000.01"},
    {"GW16c", 751, "vNF_W16=10000.01", pl_007a},
    {"GW16d", 752, "vNF_W16=10000.01", pl_007a},
    {"GW16e", 767, "vPag_YA03=8.99", pl_008h},
    {"GW16_30", 780, "vNF_W16=200000.01"},
    {"GW18", 605, "vISSQN_U04=0.10"},
    {"GW19", 606, "vBC_U02=1"},
    {"GW20", 607, "vISSQN_U04=1"},
    {"GW21", 608, "vISSQN_U04=1;vPIS_Q09=1"},
    {"GW22", 609, "vISSQN_U04=1;vCOFINS_S11=1"},
    {"GX02", 753, "modFrete_X02=0"},
    {"GX03", 754, "xNome_X06=Entregas"},
    {"GX11", 755, "vServ_X12=1"},
    {"GX18", 756, "placa_X19=ABC1234"},
    {"GX22", 757, "placa_X23=ABC1234"},
    {"GX25a", 758, "vagao_X25a=1"},
    {"GX25b", 759, "balsa_X25b=1"},
    {"GY01", 760, "nFat_Y03=1"},
    {"GZB01", 762, "xPed_ZB03=1"},
    {"GZC01", 763, "safra_ZC02=2026"},
    {"GB06_2", 765, "mod_B06=55"},
    {"GB22_34", 714, "tpEmis_B22=5"},
    {"GBA01", 708, "nCOO_BA23=1"},
    {"GI05_4", 793, "NCM_I05=99"},
    {"GE01_2", 787, "indPres_B25b=4"},
    {"GE05_2", 788, "indPres_B25b=4"},
    {"GE16a_1", 789, destinatario + "indIEDest_E16a=1"},
    {"GN28_20", 626, "motDesICMS_N28=7"},
    {"GW22b_1", 364, "vDeducao_U07=1;vDeducao_W22b=2.01"},
    {"GW22c_1", 365, "vOutro_U08=1;vOutro_W22c=2.01"},
    {"GW22d_1", 366, "vDescIncond_U09=1;vDescIncond_W22d=2.01"},
    {"GW22e_1", 367, "vDescCond_U10=1;vDescCond_W22e=2.01"},
    {"GW22f_1", 368, "vISSRet_U11=1;vISSRet_W22f=2.01"},
    {"GX03_2", 786, "indPres_B25b=4"},
    {"GX04_1", 362, "CFOP_I08=5656"},
    {"GZA01_41", 814, "xLocDespacho_ZA04=Porto"},
    {"GZA01_1", 355, "idDest_B11a=3"},
    {"GZA01_2", 356, exportacao},
    {"GZA01_30", 814, "UFEmbarq_ZA02=SP", pl_008h},
    {"GB06_4", 775, "mod_B06=55"},
    {"GC02_a4", 337, "CPF_C02a=52998224725"},
    {"GLA16_10", 380, "vEncIni_LA15=2.001;vEncFin_LA16=2.000"},
    {"GN12_30", 766, "CST_N12=10"},
    {"GN12_34", 381, "CST_N12=90;modBCST_N18=4"},
    {"GN12_40", 382, "CFOP_I08=5405"},
    {"GN12_44", 382, "CST_N12=60"},
    {"GN12a_20", 383, "CRT_C21=1;CSOSN_N12a=101"},
    {"GN12a_34", 385, "CSOSN_N12a=900;modBCST_N18=4"},
    {"GN12a_40", 386, "CSOSN_N12a=102;CFOP_I08=5405"},
    {"GN12a_44", 386, "CSOSN_N12a=500"},
    {"GU14_10", 390, "cMun_U14=3550309"},
    {"GO09_10", 388, "CST_O09=52;cEnq_O06=400"},
    {"GYA04a_10", 496, "tBand_YA06=01", pl_008h},
    {"NA01_10", 807, "vBCUFDest_NA03=1"},
    {"GI08.04", 770, "CFOP_I08=5353"},
    {"GI50.10", 336, "nRE_I53=1"},
    {"GN23.10", 806, "CST_N12=60;vICMSST_N23=1.00"},
    {"YA02-10", 857, "tPag_YA02=14"},
    {"YA03_10", 865, "vPag_YA03=9.97"},
    {"YA03_20", 866, "vPag_YA03=10.01"},
    {"YA09_10", 869, "vPag_YA03=30.00;vTroco_YA09=19.97"},
    {"W04b_10", 861, "vFCP_N17c=0.01"},
};

class Rejeicao : public TesteDeNota {
protected:
    // Fixes the present moment before a note is made, because the date rules compare against it.
    // With the real clock, the fixed dates in the rows would drift across the limits as days go
    // by.
    Rejeicao() { AjustaRelogio(QDateTime::fromString("2026-03-20T12:00:00-03:00", Qt::ISODate)); }

    // Leaves a saved note under the given schema with campos written over it; empty campos gives
    // the good note. Every call opens a new note, so the faults of one row don't carry over to the
    // next.
    void notaCom(const QString& campos, TVersaoEsquema versao = pl_009)
    {
        usaEsquema(versao);
        abreNota();
        item();
        item();
        registro("YA", "tPag_YA02=01;vPag_YA03=10.00");
        registro("YA", "tPag_YA02=03;vPag_YA03=10.00");
        salva();
        // Runs while the second item and second payment are still current, so item and payment
        // fields land there. With vPag_YA03=9.97 the payments become 10.00 + 9.97 = 19.97, and the
        // first payment stays as it was.
        preenche(campos);
        // Moves back to the first item and payment while an item or payment fault sits in the
        // second. A rule that looked at the current record alone, instead of going through them,
        // would miss the fault and fail its row.
        nota.Leiaute().Parte("H").First();
        nota.Leiaute().Parte("YA").First();
    }

    /// The rejection, or empty.
    QString veredito(const QString& excecoes = {})
    {
        // Lists the rules to skip, separated by semicolons, or, after "only:", the one to run. It
        // is set on every call, so a list given earlier does not linger.
        nota.ExcecoesDeRegras = excecoes;
        try {
            nota.ValidaRegras();
            return {};
        } catch (const EDfeNFCeRuleException& rejeicao) {
            // Turns rule rejections alone into text. Other exceptions, such as the one for an
            // unsupported manual or for a value that is not a number, pass through, and the tests
            // expect them as exceptions.
            return rejeicao.mensagem();
        }
    }
};

} // namespace

TEST_F(Rejeicao, AGoodNotePassesUnderEachManual)
{
    for (const TVersaoEsquema versao : {pl_006n, pl_008h, pl_009}) {
        notaCom("", versao);
        EXPECT_EQ(veredito(), "") << versao;
    }
    // Pins the size of the rule list of each manual. Adding or dropping a rule changes a number
    // here, even where the good note would still pass and no row of the table mentions the rule.
    EXPECT_EQ(CarregaRegras(vm50).size(), 113u);
    EXPECT_EQ(CarregaRegras(vm50a).size(), 140u);
    EXPECT_EQ(CarregaRegras(vm50b).size(), 159u);
    EXPECT_EQ(CarregaRegras(vm60).size(), 162u);
    // A schema without a rule manual must raise an error. Returning an empty verdict would look
    // just like a note that passed.
    notaCom("", pl_008c);
    EXPECT_THROW(veredito(), EDfeNFCeVersaoManualException);
}

TEST_F(Rejeicao, EachFaultGetsItsCode)
{
    for (const Falta& falta : faltas) {
        notaCom(falta.campos, falta.versao);
        // Running one rule at a time matters because a fault can break several, and the first in
        // order would hide the rest. For GB12 the expected start is "[GB12]: 270 - Rejeição: ";
        // the wording after it is left free.
        EXPECT_THAT(veredito(QString("only:") + falta.regra),
                    Contem(QString("[%1]: %2 - Rejeição: ").arg(falta.regra).arg(falta.codigo)));
    }

    // This rule needs a note with nothing added to it, which notaCom() cannot supply because it
    // adds two items and two payments.
    usaEsquema(pl_007a);
    abreNota();
    EXPECT_THAT(veredito("only:GYA01b"), Contem("769"));
}

TEST_F(Rejeicao, WhatOnlyLooksLikeAFaultPasses)
{
    // Values just inside a limit, or outside it only at first sight. 13:05 at -02:00 is 12:05 at
    // -03:00, five minutes ahead of the clock, and 10:55:30 at -04:00 is 11:55:30, four and a half
    // minutes behind. Products are compared after rounding: 0.355 x 39.90 = 14.1645 fits 14.16.
    // Payments may fall short by two cents but not three, so 9.98 passes where 9.97 is rejected,
    // and change counts against them: 10.00 + 30.00 - 20.00 = 20.00.
    const std::pair<const char*, QString> casos[]{
        {"GB09.1", "dhEmi_B09=2026-03-20T13:05:00-02:00"},
        {"GB09_4", "dhEmi_B09=2026-03-20T10:55:30-04:00"},
        {"GB09_4", "tpEmis_B22=9;dhEmi_B09=2026-03-19T12:00:00-03:00"},
        {"GE03", "CPF_E03=null"},
        {"GI10.a", "qCom_I10=1500;vUnCom_I10a=0.0066666667"},
        {"GI10.a1", "qTrib_I14=0.355;vUnTrib_I14a=39.90;vProd_I11=14.16"},
        {"GI14.a", "qTrib_I14=40;vUnTrib_I14a=5.899;vProd_I11=235.96"},
        {"GN17", "vICMS_N17=2.80"},
        {"GW03", "vBC_W03=20.50"},
        {"GW22b_1", "vDeducao_W22b=9"},
        {"GO09_10", "CST_O09=52;cEnq_O06=350"},
        {"GN12a_20", "CRT_C21=2"},
        {"GZA01_2", "idDest_B11a=3;" + exportacao},
        {"YA03_10", "vPag_YA03=9.98"},
        {"YA09_10", "vPag_YA03=30.00;vTroco_YA09=20.00"},
    };
    for (const auto& [regra, campos] : casos) {
        notaCom(campos);
        EXPECT_EQ(veredito(QString("only:") + regra), "");
    }
}

TEST_F(Rejeicao, TheFirstRuleNotSkippedStopsTheSave)
{
    // Makes saving run the rules, so the failure below comes out of notaCompleta() itself and not
    // from a later veredito().
    nota.ValidaRegrasNegocio = true;
    EXPECT_EQ(falhaDe([&] { notaCompleta("cMunFG_B12=3304558;IE_C17="); }),
              "[GB12]: 270 - Rejeição: Código Município do fato gerador de ICMS inexistente.\r\n"
              "Verifique o Campo: cMunFG_B12");
    EXPECT_THAT(veredito("GB12"), Contem("[GC17]"));
    // Names are matched whole: skipping GB12.1 leaves GB12 in force. The next check shows that
    // "ONLY:" with no name after it does not switch the rules off.
    EXPECT_THAT(veredito("GB12.1"), Contem("[GB12]"));
    EXPECT_THAT(veredito("ONLY:"), Contem("[GB12]"));
    // The space after the semicolon is tolerated. With both broken rules skipped nothing else
    // objects, so the note has just these two faults.
    EXPECT_EQ(veredito("GB12; GC17"), "");

    nota.ValidaRegrasNegocio = false;
    // 3550309 is the valid code 3550308 with its check digit raised by one.
    notaCom("cMunFG_B12=3550309", pl_007a);
    EXPECT_THAT(veredito(), Contem("dígito inválido"));
    // Text in a numeric field is an error in the data, not a rejection, so it escapes veredito()
    // and has to name the field at fault.
    notaCom("vProd_I11=dez");
    EXPECT_THAT(falhaDe([&] { veredito(); }), Contem("vProd_I11"));
}
