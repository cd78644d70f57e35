/*
 * Reads a set of orders into snapshots that join the order with its invoice, its goods and its
 * debt, and turns lists of such snapshots into the texts a run shows at its end. LePedidosDoLote
 * gathers the data; the small predicates of PedidoDoLote then decide which text an order belongs
 * in. A snapshot locks nothing, so a routine that means to change an order calls ReservaPedido
 * first and reads afterwards. GravaReceberSeFaltar depends on that same order of calls.
 */
#include "billing/PedidosEmLote.h"

#include "core/Caminhos.h"
#include "core/Campos.h"
#include "core/Configuracao.h"
#include "core/fiscal/SituacaoNFe.h"
#include "platform/Texto.h"
#include "sales/pedido/Carteira.h"
#include "sales/pedido/CobrancaDaNota.h"

bool PedidoDoLote::levaNFe() const
{
    // A bonus order with goods does get an invoice, unless the configuration turns that off; an
    // order of type `outros` gets none whatever it holds.
    return !semMercadorias && tipo != TipoPedido::outros
        && !(tipo == TipoPedido::bonificacao && tConfig::NaoGeraNFeBonificacao());
}

bool PedidoDoLote::nfeAutorizada() const
{
    // Judges by the situation copied when the order was read, so an invoice authorised since then
    // still counts as not authorised.
    return situacaoNota == SituacaoNFe::autorizada;
}

// A code without a row in `venda` or in `at_pedido` drops out, so the result can be shorter than
// `vendas` and must not be matched to it by index. A missing customer, plan or invoice does not
// drop the order.
QList<PedidoDoLote> LePedidosDoLote(Banco& banco, const QList<int>& vendas)
{
    // The versions are read ahead of the contents. If an order is saved between these reads, it
    // ends up with an old version beside newer data, which a later comparison can notice; the
    // other way round, stale data would carry the new version.
    const QMap<int, VersaoDeDocumento> versoes = VersaoDeDocumento::leVarias(banco, TipoDeDocumento::Pedido, vendas);
    const QMap<int, DiferencasDaNota> diferencas = MercadoriaForaDaNota(banco, vendas);
    const QMap<int, Currency> excessos = CobradoAlemDaNota(banco, vendas);
    const QMap<int, ConteudoDoPedido> conteudos = ConteudoDosPedidos(banco, vendas);
    QList<PedidoDoLote> pedidos;
    // The ordinality of `unnest` keeps the order the caller asked for. The total is the value less
    // the down payment: 500 with 100 down gives 400. `semdebito` needs a billed order that is no
    // bonus, one of the four payment flags, a value above the down payment and no receivable yet;
    // 500 with 500 down therefore does not set it. A bonus order cannot have `debitocancelado`
    // either.
    for (const Linha& linha :
         banco.AbreSQL(Sql(R"(
        SELECT v.codigo, v.codoff, v.data, p.posicao, p.tipo, c.nome, l.nome AS plano, v.valor - p.entrada AS total,
               n.codigo AS nota, n.numero, n.nfe_key,)"
                           + SituacaoNFe::naLista + R"(AS nfe_sit,
               p.posicao IN ('V', 'F') AND)")
                       + SqlFaltaBoleto() + "AS faltaboleto, p.tipo <> 'B' AND" + SqlDebitoCancelado()
                       + Sql(R"(AS debitocancelado,
               p.posicao = 'V' AND p.tipo <> 'B' AND '1' IN (p.pagtocc, p.pagtoch, p.pagtoct, p.pagtocr)
                   AND v.valor > p.entrada
                   AND NOT EXISTS (SELECT FROM receber r WHERE r.processo = v.codigo AND titulo_de_venda(r)) AS semdebito
        FROM unnest($1::integer[]) WITH ORDINALITY k (codigo, ordem)
        JOIN venda v ON v.codigo = k.codigo
        JOIN at_pedido p ON p.codigo = v.codigo
        LEFT JOIN cliente c ON c.codigo = v.resp
        LEFT JOIN at_planove l ON l.codigo = p.planove
        LEFT JOIN LATERAL usp_NfVinculada(v.codigo) n ON true
        ORDER BY k.ordem)",
                             {vendas}))) {
        // Trimmed because position, type and situation are later compared whole with constants,
        // and padding would make them differ.
        const auto texto = [&](const char* coluna) { return linha[coluna].texto().trimmed(); };
        // The differences of an order can have both signs: 3 of one item too many and 2 of another
        // too few set both `alemDaNota` and `aquemDaNota`. An order missing from the map gets an
        // empty set, and neither flag.
        const DiferencasDaNota daNota = diferencas[linha["codigo"].inteiro()];
        pedidos << PedidoDoLote{.codigo = linha["codigo"].inteiro(),
                                .numero = linha["codoff"].inteiro(),
                                .emissao = linha["data"].dataHora(),
                                .posicao = texto("posicao"),
                                .tipo = texto("tipo"),
                                .cliente = texto("nome"),
                                .plano = texto("plano"),
                                .total = linha["total"].valor(),
                                .semMercadorias = !conteudos[linha["codigo"].inteiro()].mercadorias,
                                .nota = linha["nota"].inteiro(),
                                .numeroNota = linha["numero"].inteiro(),
                                .situacaoNota = texto("nfe_sit"),
                                .chave = texto("nfe_key"),
                                .alemDaNota = std::ranges::any_of(daNota, [](Currency quant) { return quant > 0; }),
                                .cobraAlemDaNota = excessos.contains(linha["codigo"].inteiro()),
                                .aquemDaNota = std::ranges::any_of(daNota, [](Currency quant) { return quant < 0; }),
                                .faltaBoleto = linha["faltaboleto"].logico(),
                                .debitoCancelado = linha["debitocancelado"].logico(),
                                .semDebito = linha["semdebito"].logico(),
                                .versao = versoes[linha["codigo"].inteiro()]};
    }
    return pedidos;
}

PedidoDoLote LePedidoDoLote(Banco& banco, int venda)
{
    const QList<PedidoDoLote> pedidos = LePedidosDoLote(banco, {venda});
    // `first()` needs a filled list, and the list is empty when the order does not exist.
    if (pedidos.isEmpty())
        throw Erro("Registro não encontrado.");
    return pedidos.first();
}

void ReservaPedido(Banco& banco, int venda)
{
    // This lock makes other writers of the row wait but lets foreign key checks on it pass. Code
    // that locks both tables should keep this sequence, `venda` and then `at_pedido`, or two
    // transactions could block each other.
    banco.enfileira("SELECT FROM venda WHERE codigo = $1 FOR NO KEY UPDATE", {venda});
    banco.enfileira("SELECT FROM at_pedido WHERE codigo = $1 FOR NO KEY UPDATE", {venda});
}

void GravaReceberSeFaltar(Banco& banco, const tve_Venda& pedido)
{
    // Without the reservation, two runs could both find no receivables here and both write them.
    // An order with nothing left to pay after its total is zero gets no instalments.
    if (pedido.total > 0 && RecebiveisDoPedido(banco, pedido.codigo).isEmpty()
        && !DebitoCanceladoNoExtrato(banco, pedido.codigo))
        GravaReceberPedido(banco, pedido, GeraParcelasCarteira(pedido));
}

QString TextoDaNatureza(const QString& tipo)
{
    // Any other type, even an empty one, reads as "Faturamento".
    return tipo == TipoPedido::bonificacao ? "Bonificação" : tipo == TipoPedido::outros ? "Outros" : "Faturamento";
}

QStringList RelacoesAlemDaNota(const QList<PedidoDoLote>& pedidos)
{
    QList<PedidoDoLote> comMaisMercadorias, comMenos, maisCaros;
    for (const PedidoDoLote& pedido : pedidos) {
        // An order goes into one list, the first that fits: with goods both in excess and lacking
        // it is told under the excess alone, and its price is mentioned when the goods agree.
        if (pedido.retidoPelaNota())
            (pedido.alemDaNota ? comMaisMercadorias : pedido.aquemDaNota ? comMenos : maisCaros) << pedido;
    }
    // There are three texts whatever was found, so the caller has to pass over the empty ones.
    return {
        RelacaoDePedidos("Pedidos com mais mercadorias que a sua NF-e, que ficaram como estavam. O que falta entregar "
                         "se devolve no fechamento (F8), com F4:",
                         comMaisMercadorias, true),
        RelacaoDePedidos(
            "Pedidos com menos mercadorias que a sua NF-e, ainda não autorizada, que ficaram como estavam:", comMenos,
            true),
        RelacaoDePedidos("Pedidos que cobram mais do que a sua NF-e declara, que ficaram como estavam:", maisCaros,
                         true)};
}

QString RelacaoDeDebitosCancelados(QList<PedidoDoLote> pedidos)
{
    // The list came by value, so filtering it leaves the caller's own list whole.
    pedidos.removeIf([](const PedidoDoLote& pedido) { return !pedido.debitoCancelado; });
    return RelacaoDePedidos("Pedidos não cobrados de novo, porque um supervisor cancelou o seu débito no extrato:",
                            pedidos);
}

QStringList RelacoesSemNFe(QList<PedidoDoLote> fechados)
{
    // Whether the orders are closed is the caller's concern; here they are sorted by invoice
    // alone. An order with an authorised invoice leaves at this step, one with `nota` 0 goes to
    // the first text, and one with a `nota` of 57, not authorised, goes to the second.
    fechados.removeIf([](const PedidoDoLote& pedido) { return !pedido.faltaNFe(); });
    QList<PedidoDoLote> porEnviar = fechados;
    porEnviar.removeIf([](const PedidoDoLote& pedido) { return pedido.nota == 0; });
    fechados.removeIf([](const PedidoDoLote& pedido) { return pedido.nota != 0; });
    return {RelacaoDePedidos("Pedidos fechados sem NF-e. Para gerá-la use Ctrl+N em cada um:", fechados),
            RelacaoDePedidos("Pedidos fechados com NF-e não autorizada. Para enviá-la use F7 em "
                                 + Caminho::notasFiscais + ':',
                             porEnviar)};
}

QString RelacaoDePedidos(const QString& titulo, const QList<PedidoDoLote>& pedidos, bool comPosicao)
{
    // Keeps the message from outgrowing the screen: of 23 orders, 20 get a line of their own and
    // the last 3 share one line, by number alone.
    constexpr qsizetype cabemNaTela = 20;
    if (pedidos.isEmpty())
        return {};
    QStringList linhas{titulo, QString()};
    // `first` must not be asked for more than the list holds, hence the minimum.
    for (const PedidoDoLote& pedido : pedidos.first(std::min(cabemNaTela, pedidos.size()))) {
        linhas << "   Pedido nº " + ComZeros(6, pedido.numero)
                + (comPosicao ? " - " + TextoDoCodigo("at_pedido", "posicao", pedido.posicao) : QString());
    }
    QStringList demais;
    // `mid` gives an empty list when there are 20 orders or fewer, and the closing line is then
    // left out.
    for (const PedidoDoLote& pedido : pedidos.mid(cabemNaTela))
        demais << QString::number(pedido.numero);
    if (!demais.isEmpty())
        linhas << "   E também: " + demais.join(", ");
    return linhas.join(u'\n');
}
