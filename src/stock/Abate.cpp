/*
 * Turns purchased carcasses into stock of their parts, and reads such a movement back for its
 * report. Posting loads the yield tables, settles the parts' costs, then records a movement for
 * each carcass that has a table, with the parts going in and the carcass going out. The movement's
 * number ties the ledger rows together, and loading uses it to rebuild the carcass and its parts.
 * Costs must be settled before the ledger is written.
 */
#include "stock/Abate.h"

#include "core/Operador.h"
#include "core/Relatorios.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "stock/Lancamento.h"
#include "stock/Precos.h"

namespace {

// The code that the insert returns becomes the movement's number, under which the ledger rows are
// posted. The loss is a weight, not a percentage.
int registraMovimento(Banco& banco, const CarcacaComprada& carcaca, Currency perda)
{
    const Atribuicoes movimento = {{"data", Agora()},
                                   {"dtstatus", Agora()},
                                   {"posicao", "F"},
                                   {"resp", carcaca.fornecedor},
                                   {"coduser", CodUsuarioLogado()},
                                   {"codfil", CodFilialAtual()},
                                   {"processo", carcaca.processo},
                                   {"perda", perda}};
    return banco.escalar(SqlInsere("est_mov_abate", movimento) + "RETURNING codigo").inteiro();
}

/// The yield table of each carcass, with what its parts cost so far.
using PartesPorCarcaca = QHash<int, QList<Linha>>;

// One query serves the whole purchase. A product without yield rows gets no key in the result,
// which is how est_LancaRendimentosAbate tells that it has nothing to post. The costs are those in
// force before atualizaCustos runs.
PartesPorCarcaca partesDe(Banco& banco, const QList<CarcacaComprada>& carcacas)
{
    QList<int> codigos;
    for (const CarcacaComprada& carcaca : carcacas)
        codigos << carcaca.codigo;
    PartesPorCarcaca partes;
    for (const Linha& parte :
         banco.AbreSQL("SELECT ab.*, e.custo FROM est_rendimento_abate ab JOIN" + SqlTabelaEstoqueFilial()
                       + Sql("e ON e.codigo = ab.codparte WHERE ab.codigo = ANY($1) ORDER BY ab.codparte", {codigos})))
        partes[parte["codigo"].inteiro()] << parte;
    return partes;
}

// Both sides must agree: the purchase has to give the carcass a cost, and the part's yield row has
// to be marked to take it.
bool herdaCusto(const Linha& parte, const CarcacaComprada& carcaca)
{
    return carcaca.daCusto && parte["flagatucusto"].logico();
}

// A part that does not inherit keeps the cost read by partesDe. One that does takes the carcass's
// cost of a kilo, whatever its share of the weight.
Currency custoDaParte(const Linha& parte, const CarcacaComprada& carcaca)
{
    return herdaCusto(parte, carcaca) ? est_CustoUnitario(Fracao(carcaca.custo)) : parte["custo"].valor();
}

// Gathers one cost for each part before writing. Products in custeados are left out, because the
// purchase has already given them a cost as goods.
void atualizaCustos(Banco& banco, const QList<CarcacaComprada>& carcacas, const PartesPorCarcaca& partes,
                    const QList<int>& custeados)
{
    QMap<int, Currency> custos;
    for (const CarcacaComprada& carcaca : carcacas) {
        for (const Linha& parte : partes.value(carcaca.codigo)) {
            const int produto = parte["codparte"].inteiro();
            // The map is keyed by product, so the last carcass in the list wins: if two carcasses
            // share a part and cost 10 and 12 a kilo, the part takes its cost from the 12.
            if (herdaCusto(parte, carcaca) && !custeados.contains(produto))
                custos[produto] = custoDaParte(parte, carcaca);
        }
    }
    // Past this point there is at least one carcass, which the call to first() below relies on.
    if (custos.isEmpty())
        return;
    // Products that already have a newer cost are dropped, so a purchase entered late does not
    // overwrite it. The dates come from the first carcass, so the list must belong to a single
    // purchase.
    for (const int produto : est_ComCustoMaisNovo(banco, carcacas.first().datas, custos.keys()))
        custos.remove(produto);
    QList<NovoCusto> novos;
    for (const auto& [produto, custo] : custos.asKeyValueRange())
        novos << NovoCusto{produto, custo};
    est_AtualizaCustos(banco, novos);
}

// Needs at least one part, since the loss percentage is read from the first row. With 100 kg and a
// loss of 2%, the net weight is 98 kg and the recorded loss 2 kg; a part that yields 25% then
// enters with 24.5 kg.
int lanca(Banco& banco, const CarcacaComprada& carcaca, const QList<Linha>& partes)
{
    const Currency liquido = carcaca.quant - carcaca.quant * partes[0]["percent_perda"].valor() / 100;
    // Taking the loss as gross less net, instead of computing it again, makes the two weights add
    // up to the gross exactly.
    const int numero = registraMovimento(banco, carcaca, carcaca.quant - liquido);
    const auto lanca = [&](int produto, const QString& movto, Currency quant, Currency custo) {
        est_LancaEstoque(banco,
                         {.codigo = produto,
                          .movto = movto,
                          .docto = QString::number(numero),
                          .quant = quant,
                          .unitario = custo,
                          .tipo = carcaca.tipo,
                          .info = QString::number(carcaca.processo)});
    };
    for (const Linha& parte : partes)
        lanca(parte["codparte"].inteiro(), MovtoEstoque::parteDaCarcaca,
              liquido * parte["perc_rendimento"].valor() / 100, custoDaParte(parte, carcaca));
    // The negative quantity takes the whole carcass out, loss included, at its purchase cost.
    lanca(carcaca.codigo, MovtoEstoque::carcaca, -carcaca.quant, carcaca.custo);
    return numero;
}

// A zero total gives zero instead of a division by zero. For 24.5 out of 98 the answer is 25.00.
Currency percentual(Currency parte, Currency todo)
{
    return todo == 0 ? Currency() : RoundToCurr(2, parte * 100 / todo);
}

QString tituloDoRelatorio(const MovimentoDeAbate& abate)
{
    const ItemDoAbate& carcaca = abate.carcaca;
    // The loss is measured against the gross weight, and the yield shown is its complement: 2 kg
    // lost out of 100 gives 2% and 98%.
    const Currency perda = percentual(abate.perda, carcaca.quant);
    return QStringList{"Movimentação de Abate Bovino Nº " + ComZeros(6, abate.numero),
                       "Produto: " + QString::number(carcaca.codigo) + "." + carcaca.nome,
                       "Valor Total : R$ " + CurrToStr2(carcaca.total()),
                       "Peso Bruto: " + CurrToStr2(carcaca.quant) + "KG - Perda: " + CurrToStr2(abate.perda)
                           + "KG -  Peso Líquido: " + CurrToStr2(carcaca.quant - abate.perda) + "KG",
                       "Percentual de Perda: " + CurrToStr2(perda)
                           + "% - Percentual de Rendimento: " + CurrToStr2(100 - perda) + "%",
                       "NF de Referência: " + abate.refcia,
                       "Fornecedor: " + abate.fornecedor,
                       "Data: " + FormataDataHora(abate.data)}
        .join(u'\n');
}

} // namespace

// A part shared by several carcasses appears once, and products that have no yield table add
// nothing. The ascending order gives callers that lock these products a consistent sequence.
QList<int> est_PartesDoAbate(Banco& banco, const QList<int>& produtos)
{
    QList<int> partes;
    for (const Linha& parte : banco.AbreSQL(
             "SELECT DISTINCT codparte FROM est_rendimento_abate WHERE codigo = ANY($1) ORDER BY 1", {produtos}))
        partes << parte[0].inteiro();
    return partes;
}

int est_LancaRendimentoAbate(Banco& banco, const CarcacaComprada& carcaca)
{
    return est_LancaRendimentosAbate(banco, {carcaca}).first();
}

QList<int> est_LancaRendimentosAbate(Banco& banco, const QList<CarcacaComprada>& carcacas, const QList<int>& custeados)
{
    const PartesPorCarcaca partes = partesDe(banco, carcacas);
    Transacao transacao(banco);
    // First, since the ledger's row keeps the cost that the part has from now on.
    atualizaCustos(banco, carcacas, partes, custeados);
    QList<int> numeros;
    // The answers stay in step with the input: a carcass without a yield table takes a 0 in its
    // place, so the caller can match them by index.
    for (const CarcacaComprada& carcaca : carcacas)
        numeros << (partes.contains(carcaca.codigo) ? lanca(banco, carcaca, partes.value(carcaca.codigo)) : 0);
    transacao.confirma();
    return numeros;
}

MovimentoDeAbate CarregaAbate(Banco& banco, int numero)
{
    // The outer joins keep a movement whose purchase or supplier is not found; it then loads
    // without the invoice or the supplier's name.
    const auto linha =
        banco.linha("SELECT ab.*, c.refcia, ab.resp || '.' || f.nome AS fornecnome FROM est_mov_abate ab "
                    "LEFT JOIN compra c ON c.codigo = ab.processo "
                    "LEFT JOIN cliente f ON f.codigo = ab.resp WHERE ab.codigo = $1",
                    {numero});
    if (!linha)
        AbortaComMsg(QString("Movimentação de abate %1 não encontrada.").arg(numero));
    MovimentoDeAbate abate{.numero = numero,
                           .data = (*linha)["data"].dataHora(),
                           .compra = (*linha)["processo"].inteiro(),
                           .refcia = (*linha)["refcia"].texto(),
                           .fornecedor = (*linha)["fornecnome"].texto().trimmed(),
                           .perda = (*linha)["perda"].valor()};
    // Selects both kinds of row by the movement's number, passed as text, in the order of their
    // ledger keys.
    for (const Linha& lancado :
         banco.AbreSQL("SELECT r.codigo, r.movto, r.quant, r.unitario, e.nome, e.un "
                       "FROM razaloja r JOIN estoque e ON e.codigo = r.codigo "
                       "WHERE r.processo = $1 AND r.movto IN ($2, $3) ORDER BY r.chavepri",
                       {QString::number(numero), MovtoEstoque::carcaca, MovtoEstoque::parteDaCarcaca})) {
        // The carcass was posted as a negative quantity, so the sign is dropped here; the movement
        // type tells it from the parts.
        const ItemDoAbate item{.codigo = lancado["codigo"].inteiro(),
                               .nome = lancado["nome"].texto().trimmed(),
                               .un = lancado["un"].texto().trimmed(),
                               .quant = lancado["quant"].valor().abs(),
                               .custo = lancado["unitario"].valor()};
        if (lancado["movto"].texto() == MovtoEstoque::carcaca)
            abate.carcaca = item;
        else
            abate.partes << item;
    }
    return abate;
}

void est_ImprimeRendimentoAbate(Banco& banco, int numero)
{
    using enum TipoColuna;
    const MovimentoDeAbate abate = CarregaAbate(banco, numero);
    Listagem listagem{.colunas = {{"Código", Inteiro},
                                  {"Un."},
                                  {"Descrição"},
                                  {.titulo = "Quant.", .tipo = Decimal, .decimais = 3, .totaliza = true},
                                  {"Rendimento(%)", Decimal},
                                  {"Custo", Decimal},
                                  {.titulo = "Custo Total", .tipo = Decimal, .totaliza = true}}};
    for (const ItemDoAbate& parte : abate.partes) {
        // The part's share is taken of the net weight, as in lanca, so 24.5 kg out of 98 shows
        // 25%, the rate of the yield table. The title's percentages are of the gross weight
        // instead.
        listagem.linhas.append({qint64(parte.codigo), parte.un, parte.nome, parte.quant,
                                percentual(parte.quant, abate.carcaca.quant - abate.perda), parte.custo,
                                parte.total()});
    }
    RelatorioDataSet(tituloDoRelatorio(abate), listagem);
}
