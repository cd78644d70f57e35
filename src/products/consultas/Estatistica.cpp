/*
 * Adds up a product's purchases, sales and internal movements in each month of a year, and reads
 * its current balances. Three grouped queries take the same four parameters and return a month and
 * a quantity. Each result is added to its month and to the year's total, which the constructor
 * places last. The reads share one transaction.
 */
#include "products/consultas/Estatistica.h"

#include "core/Operador.h"
#include "core/Sessao.h"

namespace {

// Each takes the product, the year's first day, its last, and the store or 0.

constexpr const char* comprasPorMes = R"(
    SELECT extract(month FROM c.emissao)::integer AS mes, round(sum(i.quant * fator_da_embalagem(i.fator)), 4) AS quant
    FROM icompra i JOIN compra c ON c.codigo = i.codigo
    WHERE i.codprod = $1 AND c.emissao >= $2 AND c.emissao < $3::date + 1 AND $4 IN (0, c.codfil) AND c.posicao = 'F'
    GROUP BY 1 ORDER BY 1)";

// A till may export a sale in a later month, or year.
constexpr const char* vendasPorMes = R"(
    SELECT extract(month FROM coalesce(ocorrido, data))::integer AS mes, sum(quant) AS quant
    FROM razaloja
    WHERE codigo = $1 AND data >= $2 AND coalesce(ocorrido, data) >= $2 AND coalesce(ocorrido, data) < $3::date + 1
      AND $4 IN (0, codfil) AND left(movto, 2) IN ('VE', 'DV')
    GROUP BY 1 ORDER BY 1)";

// Gives up to four rows a month, split by direction and by whether the movement type has mode 'A'.
// A type that is not in `movint` counts as not being an acquisition. Postings whose document is
// not at 'F' are dropped by the inner join.
constexpr const char* movimentosPorMes = R"(
    SELECT extract(month FROM r.data)::integer AS mes, r.quant < 0 AS saida,
           coalesce(t.modo = 'A', false) AS aquisicao, sum(r.quant) AS quant
    FROM razaloja r
    JOIN movintc m ON m.codigo::text = r.processo AND m.posicao = 'F'
    LEFT JOIN movint t ON t.codigo = m.movint
    WHERE r.codigo = $1 AND r.data >= $2 AND r.data < $3::date + 1 AND $4 IN (0, r.codfil) AND r.movto = 'MI'
    GROUP BY 1, 2, 3 ORDER BY 1, 2, 3)";

// Returns which field to add to, not a value, so that `soma` serves the movements just as it
// serves purchases and sales.
Currency MovimentoDoMes::*rubricaDe(const Linha& movimento)
{
    const bool aquisicao = movimento["aquisicao"].logico();
    if (movimento["saida"].logico())
        return aquisicao ? &MovimentoDoMes::saidaAquisicao : &MovimentoDoMes::saidaOperacional;
    return aquisicao ? &MovimentoDoMes::entradaAquisicao : &MovimentoDoMes::entradaOperacional;
}

} // namespace

EstatisticaDoProduto::EstatisticaDoProduto()
{
    // Month 1 is at index 0, and `soma` relies on this order and on the year's entry being the
    // last.
    for (int mes = 1; mes <= 12; ++mes)
        meses.push_back({.mes = mes});
    meses.emplace_back();
}

EstatisticaDoProduto CalculaEstatistica(Banco& banco, int produto, int ano)
{
    // Zero makes `$4 IN (0, codfil)` true for every row, while 3 lets only store 3 through.
    const int filial = FiltrarPorFilial() ? CodFilialAtual() : 0;
    const Parametros periodo{produto, QDate(ano, 1, 1), QDate(ano, 12, 31), filial};
    EstatisticaDoProduto estatistica;
    const auto soma = [&estatistica](const Linha& linha, Currency MovimentoDoMes::*rubrica) {
        estatistica.meses.at(linha["mes"].inteiro() - 1).*rubrica += linha["quant"].valor();
        estatistica.meses.back().*rubrica += linha["quant"].valor();
    };

    const StatusEmCurso status("Aguarde, processando...");
    const Transacao retrato(banco, Transacao::Modo::Retrato);
    MsgStatus("Analisando registros de compras...");
    for (const Linha& linha : banco.AbreSQL(comprasPorMes, periodo))
        soma(linha, &MovimentoDoMes::compras);
    MsgStatus("Analisando registros de vendas...");
    // Sales and returns carry opposite signs, so -10 sold and 2 returned give -8. `data` has only
    // a lower limit: a sale of 31 December exported in January still counts in December, through
    // `ocorrido`.
    for (const Linha& linha : banco.AbreSQL(vendasPorMes, periodo))
        soma(linha, &MovimentoDoMes::vendas);
    MsgStatus("Analisando registros de entrada/saída...");
    for (const Linha& linha : banco.AbreSQL(movimentosPorMes, periodo))
        soma(linha, rubricaDe(linha));

    // A sum without grouping returns one row even when nothing matches, so the result can be
    // dereferenced.
    const Linha saldo =
        *banco.linha("SELECT sum(qtl) AS qtl, sum(qtd) AS qtd FROM estqt WHERE codprod = $1 AND $2 IN (0, codfil)",
                     {produto, filial});
    estatistica.qtl = saldo["qtl"].valor();
    estatistica.qtd = saldo["qtd"].valor();
    return estatistica;
}
