/*
 * Computes the ICMS balance of a period over the stores in Lista0140 and writes it as block E.
 * pE110 gathers one tE110: debits and credits come from the documents already loaded on each
 * store, reversals and the previous credit from the database, and the last four amounts are
 * derived from those. sBlocoE then writes the records from the finished struct, so the stores'
 * registers must be filled before it runs.
 */
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "fiscal_files/sped/Geracao.h"
#include "platform/Formatos.h"
#include "platform/Percentual.h"

namespace {

// std::max takes two arguments of one type, so the floors below need a Currency and not a literal
// 0.
const Currency zero;

struct tE110 {
    Currency debitos, creditos;
    Currency estornoDeCreditos, estornoDeDebitos, credorAnterior;
    Currency saldo, fecp, aRecolher, aTransportar;
};

/// The poverty fund's share of a store's period: the rate of `fiscoFecp` on the ICMS base of what it sold within the
/// state, less that of what it took in. It is negative when it took in more.
Currency fisco_ValorFecp(const GeracaoSped& sped)
{
    const Currency aliquota = ConfigValor("fiscoFecp");
    if (aliquota == 0)
        return 0;
    // The CASE gives the sign: codfisco 5xxx adds its base, 1xxx outside ECF subtracts, and the
    // rest yield NULL, which sum() skips. ECF rows are dated by the printer's movement and the
    // others by issue, and the two branches split on the series so that no row comes through both.
    // Sales of 1000 and entries of 400 leave a base of 600.
    const Sql base(R"(
        SELECT sum(base) FROM (
            SELECT CASE WHEN i.codfisco / 1000 = 5 THEN i.basecalc
                        WHEN i.codfisco / 1000 = 1 AND r.serie <> 'ECF' THEN -i.basecalc END AS base
            FROM (SELECT * FROM fc_regs WHERE serie IS DISTINCT FROM 'ECF' AND dtemissao >= $2 AND dtemissao < $3
                  UNION ALL
                  SELECT s.* FROM fc_regsecf z JOIN fc_regs s USING (codigo)
                  WHERE s.serie = 'ECF' AND z.ecfdtmovto >= $2 AND z.ecfdtmovto < $3) r
            JOIN fc_regsi i USING (codigo)
            WHERE r.posicao = 'F' AND r.codfil = $1
              AND NOT EXISTS (SELECT FROM usp_NfceDeEnsaio($1) e
                              WHERE r.especie = '65' AND e.serie::text = r.serie AND e.numero = r.numero)
              AND NOT (r.especie = '55' AND r.codvinculado IN (SELECT codigo FROM usp_NfeDeEnsaio($1)))
            UNION ALL
            SELECT -i.basecalc FROM fc_rege r JOIN fc_regei i USING (codigo)
            WHERE r.posicao = 'F' AND r.codfil = $1 AND r.dtentrada >= $2 AND r.dtentrada < $3 AND i.codfisco / 1000 = 1
        ) parcela)",
                   sped.lojaEPeriodo(sped.filialDosSaldos));
    return Percentual(sped.banco.escalar(base).valor(), aliquota);
}

// Adds one store to the running totals without resetting them, so a store must pass here once.
// Only C100 notes can go to either side; the direction of the note decides.
void somaAnaliticos(tE110& apuracao, const t0140& loja)
{
    const auto icms = [](const Analiticos& linhas) { return SomaDe(linhas, &tAnalitico::VL_ICMS); };
    for (const tC100& nota : loja.RegC100)
        (nota.doc.entrada() ? apuracao.creditos : apuracao.debitos) += icms(nota.RegC190);
    for (const tC350& nota : loja.RegC350)
        apuracao.debitos += icms(nota.RegC390);
    for (const tC400& ecf : loja.RegC400)
        apuracao.debitos += SomaDe(ecf.RegC405, [&](const tC405& reducao) { return icms(reducao.RegC490); });
    for (const tC500& conta : loja.RegC500)
        apuracao.creditos += icms(conta.RegC590);
    for (const auto* documentos : {&loja.RegD100, &loja.RegD500})
        apuracao.creditos += SomaDe(*documentos, [&](const tDocumentoD& doc) { return icms(doc.analiticos); });
}

/// The fiscal menu's file lists one printer and no utility bill, but its tax is the whole store's.
void somaOQueOPafOmite(GeracaoSped& sped, tE110& apuracao, const t0140& loja)
{
    // The printer named by soDoEcf is skipped because its coupons are in the file's own registers:
    // with printers A and B and soDoEcf A, only B is added. Items are rounded before the sum, so
    // two of 0.125 give 0.26 and not 0.25.
    const Sql outrosEcfs(R"(
        SELECT sum(round(i.tributado, 2))
        FROM fc_regs r JOIN fc_regsecf z USING (codigo) JOIN fc_regsi i USING (codigo)
        JOIN fc_ecf e ON e.codigo = z.codecf AND $4 NOT IN ('', trim(e.serial))
        WHERE r.posicao = 'F' AND r.codfil = $1 AND z.ecfdtmovto >= $2 AND z.ecfdtmovto < $3
          AND i.tipoop = '1' AND i.tipoaliq <> 'S')",
                         sped.lojaEPeriodo(loja.filial.codigo, {sped.soDoEcf()}));
    const Sql contas(R"(
        SELECT sum(round(i.tributado, 2)) FROM fc_rege r JOIN fc_regei i USING (codigo)
        WHERE r.posicao = 'F' AND r.codfil = $1 AND r.dtentrada >= $2 AND r.dtentrada < $3 AND r.especie = ANY ($4))",
                     sped.lojaEPeriodo(loja.filial.codigo, {tC500::modelos}));
    apuracao.debitos += sped.banco.escalar(outrosEcfs).valor();
    apuracao.creditos += sped.banco.escalar(contas).valor();
}

// These amounts belong to filialDosSaldos alone and are assigned, not added, so they are read
// once, after the loop over the stores.
void leSaldos(GeracaoSped& sped, tE110& apuracao)
{
    const auto doMes = [&](const char* consulta, QDate mes, const char* tipo) {
        return RoundToCurr(2,
                           sped.banco.escalar(consulta, {sped.filialDosSaldos, mes.year(), mes.month(), tipo}).valor());
    };
    const char* estornos =
        "SELECT sum(valor) FROM fc_estornocreditodebito WHERE codfil = $1 AND ano = $2 AND mes = $3 AND tipo = $4";
    apuracao.estornoDeCreditos = doMes(estornos, sped.DataIni, "C");
    apuracao.estornoDeDebitos = doMes(estornos, sped.DataIni, "D");
    // The credit is stored under the month that produced it. For January 2024 this looks up year
    // 2023, month 12.
    apuracao.credorAnterior =
        doMes("SELECT credito FROM fc_credant WHERE codfil = $1 AND ano = $2 AND mes = $3 AND tributo = $4",
              sped.DataIni.addMonths(-1), "I");
}

tE110 pE110(GeracaoSped& sped)
{
    tE110 apuracao;
    for (const t0140& loja : sped.Lista0140) {
        somaAnaliticos(apuracao, loja);
        if (sped.opcoes.ModoPaf)
            somaOQueOPafOmite(sped, apuracao, loja);
    }
    leSaldos(sped, apuracao);
    const Currency saldo = apuracao.debitos + apuracao.estornoDeCreditos - apuracao.creditos - apuracao.estornoDeDebitos
        - apuracao.credorAnterior;
    apuracao.saldo = std::max(saldo, zero);
    // The fund's share comes out of the tax due, and a credit balance does not even query it. A
    // balance of 100 with a share of 30 leaves 70 to pay; a balance of 20 with the same share
    // leaves nothing to pay and 10 to carry; a balance of -50 carries 50.
    apuracao.fecp = saldo < 0 ? zero : std::max(fisco_ValorFecp(sped), zero);
    apuracao.aRecolher = std::max(saldo - apuracao.fecp, zero);
    apuracao.aTransportar = std::max(apuracao.fecp - saldo, zero);
    return apuracao;
}

void sE111(GeracaoSped& sped, const tE110& apuracao)
{
    const QString uf = DadosEmpresa().uf;
    // The state's letters prefix the code, as in RJ040010, and an amount of zero or less writes no
    // record.
    const auto ajuste = [&](const char* codigo, const char* descricao, Currency valor) {
        if (valor > 0)
            sped.w("E111", {uf + codigo, descricao, valor});
    };
    ajuste(uf == "RJ" ? "040010" : "049999", "Adicional relativo ao FECP", apuracao.fecp);
    ajuste("019999", "OUTROS", apuracao.estornoDeCreditos);
    ajuste("039999", "OUTROS", apuracao.estornoDeDebitos);
}

void sE116(GeracaoSped& sped, Currency aRecolher)
{
    // A state that is not in the map gets an empty code from QMap::value.
    static const QMap<QString, QString> codigoDaReceita{{"ES", "121-0"}, {"RJ", "0213"}};
    // The day is set to 10 before the month is added, so a period ending on 31 January falls due
    // on 10 February, and one ending in December on 10 January of the next year.
    const QDate vencimento = QDate(sped.DataFim.year(), sped.DataFim.month(), 10).addMonths(1);
    sped.w("E116",
           {"000", aRecolher, vencimento, codigoDaReceita.value(DadosEmpresa().uf), "", "", "", "",
            SeExiste(sped.DataIni.year() >= 2011, sped.DataFim.toString("MMyyyy"))});
}

} // namespace

void sBlocoE(GeracaoSped& sped)
{
    const tE110 apuracao = pE110(sped);
    sped.arquivo.bloco('E', true, [&] {
        sped.w("E100", {sped.DataIni, sped.DataFim});
        // The list is positional: each literal zero holds the place of a total that is not
        // computed here.
        sped.w("E110",
               {apuracao.debitos, zero, zero, apuracao.estornoDeCreditos, apuracao.creditos, zero, zero,
                apuracao.estornoDeDebitos, apuracao.credorAnterior, apuracao.saldo, apuracao.fecp, apuracao.aRecolher,
                apuracao.aTransportar, zero});
        sE111(sped, apuracao);
        if (apuracao.aRecolher > 0)
            sE116(sped, apuracao.aRecolher);
    });
}
