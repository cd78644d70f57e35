/*
 * Checks the identification part of a note: access key, series, emission and contingency dates,
 * emission type and the codes that an NFC-e restricts. Header fields are read directly, and only
 * the referenced documents are searched as records. The date rules measure against the clock at
 * the moment the condition runs, so the same note can pass now and be refused later.
 */
#include "nfce/document/regras/Regra.h"

#include "nfce/document/ChaveAcesso.h"
#include "nfce/document/Codigos.h"
#include "nfce/document/Datas.h"
#include "platform/Relogio.h"

namespace {

bool emitidaPeloFisco(Nota n)
{
    // Processes 1 and 2 are the ones in which the tax authority itself issues the note. They have
    // their own series, 890 to 899, checked by GB26.
    const int processo = n.inteiro("procEmi_B26");
    return processo == 1 || processo == 2;
}

bool serieEntre(Nota n, int primeira, int ultima)
{
    const int serie = n.inteiro("serie_B07");
    // Both ends are accepted, so serieEntre(n, 890, 899) holds for 890 as well as for 899.
    return serie >= primeira && serie <= ultima;
}

// Positive when the emission lies in the future, negative when it lies in the past. The division
// drops the seconds towards zero: 5 minutes 59 seconds gives 5 and passes a limit of "> 5", and a
// full 6 minutes does not.
qint64 minutosDeAdianto(Nota n)
{
    return Agora().secsTo(InstanteXml(n["dhEmi_B09"])) / 60;
}

/// Counted from the start of that day.
qint64 horasDesde(const QString& data)
{
    // The absolute value makes a future date count like a past one. A note dated the 1st, at
    // whatever hour, reaches 169 hours at 01:00 on the 8th, which is when GB09_5 with its limit of
    // 168 begins to refuse it.
    return std::abs(ConverteData(data).startOfDay().secsTo(Agora())) / 3600;
}

} // namespace

// An NFC-e issued offline (tpEmis_B22 = 9) is sent later by nature, so GB09_4 exempts it from the
// five-minute margin and GB09_5 gives it 168 hours instead. GB28 compares days, not hours: a
// contingency begun later on the day of emission still passes.
Regras RegrasDeIdentificacao()
{
    // GB26_1 is the row whose old wording changes the name: under vm50 it is reported as GB07, and
    // its message stays because the old Mensagem is left null.
    return {
        {"GA03", 502, "ID_A03", sempre,
         "Rejeição: Erro na Chave de Acesso - Campo ID não corresponde à concatenação dos campos correspondentes",
         [](Nota n) { return DecodificaChave(n.chave()).cDV != n["cDV_B23"]; }},
        {"GB26_1", 266, "serie_B07", sempre, "Rejeição: Série utilizada fora da faixa permitida no WebService (0-899)",
         [](Nota n) { return !emitidaPeloFisco(n) && !serieEntre(n, 0, 889); },
         RedacaoAntiga{.ate = vm50, .Name = "GB07"}},
        {"GB07_1", 503, "serie_B07", sempre, "Rejeição: Série utilizada fora da faixa permitida no SCAN (900-999)",
         [](Nota n) { return n["tpEmis_B22"] == "3" && !serieEntre(n, 900, 999); }},
        {"GB09.1", 703, "dhEmi_B09", sempre, "Rejeição: Data de Emissão muito atrasada",
         [](Nota n) { return minutosDeAdianto(n) > 5; },
         RedacaoAntiga{vm50, "Rejeição: Data-Hora de Emissão posterior ao horário de recebimento"}},
        {"GB09_4", 704, "dhEmi_B09", desde(vm50a), "Rejeição: NFC-e Data-Hora de emissão atrasada",
         [](Nota n) { return n["tpEmis_B22"] != "9" && std::abs(minutosDeAdianto(n)) > 5; }},
        {"GB09_5", 776, "dhEmi_B09", sempre, "Rejeição: NFC-e contingência offline com Data-Hora de emissão atrasada",
         naNFCe([](Nota n) { return n["tpEmis_B22"] == "9" && horasDesde(n["dhEmi_B09"]) > 168; })},
        {"GB11", 706, "tpNF_B11", sempre, "Rejeição: NFC-e para operação de entrada", naNFCe(vale("tpNF_B11", "0"))},
        {"GB11a", 707, "idDest_B11a", sempre, "Rejeição: NFC-e para operação interestadual ou com o exterior",
         naNFCe(naoVale("idDest_B11a", "1"))},
        {"GB12", 270, "cMunFG_B12", sempre, "Rejeição: Código Município do fato gerador de ICMS inexistente",
         [](Nota n) { return !CodigoMunicipioValido(n["cMunFG_B12"]); },
         RedacaoAntiga{vm50a, "Rejeição: Código Município do fato gerador: dígito inválido"}},
        {"GB12.1", 271, "cMunFG_B12", sempre, "Rejeição: Código do Município do Fato Gerador difere da UF do Emitente",
         [](Nota n) { return n["cMunFG_B12"].left(2) != n["cUF_B02"]; }},
        {"GB12a", 708, "refNFe_B13", sempre, "Rejeição: NFC-e não pode referenciar documento fiscal",
         naNFCe([](Nota n) {
             // The field that holds the referenced key has another name after vm50. The choice is
             // made while the rule runs, from the note's own manual, so one row serves both
             // layouts.
             return n.algumRegistro("NREF", temAlgum(n.manual() == vm50 ? "refNFe_B13" : "refNFe_BA02"));
         })},
        {"GB21", 709, "tpImp_B21", sempre, "Rejeição: NFC-e com formato de DANFE inválido",
         [](Nota n) {
             // A blank format is refused for any model; the restriction to 4 and 5 applies to an
             // NFC-e only.
             return n.vazio("tpImp_B21") || (n.EhNFCe() && n.inteiro("tpImp_B21") != 4 && n.inteiro("tpImp_B21") != 5);
         }},
        {"GB22_3", 570, "tpEmis_B22", desde(vm50a),
         "Rejeição: Tipo de Emissão 3, 6 ou 7 só é válido nas contingências SCAN/SVC", vale("tpEmis_B22", "3 6 7")},
        {"GB22_5", 782, "tpEmis_B22", desde(vm50a), "Rejeição: NFC-e não é autorizada pelo SCAN",
         [](Nota n) { return n.inteiro("tpEmis_B22") == 3; }},
        {"GB22_6", 713, "tpEmis_B22", desde(vm50a),
         "Rejeição: Tipo de Emissão diferente de 6 ou 7 para contingência da SVC acessada",
         [](Nota n) { return n.entre("tpEmis_B22", "6 7") && !n.temAlgum("xJust_B29 dhCont_B28"); }},
        {"GB23", 253, "cDV_B23", sempre, "Rejeição: Dígito Verificador da chave de acesso composta inválida",
         [](Nota n) { return !ChaveAcessoValida(n.chave()); }},
        {"GB25_NFCe", 715, "finNFe_B25", sempre, "Rejeição: NFC-e com finalidade inválida",
         naNFCe([](Nota n) { return n.inteiro("finNFe_B25") != 1 && n.inteiro("finNFe_B25") != 4; })},
        {"GB25a", 716, "indFinal_B25a", sempre, "Rejeição: NFC-e em operação não destinada a consumidor final",
         naNFCe(vale("indFinal_B25a", "0"))},
        {"GB25b", 717, "indPres_B25b", sempre, "Rejeição: NFC-e não é autorizada pelo SCAN ",
         naNFCe(naoVale("indPres_B25b", "1 4")), RedacaoAntiga{vm50, "Rejeição: NFC-e em operação não presencial"}},
        {"GB26", 451, "procEmi_B26", sempre, "Rejeição: Processo de Emissão informado inválido",
         [](Nota n) { return emitidaPeloFisco(n) && !serieEntre(n, 890, 899); }},
        {"GB26_3", 370, "procEmi_B26", desde(vm50a), "Rejeição: Nota fiscal avulsa com tipo de emissão inválida",
         [](Nota n) { return emitidaPeloFisco(n) && n["tpEmis_B22"] != "1"; }},
        {"GB22.1", 557, "tpEmis_B22", sempre, "Rejeição: A Justificativa de entrada em Contingência deve ser informada",
         [](Nota n) { return n["tpEmis_B22"] != "1" && !n.temTodos("dhCont_B28 xJust_B29"); }},
        {"GB28", 558, "dhCont_B28", sempre, "Rejeição: Data de entrada em contingência posterior a data de emissão",
         [](Nota n) { return !n.vazio("dhCont_B28") && ConverteData(n["dhEmi_B09"]) < ConverteData(n["dhCont_B28"]); }},
        {"GB28a", 569, "dhCont_B28", sempre, "Rejeição: Data de entrada em contingência muito atrasada",
         [](Nota n) { return !n.vazio("dhCont_B28") && horasDesde(n["dhCont_B28"]) / 24 > 30; }},
    };
}
