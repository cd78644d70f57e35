/*
 * Finds the NFC-e that still need attention and sums them up as a count and the day of the oldest
 * sale. One function builds the query from the filter, and the count wraps that same query, so a
 * list and its total follow the same rules. Missing limits and a series of 0 simply add no
 * condition.
 */
#include "fiscal_files/NotasPendentes.h"

#include "core/Configuracao.h"
#include "core/fiscal/CStat.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"

QString NotasPendentes::texto() const
{
    return quantas == 0 ? QString()
                        : QString("%1 NFC-e %2 desde %3.")
                              .arg(quantas)
                              .arg(quantas == 1 ? "pendente" : "pendentes", FormataData(desde));
}

// Only the latest event of a number counts: an event is dropped when a later one exists for the
// same number and series, in the sale's store or under store 0. Two events at the same instant
// both remain, so a sale may come out in more than one row. The sale must also have its 'VE'
// movement in `razaloja`.
Sql SqlNfcePendentes(const FiltroDePendentes& filtro)
{
    // A number that another note has asks for nothing more once its sale is cancelled or documented by an NF-e.
    Sql condicao(R"(
        v.flagvnd = 'CF' AND v.codfil = ANY ($1) AND e.serie <> ALL ($2)
        AND EXISTS (SELECT FROM razaloja r WHERE r.processo = v.codigo::text AND r.movto = 'VE')
        AND NOT EXISTS (SELECT FROM fc_ecfops o WHERE o.codvnd = v.codigo)
        AND NOT EXISTS (SELECT FROM eventos_nfce depois
                        WHERE depois.numero = e.numero AND depois.serie = e.serie AND depois.codfil IN (0, v.codfil)
                          AND depois.datahora > e.datahora)
        AND NOT (e.cstat = $3 AND (v.cancelado IS NOT NULL
                                   OR EXISTS (SELECT FROM fc_nfref r JOIN fc_nf n ON n.codigo = r.codnf
                                              WHERE r.tipo = 'V' AND r.codvnd = v.codigo AND n.nfe_sit = 'A')))
        AND NOT EXISTS (SELECT FROM usp_VendasDeEnsaio(v.codfil) t WHERE t.codvnd = v.codigo))",
                 {filtro.filiais, tConfig::SeriesForaNFCe(), cStatNumeroDeOutraNota});
    if (filtro.serie != 0)
        condicao.e({"e.serie = $1", {filtro.serie}});
    if (filtro.inicio.isValid())
        condicao.e({"v.data >= $1", {filtro.inicio}});
    // The day after the limit is excluded, so sales at any hour of the last day are included.
    if (filtro.fim.isValid())
        condicao.e({"v.data < $1", {filtro.fim.addDays(1)}});
    // Age matters only for refusals. With the option off, a note refused for yesterday's sale is
    // left out, while one with an empty or "000" status stays however recent it is.
    if (!filtro.recusadasRecentes)
        condicao.e({"coalesce(e.cstat, '') IN ('', '000') OR v.data < $1", {Agora().addDays(-2)}});
    // The condition of eventos_nfce_pendentes_idx, which holds the few.
    return R"(
        WITH pendente AS MATERIALIZED (
            SELECT * FROM eventos_nfce
            WHERE coalesce(cstat, '') IN ('', '000') OR xmotivo ~* '^rejei[cçÇ][aãÃ]o')
        SELECT e.codvnd, e.serie, e.numero, v.data, v.cancelado FROM pendente e JOIN venda v ON v.codigo = e.codvnd)"
        + condicao.comoWhere();
}

NotasPendentes nfcePendentes(Banco& banco, const FiltroDePendentes& filtro)
{
    // An aggregate without GROUP BY gives exactly one row even when nothing matches, so the result
    // can be dereferenced. The distinct count keeps a sale with several rows from being counted
    // twice.
    const Linha achadas =
        *banco.linha("SELECT count(DISTINCT codvnd), min(data) FROM (" + SqlNfcePendentes(filtro) + ") pendentes");
    return {.quantas = achadas[0].inteiro(), .desde = achadas[1].dataHora().date()};
}
