/*
 * Carries out what can be done with sales orders: closing, cancelling, changing their nature or
 * delivery status, printing and exporting. Cancelling and changing the nature ask their questions
 * and take the supervisor's release before the transaction opens, then reserve the order and read
 * it again, since another workstation may have changed it meanwhile. A refusal leaves through
 * `AbortaComMsg` or an exception, so the code after it runs only when the operation may go on. The
 * helpers work out what to ask and warn of, while `gravaCancelamento` and `marca` do the writing.
 */
#include "billing/AcoesDoPedido.h"

#include "billing/PedidosEmLote.h"
#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/EmTransacao.h"
#include "core/FtpSuporte.h"
#include "core/Motivo.h"
#include "core/Sessao.h"
#include "finance/Financ.h"
#include "finance/boleto/Boletos.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "sales/Cancelamento.h"
#include "sales/Carga.h"
#include "sales/Devolucao.h"
#include "sales/StatusDeEntrega.h"
#include "sales/pedido/Carteira.h"
#include "sales/pedido/Fechamento.h"
#include "sales/pedido/Impressos.h"
#include "sales_list/RelatoriosDaLista.h"
#include "stock/Lancamento.h"

namespace {

// A 0 from the release dialog means that no supervisor was given, and ends the operation. Callers
// therefore get a non-zero code, which a cancellation hands on to `CancelaVenda`.
int exigeSupervisor(const QString& operacao, int numero)
{
    const int supervisor = SolicitaLiberacaoSupervisor(operacao + ComZeros(4, numero) + ".");
    if (supervisor == 0)
        AbortaComMsg("Operação abortada.\nSupervisor não informado.");
    return supervisor;
}

// A "no" leaves by `Abortado`, so callers have no result to test and simply go on after a "yes".
void confirma(const QString& pergunta)
{
    if (!PerguntaSimNao(pergunta))
        throw Abortado();
}

/// Of several orders, which the question counts.
void confirma(const QString& pergunta, qsizetype pedidos)
{
    if (!PerguntaSimNao(pergunta + "\nQt. Pedidos: " + QString::number(pedidos), pedidos))
        throw Abortado();
}

// A cancellation calls it twice: before the questions, to refuse early, and again once the order
// is reserved, in case another workstation cancelled it in between.
tve_Venda carregaNaoCancelado(Banco& banco, int venda)
{
    const tve_Venda pedido = vnd_CarregaVenda(banco, venda);
    if (pedido.posicao == PosicaoPedido::cancelado)
        AbortaComMsg("Registro já cancelado.");
    return pedido;
}

/// The supervisor who released it; 0 for an order with no position, which needs none.
int liberaCancelamento(const tve_Venda& pedido)
{
    using namespace PosicaoPedido;
    // Cancelled orders were refused by `carregaNaoCancelado` before this point, so what falls
    // through to the plain confirmation is an order with none of these positions.
    if (QStringList{fechado, faturado, externo, aberto}.contains(pedido.posicao))
        return exigeSupervisor("Cancelamento de Pedido de Venda n° ", pedido.codOff);
    confirma("Confirma o cancelamento do Pedido?\nObs.: A operação não poderá ser desfeita.\nPedido nº "
             + QString::number(pedido.codOff));
    return 0;
}

// Must run within the transaction that `CancelaPedido` opens: it can throw midway, when some
// returns are already cancelled, and those changes have to be taken back with the rest.
ValoresAEstornar gravaCancelamento(Banco& banco, int venda, int supervisor, const Motivo& motivo)
{
    // Reserved first and read afterwards, so that the check for an earlier cancellation works on
    // the order as it now stands.
    ReservaPedido(banco, venda);
    const tve_Venda pedido = carregaNaoCancelado(banco, venda);
    // All at once, before the returns lock some of them.
    QList<int> produtos;
    for (const tve_Itens& item : pedido.itens)
        produtos << item.codProd;
    TravaCartoesEProdutos(banco, venda, produtos);

    // Read while the returns still stand, as the loop below cancels them. It is kept apart until
    // `CancelaVenda` has produced the values that it belongs to.
    const Currency reembolsado = ReembolsoJaRecebido(banco, venda);
    for (const Linha& devolucao :
         banco.AbreSQL("SELECT codigo FROM devoluc WHERE nvenda = $1 AND posicao = 'F' ORDER BY codigo", {venda})) {
        const int codigo = devolucao["codigo"].inteiro();
        // Checked return by return, in order of code. With returns 5 and 8, a spent credit on 8
        // stops the operation after 5 was already undone, and the transaction must restore 5.
        if (CreditoDaDevolucaoUsado(banco, codigo)) {
            throw Erro("O crédito de uma devolução deste pedido já foi utilizado, e ele não pode ser cancelado. "
                       "O que ainda não voltou, receba no caixa, em "
                       + Caminho::devolucao + ", com 0 em \"Caixa\".");
        }
        CancelaDevolucao(banco, codigo);
    }
    ValoresAEstornar valores = CancelaVenda(banco, venda, supervisor, {});
    valores.reembolsado = reembolsado;
    const QString referencia = ReferenciaDoPedido(pedido.codOff);
    // Reaches just the credits in position 'AB' that carry this order's reference. What was
    // already used of them is added up below.
    banco.atualiza("credito",
                   {{"posicao", PosicaoFinanc::cancelada}, {"dtstatus", Agora()}, {"coduser", CodUsuarioLogado()}},
                   {"processo = $1 AND posicao = 'AB'", {referencia}});
    // `valor - valorab` is the part of a credit that is no longer open: one of 50.00 with 20.00
    // open adds 30.00. The sum takes credits in any position, so it still counts those that the
    // update above has just cancelled, whose amounts it left alone.
    valores.trocoUsado =
        banco.escalar("SELECT sum(valor - valorab) FROM credito WHERE processo = $1", {referencia}).valor();
    GravaMotivo(banco, motivo);
    // A last look at what was written, made while the transaction can still be undone.
    if (!ChecaVendaCancelada(banco, venda))
        throw Erro("Ocorreu um erro ao validar o cancelamento da venda.");
    return valores;
}

/// What changing an order's nature does besides, and what it leaves as it was.
struct EfeitosDaNatureza {
    // Set when an order that can still be billed is to be a bonus and has receivables.
    // `AlteraNatureza` then asks for a supervisor and cancels them.
    bool cancelaDebito = false;
    Currency recebido; ///< What the customer has paid for goods that become a gift.
    // Warnings put before the question. Having any switches it to `PerguntaDefNao` and keeps back
    // the notice of a missing NF-e at the end.
    QStringList ressalvas;

    // Compares the warnings too, which is how `AlteraNatureza` notices that the order changed
    // between the question and the transaction.
    bool operator==(const EfeitosDaNatureza&) const = default;
};

/// Whether its invoice gives the goods away; its items say so, as its title can be typed.
bool notaDeBonificacao(Banco& banco, int nota)
{
    // One item with either CFOP is enough, so an invoice that mixes sold and given goods counts as
    // a bonus.
    return banco.linha("SELECT 1 FROM fc_nfi WHERE codigo = $1 AND cfop IN (5910, 6910) LIMIT 1", {nota}).has_value();
}

/// What a closed order brought in. An open instalment isn't paid yet, but a cheque is in the drawer.
Currency recebidoPelo(Banco& banco, int venda, const QList<ReceberDoPedido>& recebiveis)
{
    // The part on account is taken out of the recorded payments, as it is a promise and not yet
    // money. With a down payment of 20, 30 in cash and 50 on account, this starts at 20 + 80 - 50
    // = 50.
    const ValoresPorEspecie pago = PagamentoGravado(banco, venda);
    Currency recebido = banco.escalar("SELECT entrada FROM at_pedido WHERE codigo = $1", {venda}).valor()
        + std::accumulate(pago.begin(), pago.end(), Currency()) - pago[Especie::carteira];
    for (const ReceberDoPedido& receber : recebiveis) {
        // Of an on-account receivable only the settled part counts: an instalment of 50 with 35
        // still open adds 15.
        if (receber.emCarteira())
            recebido += receber.valor - receber.valorAb;
    }
    // What was already refunded is taken off, and the result stops at zero: 65 received against 80
    // refunded gives 0, not -15.
    return std::max<Currency>(0, recebido - ReembolsoJaRecebido(banco, venda));
}

// Writes nothing, as it runs twice: once to word the question and once within the transaction,
// where a different result means that the order has changed.
EfeitosDaNatureza efeitosDaNatureza(Banco& banco, int venda, const QString& natureza)
{
    const PedidoDoLote pedido = LePedidoDoLote(banco, venda);
    const QList<ReceberDoPedido> recebiveis = RecebiveisDoPedido(banco, venda);
    const bool bonus = natureza == TipoPedido::bonificacao, fechado = pedido.posicao == PosicaoPedido::fechado;
    EfeitosDaNatureza efeitos{.cancelaDebito = bonus && pedido.faturavel() && !recebiveis.isEmpty()};
    // There is nothing to warn of for a cancelled order, or when the change doesn't cross between
    // bonus and charged: from Faturamento to Outros both sides are false. `cancelaDebito` is
    // already set here, so an order that is a bonus already can still lose receivables left on it.
    if (pedido.posicao == PosicaoPedido::cancelado || bonus == (pedido.tipo == TipoPedido::bonificacao))
        return efeitos;
    // A closed former bonus with neither receivables nor payments was never charged, and a change
    // of letter starts no charge.
    if (fechado && !bonus && recebiveis.isEmpty() && PagamentoGravado(banco, venda).isEmpty())
        efeitos.ressalvas << "O pedido já foi fechado: isto não o cobra. Cancele-o (F3) e lance-o de novo.";
    if (fechado && bonus)
        efeitos.recebido = recebidoPelo(banco, venda, recebiveis);
    if (efeitos.recebido > 0)
        efeitos.ressalvas << "Os R$ " + CurrToStr2(efeitos.recebido) + " já recebidos não serão devolvidos.";
    if (fechado && bonus && std::ranges::any_of(recebiveis, &ReceberDoPedido::aberto))
        efeitos.ressalvas << "O débito do cliente continua.";
    // The invoice is compared with the nature now wanted, not with the order's old one. An order
    // whose invoice already agrees with the new nature gets no warning.
    if (pedido.nota != 0 && notaDeBonificacao(banco, pedido.nota) != bonus) {
        efeitos.ressalvas << QString("A NF-e nº %1 continua como %2: cancele-a antes, em %3 (F8).")
                                 .arg(pedido.numeroNota)
                                 .arg(bonus ? "Venda" : "Bonificação", Caminho::notasFiscais);
    }
    return efeitos;
}

// The cancelled receivables are told within the question itself and don't count as a warning, so
// they alone still lead to the ordinary question.
void confirmaNatureza(const EfeitosDaNatureza& efeitos)
{
    const QString pergunta = QString("Confirma alteração da natureza do pedido?")
        + (efeitos.cancelaDebito ? "\nObs.: Os documentos a receber do pedido serão cancelados." : "");
    if (efeitos.ressalvas.isEmpty())
        confirma(pergunta);
    else if (!PerguntaDefNao(efeitos.ressalvas.join(u'\n') + "\n" + pergunta))
        throw Abortado();
}

/// Whether a closed order's open instalments are to have boletos: it was agreed by boleto, or had some.
bool devolveBoletos(Banco& banco, int venda)
{
    const tve_Venda pedido = vnd_CarregaVenda(banco, venda);
    // An order agreed by boleto qualifies unless something bars it, and one agreed otherwise only
    // if it had a boleto before. A bonus never does, as it isn't charged.
    return pedido.posicao == PosicaoPedido::fechado && pedido.tipo != TipoPedido::bonificacao
        && (pedido.pagtoBo ? !BoletoImpedido(banco, pedido) : TeveBoleto(banco, venda));
}

/// Billing takes every order that the list shows.
const QString faturamentoSoDeste = "pesquise só este pedido (Filtro \"Nº Pedido\") e use F4, Faturamento";

/// That billing will charge an open order; empty for any other.
QString fatureAntes(const tve_Venda& pedido)
{
    return pedido.posicao == PosicaoPedido::aberto && pedido.tipo != TipoPedido::bonificacao
        ? "\nFature-o antes: " + faturamentoSoDeste + "."
        : QString();
}

/// How a billed order on account still gets boletos, which its closing offers only with a debt to be written. Where
/// that was cancelled, the closing asks whether to charge it again.
QString boletoNoFechamento(Banco& banco, const tve_Venda& pedido)
{
    if (!pedido.pagtoCc || pedido.posicao != PosicaoPedido::faturado || NaturezasSemBoleto().contains(pedido.tipo))
        return {};
    const QList<ReceberDoPedido> recebiveis = RecebiveisDoPedido(banco, pedido.codigo);
    // The advice below may tell the person to cancel the debt, so none is given once any
    // receivable has had a settlement.
    if (std::ranges::any_of(recebiveis, &ReceberDoPedido::teveBaixa))
        return {};
    // The steps follow the debt. With receivables, they are to be cancelled first and the closing
    // answered with Sim; with a debt cancelled earlier, only the Sim is needed; with neither,
    // closing the order is enough.
    const bool pergunta = !recebiveis.isEmpty() || DebitoCanceladoNoExtrato(banco, pedido.codigo);
    return QString("\nPara ter boleto, ")
        + (recebiveis.isEmpty() ? "" : "cancele o débito no extrato do cliente (F3), ") + "feche o pedido (F8)"
        + (pergunta ? ", responda Sim" : "") + " e marque \"Emitir Boleto(s)\".";
}

/// Why an order has none, or what gives it some; empty for one that has nothing to do with boletos.
QString porqueSemBoleto(Banco& banco, const tve_Venda& pedido)
{
    // The bar is tested first because it holds for any form of payment. After it, an order agreed
    // by boleto needs billing, while another can get boletos only through its closing.
    if (BoletoImpedido(banco, pedido))
        return '\n' + ficaSemBoleto;
    return pedido.pagtoBo ? fatureAntes(pedido) : boletoNoFechamento(banco, pedido);
}

/// Writes a letter in the orders, as a change of the logged user's.
void marca(Banco& banco, const QList<int>& vendas, const QString& coluna, const QString& letra)
{
    // `coluna` is used as a column name, so callers pass a fixed one: "entrega" or "tipo".
    // `AlteraNatureza` calls this inside its own transaction, so `EmTransacao` has to bear being
    // nested.
    EmTransacao(banco, [&] {
        banco.atualiza("at_pedido", {{coluna, letra}, {"dtstatus", Agora()}, {"coduser", CodUsuarioLogado()}},
                       {"codigo = ANY ($1)", {vendas}});
    });
}

} // namespace

void AbreFechamentoDoPedido(Banco& banco, int venda)
{
    const tve_Venda pedido = vnd_CarregaVenda(banco, venda);
    if (pedido.posicao == PosicaoPedido::externo)
        AbortaComMsg("Não é possível fechar um chamado externo. \n"
                     "Confirme-o antes: F6, F7 e \"Confirmar o Pedido Externo para Venda\".");
    if (ConfigLigada("AtTravarSemRomaneio") && !PedidoEmRomaneio(banco, venda))
        AbortaComMsg("Não permitido pedido sem vinculo de romaneio");
    {
        // The braces confine the order's store to the closing form, so the notice below already
        // runs outside it.
        const NaFilialDoPedido naFilial(banco, pedido.codFil);
        fecharPed(venda, true);
    }
    // `pedido` was read before the form opened, so this picks the orders that were not closed
    // until now. If the form was left without closing it, `AvisaFechadosSemNFe` reads the order
    // again and drops it.
    if (pedido.posicao != PosicaoPedido::fechado)
        AvisaFechadosSemNFe(banco, {venda});
}

void AvisaFechadosSemNFe(Banco& banco, const QList<int>& vendas)
{
    if (vendas.isEmpty())
        return;
    QList<PedidoDoLote> fechados = LePedidosDoLote(banco, vendas);
    fechados.removeIf([](const PedidoDoLote& pedido) { return pedido.posicao != PosicaoPedido::fechado; });
    QStringList relacoes = RelacoesSemNFe(fechados);
    // Empty texts are removed first, so that no message box appears when nothing is lacking.
    relacoes.removeAll(QString());
    if (!relacoes.isEmpty())
        MsgAtencao(relacoes.join("\n\n"));
}

// All that needs an answer, the NF-e, the release and the reason, is settled before the
// transaction, so the order isn't held reserved while a dialog waits. The amounts to give back are
// told after it, once the cancellation stands.
void CancelaPedido(Banco& banco, int venda)
{
    const tve_Venda pedido = carregaNaoCancelado(banco, venda);
    const NaFilialDoPedido naFilial(banco, pedido.codFil);
    ConfirmaCancelamentoApesarDaNfe(banco, venda);
    const int supervisor = liberaCancelamento(pedido);
    const Motivo motivo = SolicitaMotivo(pedido.codOff, "AT_PEDIDO");

    ValoresAEstornar valores;
    EmTransacao(banco, [&] {
        const StatusEmCurso status("Aguarde...");
        valores = gravaCancelamento(banco, venda, supervisor, motivo);
    });
    AvisaValoresAEstornar(DocumentoDaVenda(banco, venda), valores);
}

// Returning at all is the permission. An invoice or an external position refuses outright, whereas
// a closed order needs a supervisor only if the configuration says so.
void LiberaTrocaDeClienteOuVendedor(Banco& banco, int venda)
{
    const PedidoDoLote pedido = LePedidoDoLote(banco, venda);
    if (pedido.nota != 0)
        AbortaComMsg("Não é possível realizar a alteração do registro.\nExiste uma Nota Fiscal vinculada ao pedido.");
    if (pedido.posicao == PosicaoPedido::externo)
        AbortaComMsg("Não é possível realizar a alteração em pedidos EXTERNOS.\nAbra o pedido com F6 e altere-o lá.");
    if (pedido.posicao == PosicaoPedido::fechado && tConfig::AtAlterVendPedFechadoSup())
        exigeSupervisor("Alteração de Cliente/Vendedor em pedido n° ", pedido.numero);
}

void AtualizaStatusDeEntrega(Banco& banco, const QList<int>& vendas, const QString& atual)
{
    using namespace StatusDeEntrega;
    // Must stay in the order of the options below, because the chosen index picks the letter: the
    // third option has index 2 and gives `efetuada`. An unknown `atual` makes `indexOf` return -1,
    // and the first option is proposed.
    const QStringList letras{naoEntregar, aEntregar, efetuada, emTransito};
    const auto opcao = EscolheOpcao({.titulo = "Status da Entrega",
                                     .opcoes = {"&1.Não Entregar", "&2.Aguardando", "&3.Efetuado", "&4.Em Trânsito"},
                                     .padrao = std::max(0, int(letras.indexOf(atual)))});
    if (!opcao)
        AbortaComMsg("Solicitação abortada.");
    confirma("Confirma atualização do status de entrega?", vendas.size());
    const StatusEmCurso status("Aguarde, processando...");
    marca(banco, vendas, "entrega", letras[opcao->indice]);
}

void AlteraNatureza(Banco& banco, int venda, const QString& atual)
{
    // Runs parallel to the options, as in `AtualizaStatusDeEntrega`; a new nature needs an entry
    // at the same place in both lists.
    const QStringList letras{TipoPedido::faturamento, TipoPedido::bonificacao, TipoPedido::outros};
    const auto opcao = EscolheOpcao({.titulo = "Alteração da Natureza do Pedido",
                                     .opcoes = {"&1.Faturamento", "&2.Bonificação", "&3.Outros"},
                                     .padrao = std::max(0, int(letras.indexOf(atual)))});
    if (!opcao)
        AbortaComMsg("Solicitação abortada pelo usuário.");
    const QString natureza = letras[opcao->indice];
    const EfeitosDaNatureza efeitos = efeitosDaNatureza(banco, venda, natureza);
    confirmaNatureza(efeitos);
    // Giving up a debt and giving away money received are released separately, each with its own
    // text, and both before the order is reserved.
    if (efeitos.cancelaDebito)
        exigeSupervisor("Cancelamento de Débito do Pedido de Venda n° ", LePedidoDoLote(banco, venda).numero);
    if (efeitos.recebido > 0) {
        exigeSupervisor("Bonificação de R$ " + CurrToStr2(efeitos.recebido) + " já recebidos do Pedido de Venda n° ",
                        LePedidoDoLote(banco, venda).numero);
    }
    EmTransacao(banco, [&] {
        ReservaPedido(banco, venda);
        // Worked out again now that the order is reserved. If another 15.00 came in after the
        // question, `recebido` differs and nothing is written, since the person and the supervisor
        // agreed to other figures.
        if (efeitosDaNatureza(banco, venda, natureza) != efeitos)
            throw Erro("O Pedido foi alterado em outra estação.\nRefaça a operação.");
        if (efeitos.cancelaDebito)
            CancelaReceberPedido(banco, venda, "pedido alterado para bonificação");
        marca(banco, {venda}, "tipo", natureza);
        AvancaVersao(banco, TipoDeDocumento::Pedido, {venda});
    });
    Alo("Concluído.");
    // Skipped after any warning, so that an order which the person was told to cancel and enter
    // again isn't also reported as lacking its NF-e.
    if (natureza == TipoPedido::faturamento && efeitos.ressalvas.isEmpty())
        AvisaFechadosSemNFe(banco, {venda});
}

void ReajustaDataDeEntrega(Banco& banco, int venda, QDate data)
{
    // Today is still accepted. A null date sorts before every valid one in Qt, so it is refused
    // here too.
    if (data < Hoje())
        AbortaComMsg("Data de reajuste não pode ser menor que data atual.");
    EmTransacao(banco, [&] {
        ReservaPedido(banco, venda);
        banco.atualiza("at_pedido", {{"dtentrega", data}}, {"codigo = $1", {venda}});
        AvancaVersao(banco, TipoDeDocumento::Pedido, {venda});
    });
}

QList<t_etiq_RegistrosPre> EtiquetasDoPedido(Banco& banco, int venda)
{
    QList<t_etiq_RegistrosPre> registros;
    // `trunc` drops the fraction where a bare cast would round: a line of 2.7 units asks for 2
    // labels, not 3.
    for (const Linha& item : banco.AbreSQL(R"(
        SELECT r.codigo, e.nome, trunc(r.quant)::integer AS quant, r.grade, r.cor
        FROM linhas_da_venda($1) r JOIN estoque e ON e.codigo = r.codigo ORDER BY r.chavepri)",
                                           {venda})) {
        etiq_AdicionaRegistroPre(registros,
                                 {.codigo = item["codigo"].inteiro(),
                                  .quant = item["quant"].inteiro(),
                                  .nome = item["nome"].texto(),
                                  .grade = item["grade"].inteiro(),
                                  .cor = item["cor"].inteiro()});
    }
    return registros;
}

DestinoImpressao EscolheImpressora()
{
    const QStringList instaladas = ImpressorasInstaladas();
    const auto opcao = EscolheOpcao({.titulo = "Impressora", .opcoes = QStringList{"Impressora padrão"} + instaladas});
    if (!opcao)
        AbortaComMsg("Abortado.");
    // Index 0 is the default printer, passed on as an empty name, so the installed ones start at
    // 1: index 3 is `instaladas[2]`.
    return {.impressora = opcao->indice == 0 ? QString() : instaladas[opcao->indice - 1]};
}

void ImprimePedidosListados(Banco& banco, const QList<int>& vendas)
{
    confirma("Confirma emissão dos pedidos listados?\nObs.: Será impresso diretamente na Impressora, sem visualização.",
             vendas.size());
    // Asked once, before the loop, so that giving up here leaves nothing printed.
    const DestinoImpressao destino = EscolheImpressora();
    for (const int venda : vendas)
        ImprimePedido(banco, venda, false, destino);
}

// `completos` is false only when boletos were due and making them failed. Those that stand are
// shown even then. With none standing, the operation ends without a further message after a
// failure, which was already shown, and otherwise tells why there is none.
void ImprimeBoletosDoPedido(Banco& banco, int venda)
{
    // A failure is shown, and keeps none of those that stand from being printed.
    const bool completos = !devolveBoletos(banco, venda) || Protege([&] {
        EmTransacao(banco, [&] {
            ReservaPedido(banco, venda);
            tBoletos(banco).GeraBoletosQueFaltam(venda);
        });
    });
    // Takes the boletos that still stand on the order's sale titles, in order of instalment, so
    // that they come out in the order's own sequence.
    const Resultado boletos = banco.AbreSQL(R"(
        SELECT b.nossonum, b.banco FROM receber r JOIN recbo b ON b.codrec = r.codigo
        WHERE r.processo = $1 AND titulo_de_venda(r) AND r.posicao <> 'CA' AND b.posicao <> 'C'
        ORDER BY r.parcela, r.codigo, b.nossonum)",
                                            {venda});
    if (boletos.vazio() && !completos)
        throw Abortado();
    if (boletos.vazio()) {
        AbortaComMsg(
            "Não existem boletos emitido para esse pedido." + porqueSemBoleto(banco, vnd_CarregaVenda(banco, venda))
            + (LePedidoDoLote(banco, venda).faltaBoleto ? "\nPara gerá-los, " + faturamentoSoDeste + ", Ctrl+P."
                                                        : QString()));
    }
    for (const Linha& boleto : boletos)
        tBoletos(banco).ReimprimeBoleto(boleto["nossonum"].texto(), boleto["banco"].inteiro());
}

void VisualizaCarneDoPedido(Banco& banco, int venda)
{
    const QList<ParcelaCarne> parcelas = ParcelasDoCarne(banco, venda);
    if (parcelas.isEmpty()) {
        const tve_Venda pedido = vnd_CarregaVenda(banco, venda);
        // The advice to bill the order first goes just to one on account, whose receivables
        // billing can write.
        AbortaComMsg("Registro de débito para o pedido selecionado não encontrado."
                     + (pedido.pagtoCc ? fatureAntes(pedido) : QString()));
    }
    ImprimeCarne(parcelas, true);
}

void ExportaPedido(Banco& banco, int numero)
{
    // The digits of this setting choose the destination folder, so their absence is refused before
    // any file is written.
    const QString destinatario = soNumero(LerConfig("QuorCgcOrigem"));
    if (destinatario.isEmpty())
        AbortaComMsg("Não foi encontrada configuração do CNPJ de integração do FTP.\nPor favor contacte o suporte.");
    // The store's CNPJ digits and the order number keep the files of different stores and orders
    // apart: order 57 ends in "_57.REQ".
    const QString arquivo =
        PastaTemp() + "pedatacado" + soNumero(PegaFilialAtual().cnpj) + "_" + QString::number(numero) + ".REQ";
    if (GravaArquivoPedidoREQ(banco, arquivo, numero) == 0)
        AbortaComMsg("O pedido não tem itens a exportar.");

    MsgStatus("Aguarde...");
    // `&&` sends only over a connection that was made. The result is kept until the connection is
    // closed and the status cleared, so a failed sending goes through both steps before its
    // message.
    const bool enviado = ConectaFTP() && EnviaArquivosFTP({arquivo}, PastaFTPCliente(destinatario));
    DesconectaFTP();
    MsgStatus({});
    if (!enviado)
        AbortaComMsg("Falha ao enviar o arquivo.\nVerifique a conexão com a internet e tente novamente.");
    Alo("Itens do pedido enviado com sucesso!");
}
