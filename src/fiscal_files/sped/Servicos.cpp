/*
 * Gathers a store's electricity bills, freight documents and communication documents, and writes
 * them as C500, D100 and D500 with their child records. pC500, pD100 and pD500 load the period
 * into t0140 and register participants in citados; sC500 and sD000 write later from what is stored
 * there. Bills come from purchases, whereas the D documents come from the book of entries, one row
 * per line, and are grouped back into documents. sped.Contribuicoes chooses the layouts and the
 * children.
 */
#include "core/Operador.h"
#include "fiscal_files/escrituracao/Carga.h"
#include "fiscal_files/escrituracao/CargaComum.h"
#include "fiscal_files/escrituracao/ContasContabeis.h"
#include "fiscal_files/sped/Geracao.h"
#include "platform/Texto.h"

namespace {

const Currency zero;

Currency baseDe(const Analiticos& linhas)
{
    return SomaDe(linhas, &tAnalitico::VL_BC_ICMS);
}

Currency icmsDe(const Analiticos& linhas)
{
    return SomaDe(linhas, &tAnalitico::VL_ICMS);
}

/// C590 or D590.
void escreve590(GeracaoSped& sped, const QString& registro, const Analiticos& linhas)
{
    for (const tAnalitico& linha : linhas)
        sped.w(registro,
               {linha.CST_ICMS, linha.CFOP, linha.ALIQ_ICMS, linha.VL_OPR, linha.VL_BC_ICMS, linha.VL_ICMS, zero, zero,
                zero, ""});
}

void escreveC500DeContribuicoes(GeracaoSped& sped, const tC500& conta)
{
    const tEscrit_Registro& doc = conta.doc;
    sped.w("C500",
           {doc.resp.cpfcgc, doc.especie, "00", doc.serie, "", doc.numero, doc.dtEmissao.date(), doc.dtEntrada.date(),
            doc.vContabil, icmsDe(conta.RegC590), "", doc.vPis, doc.vCofins});
    // PIS and COFINS lines share one layout and differ only in the record's name. The tax is
    // worked out from the summed base of each line, not added up from the items.
    for (const auto& [registro, linhas] : {std::pair("C501", &conta.RegC501.pis), {"C505", &conta.RegC501.cofins}}) {
        for (const tLinhaPisCof& linha : *linhas)
            sped.w(registro,
                   {linha.CST,
                    linha.VL_ITEM,
                    tC500::NAT_BC_CRED,
                    linha.VL_BC,
                    {linha.ALIQ, 4},
                    linha.valor(),
                    SePositivo(linha.COD_CTA)});
    }
}

void escreveC500DeIcms(GeracaoSped& sped, const tC500& conta)
{
    const tEscrit_Registro& doc = conta.doc;
    // These three codes are the same for every bill; nothing in the document changes them.
    const char *comercial = "01", *trifasica = "3", *grupoDeTensao = "02";
    sped.w("C500",
           {"0",
            "1",
            doc.resp.cpfcgc,
            doc.especie,
            "00",
            doc.serie,
            "",
            comercial,
            doc.numero,
            doc.dtEmissao.date(),
            doc.dtEntrada.date(),
            doc.vContabil,
            doc.vDesconto,
            std::max(doc.vContabil - doc.vDesconto, zero),
            zero,
            zero,
            doc.vFrete + doc.vOutros + doc.vSeguro + doc.vSt + doc.vIpi,
            baseDe(conta.RegC590),
            icmsDe(conta.RegC590),
            zero,
            zero,
            "",
            doc.vPis,
            doc.vCofins,
            trifasica,
            grupoDeTensao});
    escreve590(sped, "C590", conta.RegC590);
}

/// The lines of the period's entries of those models, each with its document. The book keeps only six digits of a
/// number, and a purchase has them all.
Resultado linhasDoLivro(GeracaoSped& sped, const t0140& loja, const QStringList& modelos)
{
    // Each row repeats the document's header beside one of its lines. An entry linked to a
    // purchase takes its ICMS from the booked line; otherwise it is computed, so a base of 200.00
    // at 12 gives 24.00. A reference such as "57-123456789" gives the full number, and any other
    // form falls back on the book's. The order by booking and line makes the first line of each
    // booking come first.
    return sped.banco.AbreSQL(R"(
        SELECT r.*, c.cpfcgc, origem.ibge AS munorig, i.codfisco, i.aliq, i.basecalc,
               i.basecalc + i.isento + i.outros + i.ipi AS vl_opr,
               CASE WHEN p.codigo IS NULL THEN round(i.basecalc * i.aliq / 100, 2) ELSE i.tributado END AS icms,
               coalesce(substring(p.refcia FROM '^..-(\d{1,9})$')::integer, r.numero) AS num_doc
        FROM fc_rege r
        JOIN fc_regei i ON i.codigo = r.codigo
        JOIN cliente c ON c.codigo = r.resp
        LEFT JOIN compra p ON p.codigo = r.codvinculado
        LEFT JOIN cidades origem ON origem.codigo = c.municipio
        WHERE r.codfil = $1 AND r.dtentrada >= $2 AND r.dtentrada < $3 AND r.posicao = 'F' AND r.especie = ANY ($4)
        ORDER BY r.codigo, i.id)",
                              sped.lojaEPeriodo(loja.filial.codigo, {modelos}));
}

tDocumentoD documentoDe(const Linha& linha)
{
    const QString modelo = TextoAparado(linha, "especie");
    // codigo stays 0 here, and the caller sets it if each booking is to be a document of its own.
    // When linhaDe already has the key it ignores this header, so the CFOP and total are those of
    // the first row.
    return {.COD_PART = soNumero(linha["cpfcgc"].texto()),
            .COD_MOD = modelo,
            .SER = SerieNoSped(modelo, linha["serie"].texto()),
            .NUM_DOC = linha["num_doc"].inteiro(),
            .CHV_CTE = linha["chv_ref"].texto(),
            .DT_DOC = linha["dtemissao"].data(),
            .DT_A_P = linha["dtentrada"].data(),
            .VL_DOC = linha["vcontabil"].valor(),
            .CFOP = linha["codfisco"].inteiro(),
            .COD_MUN_ORIG = linha["munorig"].texto()};
}

void somaLinha(t0140& loja, tDocumentoD& documento, const Linha& linha, const QString& cst)
{
    loja.citados->IncPessoa(linha["resp"].inteiro());
    // Only the ICMS fields are filled. The deductions that tAnalitico::soma makes are zero then,
    // and the row's vl_opr goes whole into VL_OPR.
    const tEscrit_Itens item{.cfop = linha["codfisco"].inteiro(),
                             .cst = cst,
                             .vBcIcms = linha["basecalc"].valor(),
                             .aliqIcms = linha["aliq"].valor(),
                             .vIcms = linha["icms"].valor(),
                             .vTotal = linha["vl_opr"].valor()};
    AnaliticoDe(documento.analiticos, item).soma(item);
}

void escreveD100(GeracaoSped& sped, const t0140& loja, const tDocumentoD& frete)
{
    // The two municipality fields depend on this test, and both must follow it together.
    const bool comMunicipios = sped.icmsDesde(12);
    const CampoSped conta = SePositivo(frete.COD_CTA);
    sped.w("D100",
           {"0",
            "1",
            frete.COD_PART,
            frete.COD_MOD,
            "00",
            frete.SER,
            "",
            frete.NUM_DOC,
            frete.CHV_CTE,
            frete.DT_DOC,
            frete.DT_A_P,
            frete.COD_MOD == "57" ? "0" : "",
            "",
            frete.VL_DOC,
            zero,
            "1",
            frete.VL_DOC,
            baseDe(frete.analiticos),
            icmsDe(frete.analiticos),
            zero,
            "",
            conta,
            SeExiste(comMunicipios, frete.COD_MUN_ORIG),
            SeExiste(comMunicipios, SePositivo(loja.filial.cidade.ibge))});
    // In the contributions file the freight gives no credit: both children show the whole value
    // with a zero base, rate and tax. The D190 lines belong to the ICMS/IPI file only.
    if (sped.Contribuicoes) {
        for (const char* registro : {"D101", "D105"})
            sped.w(registro, {"2", frete.VL_DOC, cstSemCredito, "01", zero, {zero, 4}, zero, conta});
        return;
    }
    for (const tAnalitico& linha : frete.analiticos)
        sped.w("D190",
               {linha.CST_ICMS, linha.CFOP, linha.ALIQ_ICMS, linha.VL_OPR, linha.VL_BC_ICMS, linha.VL_ICMS, zero, ""});
}

void escreveD500(GeracaoSped& sped, const tDocumentoD& conta)
{
    // What the lines do not account for is shown as discount: a total of 150.00 with lines of
    // 130.00 gives 20.00. Lines that exceed the total give zero.
    const Currency desconto = std::max(conta.VL_DOC - SomaDe(conta.analiticos, &tAnalitico::VL_OPR), zero);
    sped.w("D500",
           {"0",
            "1",
            conta.COD_PART,
            conta.COD_MOD,
            "00",
            conta.SER,
            "",
            conta.NUM_DOC,
            conta.DT_DOC,
            conta.DT_A_P,
            conta.VL_DOC,
            desconto,
            conta.VL_DOC,
            zero,
            zero,
            zero,
            baseDe(conta.analiticos),
            icmsDe(conta.analiticos),
            "",
            zero,
            zero,
            SeExiste(!sped.Contribuicoes, ""),
            SeExiste(!sped.Contribuicoes, "1")});
    if (!sped.Contribuicoes)
        escreve590(sped, "D590", conta.analiticos);
}

} // namespace

void pC500(GeracaoSped& sped, t0140& loja)
{
    // The models asked for include gas and water, which are not written but must be found for the
    // check in the loop.
    const Resultado compras = sped.banco.AbreSQL(R"(
        SELECT codigo, refcia FROM compra
        WHERE codfil = $1 AND dtentrada >= $2 AND dtentrada < $3 AND posicao = 'F' AND left(refcia, 2) = ANY ($4)
        ORDER BY dtentrada, codigo)",
                                                 sped.lojaEPeriodo(loja.filial.codigo, {tC500::modelos}));
    for (const Linha& compra : compras) {
        sped.informa("Registro C500 (Terceiros) - " + compra["refcia"].texto(), loja.RegC500.size() + 1,
                     compras.tamanho());
        tC500 conta{.doc = Escrit_CarregaCompra(sped.banco, compra["codigo"].inteiro(), GerandoSped::Sim)};
        // AbortaComMsg ends the run, so a bill of model 28 or 29 is reported by its number and not
        // silently left out.
        if (conta.doc.especie != "06")
            AbortaComMsg(
                QString("CFOP não identificado para o documento %1-%2.").arg(conta.doc.especie).arg(conta.doc.numero));
        loja.citados->IncPessoa(conta.doc.resp.codigo);
        for (const tEscrit_Itens& item : conta.doc.itens) {
            // Product 0 keeps the product out of the grouping, because these records do not name
            // one: items of the same CST and rate share a line.
            conta.RegC501.soma(item, item.vTotal, 0);
            AnaliticoDe(conta.RegC590, item).soma(item);
        }
        // Stored only after its lines are summed, since the list takes a copy.
        loja.RegC500 << conta;
    }
}

void sC500(GeracaoSped& sped, const t0140& loja)
{
    // Both writers have the same signature, so the kind of file picks one for the whole bill,
    // children included.
    for (const tC500& conta : loja.RegC500)
        (sped.Contribuicoes ? escreveC500DeContribuicoes : escreveC500DeIcms)(sped, conta);
}

void pD100(GeracaoSped& sped, t0140& loja)
{
    for (const Linha& linha : linhasDoLivro(sped, loja, {"07", "08", "8B", "09", "10", "11", "26", "27", "57"})) {
        tDocumentoD frete = documentoDe(linha);
        // The booking is part of the key, so it must be set before linhaDe. Rows of one booking
        // then meet in one document, and two bookings with the same number stay apart.
        frete.codigo = linha["codigo"].inteiro();
        somaLinha(loja, loja.RegD100.linhaDe(frete), linha, "090");
    }
    // The account is looked up once for each document, after the rows are grouped, by the CFOP of
    // its first line. It is not part of the key, so filling it late does not disturb the grouping.
    for (tDocumentoD& frete : loja.RegD100)
        frete.COD_CTA = Escrit_GrupoCfop(sped.banco, frete.CFOP, loja.filial.codigo);
}

void pD500(GeracaoSped& sped, t0140& loja)
{
    // The booking is left at 0, so bookings with the same number, participant and model become one
    // document. The CST follows the rate of each row, and one document can have both "020" and
    // "040" lines.
    for (const Linha& linha : linhasDoLivro(sped, loja, {"21", "22"}))
        somaLinha(loja, loja.RegD500.linhaDe(documentoDe(linha)), linha, linha["aliq"].valor() > 0 ? "020" : "040");
}

void sD000(GeracaoSped& sped)
{
    // Within a store the D100 records all come before the D500 records, as the file keeps its
    // records in ascending order.
    sped.blocoPorFilial('D', &t0140::TemBlocoD, [&](const t0140& loja) {
        for (const tDocumentoD& frete : loja.RegD100)
            escreveD100(sped, loja, frete);
        for (const tDocumentoD& conta : loja.RegD500)
            escreveD500(sped, conta);
    });
}
