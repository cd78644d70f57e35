/*
 * Takes goods back at the till and pays for them in cash or store credit. Searches find the
 * central sale, and the checks tell the cashier what of it is owed, cancelled or waived. A return
 * is recorded twice: first in the central database, then in the till's off-line store. The two are
 * tied by the `devolucaoSemPagamento` mark, which holds the central return's number from just
 * before the server's commit until the till's rows are written, and 0 otherwise.
 * `AcertaDevolucaoPendente` reads that mark to undo a return that stopped halfway, so the mark
 * must be settled before the next return overwrites it.
 */
#include "pos/caixa/DevolucaoNoCaixa.h"

#include "core/Campos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/Rateio.h"
#include "devices/ImpressoraComprovante.h"
#include "finance/Credito.h"
#include "fiscal_devices/recibos/ComprovanteOuRelatorio.h"
#include "fiscal_devices/recibos/ComprovantesCaixa.h"
#include "fiscal_devices/recibos/RodapeOrcamento.h"
#include "platform/Formatos.h"
#include "pos/caixa/MovimentosDeCaixa.h"
#include "pos/cliente/CreditoDoCliente.h"
#include "pos/exportacao/DavsDaVenda.h"
#include "pos/exportacao/MovimentoCentral.h"
#include "pos/pagamento/DuvidasCentrais.h"
#include "pos/pagamento/Especies.h"
#include "pos/pagamento/MovimentoCaixa.h"
#include "pos/pagamento/RegistroVenda.h"
#include "sales/pedido/Carteira.h"
#include "stock/Lancamento.h"
#include "till_state/Modo.h"
#include "till_state/RotinasCaixa.h"

#include <QScopedValueRollback>

namespace {

/// Names a central return whose rows this till has not written yet.
constexpr auto devolucaoSemPagamento = DuvidaCentral::devolucao;

/// Less than this on an instalment was taken off for want of change, and counts as paid.
constexpr Currency menorDesconto = 1;

/// Of `venda v` and `at_pedido p`. Free goods earn nothing back.
constexpr auto pedidoFechado = "v.flagvnd = 'PE' AND p.posicao = 'F' AND p.tipo IS DISTINCT FROM 'B'";

// Whatever the line's subtotal differs from quantity times price, rounded to cents, is kept as its
// discount or surcharge. With 3 at 3.33 and a subtotal of 9.00, `descAcres` is 9.00 - 9.99 =
// -0.99: a discount is negative.
t_ItensDev itemAvulso(const ItemDbf& item)
{
    return {.codProd = item.codigo,
            .grade = item.grade,
            .cor = item.cor,
            .lote = item.lote,
            .nome = item.nome,
            .un = item.un,
            .ean = item.ean,
            .quant = item.quant,
            .unitario = item.venda,
            .descAcres = item.subtotal - RoundToCurr(2, item.quant * item.venda)};
}

// Shares a discount on the whole return among its lines. The discount comes in positive and is
// subtracted, so a line at -0.99 that bears 2.00 of it ends at -2.99.
void rateiaDesconto(QList<t_ItensDev>& itens, Currency desconto)
{
    // All totals are gathered before any line is changed, so the shares rest on the prices as they
    // were rung up. The parts are then read by position, one for each line.
    QList<Currency> totais;
    for (const t_ItensDev& item : std::as_const(itens))
        totais << item.total();
    const QList<Currency> partes = RateiaPeloAcumulado(desconto, totais);
    for (qsizetype i = 0; i < itens.size(); ++i)
        itens[i].descAcres -= partes[i];
}

// Must run inside the server's transaction, because its abort is what undoes the return written
// just before it.
void finalizaDavs(Caixa& caixa, int devolucao)
{
    const QList<int> davs = DavsDaVendaAberta(caixa);
    // The number of updated rows is the check. With DAVs 11 and 12, if another till has closed 12
    // in the meantime, one row is updated instead of two and the return aborts. SQL reads the
    // right-hand `posicao` from the old row, so `posicaoant` keeps the state that
    // `AcertaDevolucaoPendente` puts back.
    if (!davs.isEmpty()
        && caixa.banco.ExecutaSQL("UPDATE davpre SET posicao = 'F', posicaoant = posicao, devoluc = $2 "
                                  "WHERE codigo = ANY($1) AND posicao NOT IN ('F', 'C')",
                                  {davs, devolucao})
            != davs.size())
        AbortaComMsg("O DAV desta devolução já foi finalizado ou cancelado.");
}

// Writes the central return and closes its DAVs in one transaction, and gives back the return's
// number. The whole value goes to one of the two fields, cash or credit, and the other is 0.
int registraNoServidor(Caixa& caixa, const Devolucao& devolucao, Reembolso reembolso)
{
    const Currency valor = TotalItensDevolucao(devolucao);
    Transacao transacao(caixa.banco);
    const int codigo = FinalizaDevolucao(caixa.banco, devolucao,
                                         {.emissao = caixa.dataHoraMovimento,
                                          .dinheiro = reembolso == Reembolso::Dinheiro ? valor : 0,
                                          .credito = reembolso == Reembolso::Credito ? valor : 0,
                                          .ncaixa = caixa.config.NCAIXA});
    finalizaDavs(caixa, codigo);
    // The mark goes to the till's own store before the commit. If the connection drops while the
    // commit is being answered, the till still knows which number to look for; if the transaction
    // was undone, that number simply leads to no return of this till.
    caixa.dmECF.GravaUltreg(devolucaoSemPagamento, codigo);
    transacao.confirma();
    return codigo;
}

// Replaces the rows under the movement's number with the lines of the return. Those rung up may
// differ from them, since a return against a sale takes the sale's prices.
void gravaItens(Caixa& caixa, const Devolucao& devolucao)
{
    const int movimento = caixa.venda.numero;
    caixa.dmECF.itens.apagaOnde(&ItemDbf::nvenda, movimento);
    int numero = 0;
    for (const t_ItensDev& item : devolucao.itens) {
        // Skipped before the counter moves, so the stored items are numbered without gaps: if only
        // the second and third lines come back, they become items 1 and 2.
        if (item.quant <= 0)
            continue;
        // A product without a barcode is stored with its own code in that field, and the
        // movement's number also serves as the COO.
        caixa.dmECF.itens.inclui({.nvenda = movimento,
                                  .item = ++numero,
                                  .codigo = item.codProd,
                                  .ean = item.ean.isEmpty() ? QString::number(item.codProd) : item.ean,
                                  .nome = item.nome,
                                  .un = item.un,
                                  .quant = item.quant,
                                  .venda = item.unitario,
                                  .descto = item.descAcres,
                                  .subtotal = item.total(),
                                  .coduser = CodUsuarioLogado(),
                                  .ecfcoo = movimento,
                                  .grade = item.grade,
                                  .cor = item.cor,
                                  .lote = item.lote});
    }
}

// Turns the till's current sale into the return and writes its rows. `codop` must already hold the
// central number, which goes into the reason. The sale's total stays positive while the movement
// is negative: 50.00 given back is a total of 50.00 and a row of -50.00. Discounts are already
// inside the lines, so the sale's own is zeroed.
void registraNoCaixa(Caixa& caixa, const Devolucao& devolucao, Reembolso reembolso)
{
    EstadoVenda& venda = caixa.venda;
    venda.cliente = {.codigo = devolucao.cliente};
    venda.vendedor = devolucao.vendedor;
    venda.descAcres = 0;
    venda.subtotal = venda.total = TotalItensDevolucao(devolucao);
    venda.motivo = QString("Devolução nº %1").arg(venda.codop);

    GrupoDeGravacao grupo(caixa.dmECF);
    GravaMovimentoCaixa(caixa, MovtoCaixa::devolucao,
                        reembolso == Reembolso::Dinheiro ? Especie::dinheiro : Especie::trocoCredito, -venda.total);
    ApagaRegistroNaoFinalizado(caixa.dmECF, venda.numero);
    gravaItens(caixa, devolucao);
    SalvaVenda(caixa);
    // Cleared last, after every row has been written to the group. A failure at an earlier row
    // leaves the mark standing, and the central return can still be cancelled.
    caixa.dmECF.GravaUltreg(devolucaoSemPagamento, 0);
    grupo.confirma();
}

/// By species, in the order they were entered.
Resultado pagamentosDaVenda(Banco& banco, int venda)
{
    // An order's down payment was cash.
    return banco.AbreSQL(R"(
        SELECT especie, sum(valor) AS valor
        FROM (SELECT especie, valor, chavepri FROM movpdv WHERE processo = $1 AND movto = 'VE'
              UNION ALL SELECT 'DN', entrada, 0 FROM at_pedido WHERE codigo = $1 AND posicao = 'F'
              UNION ALL SELECT especie, valor, 1 FROM at_pedpg WHERE codigo = $1) p
        WHERE valor > 0 GROUP BY especie ORDER BY min(chavepri), especie)",
                         {venda});
}

/// What its buyer has yet to pay of it.
Currency debitoDaVenda(Banco& banco, int venda)
{
    // A card's instalments are the administrator's debt.
    return banco
        .escalar(R"(SELECT sum(valorab) FROM receber
                    WHERE processo = $1 AND titulo_de_venda(receber) AND posicao = 'AB'
                      AND especie_do_titulo(receber) <> 'CT')",
                 {venda})
        .valor();
}

/// What was cancelled of its instalments, and is paid by nothing else.
Currency canceladoDaVenda(Banco& banco, int venda)
{
    // An order's closing may have charged it in another way, or taken it off the price.
    const QList<ReceberDoPedido> cobrados = RecebiveisDoPedido(banco, venda);
    // Counts only instalments and cheques, each on its own, so that an excess in one cannot hide a
    // lack in the other.
    Currency cancelado;
    for (const QString& especie : {Especie::carteira, Especie::cheque}) {
        // Starts from what the sale had as paid in this species and takes off what was in fact
        // charged in it. The rest has no instalment behind it.
        Currency semTitulo = PagoDaVendaEm(banco, venda, especie);
        for (const ReceberDoPedido& cobrado : cobrados) {
            if (cobrado.especie() == especie)
                semTitulo -= cobrado.valor;
        }
        // The part without an instalment counts only as far as the statement shows it cancelled.
        // With 100 paid in the species and 70 charged, 30 is left: a cancelled 50 counts as 30, a
        // cancelled 20 as 20. More charged than paid counts as 0. `std::clamp` needs the cancelled
        // sum to be 0 or more.
        cancelado += std::clamp<Currency>(semTitulo, 0, CanceladoNoExtrato(banco, venda, especie));
    }
    return cancelado;
}

/// The discounts with which those of `receber r` were settled, but for cents.
Currency descontado(Banco& banco, const Sql& quais)
{
    // Discounts are negative in `recebido`, so the sum is negated to come out positive. They are
    // added up for each instalment before the limit is applied: 0.60 and 0.70 on the same one
    // count as 1.30, but 0.60 alone is dropped. `quais` must use the alias `r`, and each SQL piece
    // numbers its own parameters from $1.
    return -banco
                .escalar(R"(SELECT sum(total) FROM (
                                SELECT sum(b.descacres) AS total FROM receber r JOIN recebido b ON b.codigo = r.codigo
                                WHERE b.descacres < 0 AND)"
                         + quais + Sql("GROUP BY r.codigo) d WHERE total <= -$1::numeric", {menorDesconto}))
                .valor();
}

/// What the office gave up of its debt: cancelled in the statement, or waived as a discount when it was settled.
Currency perdoadoDaVenda(Banco& banco, int venda)
{
    // What a card's administrator keeps back was paid by the customer.
    return canceladoDaVenda(banco, venda)
        + descontado(banco, {"r.processo = $1 AND titulo_de_venda(r) AND especie_do_titulo(r) = 'CC'", {venda}});
}

/// What the office has charged the customer by hand since the sale, paid or not.
Currency cobradoDeNovo(Banco& banco, const Devolucao& devolucao)
{
    // Only an entry by hand has process 0: a card's batch has none.
    const Sql avulsos(R"(r.resp = $1 AND r.processo = 0 AND r.posicao <> 'CA'
                         AND r.codigo > (SELECT min(codigo) FROM receber WHERE processo = $2 AND titulo_de_venda(receber)))",
                      {devolucao.cliente, devolucao.venda});
    // What was waived on those new charges was not really charged: 80.00 with a discount of 5.00
    // counts as 75.00. A sale without any instalment has a null `min(codigo)`, which no entry can
    // exceed, so nothing qualifies.
    return banco.escalar("SELECT sum(r.valor) FROM receber r WHERE" + avulsos).valor() - descontado(banco, avulsos);
}

/// The server may not know of it yet, and its money was given back already.
void exigeNaoCanceladaNesteCaixa(Caixa& caixa, int venda)
{
    // The number is the one at the till that made the sale, which may not be this one. A local
    // sale with the same number can therefore be a different sale, and it blocks the return only
    // if its exported code is the very sale being returned.
    const int numero = IdentificaVenda(caixa.banco, venda).numero;
    const auto local = caixa.dmECF.venda.localiza(&VendaDbf::codigo, numero);
    if (local && local->cancelado.isValid() && VendaExportada(caixa, numero) == venda)
        AbortaComMsg("Não é possível devolver itens de uma venda cancelada.");
}

} // namespace

// Till sales are found through their movement rows, which know the till; orders have no till and
// are found in `venda` itself. Both searches stay within the current store, as another may use the
// same numbers.
int LocalizaVendaDoCaixa(Banco& banco, int ncaixa, int numero)
{
    if (ncaixa == 0) {
        return banco
            .escalar(Sql("SELECT max(v.codigo) FROM venda v JOIN at_pedido p ON p.codigo = v.codigo "
                         "WHERE v.codoff = $1 AND v.codfil = $2 AND",
                         {numero, CodFilialAtual()})
                     + pedidoFechado)
            .inteiro();
    }
    return banco
        .escalar(R"(SELECT max(processo) FROM movpdv
                    WHERE codoff = $1 AND ncaixa = $2 AND codfil = $3 AND movto IN ('VE', 'VE-'))",
                 {numero, ncaixa, CodFilialAtual()})
        .inteiro();
}

// The parameters come as series and number, but the query binds the number first. Both are
// integers, so the compiler would not notice a swap.
int LocalizaVendaPelaNota(Banco& banco, int serie, int nota)
{
    return banco
        .escalar("SELECT max(codigo) FROM venda WHERE nfce_num = $1 AND nfce_ser = $2 AND codfil = $3",
                 {nota, serie, CodFilialAtual()})
        .inteiro();
}

// The till and the store are checked on the sale's movement row, joined by the sale's code; the
// coupon's row supplies just the COO.
int LocalizaVendaPeloCupom(Banco& banco, int ncaixa, int coo)
{
    return banco
        .escalar(
            R"(SELECT max(o.codvnd) FROM fc_ecfops o JOIN movpdv m ON m.processo = o.codvnd AND m.movto IN ('VE', 'VE-')
                    WHERE o.coo = $1 AND m.ncaixa = $2 AND m.codfil = $3)",
            {coo, ncaixa, CodFilialAtual()})
        .inteiro();
}

// The movement is joined with LIMIT 1, so a sale paid in several species still gives one row. The
// left joins keep a sale with no customer or no movement, such as an order: its number then comes
// from `venda`.
IdentidadeDaVenda IdentificaVenda(Banco& banco, int venda)
{
    const auto linha = banco.linha(R"(
        SELECT v.data, c.nome, m.ncaixa, coalesce(m.codoff, v.codoff) AS codoff, v.nfce_num, v.nfce_ser,
               (SELECT max(coo) FROM fc_ecfops WHERE codvnd = v.codigo) AS coo
        FROM venda v LEFT JOIN cliente c ON c.codigo = v.resp
        LEFT JOIN LATERAL (SELECT ncaixa, codoff FROM movpdv
                           WHERE processo = v.codigo AND movto IN ('VE', 'VE-') LIMIT 1) m ON true
        WHERE v.codigo = $1)",
                                   {venda});
    // An unknown code gives an empty identity, with all its numbers at 0.
    if (!linha)
        return {};
    const Linha& v = *linha;
    return {.data = v["data"].dataHora(),
            .cliente = v["nome"].texto(),
            .ncaixa = v["ncaixa"].inteiro(),
            .numero = v["codoff"].inteiro(),
            .nota = v["nfce_num"].inteiro(),
            .serie = v["nfce_ser"].inteiro(),
            .coo = v["coo"].inteiro()};
}

// One sale is listed for each other store, the latest. If store 2 has sales 40 and 55 with this
// number and series, only 55 appears, unless it was cancelled: those are dropped before the
// choice. Requiring a number above 0 keeps sales without an NFC-e from matching each other.
QStringList VendasDeNotaIgual(Banco& banco, int venda)
{
    QStringList iguais;
    for (const Linha& linha : banco.AbreSQL(R"(
            SELECT DISTINCT ON (o.codfil) f.codigo || '.' || f.nome AS loja, o.data, o.valor
            FROM venda v JOIN venda o ON o.nfce_num = v.nfce_num AND o.nfce_ser = v.nfce_ser AND o.codfil <> v.codfil
            JOIN filiais f ON f.codigo = o.codfil
            WHERE v.codigo = $1 AND v.nfce_num > 0 AND o.cancelado IS NULL ORDER BY o.codfil, o.codigo DESC)",
                                            {venda}))
        iguais << QString("%1, de %2, de R$ %3")
                      .arg(linha["loja"].texto(), FormataData(linha["data"].data()),
                           CurrToStr2(linha["valor"].valor()));
    return iguais;
}

// The parenthesis opened in the first piece closes only in the last, so the store and cancellation
// filters hold for till sales and orders alike. Each piece counts its parameters from $1.
Resultado VendasParaDevolucao(Banco& banco)
{
    return banco.AbreSQL(Sql(R"(
        SELECT v.codigo, v.data, c.nome, v.valor, coalesce(m.codoff, v.codoff) AS "Número", v.nfce_num AS "NFC-e",
               CASE v.flagvnd WHEN 'PE' THEN 'Pedido' ELSE m.ncaixa::text END AS "Caixa"
        FROM venda v LEFT JOIN at_pedido p ON p.codigo = v.codigo LEFT JOIN cliente c ON c.codigo = v.resp
        LEFT JOIN LATERAL (SELECT codoff, ncaixa FROM movpdv WHERE processo = v.codigo AND movto = 'VE' LIMIT 1) m ON true
        WHERE v.codfil = $1 AND v.cancelado IS NULL AND (v.flagvnd = 'CF' OR)",
                             {CodFilialAtual()})
                         + pedidoFechado + Sql(") ORDER BY v.codigo DESC LIMIT $1", {maximoDeVendasListadas}));
}

QString PagamentoDaVenda(Banco& banco, int venda)
{
    QStringList especies;
    for (const Linha& linha : pagamentosDaVenda(banco, venda))
        especies << NomeNoCaixa(linha["especie"].texto()) + ' ' + CurrToStr2(linha["valor"].valor());
    return especies.join(" + ");
}

// The query groups by species, so the first match is the whole amount: 20.00 and 30.00 in cash are
// one row of 50.00.
Currency PagoDaVendaEm(Banco& banco, int venda, const QString& especie)
{
    for (const Linha& linha : pagamentosDaVenda(banco, venda)) {
        if (linha["especie"].texto() == especie)
            return linha["valor"].valor();
    }
    return 0;
}

// The two warnings about a sale are tested separately and may both appear, one part still owed and
// another waived.
QString AvisoDoQueNaoFoiPago(Banco& banco, const Devolucao& devolucao)
{
    const int venda = devolucao.venda;
    if (venda == 0) {
        const Currency devido = ChecaCreditoCliente(banco, devolucao.cliente).aberto();
        return devido > 0 ? "O cliente ainda deve R$ " + CurrToStr2(devido) + ".\n" : QString();
    }
    QString aviso;
    if (const Currency devido = debitoDaVenda(banco, venda); devido > 0)
        aviso += "O cliente ainda deve R$ " + CurrToStr2(devido) + " desta venda.\n";
    if (const Currency perdoado = perdoadoDaVenda(banco, venda); perdoado > 0)
        aviso += "R$ " + CurrToStr2(perdoado) + " desta venda foram cancelados ou descontados.\n";
    return aviso;
}

// A return without a sale has no debt to trace and gives false before any query runs. The
// comparison is strict: with 80.00 waived, 80.00 charged anew clears the credit, while 50.00 does
// not.
bool CreditoSeriaGanho(Banco& banco, const Devolucao& devolucao)
{
    return devolucao.venda > 0 && perdoadoDaVenda(banco, devolucao.venda) > cobradoDeNovo(banco, devolucao);
}

// `DevSemCupom` chooses between two sources of prices. When it is off, the sale's items are loaded
// and the lines rung up give only quantities; when it is on, the lines stand on their own, with
// their own prices.
Devolucao DevolucaoDosItensLancados(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    const EstadoVenda& venda = caixa.venda;
    const std::vector<ItemDbf> lancados = ItensValidos(caixa.dmECF.itens.onde(&ItemDbf::nvenda, venda.numero));
    if (!tConfig::DevSemCupom()) {
        Devolucao devolucao = CarregaItensVendaDevolucao(caixa.banco, pdv.registroVenda.vinculado);
        // The same product, grade and colour may have been rung up more than once. Adding them up
        // first hands over the whole quantity in a single call: lines of 2 and 1 are registered as
        // 3.
        std::map<std::tuple<int, int, int>, Currency> quantidades;
        for (const ItemDbf& item : lancados)
            quantidades[{item.codigo, item.grade, item.cor}] += item.quant;
        for (const auto& [chave, quant] : quantidades) {
            const auto [produto, grade, cor] = chave;
            RegistraItemDevolucao(devolucao, {.codProd = produto, .grade = grade, .cor = cor, .quant = quant});
        }
        return devolucao;
    }
    Devolucao devolucao{.cliente = venda.cliente.codigo > 0 ? venda.cliente.codigo : consumidorSemCadastro,
                        .vendedor = venda.vendedor};
    for (const ItemDbf& item : lancados)
        devolucao.itens << itemAvulso(item);
    // The discount belongs to the whole DAV and is in no line yet, so it is shared out once all of
    // them are in the list.
    rateiaDesconto(devolucao.itens, venda.descontoDav);
    return devolucao;
}

// All refusals come before the first write: open till, server, customer, local cancellation and
// supervisor. After that the order is server, till, drawer, receipt.
void EfetuaDevolucao(Pdv& pdv, const Devolucao& devolucao, Reembolso reembolso)
{
    Caixa& caixa = pdv.caixa;
    ExigeCaixaAberto(caixa);
    ExigeServidor(caixa);
    if (reembolso == Reembolso::Credito && !ClienteCadastrado(devolucao.cliente))
        AbortaComMsg("Informe um cliente cadastrado para receber o crédito.");
    if (devolucao.venda > 0)
        exigeNaoCanceladaNesteCaixa(caixa, devolucao.venda);
    const int supervisor = ExigeSupervisorDaOperacao(
        caixa, "DEVOLUÇÃO DE MERCADORIA: R$ " + CurrToStr2(TotalItensDevolucao(devolucao)) + '.');
    const SemEsperarTravas semEsperar(caixa.banco);
    // The mark holds a single number, so an earlier return left halfway has to be settled before
    // this one writes its own over it.
    AcertaDevolucaoPendente(caixa);

    // Until `commit()` below, leaving the method by an exception brings back the sale as it was,
    // and the return can be tried again from the same lines.
    QScopedValueRollback anterior(caixa.venda);
    caixa.venda.supervisor = supervisor;
    AtualizaDataHoraMovimento(caixa);
    try {
        caixa.venda.codop = registraNoServidor(caixa, devolucao, reembolso);
        registraNoCaixa(caixa, devolucao, reembolso);
    } catch (const Erro&) {
        MsgAtencao("A devolução NÃO foi concluída.\nNão entregue o valor ao cliente antes de refazê-la.");
        // If the failure came before the mark was written, this finds 0 and does nothing. Without
        // a connection the mark stays, and the next return settles it. The first error is still
        // the one thrown on.
        if (caixa.banco.conectado())
            Protege([&] { SeServidorLivre(caixa.banco, [&] { AcertaDevolucaoPendente(caixa); }); });
        throw;
    }
    // From here on the return stands on both sides, so the till keeps its number, which the
    // receipt needs.
    anterior.commit();

    pdv.restauraUltVenda.LimpaPonto();
    // Credit moves no cash, so the drawer stays shut.
    if (reembolso == Reembolso::Dinheiro)
        Protege([&] { AcionaGaveta(caixa); });
    Protege([&] { ImprimeDevolucao(caixa, caixa.venda.numero); });
}

// Finds the central return by the till's mark, cancels it if it is this till's own, and then
// clears the mark.
void AcertaDevolucaoPendente(Caixa& caixa)
{
    const int codigo = caixa.dmECF.LeUltreg(devolucaoSemPagamento);
    // Off-line the mark is left as it is, since only the server can tell what became of the
    // return.
    if (codigo == 0 || !EstaOnLine())
        return;
    Banco& banco = caixa.banco;
    Transacao transacao(banco);
    // The lock waits for the doubtful transaction itself. Had that been undone, its number may be another till's now.
    banco.ExecutaSQL("SELECT usp_TravaSequencia('DEVOLUC')");
    // The till and store must match as well as the number, or another till's return could be
    // cancelled. The ledger's earliest date for it is read now, as the cancellation has to be
    // dated from then.
    const auto nossa = banco.linha(
        "SELECT (SELECT min(coalesce(ocorrido, data)) FROM razaloja WHERE processo = d.codigo::text AND movto = 'DV') "
        "  AS lancada FROM devoluc d WHERE codigo = $1 AND ncaixa = $2 AND codfil = $3",
        {codigo, caixa.config.NCAIXA, CodFilialAtual()});
    // The goods never came in, so no count made since has met them.
    if (nossa)
        est_OcorreuEm(banco, (*nossa)["lancada"].dataHora());
    // A credit that is already being spent has paid the customer after all.
    if (nossa && !CreditoDaDevolucaoUsado(banco, codigo) && CancelaDevolucao(banco, codigo)) {
        // Undoes `finalizaDavs`, and only when the return was really cancelled: if its credit was
        // already used, both the return and its DAVs stay closed.
        banco.ExecutaSQL("UPDATE davpre SET posicao = posicaoant, devoluc = NULL WHERE devoluc = $1 AND posicao = 'F'",
                         {codigo});
    }
    transacao.confirma();
    // Cleared only after the commit, the reverse of `registraNoServidor`, so a stop between the
    // two leaves the mark to be looked at again. It is also cleared when the return was not found
    // or its credit was spent, as nothing is left to settle.
    caixa.dmECF.GravaUltreg(devolucaoSemPagamento, 0);
}

// Reads everything back from the off-line store, so it also serves for a later copy. The credit is
// the one figure that comes from the server; off-line it is passed as 0.
void ImprimeDevolucao(Caixa& caixa, int movimento)
{
    const VendaDbf venda = caixa.dmECF.venda.localiza(&VendaDbf::codigo, movimento).value_or(VendaDbf());
    const MovpdvDbf linha = caixa.dmECF.movpdv.localiza(&MovpdvDbf::codigo, movimento).value_or(MovpdvDbf());
    const DadosDevolucao dados{.cliente = venda.resp,
                               .vendedor = TextoDoVendedor(caixa.dmECF, venda.vendor),
                               .credito = linha.especie == Especie::trocoCredito && EstaOnLine()
                                   ? CreditoDaDevolucao(caixa.banco, linha.codop)
                                   : 0};
    if (ImprimeComprovanteDevolucao(caixa, movimento, dados) && caixa.ecf.EcfDesligado)
        CortaPapel();
}
