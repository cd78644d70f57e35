/*
 * Loads one of the store's own invoices, with its items, into the record that the fiscal books
 * work on. Escrit_LeDocumento takes the queries for the header, the parties and the items
 * together. The header fills the record first, then Escrit_CarregaPartes completes it, and the
 * items come after that because reading them depends on the record's tax regime.
 * Escrit_ConcluiCarga ends the load with the accounts that were read along.
 */
#include "core/Operador.h"
#include "core/fiscal/CodTributario.h"
#include "core/fiscal/CodigosDaNota.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "fiscal_files/escrituracao/Carga.h"
#include "fiscal_files/escrituracao/CargaComum.h"
#include "platform/Formatos.h"
#include "platform/Percentual.h"

namespace {

// Completes what Escrit_ItemDeNota read. The record's crt must be settled before the call, because
// it decides how the fisco_ functions understand item.cst.
tEscrit_Itens leItem(const Linha& linha, const tEscrit_Registro& nota)
{
    const bool simples = nota.crt == 1;
    tEscrit_Itens item = Escrit_ItemDeNota(linha);
    item.desconto = linha["descto"].valor();
    // Where only the substitution is charged, the rate has served that.
    if (!fisco_SemIcmsProprio(item.cst, simples) && linha["bicms"].valor() > 0) {
        const Currency icms = linha["aicms"].valor(), fcp = linha["aliq_fcp"].valor();
        item.vBcIcms = linha["bicms"].valor();
        // On a base of 10.27 at 18% plus 2% of FCP the rate becomes 20%, but the amount is 1.85 +
        // 0.21 = 2.06, where 20% in one step would give 2.05.
        item.aliqIcms = icms + fcp;
        // The invoice rounds each on its own.
        item.vIcms = Percentual(item.vBcIcms, icms) + Percentual(item.vBcIcms, fcp);
    }
    item.vIcmsDif = linha["valordiferimento"].valor();
    // Without ICMS on the item the deferral is only recorded, since subtracting it would make the
    // amount negative.
    if (item.vIcmsDif > 0 && item.vIcms > 0)
        item.vIcms -= item.vIcmsDif;

    item.vIcmsDeson = linha["icmsdeson"].valor();
    // lanca books an item marked Isento as exempt, whatever its base.
    if (fisco_IsentoDeIcms(item.cst, simples))
        item.codre = Codre::Isento;
    item.mvaSt = linha["mvast"].valor();
    // Tax marked Retido is not charged by this invoice, so it must not enter the item's total.
    // Otherwise the FCP of the substitution joins vSt, which Escrit_TotalizaRegistro adds to that
    // total.
    item.vSt = fisco_CodTributario(item.cst, simples).tem(Icms::Retido) ? 0 : item.vSt + linha["vl_fcpst"].valor();
    // A null leaves the optional empty, and the PIS and COFINS base is then the item's total; a
    // stored 0 stays a base of 0.
    if (!linha["basepis"].nulo())
        item.basePisDaNota = linha["basepis"].valor();
    return item;
}

} // namespace

tEscrit_Registro Escrit_CarregaNfe(Banco& banco, int nota)
{
    const DocumentoLido lido = Escrit_LeDocumento(
        banco,
        {.cabecalho = {"SELECT * FROM usp_Escrit_Nfe($1)", {nota}},
         .partes = {"SELECT codfil, resp FROM fc_nf WHERE codigo = $1", {nota}},
         .itens = {"SELECT i.* FROM fc_nf n, usp_Escrit_NfeItens(n.codigo, n.codfil) i WHERE n.codigo = $1 "
                   "ORDER BY i.seq",
                   {nota}}});
    if (!lido.cabecalho)
        AbortaComMsg(QString("Documento Fiscal para escrituração não encontrado.\nCódigo do Documento: %1").arg(nota));
    const Linha& cabecalho = *lido.cabecalho;
    tEscrit_Registro registro{.codigo = nota,
                              .crt = StrToIntEstrito(cabecalho["crt"].texto()),
                              .emitente = "P",
                              .operacao = TextoAparado(cabecalho, "operacao") == OperacaoDaNota::entrada ? "E" : "S",
                              .numero = cabecalho["numero"].inteiro(),
                              .especie = TextoAparado(cabecalho, "modelo"),
                              .serie = TextoAparado(cabecalho, "serie"),
                              .dtEmissao = cabecalho["emissao"].dataHora(),
                              .dtEntrada = cabecalho["emissao"].dataHora(),
                              .vContabil = cabecalho["totnf"].valor(),
                              .chave = TextoAparado(cabecalho, "nfe_key"),
                              .nfeSit = TextoAparado(cabecalho, "nfe_sit"),
                              .posicao = TextoAparado(cabecalho, "posicao"),
                              .modoFrete = TextoAparado(cabecalho, "modofrete"),
                              .vIcmsDeson = cabecalho["vl_icmsdeson"].valor()};
    Escrit_CarregaPartes(registro, lido);
    // A regime outside 1 to 3 gives way to the store's own. This stands after
    // Escrit_CarregaPartes, since registro.filial holds only defaults before it, and ahead of the
    // items, since leItem reads crt.
    if (registro.crt < 1 || registro.crt > 3)
        registro.crt = registro.filial.enquadFisco;
    for (const Linha& item : lido.itens)
        registro.itens << leItem(item, registro);
    Escrit_ConcluiCarga(registro, lido.contas);
    return registro;
}
