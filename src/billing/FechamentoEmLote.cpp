/*
 * Closes a list of billed orders one by one and reports at the end on those that stay open or
 * still lack something. An order held back by its invoice is set aside. Each of the others goes
 * through a transaction that closes it without a question or answers that a person must decide,
 * and then the closing form opens. Where an order ends up is kept as its code in one of three
 * lists, which are read from the database again for the final reports. A lost connection ends the
 * run at once.
 */
#include "billing/FechamentoEmLote.h"

#include "billing/AvisosDoLote.h"
#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/EmTransacao.h"
#include "core/Operador.h"
#include "core/ParteDaTransacao.h"
#include "core/Sessao.h"
#include "sales/Carga.h"
#include "sales/FormasPrevistas.h"
#include "sales/ProducaoDaVenda.h"
#include "sales/pedido/Carteira.h"
#include "sales/pedido/Fechamento.h"
#include "stock/Lancamento.h"

namespace {

/// A supervisor cancelled some of its instalments in the customer's statement; how those were paid, only a person
/// knows.
bool deveSoUmaParte(Banco& banco, const tve_Venda& pedido)
{
    if (!ParcelaCanceladaNoExtrato(banco, pedido.codigo))
        return false;
    Currency devido;
    for (const ReceberDoPedido& receber : RecebiveisDoPedido(banco, pedido.codigo))
        devido += receber.valor;
    // Owing nothing is not owing a part: for an order of 300.00, receivables of 200.00 give true,
    // and 0 or 300.00 give false.
    return devido > 0 && devido < pedido.total;
}

/// The species of the one payment row that closes the order; empty when a person must close it.
QString especieDoFechamento(Banco& banco, const tve_Venda& pedido)
{
    const QStringList especies = EspeciesPrevistas(pedido);
    if (pedido.tipo == TipoPedido::bonificacao || especies.size() != 1)
        return {};
    if (pedido.pagtoDn)
        return Especie::dinheiro;
    // The unregistered consumer counts as a debtor only where the order already has receivables.
    const bool alguemDeve =
        pedido.pessoa.codigo != consumidorSemCadastro || !RecebiveisDoPedido(banco, pedido.codigo).isEmpty();
    // Boleto and account orders both close under carteira. With no debtor, or with part of the
    // debt cancelled, a person must decide.
    return (pedido.pagtoBo || pedido.pagtoCc) && alguemDeve && !deveSoUmaParte(banco, pedido) ? Especie::carteira
                                                                                              : QString();
}

enum class Fechamento { Feito, Pulado, Manual };

/// Closes an order by itself where its payment leaves nothing to ask. One that changed since it was listed, or is no
/// longer billed, is passed over.
Fechamento fechaSozinho(Banco& banco, const PedidoDoLote& listado)
{
    const int venda = listado.codigo;
    const bool produz = ConfigLigada("Ecf_ProdAuto");
    if (produz)
        est_EsperaProdutos(banco, ProdutosDaVenda(vnd_CarregaVenda(banco, venda)));
    // The early returns before the species is known leave the order as passed over.
    auto fechamento = Fechamento::Pulado;
    EmTransacao(banco, [&] {
        // The reservation comes before the version check and the load, so that what is checked is
        // what gets closed. The order read above for its products predates the reservation and is
        // not used again.
        ReservaPedido(banco, venda);
        if (!Protege([&] { listado.versao.confere(banco); }))
            return;
        const tve_Venda pedido = vnd_CarregaVenda(banco, venda);
        if (pedido.posicao != PosicaoPedido::faturado)
            return;
        const QString especie = especieDoFechamento(banco, pedido);
        fechamento = especie.isEmpty() ? Fechamento::Manual : Fechamento::Feito;
        if (especie.isEmpty())
            return;
        // The difference goes into the payment row and is also passed by itself: a total of 100.00
        // with 0.01 of difference gives a row of 100.01.
        const Currency diferenca = DiferencaParaANota(banco, pedido);
        InserePagtoEspecies(banco, venda, {{especie, pedido.total + diferenca}}, diferenca);
        if (especie == Especie::carteira)
            GravaReceberSeFaltar(banco, pedido);
        if (produz) {
            est_TravaProdutos(banco, ProdutosDaVenda(pedido));
            // As in the closing form, a failure is shown and does not stop it.
            TentaNaTransacao(banco, [&] { ProduzOQueFalta(banco, pedido); });
        }
    });
    return fechamento;
}

/// False when the operator did not close it.
bool fechaNaTela(Banco& banco, int venda)
{
    const NaFilialDoPedido naFilial(banco, vnd_CarregaVenda(banco, venda).codFil);
    fecharPed(venda, true);
    // Whether the operator closed it is read back from the order's position, not taken from the
    // call.
    return LePedidoDoLote(banco, venda).posicao == PosicaoPedido::fechado;
}

} // namespace

void FechaPedidosEmLote(Banco& banco, const QList<PedidoDoLote>& pedidos)
{
    VerificaAcesso(direitoDeFecharPedidos);
    AvisosDoLote avisos;
    QList<int> retidos, pulados, fechados;
    for (const PedidoDoLote& pedido : pedidos) {
        bool retido = false;
        auto fechamento = Fechamento::Pulado;
        avisos.acompanha(pedido, [&] {
            const StatusEmCurso status("Aguarde...");
            // Read afresh, since the listed copy may have aged while earlier orders had their
            // turn.
            retido = LePedidoDoLote(banco, pedido.codigo).retidoPelaNota();
            if (!retido)
                fechamento = fechaSozinho(banco, pedido);
        });
        bool fechou = fechamento == Fechamento::Feito;
        // If the form throws, `fechou` stays false and the order is reported among those not
        // closed.
        if (fechamento == Fechamento::Manual)
            Protege([&] { fechou = fechaNaTela(banco, pedido.codigo); });
        // The final reports read the database, so without it the run stops here, and this order's
        // notices go into the message.
        if (!banco.conectado()) {
            avisos.encerra({"O fechamento parou neste pedido:\n\n" + avisos.retira(pedido)});
            throw Abortado();
        }
        (retido ? retidos : fechou ? fechados : pulados) << pedido.codigo;
    }
    const QList<PedidoDoLote> prontos = LePedidosDoLote(banco, fechados);
    QList<PedidoDoLote> semBoleto = prontos;
    semBoleto.removeIf([](const PedidoDoLote& pedido) { return !pedido.faltaBoleto; });
    avisos.encerra(
        RelacoesAlemDaNota(LePedidosDoLote(banco, retidos))
        << RelacaoDePedidos("Pedidos que não foram fechados neste lote:", LePedidosDoLote(banco, pulados), true)
        << RelacaoDeDebitosCancelados(prontos)
        << RelacaoDePedidos("Pedidos fechados sem boleto. Para gerá-lo use Ctrl+B em cada um:", semBoleto)
        << RelacoesSemNFe(prontos));
}
