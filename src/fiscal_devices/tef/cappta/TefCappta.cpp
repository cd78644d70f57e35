#include "fiscal_devices/tef/cappta/TefCappta.h"

#include "core/Operador.h"
#include "fiscal_devices/ecf/TextoEcf.h"
#include "fiscal_devices/tef/cappta/IteracaoCappta.h"
#include "till_state/RotinasCaixa.h"

namespace {

constexpr int pagamentosPorSessao = 9;

QString FormataControleCappta(QString controle)
{
    return controle.replace(' ', '0');
}

} // namespace

TefCappta::TefCappta(Caixa& caixa, Conector conecta, DialogosTef& dialogos)
    : ClienteTef(caixa)
    , m_conecta(std::move(conecta))
    , m_dialogos(dialogos)
{
}

bool TefCappta::estorna(const PedidoEstorno& pedido)
{
    if (pedido.senha.isEmpty()) {
        MsgAtencao("A senha administrativa não pode ser vazia.");
        return false;
    }
    if (!preparaOutraOperacao())
        return false;
    MostraMensagemPDV(m_caixa, "Estorno de TEF emitido...");
    if (const int erro = m_cliente->estorna(pedido.senha, FormataControleCappta(pedido.controle))) {
        MsgAtencao(QString("Não foi possível estorna o cartão! Erro: %1").arg(erro));
        return false;
    }
    if (!concluiOutraOperacao())
        MsgAtencao("O estorno não foi efetuado.");
    return true;
}

bool TefCappta::reimprime(const std::optional<QString>& controle, ViaTef via)
{
    if (!preparaOutraOperacao())
        return false;
    MostraMensagemPDV(m_caixa, "Reimpressão de Comprovante TEF...");
    const int erro =
        controle ? m_cliente->reimprime(FormataControleCappta(*controle), via) : m_cliente->reimprimeUltimo(via);
    if (erro != 0) {
        MsgAtencao(QString("Não foi possível reimprimir o cupom! Erro: %1").arg(erro));
        return false;
    }
    concluiOutraOperacao();
    return true;
}

bool TefCappta::pedeLancamentoManual()
{
    const QString ateReiniciar = "Até reiniciar o programa, os cartões serão digitados, sem passar pelo TEF.";
    MostraMensagemPDV(m_caixa, "ACESSANDO O TEF CAPPTA...");
    if (m_caixa.pagamento.TefManual)
        MostraMensagemPDV(m_caixa, "TEF Desabilitado.", "O lançamento do cartão será manual.");
    else if (m_indisponivel || !conecta(ateReiniciar))
        MostraMensagemPDV(m_caixa, "Provedor do TEF indisponível!", "Operando no lançamento manual.");
    else
        return false;
    return true;
}

bool TefCappta::transacionaCartao(Currency valor)
{
    MostraMensagemPDV(m_caixa, "Informações de pagamento");
    const auto forma = m_dialogos.formaPagto(valor);
    std::optional<ParcelamentoTef> parcelamento = ParcelamentoTef();
    if (forma && forma->credito) {
        MostraMensagemPDV(m_caixa, "Informações de parcelamento");
        parcelamento = m_dialogos.parcelamento();
    }
    MostraMensagemPDV(m_caixa, {});
    if (!forma || !parcelamento || !conecta())
        return false;

    std::optional<int>& sessao = m_caixa.pagamento.SessaoCapptaPendente;
    if (!sessao) {
        sessao = m_cliente->abreSessao(pagamentosPorSessao);
        LimpaViasCappta();
    }
    const bool aprovado = EfetuaPagamentoCappta(*forma, *parcelamento);
    // A session with nothing in it is not left for the next sale to find.
    if (sessao && !pendente()) {
        m_cliente->desfazPagamentos();
        sessao.reset();
    }
    return aprovado;
}

bool TefCappta::EfetuaPagamentoCappta(const FormaPagtoTef& forma, const ParcelamentoTef& parcelamento)
{
    MostraMensagemPDV(m_caixa, "Processando pagamento");
    if (forma.credito ? m_cliente->pagaCredito(forma.valor, parcelamento) : m_cliente->pagaDebito(forma.valor)) {
        MostraMensagemPDV(m_caixa, "Erro ao processar pagamento");
        return false;
    }
    const FimCappta fim = IteraCappta(m_caixa, *m_cliente, m_dialogos);
    if (fim.abandonada)
        desfazTudo();
    if (!fim.aprovada)
        return false;
    registraCartao(forma.valor,
                   tParcelasCt{
                       .administradora = LocalizaAdmcPorBandeira(m_caixa.dmECF, fim.aprovada->bandeira),
                       .parcelas = parcelamento.parcelas,
                       .nomeAdministradora = fim.aprovada->nomeDaBandeira,
                       .autorizacao = NumeroDaAutorizacao(fim.aprovada->autorizacao),
                       .valor = forma.valor,
                   });
    GuardaViaCappta(*fim.aprovada);
    MostraMensagemPDV(m_caixa, {});
    return true;
}

bool TefCappta::enviaDesfecho(bool confirmar)
{
    m_caixa.pagamento.SessaoCapptaPendente.reset();
    if (!confirmar)
        LimpaViasCappta();
    if (!conecta())
        return false;
    MostraMensagemPDV(m_caixa, confirmar ? "Confirmando transação TEF!" : "Cancelando transação TEF!");
    if ((confirmar ? m_cliente->confirmaPagamentos() : m_cliente->desfazPagamentos()) != 0)
        return false;
    // The server wants a new connection after an undo.
    if (!confirmar)
        m_cliente.reset();
    MostraMensagemPDV(m_caixa, confirmar ? "Transação Confirmada!" : "Transação Cancelada!");
    return true;
}

void TefCappta::aposGravacao()
{
    confirma();
    if (m_caixa.ecf.EcfDesligado)
        ImprimeComprovanteDebito();
}

bool TefCappta::imprimeVias(const QString& /*seDesistir*/)
{
    if (!ImprimeViaCappta(m_viasCliente + m_viasLoja))
        MsgAtencao("Falha na emissão do comprovante TEF.\nVerifique a impressora fiscal e use a reimpressão.");
    LimpaViasCappta();
    return true;
}

bool TefCappta::conecta(const QString& seFalhar)
{
    if (!m_cliente) {
        auto novo = m_conecta();
        m_indisponivel = !novo || !AutenticaCappta(m_caixa, *novo, seFalhar);
        if (!m_indisponivel)
            m_cliente = std::move(novo);
    }
    return m_cliente != nullptr;
}

bool TefCappta::preparaOutraOperacao()
{
    if (!livreParaOutraOperacao())
        return false;
    LimpaViasCappta();
    if (conecta())
        return true;
    MsgAtencao("Provedor do TEF indisponível!");
    return false;
}

/// Follows a reversal or a reprint, which put nothing on the sale. Answers whether it was approved and confirmed.
bool TefCappta::concluiOutraOperacao()
{
    const FimCappta fim = IteraCappta(m_caixa, *m_cliente, m_dialogos);
    const bool confirmada = fim.aprovada && m_cliente->confirmaPagamentos() == 0;
    if (fim.aprovada) {
        GuardaViaCappta(*fim.aprovada);
    } else if (fim.abandonada) {
        desfazTudo();
    }
    ImprimeComprovanteDebito();
    MostraMensagemPDV(m_caixa, {});
    imprimeVias({});
    return confirmada;
}

void TefCappta::GuardaViaCappta(const cappta::Aprovada& aprovada)
{
    const auto guarda = [&](QString texto, QStringList& vias) {
        if (texto.remove('"').isEmpty())
            return;
        m_comprovantesDebito << texto;
        if (m_caixa.ecf.EcfDisponivel)
            vias << texto;
    };
    guarda(aprovada.viaLoja, m_viasLoja);
    guarda(aprovada.viaCliente, m_viasCliente);
}

void TefCappta::ImprimeComprovanteDebito()
{
    ImprimeComprovantesDeCartao(m_caixa, std::exchange(m_comprovantesDebito, {}));
}

bool TefCappta::ImprimeViaCappta(const QStringList& vias)
{
    if (!m_caixa.ecf.EcfDisponivel || m_caixa.ecf.EcfDesligado)
        return true;
    return std::ranges::all_of(vias, [&](const QString& via) { return ImprimeGerencialEcf(m_caixa, {via}); });
}

void TefCappta::LimpaViasCappta()
{
    m_comprovantesDebito.clear();
    m_viasCliente.clear();
    m_viasLoja.clear();
}
