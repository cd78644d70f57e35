/*
 * Supplies the table that CarregaRegras joins last, covering home delivery, ICMS codes and their
 * CFOPs, ISS totals, export data and payments. No row applies to vm50: the earliest start at
 * vm50a, and others at vm50b or vm60. The helpers above the table either build a Condicao from
 * field names or test a Nota directly, and the rows wrap them in emAlgumItem, naNFCe or a lambda.
 * They keep no state between notes, so a row depends only on the note it is given.
 */
#include "nfce/document/regras/Regra.h"

#include "nfce/document/Codigos.h"

namespace {

// The code lists are separated by blanks, the form in which Nota::entre receives its codes
// throughout these rules. A code added here is at once accepted by both rows that use the list,
// the one for CST and the one for CSOSN.
constexpr std::string_view cfopsDeVenda = "5101 5102 5103 5104 5115";
// Goods whose ICMS was already collected by substitution, CST 60 or CSOSN 500, must carry one of
// these.
constexpr std::string_view cfopsDeSubstituicao = "5405 5656 5667";
// GN28_20 refuses an item with motDesICMS_N28 = 7 whose CFOP is not in this list.
constexpr std::string_view cfopsDaZonaFranca =
    "1203 1204 1208 1209 2203 2204 2208 2209 5109 5110 5120 5151 5152 5651 5652 5654 5655 5658 "
    "5659 6109 6110 6120 6122 6123 6151 6152 6651 6652 6654 6655 6658 6659";
// An item with one of these CFOPs makes the carrier's CNPJ or CPF compulsory in GX04_1.
constexpr std::string_view cfopsDeCombustivel =
    "1651 1652 1653 1658 1659 1660 1661 1662 2651 2652 2653 2658 2659 2660 2661 2662 5651 5652 "
    "5653 5654 5655 5656 5657 5658 5659 5660 5661 5662 5666 5667 6651 6652 6653 6654 6655 6656 "
    "6657 6658 6659 6660 6661 6662 6666 6667 7651 7654 7667";
// Unlike the sale and substitution lists, this one names what is refused: GI08.04 rejects an NFC-e
// item whose CFOP is found here.
constexpr std::string_view cfopsDeServico =
    "5301 5302 5303 5304 5305 5306 5307 5351 5352 5353 5354 5355 5356 5357 5359 5360 6301 6302 "
    "6303 6304 6305 6306 6307 6351 6352 6353 6354 6355 6356 6357 6359 6360 7301 7358";
// Two rows use these fields with different strictness: an export is refused when none of the three
// is filled, and a note that is not an export only when all three are.
constexpr std::string_view localDeSaida = "UFSaidaPais_ZA02 xLocExporta_ZA03 xLocDespacho_ZA04";

// Ties a tax situation to the CFOPs allowed with it. With CST_N12 "60" and the substitution list,
// an item with CST 60 and CFOP 5102 is refused, one with CST 60 and CFOP 5405 passes, and one with
// CST 00 is not concerned. Situation and CFOP are read from the same item, so two different items
// cannot combine into a refusal.
Condicao exigeCfop(std::string_view situacao, std::string_view codigos, std::string_view cfops)
{
    return emAlgumItemDaNFCe([=](Nota n) { return n.entre(situacao, codigos) && !n.entre("CFOP_I08", cfops); });
}

// Compares an ISS total with the sum of its item field, allowing a difference of about 1.00. Items
// adding up to 10.00 pass with a total of 10.50 and are refused with 12.00.
Condicao issDifere(std::string_view total, std::string_view campo)
{
    return [=](Nota n) {
        const Currency soma = n.somaDosItens(campo);
        // A zero sum or a blank total ends the test before the comparison, so notes without
        // services are not refused for leaving these totals out.
        return soma != 0 && !n.vazio(total) && !ValorNaTolerancia(1, soma, n.numero(total));
    };
}

TDfeNFCeRule deducaoDoIss()
{
    return {"GW22b_1",
            364,
            "vDeducao_W22b",
            desde(vm50a),
            "Rejeição: Total do valor da dedução do ISS difere do somatório dos itens",
            issDifere("vDeducao_W22b", "vDeducao_U07")};
}

// Both halves are needed: an outgoing note (tpNF_B11 = 1) whose destination is abroad (idDest_B11a
// = 3). An import has the same idDest_B11a but counts as no export here.
bool ehExportacao(Nota n)
{
    return n["tpNF_B11"] == "1" && n["idDest_B11a"] == "3";
}

// Runs on one DETEXPORT record at a time in GI50.10. A record with neither a drawback number nor
// an EXPORTIND group does not count as export data.
bool temDadosDeExportacao(Nota n)
{
    return !n.vazio("nDraw_I51") || n.GrupoPreenchido("EXPORTIND");
}

/// Immunity is framed by codes 001 to 099, suspension by 101 to 199 and exemption by 301 to 399.
bool enquadramentoDoIpiIncompativel(Nota n)
{
    // toInt gives 0 for blank or non-numeric text. As 0 lies below all three ranges, an item with
    // one of the listed CSTs and no code is refused.
    const int enquadramento = n["cEnq_O06"].toInt();
    // True only when the CST belongs to the given pair and the code lies outside the range, whose
    // two ends are accepted.
    const auto fora = [&](std::string_view situacoes, int primeiro, int ultimo) {
        return n.entre("CST_O09", situacoes) && (enquadramento < primeiro || enquadramento > ultimo);
    };
    // CST 54 with code 101 is refused, since 101 is above 99; CST 55 with the same code passes. A
    // CST in none of the three pairs, such as 50, is compatible with any code.
    return fora("04 54", 1, 99) || fora("05 55", 101, 199) || fora("02 52", 301, 399);
}

bool substituidoSemCest(Nota n)
{
    // The amount is compared as text, so a zero has to be written 0.00 to count as nothing
    // withheld. An item that fills UFST_N24 is left out of the rule.
    const bool retemIcms = !n.vazio("vICMSST_N23") && n["vICMSST_N23"] != "0.00" && n.vazio("UFST_N24");
    // An item is identified by its CST or by its CSOSN, depending on the issuer's tax regime, so a
    // match in either list is enough.
    return n.vazio("CEST_I05c") && retemIcms
        && (n.entre("CST_N12", "10 30 60 70 90") || n.entre("CSOSN_N12a", "201 202 203 500 900"));
}

// Positive when the payments exceed the note and negative when they fall short: 98.00 paid on a
// vNF_W16 of 100.00 gives -2.00. Three payment rows depend on this sign.
Currency pagoAMais(Nota n)
{
    return n.somaDosPagamentos() - n.numero("vNF_W16");
}

} // namespace

// Row order is run order. The margins differ by rule and are not interchangeable: payments allow
// about 0.02, the vICMSDeson_W04a total 0.50 and the ISS totals 1.00, while vFCP_W04h and vNF_W16
// must match exactly.
Regras RegrasComplementares()
{
    // Rows may share a Codigo when they cover separate cases. Code 382 has one row for ordinary
    // CSTs and one for CST 60; code 814 has one row for vm50b and one from vm60 on, which read
    // differently named fields.
    return {
        {"GB06_2", 765, "mod_B06", desde(vm50a), "Rejeição: Lote só poderá conter NFC-e", naoVale("mod_B06", "65")},
        {"GB22_34", 714, "tpEmis_B22", desde(vm50a),
         "Rejeição: NFC-e com opção de contingência inválida (tpEmis=2, 4 (a critério da UF) ou 5)",
         vale("tpEmis_B22", "2 5"), RedacaoAntiga{vm50a, "Rejeição: NFC-e com contingência DPEC inexistente"}},
        {"GBA01", 708, "", desde(vm50a), "Rejeição: NFC-e não pode referenciar documento fiscal",
         naNFCe(temGrupo("NREF"))},
        {"GI05_4", 793, "NCM_I05", desde(vm50a), "Rejeição: NFC-e com NCM incompatível",
         emAlgumItem(vale("NCM_I05", "77 98 99"))},
        {"GE01_2", 787, "indPres_B25b", desde(vm50a),
         "Rejeição: NFC-e de entrega a domicílio sem a identificação do destinatário",
         [](Nota n) { return EntregaADomicilio(n) && !n.temAlgum("CNPJ_E02 CPF_E03 idEstrangeiro_E03a"); }},
        {"GE05_2", 788, "indPres_B25b", desde(vm50a),
         "Rejeição: NFC-e de entrega a domicílio sem o endereço do destinatário",
         [](Nota n) {
             // One filled address field is enough to pass; completeness of the address is not
             // tested here.
             return EntregaADomicilio(n) && !n.temAlgum("xLgr_E06 nro_E07 xBairro_E09 cMun_E10 xMun_E11 UF_E12");
         }},
        {"GE16a_1", 789, "indIEDest_E16a", desde(vm50a), "Rejeição: NFC-e para destinatário contribuinte de ICMS",
         [](Nota n) { return n.TemDestinatario() && n["indIEDest_E16a"] != "9"; }},
        {"GN28_20", 626, "motDesICMS_N28", desde(vm50a),
         "Rejeição: CFOP de operação isenta para ZFM diferente do previsto",
         emAlgumItem([](Nota n) { return n["motDesICMS_N28"] == "7" && !n.entre("CFOP_I08", cfopsDaZonaFranca); })},
        deducaoDoIss(),
        deducaoDoIss(),
        {"GW22c_1", 365, "vOutro_W22c", desde(vm50a),
         "Rejeição: Total de outras retenções difere do somatório dos itens", issDifere("vOutro_W22c", "vOutro_U08")},
        {"GW22d_1", 366, "vDescIncond_W22d", desde(vm50a),
         "Rejeição: Total do desconto incondicionado ISS difere do somatório dos itens",
         issDifere("vDescIncond_W22d", "vDescIncond_U09")},
        {"GW22e_1", 367, "vDescCond_W22e", desde(vm50a),
         "Rejeição: Total do desconto condicionado ISS difere do somatório dos itens",
         issDifere("vDescCond_W22e", "vDescCond_U10")},
        {"GW22f_1", 368, "vISSRet_W22f", desde(vm50a), "Rejeição: Total de ISS retido difere do somatório dos itens",
         issDifere("vISSRet_W22f", "vISSRet_U11")},
        {"GX03_2", 786, "indPres_B25b", desde(vm50a),
         "Rejeição: NFC-e de entrega a domicílio sem dados do Transportador",
         [](Nota n) { return EntregaADomicilio(n) && !TemTransportador(n); }},
        {"GX04_1", 362, "CFOP_I08", desde(vm50a), "Rejeição: Venda de combustível sem informação do Transportador",
         emAlgumItem(
             [](Nota n) { return n.entre("CFOP_I08", cfopsDeCombustivel) && !n.temAlgum("CNPJ_X04 CPF_X05"); })},
        {"GZA01_41", 814, "", desde(vm60), "Rejeição: Nota fiscal com grupo de comércio exterior",
         [](Nota n) {
             return (n.EhNFCe() && !n.vazio("UFSaidaPais_ZA02")) || n.temAlgum("xLocExporta_ZA03 xLocDespacho_ZA04");
         }},
        {"GZA01_1", 355, "", desde(vm50a), "Rejeição: Informar o local de saída do Pais no caso da exportação ",
         [](Nota n) { return ehExportacao(n) && !n.temAlgum(localDeSaida); }},
        {"GZA01_2", 356, "", desde(vm50a), "Rejeição: Informar o local de saída do Pais somente no caso de exportação ",
         [](Nota n) { return !ehExportacao(n) && n.temTodos(localDeSaida); }},
        {"GZA01_30", 814, "", entre(vm50b, vm50b), "Rejeição: Nota fiscal com grupo de comércio exterior",
         naNFCe(temAlgum("UFEmbarq_ZA02 xLocEmbarq_ZA03"))},
        {"GB06_4", 775, "mod_B06", desde(vm50a), "Rejeição: Modelo da NFC-e diferente de 65 ",
         naoVale("mod_B06", "65")},
        {"GC02_a4", 337, "CPF_BA14", desde(vm50b), "Rejeição: NFC-e para emitente pessoa física",
         naNFCe(temAlgum("CPF_C02a"))},
        {"GLA16_10", 380, "vEncIni_LA15", desde(vm50b),
         "Rejeição: Valor do Encerrante final não é superior ao Encerrante inicial",
         emAlgumItem([](Nota n) { return n.numero("vEncFin_LA16") < n.numero("vEncIni_LA15"); })},
        {"GN12_30", 766, "CST_N12", desde(vm50b), "Rejeição: Item com CST indevido",
         emAlgumItemDaNFCe([](Nota n) { return n["CRT_C21"] == "3" && !n.entre("CST_N12", "00 20 40 41 60 90"); })},
        {"GN12_34", 381, "CST_N12", desde(vm50b), "Rejeição: Grupo de tributação ICMS90, informando",
         emAlgumItemDaNFCe([](Nota n) { return n["CST_N12"] == "90" && !n.vazio("modBCST_N18"); })},
        {"GN12_40", 382, "CFOP_I08", desde(vm50b), "Rejeição: CFOP não permitido para o CST informado",
         exigeCfop("CST_N12", "00 20 40 41 90", cfopsDeVenda)},
        {"GN12_44", 382, "CFOP_I08", desde(vm50b), "Rejeição: CFOP não permitido para o CST informado",
         exigeCfop("CST_N12", "60", cfopsDeSubstituicao)},
        {"GN12a_20", 383, "CSOSN_N12a", desde(vm50b), "Rejeição: Item com CSOSN indevido",
         emAlgumItemDaNFCe([](Nota n) {
             // A blank CSOSN passes, as the item may use a CST instead. CSOSN 201 with CRT_C21 = 1
             // is refused here; with CRT_C21 = 3 it is left to GN12a, which refuses any CSOSN from
             // an issuer whose CRT is not 1.
             return !n.vazio("CSOSN_N12a") && !n.entre("CSOSN_N12a", "102 103 300 400 500 900") && n["CRT_C21"] != "3";
         })},
        {"GN12a_34", 385, "CSOSN_N12a", desde(vm50b),
         "Rejeição: Grupo de tributação ICMS900, informando dados do ICMS-ST",
         emAlgumItemDaNFCe([](Nota n) { return n["CSOSN_N12a"] == "900" && !n.vazio("modBCST_N18"); })},
        {"GN12a_40", 386, "CSOSN_N12a", desde(vm50b), "Rejeição: CFOP não permitido para o CSOSN informado",
         exigeCfop("CSOSN_N12a", "102 103 300 400 900", cfopsDeVenda)},
        {"GN12a_44", 386, "CSOSN_N12a", desde(vm50b), "Rejeição: CFOP não permitido para o CSOSN informado",
         exigeCfop("CSOSN_N12a", "500", cfopsDeSubstituicao)},
        {"GU14_10", 390, "cMun_U14", desde(vm50b), "Rejeição: Nota Fiscal com grupo de devolução de tributos",
         emAlgumItem([](Nota n) { return !n.vazio("cMun_U14") && !CodigoMunicipioValido(n["cMun_U14"]); })},
        {"GO09_10", 388, "cEnq_O06", desde(vm50b),
         "Rejeição: Código de Situação Tributária do IPI incompatível com o Código de Enquadramento Legal do IPI",
         emAlgumItemDaNFCe(enquadramentoDoIpiIncompativel)},
        {"GYA04a_10", 496, "tpIntegra_YA04a", entre(vm50b, vm50b),
         "Rejeição: Não informado o tipo de integração no pagamento com cartão de crédito / débito",
         naNFCe(emAlgumPagamento([](Nota n) { return !n.vazio("tBand_YA06") && n.vazio("tpIntegra_YA04a"); }))},
        {"NA01_10", 807, "Grupo ICMSUFDest", desde(vm50b),
         "Rejeição:  NFC-e com grupo de ICMS para a UF do destinatário",
         emAlgumItem(temAlgum("vBCUFDest_NA03 pFCPUFDest_NA05 pICMSUFDest_NA07 pICMSInter_NA09 pICMSInterPart_NA11 "
                              "vFCPUFDest_NA13 vICMSUFDest_NA15 vICMSUFRemet_NA17"))},
        {"GI08.04", 770, "CFOP_I08", desde(vm50b), "Rejeição: CFOP Inexistente",
         emAlgumItemDaNFCe(vale("CFOP_I08", cfopsDeServico))},
        {"GI50.10", 336, "idDest_B11a", desde(vm50b),
         "Rejeição: Informado o grupo de exportação no item em operação que não é com exterior",
         emAlgumItem(
             [](Nota n) { return n["idDest_B11a"] != "3" && n.algumRegistro("DETEXPORT", temDadosDeExportacao); })},
        {"GN23.10", 806, "vICMSST_N23", desde(vm50b), "Rejeição: Operação com ICMS-ST sem informação do CEST",
         emAlgumItem(substituidoSemCest)},
        {"YA02-10", 857, "tPag_YA02", desde(vm60), "Rejeição: Informado Duplicata Mercantil como Forma de Pagamento",
         emAlgumPagamento(vale("tPag_YA02", "14"))},
        {"GW04a_10", 795, "", desde(vm60), "Rejeição: Total do ICMS desonorado difere do somatório dos itens",
         difereDosItens("vICMSDeson_W04a", "vICMSDeson_N28a")},
        {"YA03_10", 865, "vPag_YA03", desde(vm60), "Rejeição: Total dos pagamentos menor que o total da nota",
         [](Nota n) { return pagoAMais(n) < -0.02_rs; }},
        {"YA03_20", 866, "vPag_YA03", desde(vm60),
         "Rejeição: Ausência de troco quando o valor dos pagamentos informados for maior que o total da nota",
         [](Nota n) { return pagoAMais(n) > 0 && n.numero("vTroco_YA09") == 0; }},
        {"YA09_10", 869, "vTroco_YA09", desde(vm60), "Rejeição: Valor do troco incorreto",
         [](Nota n) {
             // With 100.00 paid on a note of 95.00 the change should be 5.00, so a vTroco_YA09 of
             // 4.00 is refused. Blank change is skipped here, and YA03_20 handles an overpayment
             // whose change reads as zero.
             return !n.vazio("vTroco_YA09") && !ValorNaTolerancia(0.02_rs, pagoAMais(n), n.numero("vTroco_YA09"));
         }},
        {"W04b_10", 861, "vFCP_W04h", desde(vm60), "Rejeição: Total do FCP difere do somatório dos itens",
         [](Nota n) { return n.numero("vFCP_W04h") != n.somaDosItens("vFCP_N17c"); }},
        {"GW16", 610, "vNF_W16", desde(vm60),
         "Rejeição: Total da NF difere do somatório dos Valores compõe o valor Total da NF",
         [](Nota n) { return n["tpNF_B11"] == "1" && n.numero("vNF_W16") != TotalEsperado(n); }},
    };
}
