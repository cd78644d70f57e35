/*
 * Compares the quantities of a sale's lines with the stock balance and settles those that are
 * short. The balances come from one batch of queries, and what earlier lines of the sale draw from
 * the same goods is counted before a line is judged. One path just marks `semEstoque`; the other
 * builds an `ItensSemEstoque` for the screen, whose choices change its two lists and leave the
 * sale alone. `finaliza` or `libera` then asks for a supervisor and writes to the sale, finding
 * each line by `seq`. A line that carries a `codSup` is not checked again.
 */
#include "sales/FaltaDeEstoque.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "platform/Relogio.h"
#include "sales/ProducaoDaVenda.h"
#include "sales/TelasDeVendas.h"

namespace {

// A service whose `tipoProd` is not loaded yet may still pass here, so the callers test
// `servico()` again after `saldosDe`.
bool sujeitoAConferencia(const tve_Itens& item)
{
    return item.codSup == 0 && !item.cancelado && !item.servico();
}

/// Whether all that the other line takes comes out of the goods that this one may be served from.
bool saiDoMesmoSaldo(const tve_Itens& item, const tve_Itens& outro)
{
    // The match has a direction: a line without a lot may draw on lot 5, so it counts a line of
    // lot 5, but the line of lot 5 does not count the one without a lot. The same goes for the
    // size.
    return outro.codProd == item.codProd && (item.lote == 0 || outro.lote == item.lote)
        && (item.grade == 0 || (outro.grade == item.grade && outro.cor == item.cor));
}

struct AlcanceDoSaldo {
    int filial; ///< 0 for all.
    bool semVencidos = false;
};

Sql consultaDeSaldo(const tve_Itens& item, AlcanceDoSaldo alcance)
{
    // The filters stand in the join and not in the WHERE, so a product without stock rows still
    // answers one row with its type, name and unit. With `semVencidos`, a lot that expires today
    // no longer counts, while one without a date does.
    return {R"(
        SELECT sum(q.qtl) AS qtl, sum(q.qtd) AS qtd, max(e.tipo) AS tipo, max(e.nome) AS nome, max(e.un) AS un
        FROM estoque e
        LEFT JOIN (estqt q LEFT JOIN estlote l ON l.codigo = q.lote)
            ON q.codprod = e.codigo AND $2 IN (0, q.codfil) AND $3 IN (0, q.lote)
           AND ($4 = 0 OR (q.grade, q.cor) = ($4, $5))
           AND (NOT $6 OR e.lote <> '1' OR (q.lote <> 0 AND coalesce(l.dtvalid > $7, true)))
        WHERE e.codigo = $1)",
            {item.codProd, alcance.filial, item.lote, item.grade, item.cor, alcance.semVencidos, Hoje()}};
}

/// The balances of each line's size, colour and lot. The lines learn their product's type on the way.
QList<ItemEmFalta> saldosDe(Banco& banco, const QList<tve_Itens*>& itens, AlcanceDoSaldo alcance)
{
    std::vector<Sql> consultas;
    for (const tve_Itens* item : itens)
        consultas.push_back(consultaDeSaldo(*item, alcance));
    // The results are read by position: `saldos[i]` belongs to `itens[i]`.
    const std::vector<Resultado> saldos = banco.AbreVarias(consultas);
    QList<ItemEmFalta> linhas;
    for (qsizetype i = 0; i < itens.size(); ++i) {
        tve_Itens& item = *itens[i];
        const Linha saldo = saldos[i][0];
        item.tipoProd = saldo["tipo"].texto().trimmed();
        // The balances are in base units, so a packaged line is shown under the product's own
        // name. The change is made on a copy to keep the sale's line as it is.
        tve_Itens solto = item;
        if (item.fator != 1)
            solto.nome = saldo["nome"].texto().trimmed();
        linhas << ItemEmFalta{.item = item,
                              .loja = saldo["qtl"].valor(),
                              .deposito = saldo["qtd"].valor(),
                              .nome = solto.descricao(),
                              .un = item.fator == 1 ? item.un : saldo["un"].texto().trimmed()};
    }
    return linhas;
}

// The pointers lead into `venda.itens`, so that list must not grow or shrink while they are in
// use.
QList<tve_Itens*> aConferir(tve_Venda& venda, bool incluiGravados)
{
    QList<tve_Itens*> itens;
    for (tve_Itens& item : venda.itens) {
        if (sujeitoAConferencia(item) && (item.chavePri == 0 || incluiGravados))
            itens << &item;
    }
    return itens;
}

int pedeSupervisor()
{
    const int supervisor = SolicitaLiberacaoSupervisor("Saldo em estoque indisponível.");
    // Callers ask before they change the sale, so a refusal leaves it untouched.
    if (supervisor == 0)
        throw Abortado();
    return supervisor;
}

} // namespace

// Stored lines that still stand add nothing, because the balance already shows them. After a
// cancelled stored line of 4 and new lines of 3 and 2, the answer is -4 + 3 + 2 = 1.
Currency QuantJaLancada(const tve_Venda& venda, const tve_Itens& item)
{
    Currency quant;
    for (const tve_Itens& outro : venda.itens) {
        // Stopping here relies on the lines being in the order of their `seq`.
        if (item.seq != 0 && outro.seq >= item.seq)
            break;
        if (outro.encomenda || !saiDoMesmoSaldo(item, outro))
            continue;
        // A stored line that was taken off gives its goods back when the document is saved.
        if (outro.chavePri != 0)
            quant -= outro.cancelado ? outro.quantBase() : 0;
        else if (!outro.cancelado)
            quant += outro.quantBase();
    }
    return quant;
}

// The line is taken by value because `saldosDe` writes the product's type into it.
Currency SaldoNaLoja(Banco& banco, tve_Itens item)
{
    return saldosDe(banco, {&item}, {CodFilialAtual()}).first().loja;
}

bool ve_CheckEstoqueDoDavPre(Banco& banco, tve_Venda& venda, LugarDoEstoque lugar, bool incluiGravados)
{
    bool haEstoque = true;
    const QList<tve_Itens*> itens = aConferir(venda, incluiGravados);
    const QList<ItemEmFalta> linhas = saldosDe(banco, itens, {venda.codFil, tConfig::EstLoteVencidoBloquear()});
    // The loop goes on after a short line, since each one needs its own mark. With a balance of 10
    // and 6 taken by earlier lines, a line of 5 is short: 10 < 5 + 6.
    for (qsizetype i = 0; i < itens.size(); ++i) {
        tve_Itens& item = *itens[i];
        const Currency saldo = lugar == LugarDoEstoque::Loja ? linhas[i].loja
            : lugar == LugarDoEstoque::Deposito              ? linhas[i].deposito
                                                             : linhas[i].saldo();
        item.semEstoque = !item.servico() && saldo < item.quantBase() + QuantJaLancada(venda, item);
        haEstoque = haEstoque && !item.semEstoque;
    }
    return haEstoque;
}

bool vnd_ChecaLiberacaoItensFinal(Banco& banco, tve_Venda& venda, OpcoesDeLiberacao opcoes)
{
    if (!vnd_AplicaRestricoes(venda))
        return true;
    ItensSemEstoque itens(banco, venda);
    return itens.linhas().isEmpty() || AbreTela(TelaItensSemEstoque{itens, opcoes});
}

Currency ItemEmFalta::quantDoSaldo() const
{
    // The minimum keeps a large balance from raising the quantity sold. A balance of 7 in packages
    // of 2 gives 3.5, which is exact and stays; in packages of 3 it has no exact value and becomes
    // 2.
    const Fracao embalagens = std::min(saldo(), item.quantBase()) / item.fator;
    return embalagens == Currency(embalagens) ? Currency(embalagens) : TruncToCurr(0, embalagens);
}

// Lists the new lines whose quantity exceeds the balance left by earlier lines. The configuration
// may widen the balance to all stores, or set the store's or the deposit's part to zero before the
// comparison.
ItensSemEstoque::ItensSemEstoque(Banco& banco, tve_Venda& venda)
    : m_venda(venda)
{
    const int filial = ConfigLigada("Est_exibeQuantConAuxTotFil") ? 0 : CodFilialAtual();
    for (ItemEmFalta& linha : saldosDe(banco, aConferir(venda, false), {filial})) {
        if (venda.operacao == OperacaoVenda::pedido && tConfig::AtPedDep())
            linha.loja = 0;
        if (!tConfig::EstEstoqueDeposito())
            linha.deposito = 0;
        linha.jaLancado = QuantJaLancada(venda, linha.item);
        if (!linha.item.servico() && linha.item.quantBase() > linha.saldo())
            m_linhas << linha;
    }
    // An order takes its goods at once, and is short of them until its closing makes more.
    if (m_linhas.isEmpty() || venda.operacao == OperacaoVenda::pedido)
        return;
    const QSet<int> feitos = FeitosNaVenda(banco, ProdutosDaVenda(venda));
    m_linhas.removeIf([&](const ItemEmFalta& linha) { return feitos.contains(linha.item.codProd); });
}

// The sale keeps its quantity until `finaliza`. A line of 10 with a balance of 7 leaves 3 to the
// later lines, which may drop out of the list, so row indexes have to be read again afterwards.
void ItensSemEstoque::aplicaSaldo(int linha)
{
    if (m_linhas[linha].quantDoSaldo() <= 0)
        AbortaComMsg("O saldo tem que ser mairo que 0.");
    exigeSemSaldoAplicado(linha);
    if (!PerguntaSimNao(" Deseja utilizar o saldo do produto para a quantidade vendida? "
                        " Ao confirmar os valores do pedido serão alterados. "))
        return;
    ItemEmFalta& reduzida = m_linhas[linha];
    reduzida.saldoAplicado = true;
    deixaParaAsSeguintes(reduzida.item, reduzida.item.quantBase() - reduzida.quantDoSaldo() * reduzida.item.fator);
}

void ItensSemEstoque::apaga(int linha)
{
    exigeSemSaldoAplicado(linha);
    m_apagadas << m_linhas.takeAt(linha);
    const tve_Itens apagada = m_apagadas.last().item;
    deixaParaAsSeguintes(apagada, apagada.quantBase());
}

// With a balance of 4 and lines of 5 and 4, both are short, the second at 4 - 5 = -1. Deleting the
// first takes 5 off the second's `jaLancado`; its balance is 4 again and it leaves the list.
void ItensSemEstoque::deixaParaAsSeguintes(const tve_Itens& item, Currency quantBase)
{
    for (ItemEmFalta& linha : m_linhas) {
        if (linha.item.seq > item.seq && saiDoMesmoSaldo(linha.item, item))
            linha.jaLancado -= quantBase;
    }
    // A line with its balance applied stays even if now covered, because `finaliza` still has to
    // write its quantity.
    m_linhas.removeIf(
        [](const ItemEmFalta& linha) { return !linha.saldoAplicado && linha.item.quantBase() <= linha.saldo(); });
}

void ItensSemEstoque::apagaTudo()
{
    const qsizetype quantos = m_linhas.size();
    if (PerguntaSimNao(
            QString("Confirmar exclusão de todos (%1 %2)?").arg(quantos).arg(quantos == 1 ? "item" : "itens"), quantos))
        m_apagadas << std::exchange(m_linhas, {});
}

void ItensSemEstoque::finaliza()
{
    if (m_apagadas.isEmpty() && std::ranges::none_of(m_linhas, &ItemEmFalta::saldoAplicado))
        AbortaComMsg("Nenhuma ação foi executada.");
    if (!std::ranges::all_of(m_linhas, &ItemEmFalta::saldoAplicado))
        AbortaComMsg("Ainda há item com saldo insuficiente.\nAplique o saldo ou apague o item antes de finalizar.");
    // Asked for after both checks and before the first change, so that an abort leaves the sale
    // whole.
    const int supervisor = pedeSupervisor();

    for (const ItemEmFalta& linha : std::as_const(m_apagadas)) {
        tve_Itens& item = itemDaVenda(linha);
        item.codSup = supervisor;
        item.cancelado = true;
        est_RetiraLoteItem(m_venda.listas, {item.codProd, item.lote, item.quantBase()});
    }
    for (const ItemEmFalta& linha : std::as_const(m_linhas)) {
        tve_Itens& item = itemDaVenda(linha);
        item.codSup = supervisor;
        // The total is scaled before `quant` is overwritten, as it divides by the old quantity.
        // For 10 at 10.50 less 5.00, total 100.00, a balance of 7 gives 70.00, and `descAcres`
        // becomes 70.00 - 73.50 = -3.50.
        item.total = RoundToCurr(2, item.total / item.quant * linha.quantDoSaldo());
        item.quant = linha.quantDoSaldo();
        item.descAcres = item.total - RoundToCurr(2, item.unitario * item.quant);
    }
    vnd_TotalizaVenda(m_venda);
}

// Quantities are not touched here, not even where a balance was applied.
bool ItensSemEstoque::libera()
{
    const int supervisor = pedeSupervisor();
    for (const ItemEmFalta& linha : std::as_const(m_linhas))
        itemDaVenda(linha).codSup = supervisor;
    return m_apagadas.isEmpty();
}

void ItensSemEstoque::exigeSemSaldoAplicado(int linha) const
{
    if (m_linhas[linha].saldoAplicado)
        AbortaComMsg("O saldo já foi aplicado a quantidade desse produto.");
}

// The row holds a copy, so the sale must keep the line with this `seq` for as long as the list is
// in use.
tve_Itens& ItensSemEstoque::itemDaVenda(const ItemEmFalta& linha)
{
    return *std::ranges::find(m_venda.itens, linha.item.seq, &tve_Itens::seq);
}
