/*
 * Chooses the lot of a product's movement, or spreads its quantity over several. Construction
 * loads the lots with their balances, less what the document has already taken, and proposes one
 * of them. Once the quantities are set, `finaliza` compares their sum with the quantity moved,
 * applies the checks for goods going out and for purchases, and only then records the result in
 * `m_listas`, which the whole document shares. A failed check ends the operation before anything
 * is recorded there.
 */
#include "stock/DistribuicaoDeLotes.h"

#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "stock/Reparticao.h"
#include "stock/Saldos.h"

namespace {

bool liberaSaida(const QString& aviso, bool mostruario)
{
    const int supervisor = SolicitaLiberacaoSupervisor(aviso);
    if (supervisor == 0)
        return false;
    // For a display lot the access right is tested on the supervisor who gave the release, not on
    // the current user, so a release alone is not enough.
    if (!mostruario || UsuarioTemAcesso("nDavLiberarLoteMostruario", supervisor))
        return true;
    MsgAtencao("Não é possível atender a solicitação - Área Restrita.\n"
               "Para ativação entre em contato com o Administrador do Sistema.");
    return false;
}

/// Its last good day is the one before its validity.
bool vencido(const b_LoteItem& lote)
{
    return lote.dtValid.isValid() && lote.dtValid <= Hoje();
}

// Gives an index, or nothing when no lot fits. `carrega` orders the lots by validity, with undated
// ones first, so the first match is an undated lot or else the one that expires soonest.
template <typename Condicao>
std::optional<int> primeiro(const QList<LoteOferecido>& lotes, Condicao condicao)
{
    const auto achado = std::ranges::find_if(lotes, condicao);
    return achado == lotes.end() ? std::nullopt : std::optional(int(achado - lotes.begin()));
}

QStringList avisosDeVencidos(const QList<LoteOferecido>& lotes)
{
    QStringList avisos;
    for (const LoteOferecido& lote : lotes) {
        if (lote.quant > 0 && vencido(lote))
            avisos << "Lote vencido em " + lote.dtValid.toString("dd/MM") + ".";
    }
    // The text names the day and not the lot, so two lots that expired together would give the
    // same line twice.
    avisos.removeDuplicates();
    return avisos;
}

/// Whether a lot is taken from while one that expires earlier, and is still good, keeps something.
bool deixaLoteAnterior(const QList<LoteOferecido>& lotes)
{
    QDate maisTarde;
    for (const LoteOferecido& lote : lotes) {
        if (lote.quant > 0 && lote.dtValid.isValid())
            maisTarde = std::max(maisTarde, lote.dtValid);
    }
    // Taking from a lot valid until June while 2 remain in one valid until May gives true; taking
    // those 2 as well gives false. If no dated lot is taken, `maisTarde` stays null, and no valid
    // date is earlier than that.
    return std::ranges::any_of(lotes, [&](const LoteOferecido& lote) {
        return lote.dtValid.isValid() && lote.dtValid < maisTarde && lote.saldo > lote.quant && !vencido(lote);
    });
}

} // namespace

DistribuicaoDeLotes::DistribuicaoDeLotes(Banco& banco, ListasDeLancamento& listas, const b_CheckCadEstoque& produto,
                                         const PedidoDeLote& pedido, int loteAnterior)
    : m_banco(banco)
    , m_listas(listas)
    , m_produto(produto)
    , m_pedido(pedido)
{
    // The lots already recorded for this line go in before loading, because `carrega` picks up
    // their quantities from `lotes` before it rebuilds the list.
    if (reparte()) {
        for (const b_LoteItem& lote : m_listas.ListaItensLancSeq.value(m_pedido.seq).lotes)
            lotes << LoteOferecido{lote, {}};
    }
    carrega(loteAnterior);
    selecionado = vendido().value_or(selecionado);
}

void DistribuicaoDeLotes::carrega(int loteASelecionar)
{
    const StatusEmCurso status("Aguarde, atualizando...");
    // Quantities already entered survive a reload by lot code. A lot that is no longer offered
    // loses its quantity.
    QMap<int, Currency> lancado;
    for (const LoteOferecido& lote : std::as_const(lotes))
        lancado[lote.lote] = lote.quant;

    // `daLoja()` decides which of the two balances is this place's and which is the other's. Rows
    // of other branches add zero instead of being filtered out, so a lot that exists only there
    // still comes back, with no balance.
    const Resultado saldos =
        m_banco.AbreSQL("SELECT l.codigo, l.nome, l.dtvalid, l.flagbloqvenda, "
                        "  sum(CASE WHEN q.codfil <> $2 THEN 0 WHEN $3 THEN q.qtl ELSE q.qtd END) AS saldo, "
                        "  sum(CASE WHEN q.codfil <> $2 THEN 0 WHEN $3 THEN q.qtd ELSE q.qtl END) AS no_outro "
                        "FROM estqt q JOIN estlote l ON l.codigo = q.lote AND l.inativar <> 1 WHERE q.codprod = $1 "
                        "GROUP BY l.codigo ORDER BY l.dtvalid NULLS FIRST, saldo DESC, l.nome, l.codigo",
                        {m_produto.codigo, CodFilialAtual(), daLoja()});
    lotes.clear();
    m_haNoOutroLugar = false;
    for (const Linha& linha : saldos) {
        // Noted before a lot can be skipped below, since `semLote` needs it exactly when no lot is
        // left to offer.
        m_haNoOutroLugar |= linha["no_outro"].valor() > 0;
        const int codigo = linha["codigo"].inteiro();
        // What the document took is positive and what it gave back is negative. Only the latter
        // counts in deciding whether to offer the lot: with 0 in stock and -3 here it is offered
        // with 3. With 3 in stock and 3 taken it stays in the list, showing 0.
        const Currency tomado = saida() ? m_listas.ListaLotesProduto.value(m_produto.codigo).value(codigo) : 0;
        // A document being corrected gives back what it had taken.
        if (saida() && !tConfig::EstLoteNegativo() && linha["saldo"].valor() - std::min<Currency>(0, tomado) <= 0)
            continue;
        lotes << LoteOferecido{{.lote = codigo,
                                .nome = linha["nome"].texto().trimmed(),
                                .dtValid = linha["dtvalid"].data(),
                                .saldo = linha["saldo"].valor() - tomado,
                                .quant = lancado.value(codigo),
                                .bloqueado = linha["flagbloqvenda"].logico()},
                               tomado};
        // An expired lot shows its balance but has nothing free, except where `baixa` is set.
        if (m_pedido.baixa || !vencido(lotes.last()))
            lotes.last().livre = lotes.last().saldo;
    }
    selecionado = proposto(loteASelecionar);
}

// Keeps the previous lot if it still serves. Otherwise `baixa` looks first for an expired lot with
// a balance, and then, as for goods going out and counts, for a good one with a balance. If
// neither turns up, the previous lot is used after all, or the first that has not expired.
int DistribuicaoDeLotes::proposto(int anterior) const
{
    const auto comSaldo = [](const LoteOferecido& lote) { return lote.saldo > 0; };
    const auto aBaixar = [](const LoteOferecido& lote) { return vencido(lote) && lote.saldo > 0; };
    const auto aVender = [](const LoteOferecido& lote) { return !vencido(lote) && lote.saldo > 0; };
    const auto indice = primeiro(lotes, [anterior](const LoteOferecido& lote) { return lote.lote == anterior; });
    std::optional<int> melhor;
    if (m_pedido.baixa && !(indice && aBaixar(lotes[*indice])))
        melhor = primeiro(lotes, aBaixar);
    // The lot of the line before may be used up by now.
    if (!melhor && (saida() || m_pedido.baixa || contagem()) && !(indice && comSaldo(lotes[*indice])))
        melhor = primeiro(lotes, aVender);
    // An empty list gives 0 as well, so `lotes` must be tested for emptiness before this index is
    // used, as `finaliza` does.
    return melhor.value_or(indice.value_or(primeiro(lotes, std::not_fn(vencido)).value_or(0)));
}

// Among the lots that were sold, one with a validity is preferred to an undated one, although
// undated lots come first in the list.
std::optional<int> DistribuicaoDeLotes::vendido() const
{
    const auto um = [this](const LoteOferecido& lote) { return m_pedido.vendidos.contains(lote.lote); };
    const auto queVence = [&](const LoteOferecido& lote) { return um(lote) && lote.dtValid.isValid(); };
    const auto indice = primeiro(lotes, queVence);
    return indice ? indice : primeiro(lotes, um);
}

bool DistribuicaoDeLotes::ateOSaldo() const
{
    return (saida() || m_pedido.baixa) && !contagem() && !tConfig::EstLoteNegativo();
}

QString DistribuicaoDeLotes::comoCompletar() const
{
    if (SomaDisponivel<LoteOferecido>(lotes, &LoteOferecido::saldo) < quant())
        return est_SeAMercadoriaEstaAi();
    const auto daVez = primeiro(lotes, [](const LoteOferecido& lote) { return lote.livre > 0; });
    // Suggests splitting the item only when that would help: for 10 units with 6 and 4 free it
    // does, but with 12 free in the first lot it does not.
    const bool soEmPartes = !reparte() && !m_pedido.indivisivel && daVez && lotes[*daVez].livre < quant()
        && SomaDisponivel(lotes, &LoteOferecido::livre) >= quant();
    return soEmPartes ? "\nLance o item em partes, uma de cada lote." : QString();
}

QString DistribuicaoDeLotes::semLote() const
{
    // Without a quantity nothing enters: a lot is only looked up.
    if (!saida())
        return QString("Este produto ainda não tem lote. Tecle ")
            + (quant() == 0 ? "Esc para seguir." : "F5 para incluir um.");
    // Counting here what the books have there would double it.
    if (m_haNoOutroLugar && tConfig::EstEstoqueDeposito()) {
        return QString("Nenhum lote tem saldo %1. Há %2: transfira em %3.")
            .arg(daLoja() ? "na loja" : "no depósito", daLoja() ? "no depósito" : "na loja",
                 Caminho::transferenciaDeEstoque);
    }
    return "Nenhum lote tem saldo. Finalize a compra, ou conte a mercadoria em " + Caminho::balanco + ".";
}

void DistribuicaoDeLotes::cadastra(const b_LoteItem& lote)
{
    const int codigo = est_CadastraLote(m_banco, m_produto.codigo, lote);
    carrega(codigo);
    // The proposal made by `carrega` may favour another lot, so the new one is selected
    // explicitly; if it is not among those offered, the first is.
    selecionado =
        primeiro(lotes, [codigo](const LoteOferecido& oferecido) { return oferecido.lote == codigo; }).value_or(0);
}

void DistribuicaoDeLotes::confereSaida()
{
    LoteOferecido& escolhido = lotes[selecionado];
    const bool mostruario = escolhido.bloqueado
        || std::ranges::any_of(lotes, [](const LoteOferecido& lote) { return lote.bloqueado && lote.quant > 0; });
    for (int i = 0; i < lotes.size(); ++i) {
        LoteOferecido& lote = lotes[i];
        // `saldo` is already net of what the document's other lines took, so this compares with
        // what is really left. The lot at fault becomes the selected one and is zeroed before the
        // operation ends.
        if (lote.quant > 0 && lote.saldo < lote.quant && !tConfig::EstLoteNegativo()) {
            selecionado = i;
            lote.quant = 0;
            AbortaComMsg("Quantidade lançada maior que a disponível." + comoCompletar());
        }
    }
    // The warnings are gathered first so that a single release answers them all.
    QStringList avisos;
    if (m_pedido.vende && tConfig::EstLoteVencidoBloquear())
        avisos = avisosDeVencidos(lotes);
    // The warning about a display lot takes the place of the one about an earlier validity; the
    // two are not shown together.
    if (mostruario)
        avisos << "Lote de mostruário, bloqueado para venda.";
    else if (deixaLoteAnterior(lotes))
        avisos << "Há lote com vencimento anterior ao selecionado.";
    if (!avisos.isEmpty() && !liberaSaida(avisos.join(u'\n'), mostruario)) {
        // Only the selected lot loses its quantity on a refusal; the others keep theirs.
        escolhido.quant = 0;
        AbortaComMsg("Operação não confirmada.");
    }
}

void DistribuicaoDeLotes::confereCompra()
{
    for (int i = 0; i < lotes.size(); ++i) {
        LoteOferecido& lote = lotes[i];
        // Lots without a quantity raise no question. Each expired one that is used gets its own,
        // and the first No selects that lot, zeroes it and ends the operation.
        if (lote.quant <= 0 || !vencido(lote)
            || PerguntaDefNao("O lote " + lote.nome + " venceu em " + FormataData(lote.dtValid) + ". Deseja usá-lo?"))
            continue;
        selecionado = i;
        lote.quant = 0;
        throw Abortado();
    }
}

void DistribuicaoDeLotes::finaliza()
{
    // With a quantity of zero the sum is not compared, since the lot is then only being looked up,
    // but there must still be a lot to select.
    if (lotes.isEmpty() || (quant() != 0 && QtLancado(lotes) != quant()))
        AbortaComMsg("Quantidade lançada não confere com o movimentado." + comoRepartir);
    if (saida())
        confereSaida();
    if (m_pedido.compra)
        confereCompra();

    const auto lancados = PartesLancadas<b_LoteItem>(lotes);
    // These amounts add to what the document has taken per lot, which `carrega` subtracts the next
    // time it loads the product.
    for (const b_LoteItem& lote : lancados)
        est_AcumulaLoteItem(m_listas, {.codigo = m_produto.codigo, .lote = lote.lote, .quant = lote.quant});
    m_listas.LoteAtual = lotes[selecionado];
    m_listas.LoteAtual.quant = 0;
    // The line's own list is replaced, not added to, and the constructor starts from it when the
    // same line is opened again.
    if (reparte())
        m_listas.ListaItensLancSeq[m_pedido.seq].lotes = lancados;
}
