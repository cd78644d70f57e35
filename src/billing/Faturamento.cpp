/*
 * Bills a run of orders and prints what it produced. For each order `Corrida` has `FaturaPedido`
 * record the position and the debt in one transaction, and only then generates and sends the NF-e,
 * so a refused invoice leaves the order billed. Messages are kept in `AvisosDoLote`, and the end
 * of the run tells them with what a new reading of the orders shows to be missing. A run can be
 * repeated over the same orders, as steps already done are passed over. Printing is a separate
 * call, which refuses to start while a charged order lacks its NF-e.
 */
#include "billing/Faturamento.h"

#include "billing/AcoesDoPedido.h"
#include "billing/AvisosDoLote.h"
#include "billing/NFeDoPedido.h"
#include "core/Configuracao.h"
#include "core/EmTransacao.h"
#include "core/Operador.h"
#include "finance/boleto/Boletos.h"
#include "nfe/envio/Ambiente.h"
#include "nfe/envio/ArquivoNFe.h"
#include "nfe/envio/Danfe.h"
#include "nfe/envio/Envio.h"
#include "nfe/envio/NotaEmEnvio.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "sales/Carga.h"
#include "sales/FormasPrevistas.h"
#include "sales/pedido/Carteira.h"
#include "sales/pedido/CobrancaDaNota.h"
#include "sales/pedido/Impressos.h"
#include "sales_list/RelatoriosDaLista.h"

#include <numeric>

namespace {

constexpr std::chrono::seconds pausaEntreVias{1};

/// Whether all that the customer pays for the order will be evened out to its invoice.
bool cobrancaSegueANota(Banco& banco, int venda)
{
    if (!tConfig::ParcelasSeguemNFe())
        return false;
    const tve_Venda pedido = vnd_CarregaVenda(banco, venda);
    // Just boleto and on-account instalments can follow the invoice. A down payment, another form
    // of payment or a service in the order is enough to answer no.
    const auto aPrazo = [](const QString& especie) {
        return especie == Especie::boleto || especie == Especie::carteira;
    };
    if (pedido.entrada != 0 || !std::ranges::all_of(EspeciesPrevistas(pedido), aPrazo)
        || ConteudoDosPedidos(banco, {venda})[venda].servicos)
        return false;
    const QList<ReceberDoPedido> recebiveis = RecebiveisDoPedido(banco, venda);
    // With no receivables yet, the answer depends on whether billing will write them, which is not
    // expected where the debt was cancelled in the customer's statement.
    if (recebiveis.isEmpty())
        return CobraAoFaturar(pedido) && !DebitoCanceladoNoExtrato(banco, venda);
    // Existing receivables must all be untouched: of three instalments, a single one settled or
    // with a boleto makes this false.
    return std::ranges::all_of(recebiveis, [&](const ReceberDoPedido& receber) {
        return receber.emCarteira() && !receber.teveBaixa() && !ReceberPossuiBoleto(banco, receber.codigo);
    });
}

// Strikes from its own copy of the list the orders that a reduction can't put at odds with their
// charge. Any order that remains refuses the whole operation.
void confereReducao(Banco& banco, QList<PedidoDoLote> pedidos, Currency reducao)
{
    // 99.99 passes and 100 doesn't, as it would leave nothing to invoice.
    if (reducao < 0 || reducao >= 100)
        AbortaComMsg("A Redução deve ser de 0 a menos de 100%.");
    if (reducao == 0)
        return;
    // What stays is an order still to get its NF-e, charged, and with a charge that won't follow
    // the invoice. At 10%, one of 200.00 would be invoiced for 180.00 and still charged 200.00.
    pedidos.removeIf([&](const PedidoDoLote& pedido) {
        return !pedido.faturavel() || !pedido.levaNFe() || pedido.nota != 0 || pedido.tipo == TipoPedido::bonificacao
            || cobrancaSegueANota(banco, pedido.codigo);
    });
    if (!pedidos.isEmpty()) {
        AbortaComMsg(RelacaoDePedidos(
                         "Com a Redução, a Nota Fiscal destes Pedidos sairia por menos que o valor cobrado:", pedidos)
                     + "\n\nZere a Redução e informe um desconto no próprio Pedido.");
    }
}

/// How the sending of an order's NF-e went.
struct EnvioDoPedido {
    bool tentado = false; ///< False also when another workstation is at it, or was.
    QString semServico;   ///< Why the next one would fare no better; empty when it may.
};

// `envio` is filled through a reference and not returned, so that `tentado` and `semServico`
// survive when the sending throws.
void enviaNFe(Banco& banco, int nota, EnvioDoPedido& envio)
{
    const NotaEmEnvio reserva(banco, nota);
    // Read after the note is reserved. A status already there means that the note was dealt with
    // elsewhere, and as `tentado` stays false the run doesn't take it for a refusal.
    if (!banco.escalar("SELECT nfe_sit FROM fc_nf WHERE codigo = $1", {nota}).texto().trimmed().isEmpty())
        return;
    envio.tentado = true;
    const QString arquivo = PastaTemp() + "nf_rom.txt";
    GeraArquivoNFeTxt(banco, nota, arquivo);
    // The callback just notes the reason; whether the run goes on is decided in `segue`.
    EnviaNFeUniNFe(banco, nota, arquivo, {.semServico = [&](const QString& motivo) { envio.semServico = motivo; }});
}

EnvioDoPedido emiteNFe(Banco& banco, const PedidoDoLote& pedido, Currency reducao)
{
    EnvioDoPedido envio;
    if (!pedido.faltaNFe())
        return envio;
    // Again, for an order changed since the run began.
    confereReducao(banco, {pedido}, reducao);
    // A 0 means that there is no note to send. A failure in sending is caught here, so that
    // `envio` still reaches `segue`.
    if (const int nota = GerarNfe(banco, pedido.codigo, false, reducao))
        Protege([&] { enviaNFe(banco, nota, envio); });
    return envio;
}

// Decides whether the environment notice is due, and counts the orders that stopping the run would
// spare.
bool esperaNFe(const PedidoDoLote& pedido)
{
    return pedido.faturavel() && pedido.faltaNFe() && !pedido.retidoPelaNota();
}

/// What `AvisosDoLote::encerra` is told.
struct Desfecho {
    QStringList pendencias, observacoes;
};

/// Bills orders one after the other. Once, it asks whether to go on although the next NF-e would fare like the last.
class Corrida {
public:
    Corrida(Banco& banco, QList<int> vendas, Currency reducao, const AndamentoDoLote& andamento)
        : m_banco(banco)
        , m_vendas(std::move(vendas))
        , m_reducao(reducao)
        , m_andamento(andamento)
    {
    }

    void executa();

private:
    PedidoDoLote rele(qsizetype indice) const;
    bool fatura(qsizetype indice);
    bool segue(qsizetype indice, const EnvioDoPedido& envio, bool autorizada);
    Desfecho leDesfecho() const;

    Banco& m_banco;
    const QList<int> m_vendas;
    const Currency m_reducao;
    // Held by reference, so the callback must outlive the run. `FaturaPedidos` builds and runs the
    // object in a single expression.
    const AndamentoDoLote& m_andamento;
    AvisosDoLote m_avisos;
    QString m_parada;  ///< At which order a failure ended the run.
    int m_recusas = 0; ///< In a row.
    // After one "yes" further refusals no longer stop the run.
    bool m_perguntou = false;
};

void Corrida::executa()
{
    const QList<PedidoDoLote> pedidos = LePedidosDoLote(m_banco, m_vendas);
    // Checked for the whole list before the first order is billed, so a refusal leaves nothing
    // half done.
    confereReducao(m_banco, pedidos, m_reducao);
    if (std::ranges::any_of(pedidos, esperaNFe))
        AvisaAmbienteNFe();
    bool continua = true;
    // `pedidos[i]` and `m_vendas[i]` must be the same order: the messages are titled by the first,
    // and the billing works by the second.
    for (qsizetype i = 0; i < pedidos.size() && continua; ++i) {
        // Two ways lead out of the loop. A failure makes `acompanha` return false and fills
        // `m_parada`; the operator's choice to stop only clears `continua`, and is no failure.
        if (m_avisos.acompanha(pedidos[i], [&] { continua = fatura(i); }))
            continue;
        m_parada = "O faturamento parou neste pedido:\n\n" + m_avisos.retira(pedidos[i])
            + "\n\nDepois de resolver o que houve, fature de novo: só será feito o que falta.";
        break;
    }
    // Prepared for the case that the connection is gone. `leDesfecho` replaces it, and includes
    // `m_parada` itself, when the orders can still be read.
    Desfecho desfecho{
        .pendencias = {m_parada.isEmpty() ? "O faturamento terminou sem conexão com o servidor." : m_parada}};
    const bool lido = m_banco.conectado() && Protege([&] { desfecho = leDesfecho(); });
    m_avisos.encerra(desfecho.pendencias, desfecho.observacoes);
    // The summary has been shown by now. The exception keeps the caller from going on with orders
    // that could not be read again.
    if (!lido)
        throw Abortado();
}

// Reads the order anew and reports it. For a billed order that happens twice, after the billing
// and after the NF-e, so a listener can show both steps.
PedidoDoLote Corrida::rele(qsizetype indice) const
{
    const PedidoDoLote pedido = LePedidoDoLote(m_banco, m_vendas[indice]);
    if (m_andamento)
        m_andamento(int(indice), pedido);
    return pedido;
}

/// False when the operator ends the run.
bool Corrida::fatura(qsizetype indice)
{
    const StatusEmCurso status("Aguarde...");
    const int venda = m_vendas[indice];
    // An order held back by its invoice is not billed at all. It is still reported, and the run
    // goes on to the next.
    const bool faturado = !LePedidoDoLote(m_banco, venda).retidoPelaNota() && FaturaPedido(m_banco, venda);
    const PedidoDoLote pedido = rele(indice);
    if (!faturado)
        return true;
    const EnvioDoPedido envio = emiteNFe(m_banco, pedido, m_reducao);
    // Whether the NF-e was authorised is read from the stored order, as `emiteNFe` tells only
    // whether a sending was tried.
    const bool autorizada = rele(indice).nfeAutorizada();
    return !envio.tentado || segue(indice, envio, autorizada);
}

bool Corrida::segue(qsizetype indice, const EnvioDoPedido& envio, bool autorizada)
{
    constexpr int recusasToleradas = 3;
    // An authorised note clears the count: two refusals, an authorisation and a refusal leave it
    // at 1. Three in a row bring the question, while a reason in `semServico` brings it at once.
    m_recusas = autorizada ? 0 : m_recusas + 1;
    if (m_perguntou || (envio.semServico.isEmpty() && m_recusas < recusasToleradas))
        return true;
    // Only orders further on matter. If none of them awaits an NF-e, stopping would spare nothing,
    // so nothing is asked.
    const auto esperam = std::ranges::count_if(LePedidosDoLote(m_banco, m_vendas.mid(indice + 1)), esperaNFe);
    if (esperam == 0)
        return true;
    m_perguntou = true;
    MsgStatus({});
    const QString motivo = envio.semServico.isEmpty()
        ? QString("As %1 últimas NF-e foram recusadas, e cada recusa pode gastar um número.\n\n").arg(m_recusas)
            + m_avisos.ultimo()
        : envio.semServico.trimmed();
    return PerguntaDefNao(
        motivo
        + QString("\n\nPedidos que ainda esperam pela NF-e: %1.\n\nDeseja continuar o faturamento?").arg(esperam));
}

QString relacaoComImpostos(Banco& banco, QList<PedidoDoLote> pedidos)
{
    QList<int> vendas;
    for (const PedidoDoLote& pedido : pedidos)
        vendas << pedido.codigo;
    const QMap<int, Currency> impostos = ImpostosNaoCobrados(banco, vendas);
    // An order missing from the map has no such tax to tell of. The sum is taken over the map, so
    // it agrees with the orders that remain.
    pedidos.removeIf([&](const PedidoDoLote& pedido) { return !impostos.contains(pedido.codigo); });
    const Currency soma = std::accumulate(impostos.begin(), impostos.end(), Currency());
    return RelacaoDePedidos("A NF-e soma substituição tributária e IPI que o pedido não cobra do cliente, R$ "
                                + CurrToStr2(soma) + " ao todo:",
                            pedidos);
}

// Works from the orders as stored now and not from what the run remembers, so changes made at
// other workstations show as well.
Desfecho Corrida::leDesfecho() const
{
    const QList<PedidoDoLote> pedidos = LePedidosDoLote(m_banco, m_vendas);
    QList<PedidoDoLote> naoFaturados, semNFe, semDebito;
    bool faltaBoleto = false;
    for (const PedidoDoLote& pedido : pedidos) {
        const bool faturado = pedido.posicao == PosicaoPedido::faturado;
        faltaBoleto |= faturado && pedido.faltaBoleto;
        if (pedido.semDebito)
            semDebito << pedido;
        // An order held back by its invoice stays out of the two lists below, but the tests above
        // for boletos and debt have already counted it.
        if (pedido.retidoPelaNota())
            continue;
        if (!faturado)
            naoFaturados << pedido;
        else if (pedido.faltaNFe())
            semNFe << pedido;
    }
    // Any of these lists may be empty. `RelacaoDePedidos` is relied on to give an empty text then,
    // which `encerra` drops; otherwise "Concluído." would never be told.
    return {.pendencias = QStringList{m_parada} + RelacoesAlemDaNota(pedidos)
                << RelacaoDePedidos("Pedidos que não foram faturados:", naoFaturados, true)
                << RelacaoDePedidos("Pedidos faturados que ficaram sem NF-e autorizada:", semNFe)
                << RelacaoDeDebitosCancelados(pedidos),
            .observacoes = {
                relacaoComImpostos(m_banco, pedidos),
                RelacaoDePedidos(
                    "Pedidos em carteira, cheque, cartão ou crédito, que só são cobrados ao serem fechados (F8):",
                    semDebito),
                faltaBoleto ? "Os boletos ainda não foram gerados. Para gerá-los e imprimi-los use Ctrl+P." : ""}};
}

void imprimeNotaOuPedido(Banco& banco, const PedidoDoLote& pedido, const ViasDoFaturamento& vias,
                         const DestinoImpressao& destino)
{
    // An authorised NF-e is printed at least once, even with its copies set to 0. The plain order
    // takes a 0 as it is and isn't printed.
    if (pedido.nfeAutorizada()) {
        for (int via = 0; via < std::max(1, vias.notaFiscal); ++via)
            EmitirDANFE(banco, pedido.chave, {.visualizar = false, .imprimir = true, .impressora = destino.impressora});
    } else {
        for (int via = 0; via < vias.outros; ++via)
            ImprimePedido(banco, pedido.codigo, false, destino);
    }
}

void imprimeBoletos(Banco& banco, const tve_Venda& pedido, const DestinoImpressao& destino)
{
    tBoletos boletos(banco);
    // Reserved, or two workstations could each register a boleto for one receivable.
    EmTransacao(banco, [&] {
        ReservaPedido(banco, pedido.codigo);
        boletos.GeraBoletosProcesso(pedido.pessoa.atBanco, pedido.codigo);
    });
    // Printed after the transaction, so that trouble at the printer doesn't undo boletos already
    // made.
    boletos.ImprimeBoletos(false, destino);
}

void imprimeCobranca(Banco& banco, const tve_Venda& pedido, const ViasDoFaturamento& vias,
                     const DestinoImpressao& destino)
{
    if (pedido.tipo == TipoPedido::bonificacao)
        return;
    if (BoletoImpedido(banco, pedido)) {
        MsgAtencao(ficaSemBoleto);
    } else if (pedido.pagtoBo) {
        // Each copy goes through the whole of `imprimeBoletos`, so from the second on
        // `GeraBoletosProcesso` meets an order that has its boletos. A setting of 0 still prints
        // one, unlike the carnê below.
        for (int via = 0; via < std::max(1, vias.boleto); ++via) {
            Aguarda(pausaEntreVias);
            imprimeBoletos(banco, pedido, destino);
        }
    } else if (pedido.pagtoCc && tConfig::EcfEmitirCarne()) {
        for (int via = 0; via < vias.carne; ++via) {
            Aguarda(pausaEntreVias);
            ImprimeCarneDaVenda(banco, pedido.codigo, false, destino);
        }
    }
}

} // namespace

bool FaturaPedido(Banco& banco, int venda)
{
    bool faturavel = false;
    EmTransacao(banco, [&] {
        ReservaPedido(banco, venda);
        const tve_Venda pedido = vnd_CarregaVenda(banco, venda);
        // An order already billed is accepted again, which lets a repeated run go on to its
        // missing NF-e.
        faturavel = pedido.posicao == PosicaoPedido::aberto || pedido.posicao == PosicaoPedido::faturado;
        if (!faturavel)
            return;
        // Written in the same transaction as the position, so an order can't be left billed
        // without the debt that it should have. An existing debt isn't written twice.
        if (CobraAoFaturar(pedido))
            GravaReceberSeFaltar(banco, pedido);
        banco.atualiza("at_pedido", {{"posicao", PosicaoPedido::faturado}, {"dtstatus", Agora()}},
                       {"codigo = $1", {venda}});
    });
    return faturavel;
}

void FaturaPedidos(Banco& banco, const QList<int>& vendas, Currency reducao, const AndamentoDoLote& andamento)
{
    Corrida(banco, vendas, reducao, andamento).executa();
}

void ImprimeFaturamento(Banco& banco, const QList<int>& vendas, const ViasDoFaturamento& vias)
{
    QList<PedidoDoLote> pedidos = LePedidosDoLote(banco, vendas);
    pedidos.removeIf([](const PedidoDoLote& pedido) { return pedido.posicao == PosicaoPedido::cancelado; });
    QList<PedidoDoLote> semNFe;
    // A bonus without its NF-e doesn't hold up the printing, and comes out as a plain order. A
    // single charged one stops everything before the first page.
    std::ranges::copy_if(pedidos, std::back_inserter(semNFe), [](const PedidoDoLote& pedido) {
        return pedido.tipo != TipoPedido::bonificacao && pedido.faltaNFe();
    });
    if (!semNFe.isEmpty()) {
        AbortaComMsg(
            RelacaoDePedidos("Há registro de Pedido Faturado sem Nota Fiscal vinculada.", semNFe)
            + "\n\nPara emiti-la use F7. Para imprimir só os demais, use F3 em cada um destes: ele sai desta lista, "
              "e o pedido em si não é apagado nem alterado.");
    }

    // Follows the order of the options below, as the chosen index is compared with these values.
    enum { geral, soPedidos, soCobranca };
    const auto opcao = EscolheOpcao(
        {.titulo = "Opções para Impressão",
         .opcoes = {"&1.Geral", "&2.Pedidos (NF)", tConfig::EcfEmitirCarne() ? "&3.Boletos/Carnês" : "&3.Boletos"},
         .padrao = geral});
    if (!opcao)
        AbortaComMsg("Opção inválida ou não informada.");
    const DestinoImpressao destino = EscolheImpressora();
    if (opcao->indice != soCobranca && std::ranges::any_of(pedidos, &PedidoDoLote::nfeAutorizada))
        AvisaAmbienteNFe();
    AvisosDoLote avisos;
    for (const PedidoDoLote& pedido : pedidos) {
        // The result is not used: a failure is kept among the messages, and the next order is
        // tried.
        avisos.acompanha(pedido, [&] {
            const StatusEmCurso status("Aguarde...");
            // By itself, so that what is said at the end is all that is missing.
            if (opcao->indice != soCobranca)
                Protege([&] { imprimeNotaOuPedido(banco, pedido, vias, destino); });
            if (opcao->indice != soPedidos)
                imprimeCobranca(banco, vnd_CarregaVenda(banco, pedido.codigo), vias, destino);
        });
        // A lost connection would fail the remaining orders too, so the run ends here. `retira`
        // moves this order's messages to the front, where they are told once.
        if (!banco.conectado()) {
            avisos.encerra({"A impressão parou neste pedido:\n\n" + avisos.retira(pedido)});
            throw Abortado();
        }
    }
    // Any kept message counts as something missing; with none, the empty text is dropped and
    // "Concluído." is told.
    avisos.encerra({avisos.vazio() ? "" : "Faltou imprimir documentos destes pedidos. Os demais foram impressos."});
}
