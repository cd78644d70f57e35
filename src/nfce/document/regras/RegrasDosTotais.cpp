/*
 * Builds two tables of rejection rules for a note. The first compares the stated totals with sums
 * over the items, with a few ceilings and identification demands on the value; the second refuses
 * transport, billing and purchase data on an NFC-e. A row holds its id, code, field to check,
 * manual versions, message and a condition that is true when the note is to be refused. Validar
 * stops at the first condition that holds, so a note with several faults reports one of them.
 */
#include "nfce/document/regras/Regra.h"

#include "nfce/document/Codigos.h"

namespace {

// Looks at whether the origin is filled, not at its value. This test and the one for ISS are
// independent: an item with both fields filled enters both groups of totals, and an item with
// neither enters neither.
bool sujeitoAoIcms(Nota n)
{
    return !n.vazio("orig_N11");
}

bool sujeitoAoIss(Nota n)
{
    return !n.vazio("vISSQN_U04");
}

// Picks the items whose ICMS counts towards the total. CST 51 is left out whatever else the item
// says, while CST 40 is left out only with reason 7 or 8: an item with CST 40 and reason 9 is
// still summed.
bool recolheIcms(Nota n)
{
    return n["CST_N12"] != "51" && !(n["CST_N12"] == "40" && n.entre("motDesICMS_N28", "7 8"));
}

// The field names are captured as a view, without copying their characters, and read only when the
// rule runs. Pass string literals, as the rows below do; a string built for the call would be gone
// by then.
Condicao exigeNaVendaAlta(std::string_view campos)
{
    // The limit is strict: a sale of 10,000.00 passes with no identification, one of 10,000.01
    // does not. One filled field of the list is enough to satisfy the rule.
    return naNFCe([=](Nota n) { return n.numero("vNF_W16") > 10'000 && !n.temAlgum(campos); });
}

} // namespace

Regras RegrasDosTotais()
{
    // The optional third argument of difereDosItens chooses which items are summed. It splits one
    // item field between two totals: with PIS of 3.00 on goods and 2.00 on a service, vPIS_W13 has
    // to be 3.00 and vPIS_W21 2.00. Product values are split likewise between GW07 and GW18, but
    // GW07 also asks for indTot_I17b equal to 1, which GW18 does not.
    return {
        {"GW03", 531, "", sempre, "Rejeição: Total da BC ICMS difere do somatório dos itens",
         difereDosItens("vBC_W03", "vBC_N15", naoVale("CST_N12", "51"))},
        {"GW04", 532, "", sempre, "Rejeição: Total do ICMS difere do somatório dos itens",
         difereDosItens("vICMS_W04", "vICMS_N17", recolheIcms)},
        {"GW04a_10", 795, "", entre(vm50a, vm50b), "Rejeição: Total do ICMS desonorado difere do somatório dos itens",
         difereDosItens("vICMSDeson_W04a", "vICMSDeson_N27a")},
        {"GW05", 533, "", sempre, "Rejeição: Total da BC ICMS-ST difere do somatório dos itens",
         difereDosItens("vBCST_W05", "vBCST_N21")},
        {"GW06", 534, "", sempre, "Rejeição: Total do ICMS-ST difere do somatório dos itens",
         difereDosItens("vST_W06", "vICMSST_N23")},
        {"GW07", 564, "", sempre, "Rejeição: Total do Produto/Serviço difere do somatório dos itens",
         difereDosItens("vProd_W07", "vProd_I11", [](Nota n) { return n["indTot_I17b"] == "1" && sujeitoAoIcms(n); })},
        {"GW08", 535, "", sempre, "Rejeição: Total do Frete difere do somatório dos itens",
         difereDosItens("vFrete_W08", "vFrete_I15")},
        {"GW09", 536, "", sempre, "Rejeição: Total do Seguro difere do somatório dos itens",
         difereDosItens("vSeg_W09", "vSeg_I16")},
        {"GW10", 537, "", sempre, "Rejeição: Total do Desconto difere do somatório dos itens",
         difereDosItens("vDesc_W10", "vDesc_I17")},
        {"GW11", 601, "vII_P04", sempre, "Rejeição: Total do vII difere do somatório dos itens",
         difereDosItens("vII_W11", "vII_P04")},
        {"GW12", 538, "", sempre, "Rejeição: Total do IPI difere do somatório dos itens",
         difereDosItens("vIPI_W12", "vIPI_O14")},
        {"GW13", 602, "vPIS_Q09", sempre, "Rejeição: Total do PIS difere do somatório dos itens sujeitos ao ICMS",
         difereDosItens("vPIS_W13", "vPIS_Q09", sujeitoAoIcms)},
        {"GW14", 603, "vCOFINS_S11", sempre, "Rejeição: Total do COFINS difere do somatório dos itens sujeitos ao ICMS",
         difereDosItens("vCOFINS_W14", "vCOFINS_S11", sujeitoAoIcms)},
        {"GW15", 604, "vOutro_I17a", sempre, "Rejeição: Total do vOutro difere do somatório dos itens",
         difereDosItens("vOutro_W15", "vOutro_I17a")},
        {"GW16", 610, "vNF_W16", ate(vm50b),
         "Rejeição: Total da NF difere do somatório dos Valores compõe o valor Total da NF",
         [](Nota n) {
             // Applies only to outgoing notes, tpNF_B11 equal to 1. The tolerance absorbs rounding
             // across the items: an expected 100.00 against a stated 100.30 is accepted, against
             // 101.00 it is refused.
             return n["tpNF_B11"] == "1" && !ValorNaTolerancia(0.50_rs, TotalEsperado(n), n.numero("vNF_W16"));
         }},
        {"GW16b", 750, "vNF_W16", sempre,
         "Rejeição: NFC-e com valor total superior ao permitido para destinatário não identificado (Código)",
         exigeNaVendaAlta("CNPJ_E02 CPF_E03 idEstrangeiro_E03a")},
        {"GW16c", 751, "vNF_W16", ate(vm50a),
         "Rejeição: NFC-e com valor total superior ao permitido para destinatário não identificado (Nome)",
         exigeNaVendaAlta("xNome_E04")},
        {"GW16d", 752, "vNF_W16", ate(vm50a),
         "Rejeição: NFC-e com valor total superior ao permitido para destinatário não identificado (Endereço)",
         exigeNaVendaAlta("xLgr_E06 nro_E07 xBairro_E09 xMun_E11 UF_E12")},
        {"GW16e", 767, "vNF_W16", ate(vm50b),
         "Rejeição: NFC-e com somatório dos pagamentos diferente do total da Nota Fiscal",
         [](Nota n) { return !ValorNaTolerancia(1, n.numero("vNF_W16"), n.somaDosPagamentos()); }},
        {"GW16_30", 780, "vNF_W16", desde(vm50a),
         "Rejeição: Total da NFC-e superior ao valor limite estabelecido pela SEFAZ",
         [](Nota n) { return n.numero("vNF_W16") > 200'000; }},
        {"GW18", 605, "vProd_I11", sempre,
         "Rejeição: Total do vServ difere do somatório do vProd dos itens sujeito ao ISSQN",
         difereDosItens("vServ_W18", "vProd_I11", sujeitoAoIss)},
        {"GW19", 606, "vBC_U02", sempre, "Rejeição: Total do vBC do ISS difere do somatório dos itens",
         difereDosItens("vBC_W19", "vBC_U02")},
        {"GW20", 607, "vISSQN_U04", sempre, "Rejeição: Total do ISS difere do somatório dos itens",
         difereDosItens("vISS_W20", "vISSQN_U04")},
        {"GW21", 608, "vPIS_Q09", sempre, "Rejeição: Total do PIS difere do somatório dos itens sujeitos ao ISSQN",
         difereDosItens("vPIS_W21", "vPIS_Q09", sujeitoAoIss)},
        {"GW22", 609, "vCOFINS_S11", sempre,
         "Rejeição: Total do COFINS difere do somatório dos itens sujeitos ao ISSQN",
         difereDosItens("vCOFINS_W22", "vCOFINS_S11", sujeitoAoIss)},
    };
}

Regras RegrasDeTransporteECobranca()
{
    // Each condition is wrapped in naNFCe, so these rows concern that model alone. Home delivery
    // lifts only the first two, on freight and carrier; vehicle and trailer data are refused even
    // then. A modFrete_X02 other than 9 counts as freight. In GY01 a lone DUP record does not
    // reject by itself, two do. GYA01b works the other way round from its neighbours: it refuses a
    // note because a group is missing.
    return {
        {"GX02", 753, "modFrete_X02", sempre, "Rejeição: NFC-e com Frete",
         naNFCe([](Nota n) { return n["modFrete_X02"] != "9" && !EntregaADomicilio(n); })},
        {"GX03", 754, "", sempre, "Rejeição: NFC-e com dados do Transportador",
         naNFCe([](Nota n) { return !EntregaADomicilio(n) && TemTransportador(n); })},
        {"GX11", 755, "", sempre, "Rejeição: NFC-e com dados de Retenção do ICMS no Transporte",
         naNFCe(temAlgum("vServ_X12 vBCRet_X13 pICMSRet_X14 vICMSRet_X15 CFOP_X16 cMunFG_X17"))},
        {"GX18", 756, "", sempre, "Rejeição: NFC-e com dados do veículo de Transporte",
         naNFCe(temAlgum("placa_X19 UF_X20 RNTC_X21"))},
        {"GX22", 757, "", sempre, "Rejeição: NFC-e com dados de Reboque do veículo de Transporte",
         naNFCe(temGrupo("REBOQUE"))},
        {"GX25a", 758, "vagao_X25a", sempre, "Rejeição: NFC-e com dados do Vagão de Transporte",
         naNFCe(temAlgum("vagao_X25a"))},
        {"GX25b", 759, "balsa_X25b", sempre, "Rejeição: NFC-e com dados da Balsa de Transporte",
         naNFCe(temAlgum("balsa_X25b"))},
        {"GY01", 760, "", sempre, "Rejeição: NFC-e com dados de cobrança (Fatura, Duplicata)",
         naNFCe([](Nota n) { return n.GrupoPreenchido("Y") || n.registros("DUP") >= 2; })},
        {"GYA01b", 769, "", ate(vm50a), "Rejeição: NFC-e deve possuir o grupo de Formas de Pagamento",
         naNFCe([](Nota n) { return !n.GrupoPreenchido("YA"); })},
        {"GZB01", 762, "", sempre, "Rejeição: NFC-e com dados de compras (Empenho, Pedido, Contrato)",
         naNFCe(temAlgum("xNEmp_ZB02 xPed_ZB03 xCont_ZB04"))},
        {"GZC01", 763, "", sempre, "Rejeição: NFC-e com dados de aquisição de Cana", naNFCe(temGrupo("CANA"))},
    };
}
