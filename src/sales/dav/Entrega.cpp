/*
 * Keeps the deliveries of DAVs: the header in entrega, the lines in entrega_i and the programmed
 * trips in entrega_p. EntregaDoDav loads or proposes a delivery, tItem's methods take what the
 * operator enters, and GravaEntrega stores it. The other functions follow what happens to the DAV
 * or its sale afterwards, such as lines added or cancelled, goods returned or exchanged, and sales
 * cancelled. On a line, `qtfonte` is what it started from, `qtdevolvida` what the DAV no longer
 * has, and `qtentregar` what is to go out of the rest. Most changes end in ve_AtuPosicaoEntrega,
 * which derives the header's position from lines and trips.
 */
#include "sales/dav/Entrega.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/EnderecoImpresso.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "platform/NumeroDigitado.h"
#include "platform/Relogio.h"
#include "sales/Gravacao.h"
#include "sales/dav/Dav.h"
#include "stock/Produtos.h"

namespace {

// The header's columns are repeated on the query's rows, so the first is enough. An empty result
// aborts here, and the callers can then read row 0 without a test of their own.
tEntrega cabecalhoDe(const Resultado& linhas)
{
    if (linhas.vazio())
        AbortaComMsg("Registro não encontrado.");
    const Linha linha = linhas[0];
    return {.data = linha["data"].dataHora(),
            .resp = linha["resp"].inteiro(),
            .fone = linha["fone"].texto().trimmed(),
            .bairro = linha["bairro"].texto().trimmed(),
            .cep = linha["cep"].texto().trimmed(),
            .cidade = linha["cidade"].inteiro()};
}

// Builds the part that a proposed and a stored line have in common. Size, colour and lot are added
// to the name, as in "NAME [Lote: 12]", and the expiry date joins them, after the caller's label,
// only if it is valid.
tEntrega::tItem itemDe(const Linha& linha, const QString& rotuloDoVencimento)
{
    tEntrega::tItem item{.codProd = linha["codprod"].inteiro(),
                         .grade = linha["grade"].inteiro(),
                         .cor = linha["cor"].inteiro(),
                         .lote = linha["lote"].inteiro(),
                         .nome = linha["nomeprod"].texto().trimmed(),
                         .un = linha["unprod"].texto().trimmed()};
    if (item.grade > 0)
        item.nome += " [" + linha["nomegrade"].texto() + "/" + linha["nomecor"].texto() + "]";
    if (item.lote > 0) {
        const QDate vencimento = linha["venctolote"].data();
        item.nome += " [Lote: " + linha["nomelote"].texto()
            + (vencimento.isValid() ? rotuloDoVencimento + FormataData(vencimento) : QString()) + "]";
    }
    return item;
}

/// Checked again on saving: another workstation may define the delivery, or cancel the DAV, while this one is entered.
void exigeDavSemEntrega(Banco& banco, int dav)
{
    // The lock names only `d`: PostgreSQL refuses to lock the optional side of an outer join, and
    // the DAV's row is enough to make two workstations take turns.
    const auto linha =
        banco.linha("SELECT d.posicao, v.cancelado FROM davpre d LEFT JOIN venda v ON v.codigo = d.nvenda "
                    "WHERE d.codigo = $1 FOR NO KEY UPDATE OF d",
                    {dav});
    if (!linha)
        AbortaComMsg("Registro não encontrado.");
    const QString posicao = (*linha)["posicao"].texto();
    if (posicao == PosicaoDav::cancelado || posicao == PosicaoDav::substituido || posicao == PosicaoDav::replicado)
        throw Erro("O DAV foi cancelado ou replicado.\nNão é possível continuar.");
    // A DAV not sold yet has no row in venda, so this reads as null and passes.
    if (!(*linha)["cancelado"].nulo())
        throw Erro("A venda deste DAV foi cancelada.\nNão é possível continuar.");
    // Cancelled deliveries do not count, so a new one may be entered after the old was cancelled.
    if (banco.linha("SELECT 1 FROM entrega WHERE davpre = $1 AND posicao <> 'C' LIMIT 1", {dav}))
        throw Erro("A entrega deste DAV já foi lançada.\nNão é possível continuar.");
}

/// Each line's part of what the DAV no longer has.
void descontaDevolvidos(Banco& banco, tEntrega& entrega)
{
    // The key has no lot, so lines that differ only in their lot draw on the same remainder.
    std::map<std::tuple<int, int, int>, Currency> mantidos;
    for (const Linha& linha : banco.AbreSQL("SELECT * FROM usp_ItensMantidosDoDav($1)", {entrega.davPre}))
        mantidos[{linha["codprod"].inteiro(), linha["grade"].inteiro(), linha["cor"].inteiro()}] =
            linha["quant"].valor();
    // The first lines are served first. Two lines of 5 with 7 kept: the first keeps 5 and returns
    // 0, the second keeps 2 and returns 3. The clamp keeps a line from getting more than its
    // source quantity or less than zero.
    for (tEntrega::tItem& item : entrega.itens) {
        // It must be a reference, as the subtraction below carries the remainder to the next line
        // of the same goods. Goods missing from the map start at zero, so their lines count as
        // wholly returned.
        Currency& resta = mantidos[{item.codProd, item.grade, item.cor}];
        const Currency mantido = std::clamp<Currency>(resta, 0, item.qtFonte);
        item.qtDevolvida = item.qtFonte - mantido;
        resta -= mantido;
    }
}

// Proposes a delivery from the DAV without storing it. It starts with the full check, so the
// operator is stopped before typing; the lock taken there lasts beyond this call only if the
// caller has a transaction open.
tEntrega GetPrevenda(Banco& banco, int dav)
{
    exigeDavSemEntrega(banco, dav);
    const Resultado linhas = banco.AbreSQL("SELECT * FROM usp_EntregaDavPre($1)", {dav});
    tEntrega entrega = cabecalhoDe(linhas);
    entrega.davPre = dav;
    entrega.codUser = CodUsuarioLogado();
    entrega.endereco = EnderecoDeEntrega(linhas[0]);
    if (const QString referencia = linhas[0]["refcia"].texto().trimmed(); !referencia.isEmpty())
        entrega.obs = "Referência: " + referencia;
    for (const Linha& linha : linhas) {
        tEntrega::tItem item = itemDe(linha, " a vencer em ");
        // Lines are numbered within the delivery from 1, independently of their numbers in the
        // DAV.
        item.seq = static_cast<int>(entrega.itens.size()) + 1;
        item.qtFonte = linha["quant"].valor();
        item.encomenda = linha["encomenda"].texto() == "S";
        entrega.itens << item;
    }
    // The returns are divided only after the lines are all in, since equal goods share one
    // remainder.
    descontaDevolvidos(banco, entrega);
    return entrega;
}

tEntrega::tItem itemGuardado(const Linha& linha)
{
    tEntrega::tItem item = itemDe(linha, " - Vencimento: ");
    item.seq = linha["seq"].inteiro();
    item.qtFonte = linha["qtfonte"].valor();
    item.qtEntregar = linha["qtentregar"].valor();
    item.qtDevolvida = linha["qtdevolvida"].valor();
    item.codUser = linha["useritem"].inteiro();
    item.encomenda = linha["flagencomenda"].texto() == "S";
    item.codEncomenda = linha["codencomenda"].inteiro();
    return item;
}

// Rebuilds the header, lines and trips from one flat result, where a line is repeated for each of
// its trips.
tEntrega GetDoBanco(Banco& banco, int codigo)
{
    const Resultado linhas = banco.AbreSQL("SELECT * FROM usp_EntregaDoBanco($1)", {codigo});
    tEntrega entrega = cabecalhoDe(linhas);
    entrega.codigo = codigo;
    entrega.endereco = linhas[0]["endereco"].texto().trimmed();
    entrega.obs = linhas[0]["obs"].texto();
    entrega.posicao = linhas[0]["posicao"].texto();
    entrega.codUser = linhas[0]["coduser"].inteiro();
    entrega.davPre = linhas[0]["davpre"].inteiro();
    for (const Linha& linha : linhas) {
        // A delivery without lines still brings its header row, with no line number in it.
        if (linha["seq"].nulo())
            continue;
        // A new item begins when `seq` changes, so the rows of a line must come together. Rows
        // with `seq` 1, 1 and 2, the last without a trip, give two items: the first with two
        // trips, the second with none.
        if (entrega.itens.isEmpty() || entrega.itens.last().seq != linha["seq"].inteiro())
            entrega.itens << itemGuardado(linha);
        if (linha["seq_p"].nulo())
            continue;
        entrega.itens.last().programacoes << tProgramacao{.dtProgramado = linha["dtprogramado"].dataHora(),
                                                          .qt = linha["qtprog"].valor(),
                                                          .posicao = linha["posicaoprog"].texto(),
                                                          .dtEntrega = linha["dtentrega"].dataHora(),
                                                          .codUser = linha["userprog"].inteiro(),
                                                          .romaneio = linha["romaneio"].inteiro(),
                                                          .devoluc = linha["devoluc"].valor()};
    }
    return entrega;
}

// The position is a separate argument because the one in `entrega` may be old: an update passes
// what is stored now, and an insert a provisional one. Phone and address are cut to 20 and 100
// characters here.
void gravaCabecalho(Banco& banco, int codigo, const tEntrega& entrega, const QString& posicao)
{
    GravaPeloCodigo(banco, "entrega", codigo,
                    {{"data", entrega.data},
                     {"resp", entrega.resp},
                     {"fone", entrega.fone.left(20)},
                     {"endereco", entrega.endereco.left(100)},
                     {"bairro", entrega.bairro},
                     {"cidade", entrega.cidade},
                     {"cep", entrega.cep},
                     {"obs", entrega.obs},
                     {"dtstatus", Agora()},
                     {"posicao", posicao},
                     {"coduser", entrega.codUser},
                     {"codfil", CodFilialAtual()},
                     {"davpre", entrega.davPre}});
}

void insereItem(Banco& banco, int entrega, const tEntrega::tItem& item)
{
    banco.enfileira(SqlInsere("entrega_i",
                              {{"codigo", entrega},
                               {"seq", item.seq},
                               {"codprod", item.codProd},
                               {"grade", item.grade},
                               {"cor", item.cor},
                               {"lote", item.lote},
                               {"qtfonte", item.qtFonte},
                               {"qtentregar", item.qtEntregar},
                               {"qtdevolvida", item.qtDevolvida},
                               {"coduser", item.codUser},
                               {"flagencomenda", item.encomenda ? "S" : "N"}}));
}

// GravaEntrega calls this twice, as ordered goods go in a delivery apart from the others. A kind
// with no lines returns before a number is drawn. Lines keep their `seq`, so a split may leave
// gaps: 1 and 3 in one delivery, 2 in the other.
void insereEntrega(Banco& banco, const tEntrega& entrega, bool deEncomendas)
{
    const auto ehDaqui = [&](const tEntrega::tItem& item) { return item.encomenda == deEncomendas; };
    if (std::ranges::none_of(entrega.itens, ehDaqui))
        return;
    const int codigo = PegaProximoNumero(banco, "ENTREGA");
    gravaCabecalho(banco, codigo, entrega, deEncomendas ? PosicaoEntrega::encomenda : PosicaoEntrega::programada);
    for (const tEntrega::tItem& item : entrega.itens) {
        if (ehDaqui(item))
            insereItem(banco, codigo, item);
    }
    // The position written with the header was provisional; the true one depends on the lines just
    // inserted.
    ve_AtuPosicaoEntrega(banco, codigo);
}

/// Only the address and the quantities to deliver are written: returns and programmings made meanwhile stand.
void atualizaEntrega(Banco& banco, const tEntrega& entrega)
{
    // The position is read under a lock and passed on to the header, so what another workstation
    // did since the screen was opened is not undone.
    const QString posicao =
        banco.escalar("SELECT posicao FROM entrega WHERE codigo = $1 FOR NO KEY UPDATE", {entrega.codigo}).texto();
    // The temporary object exists only to put encerrada() to the stored position instead of the
    // one on the screen.
    if (tEntrega{.posicao = posicao}.encerrada())
        throw Erro("A entrega já foi concluída ou cancelada.\nNão é possível continuar.");
    gravaCabecalho(banco, entrega.codigo, entrega, posicao);
    for (const tEntrega::tItem& item : entrega.itens) {
        // The limit uses the stored return, not the screen's: of 10 with 4 returned, a request for
        // 8 is stored as 6. `qtentregar` on the right side is still the old value, so `qtpedida`,
        // the wish remembered from before a cut, survives only if the operator left the quantity
        // alone.
        banco.ExecutaSQL(R"(UPDATE entrega_i SET qtentregar = least($3, qtfonte - qtdevolvida), coduser = $4,
                                                 qtpedida = CASE WHEN qtentregar = $3 THEN qtpedida END
                            WHERE codigo = $1 AND seq = $2)",
                         {entrega.codigo, item.seq, item.qtEntregar, item.codUser});
    }
    ve_AtuPosicaoEntrega(banco, entrega.codigo);
}

/// Manifests keep the deliveries that still have a trip in them, made or waiting.
void retiraDosRomaneios(Banco& banco, const QList<int>& entregas)
{
    // Trips have to be cancelled or taken off the manifest before this runs, or their rows would
    // still hold the delivery there.
    banco.ExecutaSQL(R"(DELETE FROM at_rneioi i
                        WHERE i.tipo = 'E' AND i.pedido = ANY ($1)
                          AND NOT EXISTS (SELECT 1 FROM entrega_p
                                          WHERE codigo = i.pedido AND romaneio = i.codigo AND posicao <> 'C'))",
                     {entregas});
}

/// Gives each line of a DAV's deliveries its part of what the DAV still has; of equal ones, the last go without. The
/// trips beyond that are suspended, and those that fit again wait again. Answers the deliveries that changed.
QList<int> repartePelasEntregas(Banco& banco, int dav)
{
    // The running sum serves lines in order of code and number. With 7 kept and two lines of 5,
    // the first gets least(5, 7 + 5 - 5) = 5 and the second least(5, 7 + 5 - 10) = 2. The second
    // then has `qtdevolvida` 3 and `qtentregar` 2, while `qtpedida` keeps the 5 asked for, so that
    // it returns if the goods do. A cancelled delivery takes part only when its lines were wholly
    // returned.
    QList<int> alteradas;
    // Trips are summed with those made first, and one fits while the sum stays within
    // `qtentregar`. That quantity comes from RETURNING, since the other parts of the statement
    // still see the table as it was. `suspensa` marks the trips cancelled here, so those cancelled
    // for another reason are never revived. Only trips whose state disagrees with the outcome are
    // touched, and they come off their manifest; a trip made is never changed.
    for (const Linha& linha : banco.AbreSQL(R"(
        WITH item AS (
            SELECT i.codigo, i.seq, coalesce(i.qtpedida, i.qtentregar) AS pedida,
                   greatest(0, least(i.qtfonte, coalesce(m.quant, 0) + i.qtfonte - sum(i.qtfonte) OVER (
                       PARTITION BY i.codprod, i.grade, i.cor ORDER BY i.codigo, i.seq))) AS resta
            FROM entrega e
            JOIN entrega_i i ON i.codigo = e.codigo
            LEFT JOIN usp_ItensMantidosDoDav($1) m
                ON (m.codprod, m.grade, m.cor) = (i.codprod, coalesce(i.grade, 0), coalesce(i.cor, 0))
            WHERE e.davpre = $1
              AND (e.posicao <> 'C'
                   OR NOT EXISTS (SELECT 1 FROM entrega_i WHERE codigo = e.codigo AND qtdevolvida < qtfonte))
        ), alterado AS (
            UPDATE entrega_i i
            SET qtdevolvida = i.qtfonte - n.resta, qtentregar = least(n.pedida, n.resta),
                qtpedida = CASE WHEN n.pedida > n.resta THEN n.pedida END
            FROM item n
            WHERE (i.codigo, i.seq) = (n.codigo, n.seq) AND i.qtdevolvida <> i.qtfonte - n.resta
            RETURNING i.codigo, i.seq, i.qtentregar
        ), viagem AS (
            SELECT p.id, a.qtentregar >= sum(p.qt) OVER (PARTITION BY p.codigo, p.seq
                                                         ORDER BY p.posicao = 'F' DESC, p.id) AS cabe
            FROM alterado a JOIN entrega_p p ON (p.codigo, p.seq) = (a.codigo, a.seq)
            WHERE p.posicao <> 'C' OR p.suspensa = '1'
        ), remarcada AS (
            UPDATE entrega_p p
            SET posicao = CASE WHEN v.cabe THEN 'A' ELSE 'C' END, suspensa = CASE WHEN v.cabe THEN '0' ELSE '1' END,
                romaneio = 0
            FROM viagem v
            WHERE p.id = v.id AND p.posicao <> 'F' AND v.cabe = (p.posicao = 'C')
        )
        SELECT DISTINCT codigo FROM alterado ORDER BY codigo)",
                                            {dav}))
        alteradas << linha["codigo"].inteiro();
    // Empty when each line already had its right `qtdevolvida`, which lets the caller stop without
    // touching positions or manifests.
    return alteradas;
}

/// What the trips made have left with the customer of those DAVs, as "6 UN ARROZ".
QStringList entreguesDe(Banco& banco, const Sql& davs)
{
    QStringList entregues;
    // Returned goods are no longer with the customer, so the amount is capped: of 5 delivered with
    // 3 of the 5 returned, 2 are listed. Lines wholly returned are left out by the join.
    for (const Linha& linha : banco.AbreSQL(R"(
        SELECT p.nome, p.un, sum(least(f.qt, i.qtfonte - i.qtdevolvida)) AS quant
        FROM davpre d
        JOIN entrega e ON e.davpre = d.codigo
        JOIN entrega_i i ON i.codigo = e.codigo AND i.qtdevolvida < i.qtfonte
        JOIN estoque p ON p.codigo = i.codprod
        JOIN LATERAL (SELECT sum(qt) AS qt FROM entrega_p WHERE codigo = i.codigo AND seq = i.seq AND posicao = 'F') f
            ON f.qt > 0)" + davs.comoWhere() + "GROUP BY p.busca, p.nome, p.un ORDER BY p.busca, p.nome"))
        entregues << fCurrStr(3, linha["quant"].valor()) + u' ' + linha["un"].texto() + u' ' + linha["nome"].texto();
    return entregues;
}

} // namespace

Currency tEntrega::tItem::programado(const QString& posicao) const
{
    Currency soma;
    for (const tProgramacao& programacao : programacoes)
        soma += programacao.posicao == posicao ? programacao.qt : 0;
    return soma;
}

// The exchange stores the new quantity and hands back the old one, so the user is recorded only
// when the quantity really changes.
void tEntrega::tItem::entrega(Currency quant)
{
    if (std::exchange(qtEntregar, quant) != quant)
        codUser = CodUsuarioLogado();
}

// Proposes the quantity already chosen, or all that is available if none was. Ordered goods are
// refused first, whatever their quantities.
Currency tEntrega::tItem::quantProposta() const
{
    if (encomenda)
        AbortaComMsg("Não é possível selecionar um ítem de encomenda.");
    if (qtEntregar == 0 && disponivel() == 0)
        AbortaComMsg("Quantidade a ser entregue não está disponível para esse ítem.");
    return qtEntregar != 0 ? qtEntregar : disponivel();
}

// Goods sold only whole are read with no decimals, others with three. A negative quantity, or one
// above what is available, answers false and leaves the item as it was; a typed 0 is accepted and
// takes the line out of the delivery.
bool tEntrega::tItem::entregaDigitado(const QString& texto)
{
    const std::optional<Currency> lida = TentaStrToCurr(ComVirgula(texto, inteiro ? 0 : 3));
    const Currency quant = lida.value_or(0);
    if (!lida || quant < 0)
        MsgAtencao("Quantidade a ser entregue não informada ou inválido.");
    if (quant > disponivel()) {
        MsgAtencao("Quantidade informada não pode ser maior que da quantidade fonte MENOS(-) quantidade devolvida.\n"
                   "Pressione \"OK\" e tente novamente.");
    }
    if (quant < 0 || quant > disponivel())
        return false;
    entrega(quant);
    return true;
}

// Ordered goods are skipped in both directions, so clearing the others does not disturb them.
void tEntrega::entregaTodos(bool tudo)
{
    for (tItem& item : itens) {
        if (!item.encomenda)
            item.entrega(tudo ? item.disponivel() : 0);
    }
}

// True only if something could have been chosen: a delivery with nothing but ordered or returned
// goods has zeros for good reason. An empty list gives false, because the second test finds
// nothing.
bool tEntrega::esqueceuAsQuantidades() const
{
    return std::ranges::all_of(itens, [](const tItem& item) { return item.qtEntregar == 0; })
        && std::ranges::any_of(itens, [](const tItem& item) { return !item.encomenda && item.disponivel() > 0; });
}

// Tells the position from the quantities held in memory, before anything is stored. Cancelled is
// final, and without quantities an order stays an order. It is coarser than ve_AtuPosicaoEntrega,
// as it does not tell partly programmed from fully programmed.
QString tEntrega::posicaoPelasQuantidades() const
{
    using namespace PosicaoEntrega;
    if (posicao == cancelada)
        return posicao;
    if (std::ranges::all_of(itens, [](const tItem& item) { return item.qtEntregar == 0; }))
        return posicao == encomenda ? encomenda : semEntrega;
    // The comparison is "at most" because the trips made may exceed what is left to deliver once
    // some of it was returned. A line with 0 to deliver passes and does not hold the others back.
    const bool completa =
        std::ranges::all_of(itens, [](const tItem& item) { return item.qtEntregar <= item.programado(entregue); });
    return completa ? entregue : programada;
}

// The highest code is the latest delivery, cancelled ones included, so a DAV with two shows the
// one numbered last. Only a DAV that never had any goes through GetPrevenda and its checks.
tEntrega EntregaDoDav(Banco& banco, int dav)
{
    const int ultima = banco.escalar("SELECT max(codigo) FROM entrega WHERE davpre = $1", {dav}).inteiro();
    tEntrega entrega = ultima > 0 ? GetDoBanco(banco, ultima) : GetPrevenda(banco, dav);
    QList<int> produtos;
    for (const tEntrega::tItem& item : std::as_const(entrega.itens))
        produtos << item.codProd;
    // The products are asked about together; the answer sets `inteiro`, which entregaDigitado
    // needs to know how many decimals to accept.
    const QSet<int> inteiros = est_VendidosInteiros(banco, produtos);
    for (tEntrega::tItem& item : entrega.itens)
        item.inteiro = inteiros.contains(item.codProd);
    return entrega;
}

// Code 0 means a proposal never stored. It repeats the check made when the screen was opened, now
// inside the transaction, so the lock on the DAV holds until the delivery is in place.
void GravaEntrega(Banco& banco, const tEntrega& entrega)
{
    Transacao transacao(banco);
    if (entrega.codigo != 0) {
        atualizaEntrega(banco, entrega);
    } else {
        exigeDavSemEntrega(banco, entrega.davPre);
        // The ordinary goods come first and so get the lower code when there are ordered ones as
        // well.
        insereEntrega(banco, entrega, false);
        insereEntrega(banco, entrega, true);
        // The customer may have returned something while it was being entered.
        AcertaEntregasDoDav(banco, entrega.davPre);
    }
    transacao.confirma();
}

// Cut to the same 100 characters as in gravaCabecalho, so the screen shows what will be stored.
QString EnderecoDeEntrega(const Linha& pessoa)
{
    return EnderecoDe(pessoa).texto("{rua} Nº {numero} - {complem}").left(100);
}

// A lot of 0 stands for all lots, and a branch of 0 for all branches, as the setting may ask for
// totals: `$2 IN (0, q.lote)` is true for any row when the parameter is 0.
EstoqueDoItem EstoqueParaEntrega(Banco& banco, const tEntrega::tItem& item)
{
    // Sums without GROUP BY give exactly one row even when nothing matches, so row 0 is there. The
    // `max` around the name only satisfies that grouping.
    const Linha linha =
        banco.AbreSQL(R"(
        SELECT sum(q.qtl) AS qtl, sum(q.qtd) AS qtd, max(p.nome) AS fabric
        FROM estoque e
        LEFT JOIN estqt q ON q.codprod = e.codigo AND $2 IN (0, q.lote) AND $3 IN (0, q.codfil)
        LEFT JOIN cliente p ON p.codigo = e.fabric
        WHERE e.codigo = $1)",
                      {item.codProd, item.lote, ConfigLigada("Est_exibeQuantConAuxTotFil") ? 0 : CodFilialAtual()})[0];
    return {linha["qtl"].valor(), linha["qtd"].valor(), linha["fabric"].texto().trimmed()};
}

// The first rule that fits wins, so their order matters. With 5 to deliver, trips of 3 give 'B',
// trips of 5 still waiting give 'A', and 5 already made give 'F'. A line with nothing to deliver
// and no trips meets the rules for both 'A' and 'F', and so does not hold the others back. A
// delivery without lines is left alone. One already 'C' never leaves that position here; whoever
// wants to reopen it must change the position first.
void ve_AtuPosicaoEntrega(Banco& banco, int entrega)
{
    // More was delivered than is left to deliver when some of it came back.
    banco.ExecutaSQL(R"(
        UPDATE entrega e SET posicao = n.posicao
        FROM (SELECT CASE WHEN bool_and(i.qtdevolvida = i.qtfonte) THEN 'C'
                          WHEN bool_and(i.flagencomenda = 'S') THEN 'E'
                          WHEN bool_and(i.qtentregar = 0) THEN 'N'
                          WHEN bool_and(p.qt >= i.qtentregar AND p.entregue) THEN 'F'
                          WHEN bool_and(p.qt = i.qtentregar OR p.qt > i.qtentregar AND p.entregue) THEN 'A'
                          ELSE 'B' END AS posicao
              FROM entrega_i i,
                   LATERAL (SELECT coalesce(sum(qt), 0) AS qt, coalesce(bool_and(posicao = 'F'), true) AS entregue
                            FROM entrega_p WHERE codigo = i.codigo AND seq = i.seq AND posicao <> 'C') p
              WHERE i.codigo = $1 HAVING count(*) > 0) n
        WHERE e.codigo = $1 AND e.posicao NOT IN ('C', n.posicao))",
                     {entrega});
}

// Equal lines are numbered and compared with how many the DAV still has: with three equal lines
// here and two there, the third is dropped. Only positions 'B' and 'N' are looked at. Lowering
// `qtfonte` to `qtdevolvida` leaves the line with nothing to deliver while keeping its returns on
// record, and its waiting trips are cancelled.
void CancelaEntregaDosItensCancelados(Banco& banco, int dav)
{
    // A delivery numbers its items by itself, so they are told by their goods; of equal ones, the last go.
    const Resultado entregas = banco.AbreSQL(R"(
        WITH item AS (
            SELECT i.*, row_number() OVER (PARTITION BY i.codprod, i.grade, i.cor, i.lote, i.qtfonte
                                           ORDER BY i.codigo, i.seq) AS vez
            FROM entrega e JOIN entrega_i i ON i.codigo = e.codigo
            WHERE e.davpre = $1 AND e.posicao IN ('B', 'N') AND i.qtfonte > i.qtdevolvida
        ), cancelado AS (
            SELECT codigo, seq FROM item i
            WHERE vez > (SELECT count(*) FROM davpre_i d
                         WHERE d.codigo = $1 AND d.posicao <> 'C'
                           AND (d.codprod, d.grade, d.cor, d.lote, d.quant) = (i.codprod, i.grade, i.cor, i.lote, i.qtfonte))
        ), zerado AS (
            UPDATE entrega_i SET qtfonte = qtdevolvida, qtentregar = 0 WHERE (codigo, seq) IN (TABLE cancelado)
        ), desprogramado AS (
            UPDATE entrega_p SET posicao = 'C' WHERE posicao = 'A' AND (codigo, seq) IN (TABLE cancelado)
        )
        SELECT DISTINCT codigo FROM cancelado)",
                                             {dav});
    // The emptied lines now count as wholly returned, so a delivery with no others becomes 'C'
    // here.
    for (const Linha& entrega : entregas)
        ve_AtuPosicaoEntrega(banco, entrega["codigo"].inteiro());
}

// The counterpart of CancelaEntregaDosItensCancelados: with three equal lines in the DAV and two
// in its deliveries, the third is added. Finished deliveries are counted too, so goods already
// taken are not delivered twice. New lines go to the latest delivery still under way, numbered
// after its last: 5 and 6 after 4. Without such a delivery nothing is inserted, and ordered goods
// are left out.
void IncluiItensNovosNaEntrega(Banco& banco, int dav)
{
    banco.ExecutaSQL(R"(
        INSERT INTO entrega_i (codigo, seq, codprod, grade, cor, lote, qtfonte)
        SELECT e.codigo, e.itens + row_number() OVER (ORDER BY d.seq), d.codprod, d.grade, d.cor, d.lote, d.quant
        FROM (SELECT *, row_number() OVER (PARTITION BY codprod, grade, cor, lote, quant ORDER BY seq) AS vez
              FROM davpre_i WHERE codigo = $1 AND posicao <> 'C' AND encomenda <> 'S') d,
             (SELECT e.codigo, max(i.seq) AS itens FROM entrega e JOIN entrega_i i ON i.codigo = e.codigo
              WHERE e.davpre = $1 AND e.posicao IN ('A', 'B', 'N') GROUP BY e.codigo ORDER BY e.codigo DESC LIMIT 1) e
        WHERE d.vez > (SELECT count(*) FROM entrega o JOIN entrega_i i ON i.codigo = o.codigo
                       WHERE o.davpre = $1 AND o.posicao <> 'C' AND i.flagencomenda <> 'S' AND i.qtfonte > i.qtdevolvida
                         AND (i.codprod, i.grade, i.cor, i.lote, i.qtfonte) = (d.codprod, d.grade, d.cor, d.lote, d.quant)))",
                     {dav});
}

// Brings the deliveries into line with what the DAV still has, after a return, an exchange or a
// change of sale. The quantities and trips come first, since both the manifests and the positions
// are judged by them.
void AcertaEntregasDoDav(Banco& banco, int dav)
{
    const QList<int> alteradas = repartePelasEntregas(banco, dav);
    if (alteradas.isEmpty())
        return;
    retiraDosRomaneios(banco, alteradas);
    // One that had been cancelled because everything came back.
    banco.ExecutaSQL(R"(UPDATE entrega e SET posicao = 'B'
                        WHERE codigo = ANY ($1) AND posicao = 'C'
                          AND EXISTS (SELECT 1 FROM entrega_i WHERE codigo = e.codigo AND qtdevolvida < qtfonte))",
                     {alteradas});
    // A reopened delivery was set to 'B' only because ve_AtuPosicaoEntrega passes over 'C'; this
    // call gives it its real position.
    for (const int entrega : alteradas)
        ve_AtuPosicaoEntrega(banco, entrega);
}

// The goods kept are counted DAV by DAV, so a sale that finished several has them settled one at a
// time; those without a delivery are skipped.
void AcertaEntregasDaVenda(Banco& banco, int venda)
{
    for (const Linha& dav : banco.AbreSQL("SELECT codigo FROM davpre d WHERE nvenda = $1 "
                                          "AND EXISTS (SELECT 1 FROM entrega WHERE davpre = d.codigo) ORDER BY codigo",
                                          {venda}))
        AcertaEntregasDoDav(banco, dav["codigo"].inteiro());
}

// Moves an exchange of goods in a sale into the delivery. `retirado` and `incluido` are keys of
// razaloja, the line that left and the one that took its place.
void SubstituiNaEntrega(Banco& banco, const SubstituicaoNaVenda& troca)
{
    // A link in razaloja_dav settles which DAV the old line came from. Without one, the DAV is
    // told by its goods, but only if it has no `vndcodoff` or the sale's lines name no DAVs;
    // otherwise the lack of a link means that the line came from none. If several fit, the lowest
    // code is taken.
    const int dav = banco
                        .escalar(R"(SELECT d.codigo FROM davpre d
                                    LEFT JOIN razaloja_dav x ON x.razaloja = $2 AND x.davpre = d.codigo
                                    WHERE d.nvenda = $1
                                      AND (x.davpre IS NOT NULL
                                           OR (d.vndcodoff IS NULL OR NOT linhas_nomeiam_dav($1))
                                              AND EXISTS (SELECT 1 FROM davpre_i i JOIN razaloja r ON r.codigo = i.codprod
                                                          WHERE i.codigo = d.codigo AND r.chavepri = $2))
                                    ORDER BY d.codigo LIMIT 1)",
                                 {troca.venda, troca.retirado})
                        .inteiro();
    if (dav == 0)
        return;
    // Where no line names its DAV, one alone would leave the others out.
    banco.ExecutaSQL("INSERT INTO razaloja_dav (razaloja, davpre) SELECT $1, $2 WHERE linhas_nomeiam_dav($3)",
                     {troca.incluido, dav, troca.venda});
    // The new line goes to the latest delivery under way, numbered after its last line.
    const auto entrega = banco.linha(R"(
        SELECT e.codigo, (SELECT max(seq) FROM entrega_i WHERE codigo = e.codigo) + 1 AS seq
        FROM entrega e WHERE e.davpre = $1 AND e.posicao IN ('A', 'B', 'N') ORDER BY e.codigo DESC LIMIT 1)",
                                     {dav});
    // With no delivery open to receive the new goods, only the loss of the old ones is divided.
    if (!entrega)
        return AcertaEntregasDoDav(banco, dav);

    // Adds up the whole DAV, not just this delivery, as the old goods may have been spread over
    // several. It is called before and after the division, and the difference is what was freed.
    const auto aEntregar = [&] {
        return banco
            .escalar(
                "SELECT sum(i.qtentregar) FROM entrega_i i JOIN entrega e ON e.codigo = i.codigo WHERE e.davpre = $1",
                {dav})
            .valor();
    };
    // Picks out the line about to be inserted, for the update that gives it its quantity further
    // down.
    const Sql nova("codigo = $1 AND seq = $2", {(*entrega)["codigo"].inteiro(), (*entrega)["seq"].inteiro()});
    // The quantity changes its sign on the way from razaloja, where what a sale takes out is
    // negative, to `qtfonte`, which counts it as positive. The line must exist before the division
    // below, or it would get no share of the new goods.
    banco.ExecutaSQL(R"(INSERT INTO entrega_i (codigo, seq, codprod, grade, cor, lote, qtfonte, coduser)
                        SELECT $1, $2, codigo, grade, cor, lote, -quant, $4 FROM razaloja WHERE chavepri = $3)",
                     {(*entrega)["codigo"].inteiro(), (*entrega)["seq"].inteiro(), troca.incluido, CodUsuarioLogado()});
    // As much of the new goods goes as was to go of the old.
    const Currency antes = aEntregar();
    // This lowers the old line's quantity. If 5 were to go before and 3 after, the new line is
    // given least(qtfonte, 2).
    AcertaEntregasDoDav(banco, dav);
    banco.ExecutaSQL(Sql("UPDATE entrega_i SET qtentregar = least(qtfonte, $1) WHERE", {antes - aEntregar()}) + nova);
    // The position set during the division did not yet count the new line's quantity, so it is
    // derived once more.
    ve_AtuPosicaoEntrega(banco, (*entrega)["codigo"].inteiro());
}

// Cancels what had not been completed and answers what the customer already holds, so the caller
// can tell the operator which goods have to come back.
QStringList CancelaEntregasDaVenda(Banco& banco, int venda)
{
    const QStringList entregues = entreguesDe(banco, {"d.nvenda = $1", {venda}});
    // Finished deliveries are left as they are, because their goods really went out; those already
    // cancelled need nothing.
    QList<int> entregas;
    for (const Linha& entrega : banco.AbreSQL("SELECT e.codigo FROM entrega e JOIN davpre d ON d.codigo = e.davpre "
                                              "WHERE d.nvenda = $1 AND e.posicao NOT IN ('F', 'C') ORDER BY e.codigo",
                                              {venda}))
        entregas << entrega["codigo"].inteiro();
    if (entregas.isEmpty())
        return entregues;
    // Trips already made keep their position and manifest, even in a delivery that is being
    // cancelled. This comes before retiraDosRomaneios, which keeps any delivery that still has a
    // trip on the manifest.
    banco.ExecutaSQL("UPDATE entrega_p SET romaneio = 0, posicao = 'C' WHERE codigo = ANY ($1) AND posicao <> 'F'",
                     {entregas});
    retiraDosRomaneios(banco, entregas);
    // The position is written directly, as the lines were not returned and ve_AtuPosicaoEntrega
    // would not arrive at 'C' from them.
    banco.atualiza("entrega",
                   {{"posicao", PosicaoEntrega::cancelada}, {"dtstatus", Agora()}, {"coduser", CodUsuarioLogado()}},
                   {"codigo = ANY ($1)", {entregas}});
    return entregues;
}

// Lists goods that left on a trip although the DAV was not finished by a sale. An empty list is
// answered without a query.
QStringList EntreguesSemVenda(Banco& banco, const QList<int>& davs)
{
    return davs.isEmpty() ? QStringList() : entreguesDe(banco, {"d.codigo = ANY ($1) AND d.posicao <> 'F'", {davs}});
}

// Sets the status without testing the one before, so calling it again only renews the date and the
// user.
void ve_AtuStatusEncomenda(Banco& banco, int encomenda, int usuario)
{
    banco.atualiza("estencomenda", {{"status", "C"}, {"dtstatus", Agora()}, {"useratu", usuario}},
                   {"codigo = $1", {encomenda}});
}
