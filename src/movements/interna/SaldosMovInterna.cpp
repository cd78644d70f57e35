/*
 * Checks whether stock covers the lines of an internal movement, by balance and by lot.
 * `disponivel` loads the balances of the products into one map and adds back what this movement
 * has already posted, so a saved movement is measured as if it were new. `ItensSemSaldo` sets the
 * summed demand of the lines against that map; its result feeds `RecusaSemSaldo`, which aborts, or
 * the screen that `validaItemImportacao` opens. Lots are judged apart, by `ItensComLoteFaltando`.
 */
#include "movements/interna/SaldosMovInterna.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Telas.h"
#include "platform/Formatos.h"
#include "stock/Saldos.h"

namespace {

// Places beside the stock points, which count from 1.
constexpr int loja = 0, deposito = -1, lojaEDeposito = -2;

/// One balance of a product: of all its sizes when `grade` is 0, and of all its lots when `lote` is.
struct Saldo {
    // Positional initialisers such as `{produto, lugar, grade, cor}` rely on this order; moving a
    // field would silently change the keys.
    int produto = 0;
    int lugar = loja;
    int grade = 0;
    int cor = 0;
    int lote = 0;

    auto operator<=>(const Saldo&) const = default;
};

using Quantidades = std::map<Saldo, Currency>;

Quantidades disponivel(Banco& banco, const MovInterna& movimento, const QList<int>& produtos)
{
    // The movement's own ledger rows come in with their sign turned, which undoes them: a row of
    // -2 gives back 2. The left join keeps a row that has no stock point, since it still counts
    // for the store or the deposit.
    const Resultado parcelas =
        banco.AbreSQL(R"(
        SELECT codprod, grade, cor, lote, qtl, qtd, 0 AS ponto, 0 AS noponto FROM estqt WHERE codprod = ANY($1) AND codfil = $2
        UNION ALL
        SELECT codprod, 0, 0, 0, 0, 0, codloc, quantd FROM estlocqt WHERE codprod = ANY($1) AND codfil = $2
        UNION ALL
        SELECT r.codigo, r.grade, r.cor, r.lote, CASE r.tipo WHEN 'D' THEN 0 ELSE -r.quant END,
               CASE r.tipo WHEN 'D' THEN -r.quant ELSE 0 END, d.locdep, -r.quant
        FROM razaloja r LEFT JOIN razalocdep d ON d.chavepri = r.chavepri WHERE r.processo = $3 AND r.movto = $4)",
                      {produtos, movimento.filial, QString::number(movimento.numero), MovtoInterno::lancado});
    Quantidades saldos;
    for (const Linha& parcela : parcelas) {
        const int produto = parcela["codprod"].inteiro();
        const Currency qtl = parcela["qtl"].valor(), qtd = parcela["qtd"].valor();
        // With 3 in the store and 2 in the deposit, the three places get 3, 2 and 5. Within each
        // place the same amount also counts for the size with its colour, and for the lot.
        for (const auto& [lugar, quant] : {std::pair(loja, qtl), {deposito, qtd}, {lojaEDeposito, qtl + qtd}}) {
            saldos[{produto, lugar}] += quant;
            if (const int grade = parcela["grade"].inteiro(); grade > 0)
                saldos[{produto, lugar, grade, parcela["cor"].inteiro()}] += quant;
            if (const int lote = parcela["lote"].inteiro(); lote > 0)
                saldos[{.produto = produto, .lugar = lugar, .lote = lote}] += quant;
        }
        if (const int ponto = parcela["ponto"].inteiro(); ponto > 0)
            saldos[{produto, ponto}] += parcela["noponto"].valor();
    }
    return saldos;
}

// The key must have the shape that `disponivel` fills, or the lookup finds a fresh zero. Colour
// therefore goes when size goes.
Saldo saldoDe(const ItemMovInterna& item, int lugar)
{
    const bool comGrade = item.grade > 0 && tConfig::EstGradeCor();
    return {item.codigo, lugar, comGrade ? item.grade : 0, comGrade ? item.cor : 0};
}

// With stock points, a line whose `local` is 0 draws on the store, because `loja` is the same
// number. A sized line must then fit two balances: its size over store and deposit together, and
// the whole product at its point.
QList<Saldo> saldosConsumidos(const MovInterna& movimento, const ItemMovInterna& item)
{
    if (!tConfig::EstQuantLoc())
        return {saldoDe(item, movimento.est == Estoque::deposito ? deposito : loja)};
    // A stock point's balance is not kept by size.
    const Saldo doPonto{item.codigo, item.local}, daGrade = saldoDe(item, lojaEDeposito);
    // The size comes first because `ItensSemSaldo` reports the first balance that it finds short.
    return daGrade.grade > 0 ? QList<Saldo>{daGrade, doPonto} : QList<Saldo>{doPonto};
}

/// The balance that was short, and where.
QString saldoCurto(const MovInterna& movimento, const ItemSemSaldo& falta)
{
    if (tConfig::EstQuantLoc())
        return "saldo " + CurrToStr(falta.saldo);
    return movimento.est == Estoque::deposito ? "saldo no depósito " + CurrToStr(falta.deposito)
                                              : "saldo na loja " + CurrToStr(falta.loja);
}

} // namespace

QSet<int> controladosPorLote(Banco& banco, const QList<int>& produtos)
{
    QSet<int> codigos;
    if (tConfig::EstLote()) {
        for (const Linha& linha :
             banco.AbreSQL("SELECT codigo FROM estoque WHERE codigo = ANY($1) AND lote = '1'", {produtos}))
            codigos << linha[0].inteiro();
    }
    return codigos;
}

/// Of some, nothing can be short here: the shop's own tables have no balance, and lots are checked as they are chosen.
QSet<int> dispensadosDeSaldo(Banco& banco, const QList<int>& produtos)
{
    QSet<int> codigos;
    // The product's lot mark exempts it only while lot control is on.
    for (const Linha& linha : banco.AbreSQL("SELECT codigo FROM estoque WHERE codigo = ANY($1) "
                                            "AND (tipo IN ('07', '08', '09') OR ($2 AND lote = '1'))",
                                            {produtos, tConfig::EstLote()}))
        codigos << linha[0].inteiro();
    return codigos;
}

QList<ItemSemSaldo> ItensSemSaldo(Banco& banco, const MovInterna& movimento, const ItensMovInterna& itens)
{
    if (!movimento.tipo.saida() || !movimento.tipo.bloqSemEst)
        return {};
    const QList<int> produtos = ProdutosDe(itens);
    const QSet<int> dispensados = dispensadosDeSaldo(banco, produtos);
    Quantidades saldos = disponivel(banco, movimento, produtos), pedido;
    // Demand is summed over all lines before any is judged. Two lines of 3 against a balance of 5
    // would each fit alone, but together they ask for 6, and both are reported.
    for (const ItemMovInterna& item : itens) {
        for (const Saldo& saldo : saldosConsumidos(movimento, item))
            pedido[saldo] += item.unidades();
    }

    QList<ItemSemSaldo> faltas;
    for (qsizetype i = 0; i < itens.size(); ++i) {
        const ItemMovInterna& item = itens[i];
        const QList<Saldo> consumidos = saldosConsumidos(movimento, item);
        // A balance with no rows is created here as zero, so a product without stock counts as
        // short.
        const auto curto = std::ranges::find_if(consumidos, [&](const Saldo& s) { return pedido[s] > saldos[s]; });
        if (curto == consumidos.end() || dispensados.contains(item.codigo))
            continue;
        faltas << ItemSemSaldo{.indice = i,
                               .item = item,
                               .loja = saldos[saldoDe(item, loja)],
                               .deposito = saldos[saldoDe(item, deposito)],
                               .saldo = saldos[tConfig::EstQuantLoc() ? *curto : saldoDe(item, lojaEDeposito)],
                               .pedido = pedido[*curto]};
    }
    return faltas;
}

void RecusaSemSaldo(const MovInterna& movimento, const QList<ItemSemSaldo>& faltas)
{
    if (faltas.isEmpty())
        return;
    QStringList linhas;
    for (const ItemSemSaldo& falta : faltas) {
        linhas << falta.item.nome + falta.item.tamanho() + ": pedido " + CurrToStr(falta.pedido) + ", "
                + saldoCurto(movimento, falta);
    }
    // Lines on the same short balance carry the same total and can print the same text.
    linhas.removeDuplicates();
    AbortaComMsg("Quantidade solicitada está indisponível no estoque.\n" + linhas.join(u'\n')
                 + est_SeAMercadoriaEstaAi());
}

// With stock points the line's own point decides, and the movement's `est` is not looked at.
QString lugarDe(const MovInterna& movimento, const ItemMovInterna& item)
{
    return (tConfig::EstQuantLoc() ? item.local > 0 : movimento.est == Estoque::deposito) ? Estoque::deposito
                                                                                          : Estoque::loja;
}

QSet<qsizetype> ItensComLoteFaltando(Banco& banco, const MovInterna& movimento)
{
    const QList<int> produtos = ProdutosDe(movimento.itens);
    const QSet<int> porLote = controladosPorLote(banco, produtos);
    if (porLote.isEmpty())
        return {};
    const bool exigeSaldo = movimento.tipo.saida() && !tConfig::EstLoteNegativo();
    Quantidades saldos = exigeSaldo ? disponivel(banco, movimento, produtos) : Quantidades();
    QSet<qsizetype> faltando;
    // What is posted keeps its lot, and the new lines share what that leaves.
    for (const bool lancados : {true, false}) {
        for (qsizetype i = 0; i < movimento.itens.size(); ++i) {
            const ItemMovInterna& item = movimento.itens[i];
            if (!porLote.contains(item.codigo) || (item.chave != 0) != lancados)
                continue;
            Currency& saldo = saldos[{.produto = item.codigo,
                                      .lugar = lugarDe(movimento, item) == Estoque::deposito ? deposito : loja,
                                      .lote = item.lote}];
            // A refused line takes nothing, so a smaller one after it may still fit. From a lot of
            // 10, a posted 4 and a new 5 leave 1; a new 3 is then refused, and a new 1 passes.
            // Without `exigeSaldo` only a missing lot is refused.
            if (!lancados && (item.lote == 0 || (exigeSaldo && saldo < item.unidades())))
                faltando << i;
            else
                saldo -= item.unidades();
        }
    }
    return faltando;
}

QMap<int, Currency> BaixadoDosLotes(Banco& banco, const MovInterna& movimento, int produto, const QString& lugar)
{
    QMap<int, Currency> baixado;
    // An exit's rows are negative, so subtracting them gives what was taken: -2 and -3 in one lot
    // make 5.
    for (const Linha& linha : banco.AbreSQL(
             "SELECT lote, quant FROM razaloja WHERE processo = $1 AND movto = $2 AND codigo = $3 AND tipo = $4",
             {QString::number(movimento.numero), MovtoInterno::lancado, produto, lugar}))
        baixado[linha["lote"].inteiro()] -= linha["quant"].valor();
    return baixado;
}

bool validaItemImportacao(Banco& banco, MovInterna& movimento)
{
    if (!movimento.importado)
        return true;
    QList<ItemSemSaldo> faltas = ItensSemSaldo(banco, movimento, movimento.itens);
    if (faltas.isEmpty())
        return true;
    // Beside a balance, which is in units.
    for (ItemSemSaldo& falta : faltas) {
        if (falta.item.fator == 1)
            continue;
        // Only the copy for the screen is turned into units and named again; the movement's line
        // keeps its package.
        ItensMovInterna unidades{falta.item.emUnidades()};
        NomeiaItens(banco, unidades);
        falta.item = unidades.first();
    }
    QList<qsizetype> apagados = AbreTela(TelaItensSemSaldo{faltas, PontosDeEstoque(banco, movimento.filial)});
    // Highest index first, so that no removal shifts a line still to be removed. For 1 and 3,
    // removing 1 first would move the other to 2.
    std::ranges::sort(apagados, std::greater());
    for (const qsizetype indice : std::as_const(apagados))
        movimento.itens.removeAt(indice);
    return false;
}
