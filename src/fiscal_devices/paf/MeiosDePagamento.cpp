/*
 * Builds the management report of what was received in a period and prints it on the fiscal
 * printer. One query gathers cash movements and model 02 notes as rows per day, species and kind
 * of document. The same rows are then walked twice, once for the daily lines and sums and once for
 * the totals of the period, so both parts agree. The row order set by the query is what the daily
 * sums rely on.
 */
#include "fiscal_devices/paf/MeiosDePagamento.h"

#include "core/Campos.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "fiscal_devices/ecf/TextoEcf.h"
#include "fiscal_devices/paf/IdentidadePaf.h"
#include "platform/Formatos.h"

namespace {

Resultado entradasDe(Banco& banco, const PeriodoPaf& periodo)
{
    // The end is exclusive and one day past `fim`, so movements at any hour of the last day count.
    // Notes get the species DN and carry their model in `movto`, which is how documentoDe
    // recognises them. The sort by day must stay first, since textosDosDias closes a day when the
    // date changes.
    return banco.AbreSQL(R"(
        SELECT data::date AS dia, especie, movto, sum(valor) AS valor FROM movpdv
        WHERE data >= $1 AND data < $2 AND codfil = $3 AND valor > 0 AND especie <> 'NN'
          AND movto NOT IN ('FE', 'SA', 'SU') AND movto NOT LIKE '%-'
        GROUP BY 1, 2, 3
        UNION ALL
        SELECT emissao::date, 'DN', modelo, sum(totnf) FROM fc_nf
        WHERE emissao >= $1 AND emissao < $2 AND modelo = '02' AND posicao = 'F' AND codfil = $3
        GROUP BY 1, 3
        ORDER BY dia, especie, movto DESC)",
                         {periodo.inicio, periodo.fim.addDays(1), CodFilialAtual()});
}

QString documentoDe(const QString& movto)
{
    return movto == MovtoCaixa::venda ? "Cupom Fiscal" : movto == "02" ? "Nota Fiscal" : "Comp. Não Fiscal";
}

QStringList textosDosDias(const Resultado& entradas)
{
    QStringList textos;
    Currency doDia;
    for (int i = 0; i < entradas.tamanho(); ++i) {
        const Linha entrada = entradas[i];
        const QDate dia = entrada["dia"].data();
        textos << '\n'
                + QStringList{FormataData(dia), TextoDaEspecie(entrada["especie"].texto()),
                              documentoDe(entrada["movto"].texto()), CurrToStr2(entrada["valor"].valor())}
                      .join(" - ");
        doDia += entrada["valor"].valor();
        // The day closes on the last row or when the next row has another date; the first test
        // also keeps the index in range. The exchange empties the sum for the next day.
        if (i + 1 == entradas.tamanho() || entradas[i + 1]["dia"].data() != dia)
            textos << "\nSOMA DO DIA " + FormataData(dia) + " = " + CurrToStr2(std::exchange(doDia, 0)) + '\n'
                    + ReguaEcf();
    }
    return textos;
}

QString textoDoPeriodo(const Resultado& entradas)
{
    // The list keeps the species in order of first appearance, which the map alone would lose by
    // sorting its keys.
    QStringList especies;
    QMap<QString, Currency> totais;
    Currency soma;
    for (const Linha& entrada : entradas) {
        especies << entrada["especie"].texto();
        totais[especies.last()] += entrada["valor"].valor();
        soma += entrada["valor"].valor();
    }
    especies.removeDuplicates();
    QString texto = "\nTOTAL DO PERÍODO SOLICITADO:";
    for (const QString& especie : especies)
        texto += '\n' + TextoDaEspecie(especie) + " - " + CurrToStr2(totais[especie]);
    return texto + '\n' + ReguaEcf() + "\nSOMA TOTAL - " + CurrToStr2(soma) + "\nMD-5: " + PafMd5;
}

} // namespace

bool ImprimeMeiosDePagamento(Caixa& caixa, const PeriodoPaf& periodo)
{
    const StatusEmCurso status("AGUARDE, ACESSANDO BASE DE DADOS...");
    const Resultado entradas = entradasDe(caixa.banco, periodo);
    QStringList textos{"", "MEIOS DE PAGAMENTO", "Período Solicitado: de " + TextoDoPeriodo(periodo), ReguaEcf()};
    textos << textosDosDias(entradas) << textoDoPeriodo(entradas);
    MsgStatus("FINALIZANDO...");
    return ImprimeGerencialEcf(caixa, textos, "Meios Pagto.");
}
