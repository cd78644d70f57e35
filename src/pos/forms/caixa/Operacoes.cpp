#include "pos/forms/caixa/Operacoes.h"

#include "core/Dados.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/Telas.h"
#include "pos/Comandos.h"
#include "pos/Reinicio.h"
#include "pos/cliente/CompradorDaNota.h"
#include "pos/cliente/CondicoesDaVenda.h"
#include "pos/cliente/CreditoDoCliente.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/forms/caixa/FormDevolucVnd.h"
#include "pos/forms/caixa/FormFechamento.h"
#include "pos/forms/caixa/FormRecebimento.h"
#include "pos/forms/caixa/FormTransacoes.h"
#include "pos/forms/caixa/FormsDeCaixa.h"
#include "pos/forms/cliente/FormAvisoLimiteExcedido.h"
#include "pos/forms/cliente/FormPagtoDesc.h"
#include "pos/forms/cliente/FormPlanoVenda.h"
#include "pos/forms/pagamento/FormFormaPagto.h"
#include "pos/forms/pagamento/TelasDePagamento.h"
#include "pos/itens/Cancelamentos.h"
#include "pos/itens/RegistroDeItem.h"
#include "pos/pagamento/FechamentoVenda.h"
#include "pos/pagamento/PendenciasCentrais.h"
#include "pos/pagamento/Telas.h"
#include "till_state/Modo.h"
#include "till_state/RotinasCaixa.h"

namespace {

void exigeCaixaLivre(Caixa& caixa)
{
    ExigeCaixaAberto(caixa);
    ExigeCaixaOcioso(caixa);
}

template <class Form>
void operacaoDeCaixa(Pdv& pdv)
{
    ExigeCaixaOcioso(pdv.caixa);
    if (Form(pdv.caixa).exibe())
        ReiniciaPDV(pdv);
}

/// Backing out of a payment leaves the sale as it was, so its last item is shown again.
auto voltaAoUltimoItem(Caixa& caixa)
{
    return qScopeGuard([&caixa] { Protege([&] { MostraUltimoItem(caixa); }); });
}

void pagaVenda(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    const auto volta = voltaAoUltimoItem(caixa);
    MostraMensagemPDV(caixa, "AGUARDE, VERIFICANDO", "AS DISPONIBILIDADES PARA PAGAMENTO...");
    MostraMensagemPDV(caixa, "Pagamento");
    if (!TFormPlanoVenda(pdv).exibe())
        return;
    GravaCabecalhoProvisorio(pdv);
    MostraFormaPagto(pdv);
}

/// Not once a card has paid for part of it. After a closing that failed, the customer's money may lie in the drawer.
bool desisteDoRecebimento(const Caixa& caixa)
{
    if (caixa.pagamento.aprovadoTef)
        return false;
    const QString aviso = AvisoDoRecebimentoNaoSalvo(caixa);
    return aviso.isEmpty() || PerguntaDefNao(aviso + "Deseja desistir do recebimento?");
}

/// A receipt given up is forgotten, and one whose closing fails stays.
void pagaRecebimento(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    const auto mostraSeContinua = qScopeGuard([&caixa] {
        if (caixa.venda.modoRecebimento)
            Protege([&] { MostraMensagemPDV(caixa, "RECEBIMENTO EM ABERTO", "Tecle F7 para concluí-lo."); });
    });
    if (TFormFormaPagto(pdv).exibe())
        FinalizaVendaPDV(pdv);
    else if (desisteDoRecebimento(caixa))
        ReiniciaPDV(pdv);
}

/// For whoever has just closed the register, and would be the last to see that the server or the authority lacks some
/// of its sales.
void avisaDoQueFalta(Caixa& caixa)
{
    if (const QString aviso = AvisoDasVendasSoAqui(caixa); !aviso.isEmpty())
        MsgAtencao(aviso);
    if (const QString aviso = AvisoDasNotasPendentes(caixa); !aviso.isEmpty())
        MsgAtencao(aviso);
}

} // namespace

void FinalizaOperacao(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    if (caixa.venda.finalizando)
        return;
    ExigeCaixaAberto(caixa);
    if (caixa.venda.subtotal <= 0)
        AbortaComMsg("Não há itens para finalizar.");
    MarcaFinalizacaoVenda(caixa, true);
    const auto desmarca = qScopeGuard([&] { MarcaFinalizacaoVenda(caixa, false); });
    if (caixa.venda.modoRecebimento) {
        pagaRecebimento(pdv);
    } else if (caixa.venda.modoDevolucao) {
        ExigeServidor(caixa);
        if (TFormDevolucVnd(pdv).exibe())
            ReiniciaPDV(pdv);
    } else {
        pagaVenda(pdv);
    }
}

void FinalizaEmDinheiro(Pdv& pdv)
{
    const EstadoVenda& venda = pdv.caixa.venda;
    // A return pays the customer, and a receipt must keep its own.
    if (venda.modoDevolucao || venda.modoRecebimento || venda.subtotal <= 0)
        return FinalizaOperacao(pdv);
    // Whoever was to pay later would owe nothing, for cash that nobody gave. A restored sale knows its DAVs only by
    // their numbers.
    if (!venda.davPre.isEmpty() && PrazoAtual(pdv).condicao == CondicaoPagto::APrazo
        && !PerguntaDefNao("Esta venda foi combinada a prazo. Receber em dinheiro assim mesmo?"))
        return FinalizaOperacao(pdv);
    Caixa& caixa = pdv.caixa;
    const auto volta = voltaAoUltimoItem(caixa);
    AtualizaClienteDaVenda(caixa);
    if (!ClienteCadastrado(venda.cliente.codigo) && FaltaCompradorDaNota(caixa, DescAcresInicial(venda))
        && !TFormClienteVenda(caixa, CondicoesPropostas(pdv).comprador).exibe())
        return;
    ExigeCompradorDaNota(caixa, DescAcresInicial(venda));
    VendaRapidaEmDinheiro(pdv);
}

void InformaCliente(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    ExigeCaixaAberto(caixa);
    if (caixa.venda.modoRecebimento)
        ExigeCaixaOcioso(caixa);
    const int anterior = caixa.venda.cliente.codigo;
    if (!TFormClienteVenda(caixa, CondicoesPropostas(pdv).comprador).exibe())
        return;
    EsqueceTrazidoPor(pdv, anterior);
    if (caixa.venda.numero != 0)
        GravaCabecalhoProvisorio(pdv);
}

void AbreOuFechaCaixa(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    ExigeCaixaOcioso(caixa);
    const bool estavaAberto = StatusCaixaAberto(caixa);
    Protege([&] { estavaAberto ? operacaoDeCaixa<TFormFechamento>(pdv) : operacaoDeCaixa<TFormAbertura>(pdv); });
    if (caixa.ModoNFCe && !estavaAberto && StatusCaixaAberto(caixa))
        Protege([&] { pdv.NFCeCaixa.avisaDoVencimento(); });
    ExportaSemInterromper(caixa);
    if (estavaAberto && !StatusCaixaAberto(caixa))
        Protege([&] { avisaDoQueFalta(caixa); });
}

void SolicitaSuprimento(Pdv& pdv)
{
    ExigeCaixaAberto(pdv.caixa);
    operacaoDeCaixa<TFormSuprimento>(pdv);
}

void SolicitaSangria(Pdv& pdv)
{
    ExigeCaixaAberto(pdv.caixa);
    operacaoDeCaixa<TFormSangria>(pdv);
}

void SolicitaAberturaDaGaveta(Pdv& pdv)
{
    ExigeCaixaAberto(pdv.caixa);
    if (TFormAbrirGaveta(pdv.caixa).exibe() && !OperacaoEmAndamento(pdv.caixa))
        ReiniciaPDV(pdv);
}

void AlteraDataMovimento(Pdv& pdv)
{
    if (!pdv.caixa.config.AlterarDataMovto)
        AbortaComMsg("Este caixa não permite alterar a data do movimento.");
    ExigeCaixaOcioso(pdv.caixa);
    ExigeSupervisorDaOperacao(pdv.caixa, "ALTERAÇÃO DA DATA DO MOVIMENTO.");
    TFormDataMovto(pdv.caixa).exibe();
}

void TrocaOperador(Pdv& pdv)
{
    ExigeCaixaOcioso(pdv.caixa);
    if (TFormLogin().exibe())
        ReiniciaPDV(pdv);
}

void BloqueiaCaixa(Pdv& pdv)
{
    ExigeCaixaOcioso(pdv.caixa);
    MostraMensagemPDV(pdv.caixa, "CAIXA BLOQUEADO");
    TFormBloqueio().exibe();
    ReiniciaPDV(pdv);
}

void SolicitaDevolucao(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    exigeCaixaLivre(caixa);
    ExigeServidor(caixa);
    ExigeEcfParaOperacao(caixa);
    // The sale may be one that the server has not seen yet. Another that it refuses was told, and keeps no goods from
    // coming back.
    try {
        ExportaMovimento(caixa, true);
    } catch (const Abortado&) {
        if (!EstaOnLine())
            throw;
    }
    TFormDevolucVnd form(pdv);
    if (form.exibe()) {
        ReiniciaPDV(pdv);
    } else if (form.semCupom()) {
        // What comes back was sold by the table that was chosen for it.
        const int tabela = caixa.venda.tabelaPreco.codigo;
        ReiniciaPDV(pdv);
        DefineTabelaPrecoPDV(caixa, tabela);
        caixa.venda.modoDevolucao = true;
        MostraMensagemPDV(caixa, "DEVOLUÇÃO", "Lance os itens devolvidos e tecle F7.");
    }
}

void RecebeTitulos(Pdv& pdv)
{
    exigeCaixaLivre(pdv.caixa);
    ExigeServidor(pdv.caixa);
    ExigeEcfParaOperacao(pdv.caixa);
    {
        // The instalments of a receipt left in doubt are to be received again, and must not be missing as paid.
        const SemEsperarTravas semEsperar(pdv.caixa.banco);
        AcertaPendenciasCentrais(pdv.caixa);
    }
    if (TFormRecebimento(pdv).exibe())
        FinalizaOperacao(pdv);
}

void MostraTransacoes(Pdv& pdv)
{
    ExigeCaixaOcioso(pdv.caixa);
    TFormTransacoes(pdv).exibe();
}

void RegistraTelasDoCaixa()
{
    RegistraTela<TelaAvisoLimiteExcedido>([](const auto& aviso) { TFormAvisoLimiteExcedido(aviso.motivo).exibe(); });
    RegistraTela<TelaDescontoDoPagamento>(
        [](const auto& pedido) { TFormPagtoDesc(pedido.pdv, pedido.acrescimo).exibe(); });
}
