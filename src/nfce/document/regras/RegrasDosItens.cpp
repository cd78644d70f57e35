/*
 * Checks the items of a note: product codes, CFOP, amounts, and the tax groups that an NFC-e may
 * not carry. Rows hand a condition to emAlgumItem or emAlgumItemDaNFCe, so one offending item
 * refuses the whole note. The conditions mix item fields with fields of the header and the
 * parties, such as tpNF_B11 and UF_C12, and so rely on the Nota they receive answering for both
 * levels. Amounts are compared within a margin, because the issuer has already rounded them.
 */
#include "nfce/document/regras/Regra.h"

#include "nfce/document/Codigos.h"

namespace {

// GI04_1 compares the whole description with this text, so a difference in case or spacing refuses
// the note.
const QString produtoDeHomologacao = "NOTA FISCAL EMITIDA EM AMBIENTE DE HOMOLOGACAO - SEM VALOR FISCAL";

// SEM GTIN is the accepted way to say that a product has no barcode, so it must be let through
// before GTINValido judges the digits. Blanks around it are ignored.
Condicao gtinInvalido(std::string_view campo)
{
    return emAlgumItem([=](Nota n) { return n[campo].trimmed() != "SEM GTIN" && !GTINValido(n[campo]); });
}

/// Goods that come back from abroad owe no import taxes.
Condicao importadoSemGrupo(std::string_view parte)
{
    return emAlgumItem([=](Nota n) {
        // An item with CFOP 3102 and no group is refused. One with 3201, a return, passes without
        // it, although it also begins with 3.
        return n.cfopComeca("3") && !n.entre("CFOP_I08", "3201 3202 3211 3503 3553") && !n.GrupoPreenchido(parte);
    });
}

// Allows about one cent for rounding: 3 units at 3.3333 make 9.9999 and agree with a vProd_I11 of
// 10.00, while 2 units at 5.00 against 10.50 are refused. The same test serves the commercial and
// the taxable quantity, as both must lead to the same vProd_I11.
bool valorDifere(Nota n, std::string_view quantidade, std::string_view unitario)
{
    return !ValorNaTolerancia(0.01_rs, n.numero(quantidade) * n.unitario(unitario), n.numero("vProd_I11"));
}

bool icmsDifereDaAliquota(Nota n)
{
    // Other CSTs, and notes whose purpose is neither 1 nor 3, are not recalculated. A
    // complementary or return note may state a tax that does not follow from its own base and
    // rate.
    return n.entre("CST_N12", "00 10 20 51 70 90") && n.entre("finNFe_B25", "1 3")
        && !ValorNaTolerancia(1, n.numero("vBC_N15") * n.numero("pICMS_N16") / 100, n.numero("vICMS_N17"));
}

bool municipioDoIssInvalido(Nota n)
{
    // 9999999 stands for a place abroad and is accepted only when the recipient's UF is EX; with a
    // Brazilian recipient it goes on to CodigoMunicipioValido like any other code.
    const bool noExterior = n["cMunFG_U05"] == "9999999" && n["UF_E12"] == "EX";
    // A blank municipality passes, so items without ISS are not refused for lacking one.
    return !n.vazio("cMunFG_U05") && !noExterior && !CodigoMunicipioValido(n["cMunFG_U05"]);
}

} // namespace

// Many CFOP rows go by the first digit: 1, 2 and 3 are entries, 5, 6 and 7 are exits, and within
// each series the digits stand for the same state, another state and abroad. That is why 1 and 5
// are tested together as internal operations, and 3 and 7 as foreign ones.
Regras RegrasDosItens()
{
    // Some rows only make sense in pairs. GI08_160 and GI08_170 together demand that CFOP 5933 and
    // group U occur together or not at all. GN12_1 refuses a CST when CRT_C21 is 1, and GN12a
    // refuses a CSOSN when it is anything else, so an item has one of the two codes according to
    // its issuer. Changing one row of a pair without the other leaves a gap or refuses valid
    // items.
    return {
        {"GI03", 611, "cEAN_I03", sempre, "Rejeição: cEAN inválido", gtinInvalido("cEAN_I03")},
        {"GI04_1", 373, "xProd_I04", desde(vm50b),
         "Rejeição: Descrição do primeiro item diferente de NOTA FISCAL EMITIDA EM AMBIENTE DE HOMOLOGACAO - "
         "SEM VALOR FISCAL",
         emAlgumItem([](Nota n) {
             // Only item number 1 must have the fixed text; the remaining items of a test note may
             // keep their real descriptions.
             return n["tpAmb_B24"] == "2" && n["nItem_H02"] == "1" && n["xProd_I04"] != produtoDeHomologacao;
         })},
        {"GI08_160", 374, "CFOP_I08", desde(vm50b), "Rejeição: CFOP incompatível com o grupo de tributação",
         emAlgumItemDaNFCe([](Nota n) { return n["CFOP_I08"] == "5933" && !n.GrupoPreenchido("U"); })},
        {"GI08_170", 374, "CFOP_I08", desde(vm50b), "Rejeição: CFOP incompatível com o grupo de tributação",
         emAlgumItemDaNFCe([](Nota n) { return n["CFOP_I08"] != "5933" && n.GrupoPreenchido("U"); })},
        {"GI17_100", 483, "vDesc_I17", desde(vm50b), "Rejeição: Valor do desconto maior que valor do produto",
         emAlgumItem([](Nota n) { return n.numero("vDesc_I17") > n.numero("vProd_I11"); })},
        {"GI08.1", 519, "CFOP_I08", sempre, "Rejeição: CFOP de saída para NF-e de entrada",
         emAlgumItem([](Nota n) { return n["tpNF_B11"] == "0" && n.cfopComeca("5 6 7"); })},
        {"GI08.1c", 733, "CFOP_I08", sempre, "Rejeição: CFOP de operação interna e idDest <> 1",
         emAlgumItem([](Nota n) { return n.cfopComeca("1 5") && n["idDest_B11a"] != "1"; })},
        {"GI08.4", 522, "CFOP_I08", ate(vm50a),
         "Rejeição: CFOP de Operação Estadual e UF emitente difere UF destinatário", emAlgumItem([](Nota n) {
             // Without the address test, a counter sale to an unidentified buyer would be refused,
             // because its blank UF_E12 differs from the issuer's UF.
             return n.TemEnderecoDestinatario() && n.cfopComeca("1 5") && n["UF_E12"] != n["UF_C12"];
         })},
        {"GI08.5", 523, "CFOP_I08", sempre,
         "Rejeição: CFOP não é de Operação Estadual e UF emitente igual UF destinatário",
         emAlgumItem([](Nota n) { return !n.cfopComeca("1 5") && n["UF_E12"] == n["UF_C12"]; })},
        {"GI08.6", 524, "CFOP_I08", sempre, "Rejeição: CFOP de operação com Exterior e não informado NCM completo",
         emAlgumItem([](Nota n) { return n.cfopComeca("3 7") && n["NCM_I05"].size() != 8; })},
        {"GI08.7", 525, "CFOP_I08", sempre, "Rejeição: CFOP de importação e não informado dados da DI",
         emAlgumItem([](Nota n) { return n.cfopComeca("3") && !n.GrupoPreenchido("DI"); })},
        {"GI08.7a", 597, "CFOP_I08", sempre, "Rejeição: CFOP de importação e não informado dados da IPI",
         importadoSemGrupo("O")},
        {"GI08.7b", 599, "CFOP_I08", sempre, "Rejeição: CFOP de importação e não informado dados da II",
         importadoSemGrupo("P")},
        {"GI08.8", 526, "CFOP_I08", sempre, "Rejeição: CFOP de Exportação e não informado Local de Embarque",
         emAlgumItem([](Nota n) { return n.cfopComeca("7") && !n.temTodos("UFEmbarq_ZA02 xLocEmbarq_ZA03"); })},
        {"GI08.9", 725, "CFOP_I08", sempre, "Rejeição: NFC-e com CFOP inválido",
         emAlgumItemDaNFCe(naoVale("CFOP_I08", "5101 5102 5103 5104 5115 5405 5656 5667 5933"))},
        {"GI10.a", 629, "vProd_I11", sempre,
         "Rejeição: Valor do Produto difere do Valor Unitário de Comercialização e Quantidade Comercial",
         emAlgumItem([](Nota n) { return n["finNFe_B25"] == "1" && valorDifere(n, "qCom_I10", "vUnCom_I10a"); })},
        {"GI10.a1", 630, "vProd_I11", sempre,
         "Rejeição: Valor do Produto difere do produto Valor Unitário de Tributação e Quantidade Tributável",
         emAlgumItem([](Nota n) { return valorDifere(n, "qTrib_I14", "vUnTrib_I14a"); })},
        {"GI14.a", 630, "vProd_I11", sempre,
         "Rejeição: Valor do Produto difere do Valor Unitário de Tributação e Quantidade Tributável",
         emAlgumItem([](Nota n) { return n["finNFe_B25"] == "1" && valorDifere(n, "qTrib_I14", "vUnTrib_I14a"); })},
        {"GI12", 612, "cEANTrib_I12", sempre, "Rejeição: cEANTrib inválido", gtinInvalido("cEANTrib_I12")},
        {"GI17b", 774, "indTot_I17b", sempre, "Rejeição: NFC-e com indicador de item não participante do total",
         emAlgumItemDaNFCe(vale("indTot_I17b", "0"))},
        {"GJ01", 736, "tpOp_J02", sempre, "Rejeição: NFC-e com grupo de Veículos novos",
         emAlgumItemDaNFCe(temGrupo("J"))},
        {"GL01", 738, "tpArma_L02", sempre, "Rejeição: NFC-e com grupo de Armamentos",
         emAlgumItemDaNFCe(temGrupo("L"))},
        {"GL101", 739, "cProdANP_L102", ate(vm50a), "Rejeição: NFC-e com grupo de Combustível",
         emAlgumItemDaNFCe(temGrupo("L1"))},
        {"GN12_1", 590, "CST_N12", sempre, "Rejeição: Informado CST para emissor do Simples Nacional (CRT=1)",
         emAlgumItem([](Nota n) { return !n.vazio("CST_N12") && n["CRT_C21"] == "1"; })},
        {"GN12_1a", 766, "CST_N12", sempre, "Rejeição: NFC-e com CST 50-Suspensão",
         emAlgumItemDaNFCe(vale("CST_N12", "50"))},
        {"GN12_1b", 740, "CST_N12", sempre, "Rejeição: NFC-e com CST 51-Diferimento",
         emAlgumItemDaNFCe(vale("CST_N12", "51"))},
        {"GN12_1c", 741, "CST_N12", sempre, "Rejeição: NFC-e com Partilha de ICMS entre UF",
         emAlgumItemDaNFCe([](Nota n) { return n.temTodos("UFST_N24 pBCOp_N25"); })},
        {"GN12a", 591, "CST_N12a", sempre,
         "Rejeição: Informado CSOSN para emissor que não é do Simples Nacional (CRT diferente de 1)",
         emAlgumItem([](Nota n) { return !n.vazio("CSOSN_N12a") && n["CRT_C21"] != "1"; })},
        {"GN17", 528, "vICMS_N17", sempre, "Rejeição: Valor do ICMS difere do produto BC e Alíquota",
         emAlgumItem(icmsDifereDaAliquota)},
        {"GN28", 625, "motDesICMS_N28", sempre,
         "Rejeição: Inscrição SUFRAMA deve ser informada na venda com isenção para ZFM",
         emAlgumItem([](Nota n) { return n["motDesICMS_N28"] == "7" && n.vazio("ISUF_E18"); })},
        {"GN28.2", 627, "motDesICMS_N28", sempre, "Rejeição: O valor do ICMS desonerado deve ser informado",
         emAlgumItem([](Nota n) { return !n.vazio("motDesICMS_N28") && n["vICMS_N17"] == "0.00"; })},
        {"GO01", 742, "", sempre, "Rejeição: NFC-e com grupo do IPI", emAlgumItemDaNFCe(temGrupo("O"))},
        {"GO07", 529, "", sempre, "Rejeição: NCM de informação obrigatória para produto tributado pelo IPI",
         emAlgumItem([](Nota n) { return n.entre("CST_O09", "00 49 50 99") && n["NCM_I05"].size() != 8; })},
        {"GP01", 743, "", sempre, "Rejeição: NFC-e com grupo do II", emAlgumItemDaNFCe(temGrupo("P"))},
        {"GR01", 746, "", sempre, "Rejeição: NFC-e com grupo do PIS-ST", emAlgumItemDaNFCe(temGrupo("R"))},
        {"GT01", 749, "", sempre, "Rejeição: NFC-e com grupo do COFINS-ST", emAlgumItemDaNFCe(temGrupo("T"))},
        {"GU01", 530, "", sempre, "Rejeição: Operação com tributação de ISSQN sem informar a Inscrição Municipal",
         emAlgumItem([](Nota n) { return n.GrupoPreenchido("U") && n.vazio("IM_C19"); })},
        {"GU01_1", 592, "", sempre, "Rejeição: A NF-e deve ter pelo menos um item de produto sujeito ao ICMS",
         emAlgumItem([](Nota n) { return n["UF_C12"] != "DF" && n.GrupoPreenchido("U") && !n.GrupoPreenchido("N"); })},
        {"GU05", 287, "cMunFG_U05", sempre, "Rejeição: Código do município de ocorrência do fato gerador do ISSQN",
         emAlgumItem(municipioDoIssInvalido)},
    };
}
