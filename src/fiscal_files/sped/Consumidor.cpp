/*
 * Gathers a store's outgoing model 02 invoices and writes them in the shape that the kind of file
 * calls for. pC350 has to run first: it loads each invoice, registers the products it cites and
 * leaves the result in loja.RegC350. sC350 then only reads that list, giving one group of records
 * per invoice in an ICMS/IPI file, or one consolidated record with PIS and COFINS by product in
 * Contribuições.
 */
#include "core/Operador.h"
#include "fiscal_files/escrituracao/Carga.h"
#include "fiscal_files/sped/Geracao.h"

namespace {

void escreveC350(GeracaoSped& sped, const tC350& nota)
{
    const tEscrit_Registro& doc = nota.doc;
    sped.w("C350",
           {doc.serie, "", doc.numero, doc.dtEntrada.date(), doc.resp.cpfcgc, doc.vMercadoria, doc.vContabil,
            doc.vDesconto, doc.vPis, doc.vCofins, ""});
    for (const tEscrit_Itens& item : doc.itens)
        sped.w("C370", {item.item, item.codprod, {item.quant, 3}, item.un, item.vProduto, item.desconto});
    for (const tAnalitico& linha : nota.RegC390)
        sped.w("C390",
               {linha.CST_ICMS, linha.CFOP, linha.ALIQ_ICMS, linha.VL_OPR, linha.VL_BC_ICMS, linha.VL_ICMS, Currency(),
                ""});
}

/// All of the period's invoices in one record, with their items by product.
void escreveC380(GeracaoSped& sped, const QList<tC350>& notas)
{
    // The list comes in order of number, which need not be the order of dates, so the first and
    // last days are searched for. It must not be empty, which sC350 ensures before calling.
    const auto dia = [](const tC350& nota) { return nota.doc.dtEntrada.date(); };
    const auto [primeira, ultima] = std::ranges::minmax(notas, {}, dia);
    sped.w("C380",
           {"02", dia(primeira), dia(ultima), notas.first().doc.numero, notas.last().doc.numero,
            SomaDe(notas, [](const tC350& nota) { return nota.doc.vContabil; }), Currency()});

    LinhasPisCof produtos;
    for (const tC350& nota : notas) {
        for (const tEscrit_Itens& item : nota.doc.itens)
            produtos.soma(item, item.vProduto, item.codprod);
    }
    for (const auto& [registro, linhas] : {std::pair("C381", &produtos.pis), {"C385", &produtos.cofins}}) {
        for (const tLinhaPisCof& linha : *linhas)
            sped.w(registro,
                   {linha.CST, linha.COD_ITEM, linha.VL_ITEM, SePositivo(linha.VL_BC, 2), SePositivo(linha.ALIQ, 4), "",
                    "", linha.valor(), ""});
    }
}

} // namespace

void pC350(GeracaoSped& sped, t0140& loja)
{
    MsgStatus("Verificando registros Nota Fiscal a Consumidor...");
    // The upper bound is exclusive: a period of 1 to 31 January passes 1 February as $3, so an
    // invoice issued late on the 31st still counts.
    const Resultado notas = sped.banco.AbreSQL(R"(
        SELECT codigo, numero FROM fc_nf
        WHERE codfil = $1 AND emissao >= $2 AND emissao < $3 AND operacao = 'SA' AND modelo = '02' AND posicao = 'F'
        ORDER BY numero, codigo)",
                                               sped.lojaEPeriodo(loja.filial.codigo));
    for (const Linha& linha : notas) {
        sped.informa("Registro C350 - Número " + linha["numero"].texto(), loja.RegC350.size() + 1, notas.tamanho());
        tC350 nota{.doc = Escrit_CarregaNfe(sped.banco, linha["codigo"].inteiro())};
        for (tEscrit_Itens& item : nota.doc.itens) {
            loja.citados->IncItem(item.codprod);
            // C370 must show the unit as IncUnidade returns it. The Contribuições records written
            // here carry no unit, so none is registered for them.
            if (!sped.Contribuicoes)
                item.un = loja.citados->IncUnidade(item.un);
            AnaliticoDe(nota.RegC390, item).somaNaBase(item.vTotal, item.vBcIcms);
        }
        loja.RegC350 << nota;
    }
}

void sC350(GeracaoSped& sped, const t0140& loja)
{
    if (loja.RegC350.isEmpty())
        return;
    MsgStatus("Aguarde, escriturando C350...");
    if (sped.Contribuicoes)
        return escreveC380(sped, loja.RegC350);
    for (const tC350& nota : loja.RegC350)
        escreveC350(sped, nota);
}
