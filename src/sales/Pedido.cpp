/*
 * Stores an order and its lines in one transaction and keeps the stock ledger in step with them.
 * vnd_GravaPedido locks and checks a stored order, writes the sale and the order's own columns,
 * and leaves the lines to vnd_GravaItensPedido. There the order of steps matters: cancelled rows
 * come out, the balance is checked, stored rows get their new price, and new ones are posted last,
 * split over lots where needed. Ledger quantities of a sale are negative and in base units, while
 * a line's price is per package. A refusal is thrown as an Erro with a message for the operator.
 */
#include "sales/Pedido.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "sales/FaltaDeEstoque.h"
#include "sales/FormasPrevistas.h"
#include "sales/Gravacao.h"
#include "sales/Itens.h"
#include "sales/ProducaoDaVenda.h"
#include "sales/Razao.h"
#include "sales/StatusDeEntrega.h"
#include "sales/pedido/Pedidos.h"
#include "stock/Lancamento.h"
#include "stock/Locais.h"
#include "stock/PrecoDoCodBarras.h"

namespace {

// A numbered location counts as deposit, both for lot balances and for the order's `estoque`
// column, which tells only store from deposit.
bool ehDeposito(const QString& lugar)
{
    return lugar == Estoque::deposito || NumeroDoLocal(lugar) > 0;
}

struct ParteDoLote {
    int lote;
    Currency quant;
};

// Empties the lots one after the other, in the query's order, until the line is covered, and
// throws if something is left over. It only reads, so the parts must be posted before another line
// of the product asks for its lots.
QList<ParteDoLote> reparteEntreLotes(Banco& banco, const tve_Itens& item, const LancamentoEstoque& saida)
{
    // Lots without an expiry date come first, then the nearest date, with the code to settle ties.
    // When expired lots are blocked, one that expires today is left out too, as the comparison is
    // strict. A `grade` of 0 adds up all the sizes.
    const Resultado lotes = banco.AbreSQL(R"(
        SELECT l.codigo, sum(CASE WHEN $3 THEN q.qtd ELSE q.qtl END) AS saldo
        FROM estqt q JOIN estlote l ON l.codigo = q.lote
        WHERE q.codprod = $1 AND q.codfil = $2 AND ($4 = 0 OR (q.grade, q.cor) = ($4, $5))
          AND (NOT $6 OR l.dtvalid IS NULL OR l.dtvalid > $7)
        GROUP BY l.codigo ORDER BY l.dtvalid NULLS FIRST, l.codigo)",
                                          {item.codProd, saida.filial, ehDeposito(saida.tipo), item.grade, item.cor,
                                           tConfig::EstLoteVencidoBloquear(), Hoje()});

    QList<ParteDoLote> partes;
    Currency resta = item.quantBase();
    for (int i = 0; i < lotes.tamanho(); ++i) {
        const bool levaOResto = i == lotes.tamanho() - 1 && tConfig::EstLoteNegativo();
        // For 10 units and lots with 4 and 3, the last lot takes the remaining 6 and falls to -3
        // if negative lots are allowed; otherwise it gives 3, and the 3 still missing raise the
        // error below. With no lots at all there is no last one, so the error comes either way.
        const Currency parte = levaOResto ? resta : std::min(resta, lotes[i]["saldo"].valor());
        if (parte > 0) {
            partes << ParteDoLote{lotes[i]["codigo"].inteiro(), parte};
            resta -= parte;
        }
    }
    if (resta != 0) {
        throw Erro(QString("Saldo insuficiente nos lotes do item %1 %2.\nQuantidade sem lote: %3.")
                       .arg(QString::number(item.codProd), item.nome, fCurrStr(3, resta)));
    }
    return partes;
}

/// A ledger row about to be posted for a line.
struct Saida {
    LancamentoEstoque lancamento;
    // It points into the caller's list of lines, which must neither change nor go away before
    // `lanca` has used it.
    const tve_Itens* embalagem; ///< The line whose package it records, if any.
};

// `chave` is the key of a ledger row, so the posting comes first.
void registraEmbalagem(Banco& banco, const tve_Itens& item, qint64 chave)
{
    banco.enfileira(SqlInsere("razaloja_emb", {{"razaloja", chave}, {"eanemb", item.eanEmb}}));
    banco.enfileira(SqlAtualiza("razaloja", {{"unemb", item.un}, {"fatorve", item.fator}}, {"chavepri = $1", {chave}}));
}

// Posts the rows as one batch, then completes those that record a package. The list may be empty,
// as when the very first line has to be split over lots.
void lanca(Banco& banco, const QList<Saida>& saidas)
{
    QList<LancamentoEstoque> lancamentos;
    for (const Saida& saida : saidas)
        lancamentos << saida.lancamento;
    // The keys are matched to `saidas` by position, so both lists must keep the same order.
    const QList<qint64> chaves = est_LancaEstoqueEmLote(banco, lancamentos);
    for (qsizetype i = 0; i < saidas.size(); ++i) {
        if (saidas[i].embalagem)
            registraEmbalagem(banco, *saidas[i].embalagem, chaves[i]);
    }
}

/// The rows of a line add up to its total: each takes its share of the discount and of what the unit price rounds off.
QList<Saida> saidasDe(const tve_Itens& item, LancamentoEstoque saida, const QList<ParteDoLote>& partes)
{
    const bool comEmbalagem = tConfig::EstEmbalagemPorItem() && !item.eanEmb.isEmpty();
    QList<Saida> saidas;
    // Each row gets the difference between two rounded running totals, so a cent lost in one part
    // turns up in a later one. Take 3 units at 3.33 with a total of 9.00, split into 1 and 2: the
    // totals run 3.00 and 9.00, the gross values are 3.33 and 6.66, and `descAcres` becomes -0.33
    // and -0.66.
    Currency quantLancada, totalLancado;
    for (const ParteDoLote& parte : partes) {
        quantLancada += parte.quant;
        // The last part closes on the line's total itself, not on a computed share. This also
        // spares a single part without quantity a division by zero.
        const Currency acumulado = quantLancada == item.quantBase()
            ? item.total
            : RoundToCurr(2, item.total * quantLancada / item.quantBase());
        saida.lote = parte.lote;
        saida.quant = -parte.quant;
        saida.descAcres =
            acumulado - std::exchange(totalLancado, acumulado) - RoundToCurr(2, parte.quant * saida.unitario);
        // A part that breaks a package stays in base units.
        const bool inteira = partes.size() == 1 || parte.quant / item.fator == TruncToCurr(0, parte.quant / item.fator);
        // In packages of 12, a part of 24 records the package and a part of 6 doesn't.
        saidas << Saida{saida, comEmbalagem && inteira ? &item : nullptr};
    }
    return saidas;
}

// Fills in what all rows of the line share; `saidasDe` sets lot, quantity and discount. The price
// becomes that of a base unit: 24.00 for a package of 12 is posted as 2.00. `fator` must not be
// zero.
LancamentoEstoque saidaDe(const tve_Venda& venda, const tve_Itens& item, const DestinoDosItens& destino)
{
    // A location is cut at its first dot, so "03.12" posts to "03". Without one, the document's
    // own place is used.
    const bool comLocal = PedeLocalDeBaixa() && !item.localDep.trimmed().isEmpty();
    return {.codigo = item.codProd,
            .movto = destino.movto,
            .docto = QString::number(destino.venda),
            .grade = item.grade,
            .cor = item.cor,
            .unitario = item.unitario / item.fator,
            .tipo = comLocal ? item.localDep.section(u'.', 0, 0).trimmed() : destino.lugar,
            .codUser = venda.codUser,
            .info = item.info,
            .filial = venda.codFil};
}

void lancaItensNovos(Banco& banco, const tve_Venda& venda, const QList<tve_Itens>& itens,
                     const DestinoDosItens& destino)
{
    QList<int> semLote;
    for (const tve_Itens& item : itens) {
        if (tConfig::EstLote() && item.lote == 0)
            semLote << item.codProd;
    }
    // Asked once for all the lines that name no lot. Those whose product isn't kept by lot are
    // posted with lot 0.
    const QSet<int> comLotes = ve_ProdutosComLote(banco, semLote);
    QList<Saida> saidas;
    for (const tve_Itens& item : itens) {
        const LancamentoEstoque saida = saidaDe(venda, item, destino);
        if (item.lote != 0 || !comLotes.contains(item.codProd)) {
            saidas << saidasDe(item, saida, {{item.lote, item.quantBase()}});
            continue;
        }
        // It takes what the lines before it have left in the lots.
        lanca(banco, std::exchange(saidas, {}));
        // Take two lines of 6 and lots with 8 and 5. Once the first line is posted, the second
        // finds 2 and 5 and takes 2 and 4; had it read the lots earlier, both would have drawn 6
        // from the 8.
        saidas << saidasDe(item, saida, reparteEntreLotes(banco, item, saida));
    }
    // The rows of the last split and of the lines after it are still waiting.
    lanca(banco, saidas);
}

// `quant` is in base units but `unitario` stays per package, so a reader needs `fatorve` to relate
// the two.
void gravaItemExterno(Banco& banco, const tve_Itens& item, int venda)
{
    banco.enfileira(SqlInsere("at_pedidoi",
                              {{"codigo", venda},
                               {"codprod", item.codProd},
                               {"quant", item.quantBase()},
                               {"unitario", item.unitario},
                               {"descacres", item.descAcres},
                               {"fatorve", item.fator},
                               {"unemb", item.un},
                               {"eanemb", item.eanEmb},
                               {"grade", item.grade},
                               {"cor", item.cor}}));
}

// The stored quantity is negative, so adding the rounded product subtracts the gross value: -3
// units at 3.33 with a total of 9.00 give 9.00 - 9.99 = -0.99. The quantity itself is not updated.
void reprecifica(Banco& banco, const tve_Itens& item)
{
    banco.enfileira("UPDATE razaloja SET unitario = $1, descacres = $2::numeric + round(quant * $1::numeric, 2) "
                    "WHERE chavepri = $3",
                    {item.unitario / item.fator, item.total, item.chavePri});
}

// The condition on `posicao` makes check and change a single step: of two workstations that turn
// the same quote into an order, the second finds no row at 'A' and its save ends. `pedido` is the
// sale's code, not the order number in `codoff`.
void encerraOrcamento(Banco& banco, int orcamento, int pedido)
{
    if (!banco.atualiza("at_orcped", {{"posicao", PosicaoPedido::fechado}, {"dtstatus", Agora()}, {"npedido", pedido}},
                        {"codigo = $1 AND posicao = 'A'", {orcamento}})) {
        throw Erro(
            QString("O Orçamento nº %1 não está mais em aberto.\nNão é possível processar em pedido.").arg(orcamento));
    }
}

Atribuicoes colunasDoPedido(const tve_Venda& venda)
{
    Atribuicoes colunas{{"funario", venda.vendor.codigo},
                        {"planove", venda.plano.codigo},
                        {"entrada", venda.entrada},
                        {"parcela", venda.nParcelas},
                        {"coduser", venda.codUser},
                        {"dtstatus", Agora()},
                        {"posicao", venda.posicao},
                        {"dtentrega", venda.dtEntrega},
                        {"obsnf", venda.obsNf},
                        {"estoque", ehDeposito(venda.estoque.trimmed()) ? Estoque::deposito : Estoque::loja},
                        {"tipo", NaturezaAGravar(venda)},
                        {"reptante", venda.reptante.codigo},
                        {"frete", venda.frete},
                        {"codpedweb", venda.codPedWeb},
                        {"codpedafv", venda.codPedAfv}};
    // Each form brings its column and a pointer to the tve_Venda member that holds its mark, so
    // one added to FormasDoPedido is stored without a change here.
    for (const FormaPrevista& forma : FormasDoPedido())
        colunas.push_back({forma.coluna(), venda.*forma.marca});
    // An order on its way, or delivered, is so still after a change of its lines.
    if (!venda.gravado || venda.gravado->entrega != venda.entrega)
        colunas.push_back({"entrega", venda.entrega ? StatusDeEntrega::aEntregar : StatusDeEntrega::naoEntregar});
    return colunas;
}

/// No dialog can answer for the balance once another workstation may have sold from it.
void exigeSaldo(Banco& banco, tve_Venda pedido)
{
    if (pedido.operacao != OperacaoVenda::pedido || !vnd_AplicaRestricoes(pedido) || !tConfig::AtImpedirVndEstNeg())
        return;
    // `pedido` is a copy, so the caller's lines keep their `codSup`.
    for (tve_Itens& item : pedido.itens)
        item.codSup = 0;
    // The guard needs a name: a temporary would be gone before the balances are read.
    const NaFilialDoPedido naFilial(banco, pedido.codFil);
    QString faltas;
    for (const ItemEmFalta& falta : ItensSemEstoque(banco, pedido).linhas())
        faltas += "\n   " + QString::number(falta.item.codProd) + " " + falta.item.descricao();
    if (!faltas.isEmpty())
        throw Erro("Saldo em estoque insuficiente para a operação.\n" + faltas);
}

} // namespace

// Call it inside the transaction that writes, or the locks end before the write. A cancelled order
// is refused in any case; the comparison with what was loaded needs `gravado`.
void TravaPedido(Banco& banco, const tve_Venda& venda)
{
    // In PostgreSQL this lock makes another save of the order wait, yet still lets rows that
    // reference it by foreign key be inserted.
    const auto respostas =
        banco.AbreVarias({{"SELECT cancelado, valor FROM venda WHERE codigo = $1 FOR NO KEY UPDATE", {venda.codigo}},
                          {"SELECT posicao FROM at_pedido WHERE codigo = $1 FOR NO KEY UPDATE", {venda.codigo}}});
    const auto atual = respostas[0].primeira();
    if (atual && !(*atual)["cancelado"].nulo())
        throw Erro("Operação em Pedido Cancelado.\nNão é possível continuar.");
    if (!venda.gravado)
        return;
    venda.gravado->versao.confere(banco);
    // A sale saved without operation, seller and plan gets no at_pedido row, which is read as an
    // empty `posicao`.
    const QString posicao = respostas[1].vazio() ? QString() : respostas[1][0]["posicao"].texto().trimmed();
    if (!atual || (*atual)["valor"].valor() != venda.gravado->valor || posicao != venda.gravado->posicao) {
        throw Erro(QString("O Pedido nº %1 foi alterado em outra estação.\nAbra-o novamente para continuar.")
                       .arg(venda.codOff));
    }
}

// Only digits are compared, so punctuation doesn't matter. An empty number never matches, even if
// the current branch has none either.
QString NaturezaAGravar(const tve_Venda& venda)
{
    const QString cnpj = soNumero(venda.pessoa.cpfCgc);
    const bool paraAPropriaLoja = !cnpj.isEmpty() && cnpj == soNumero(PegaFilialAtual().cnpj);
    return paraAPropriaLoja ? TipoPedido::outros : venda.tipo;
}

int vnd_GravaPedido(Banco& banco, const tve_Venda& venda)
{
    const bool novo = venda.codigo == 0;
    const bool pedido = !venda.operacao.isEmpty();
    // This comes before the transaction, while the save itself has locked nothing.
    est_EsperaProdutos(banco, ProdutosDaVenda(venda));
    Transacao transacao(banco);
    if (!novo)
        TravaPedido(banco, venda);
    ExigeCadastrosDaVenda(banco, venda);
    // `codigo` 0 marks a new document. An order takes a second number, for `codoff`; a sale
    // without operation keeps the one it came with.
    const int codigo = novo ? PegaProximoNumero(banco, "VENDA") : venda.codigo;
    GravaPeloCodigo(banco, "venda", codigo,
                    {{"codoff", novo && pedido ? PegaProximoNumero(banco, "ATPED") : venda.codOff},
                     {"data", venda.data},
                     {"resp", venda.pessoa.codigo},
                     {"valor", venda.total},
                     {"descacres", venda.descAcres},
                     {"codfil", venda.codFil},
                     {"flagvnd", venda.operacao},
                     {"condicao", venda.condicao},
                     {"obs", venda.obs},
                     {"codsup", venda.codSup}});
    // A plan of 0 becomes null, and coalesce then keeps the one the customer already has.
    banco.enfileira("UPDATE cliente SET dtultvnd = $1, planove = coalesce(nullif($2, 0), planove) WHERE codigo = $3",
                    {Agora(), venda.plano.codigo, venda.pessoa.codigo});
    if (pedido && venda.vinculado > 0)
        encerraOrcamento(banco, venda.vinculado, codigo);
    if (pedido || venda.vendor.codigo != 0 || venda.plano.codigo != 0)
        GravaPeloCodigo(banco, "at_pedido", codigo, colunasDoPedido(venda));
    vnd_GravaItensPedido(banco, venda, {.venda = codigo, .lugar = venda.estoque.trimmed()});
    // A document loaded before this save holds the older version, which TravaPedido checks on the
    // next one.
    if (!novo)
        AvancaVersao(banco, TipoDeDocumento::Pedido, {codigo});
    transacao.confirma();
    return codigo;
}

void vnd_GravaItensPedido(Banco& banco, const tve_Venda& venda, const DestinoDosItens& destino)
{
    AjustaRelogioServidor(banco);
    // The products are locked before any balance is read, so that the check and the postings rest
    // on the same figures.
    est_TravaProdutos(banco, ProdutosDaVenda(venda));
    banco.enfileira("DELETE FROM at_pedidoi WHERE codigo = $1", {destino.venda});
    // What is taken off the document comes back first: the lines in its place may need it.
    QList<qint64> retirados;
    tve_Venda restante = venda;
    restante.itens.clear();
    // A cancelled line with no `chavePri` was never posted, so it is simply dropped.
    for (const tve_Itens& item : venda.itens) {
        if (!item.cancelado)
            restante.itens << item;
        else if (item.chavePri != 0)
            retirados << item.chavePri;
    }
    // With a balance of 0, replacing a line of 5 by another of 5 works only because the first 5
    // return before exigeSaldo looks.
    RetiraItensDaVenda(banco, retirados, venda.codUser);
    exigeSaldo(banco, restante);

    QList<tve_Itens> novos;
    for (tve_Itens& item : restante.itens) {
        // Only the copy's factor changes, and it must happen here, since the steps below divide by
        // it.
        item.fator = FatorDaEmbalagem(item.fator);
        if (venda.posicao == PosicaoPedido::externo)
            gravaItemExterno(banco, item, destino.venda);
        else if (item.chavePri == 0)
            novos << item;
        else
            reprecifica(banco, item);
    }
    lancaItensNovos(banco, venda, novos, destino);
}
