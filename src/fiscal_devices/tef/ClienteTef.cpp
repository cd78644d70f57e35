/*
 * Carries a card or cheque approval from the request to its confirmation or undoing, so that a
 * stop in between can be repaired. comDiario writes a journal naming the sale before the provider
 * is asked, and the derived client does the actual exchange. Approved amounts are kept in
 * aprovadoTef beside the payment totals of the sale, and the two must change together. decide
 * stores the outcome before sending it, and the journal is erased once the provider has taken it.
 * recuperaPendencia later resends a stored outcome or settles a transaction that was left open.
 */
#include "fiscal_devices/tef/ClienteTef.h"

#include "core/Caminhos.h"
#include "core/Operador.h"
#include "devices/Comprovante.h"
#include "fiscal_devices/tef/DiarioTef.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "till_state/RotinasCaixa.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

using namespace std::chrono_literals;

namespace {

constexpr auto semOperadora = "Operadora de TEF não configurada.";
/// A provider that is down must not cost the cashier a wait after every sale.
constexpr int segundosEntreReenvios = 300;

// Creating the entry is what makes pendente() true, even while its amounts are zero.
AprovadoTef& aprovadoDe(EstadoPagamento& pago)
{
    return pago.aprovadoTef ? *pago.aprovadoTef : pago.aprovadoTef.emplace();
}

// descAcres is negative for a discount: with a subtotal of 100, a desconto of 5 gives -5 and a
// total of 95, and a call with -5 takes it back.
void concedeDesconto(Caixa& caixa, Currency desconto)
{
    if (desconto == 0)
        return;
    caixa.venda.descAcres -= desconto;
    caixa.venda.total = caixa.venda.subtotal + caixa.venda.descAcres;
    SomaSubtotalVenda(caixa, 0);
}

bool gravadoComCartao(BaseOffLine& dmECF, int codigo, const QString& movto)
{
    return std::ranges::any_of(dmECF.movpdv.onde(&MovpdvDbf::codigo, codigo), [&](const MovpdvDbf& linha) {
        return linha.movto == movto && (linha.especie == Especie::cartao || linha.especie == Especie::cheque);
    });
}

/// The last sale, when that coupon is its own; else 0.
int vendaDoCupom(BaseOffLine& dmECF, int coo)
{
    const auto ultima = dmECF.movpdv.ultima();
    const bool dela = coo > 0 && ultima && ultima->coo == coo && ultima->movto == MovtoCaixa::venda;
    return dela && dmECF.venda.existe(&VendaDbf::codigo, ultima->codigo) ? ultima->codigo : 0;
}

} // namespace

PagamentoTef ClienteTef::pagaCartao(Currency valor)
{
    if (pedeLancamentoManual())
        return PagamentoTef::Manual;
    valor = RoundToCurr(2, valor);
    // An amount that rounds to zero or less is answered as not approved without touching the
    // journal.
    const bool aprovado = valor > 0 && comDiario([&] { return transacionaCartao(valor); });
    return aprovado ? PagamentoTef::Aprovado : PagamentoTef::NaoAprovado;
}

bool ClienteTef::aprovaCheque(const ChequeTef& cheque)
{
    EstadoPagamento& pago = m_caixa.pagamento;
    const AprovadoTef anterior = pago.aprovadoTef.value_or(AprovadoTef());
    // ValorCH goes back to the approved part before the provider is asked, so a refusal leaves
    // only that. With 50 approved and 80 after the dialog, 30 is sent, and ValorCH reads 50 until
    // the approval makes it 80.
    const Currency valor = std::exchange(pago.ValorCH, anterior.cheque) - anterior.cheque;
    const QList<ChequeVenda> cheques = std::exchange(pago.ChequesVenda, anterior.cheques);
    if (valor < 0)
        MsgAtencao("O cheque já aprovado pelo TEF permanece na venda.");
    if (valor <= 0 || !comDiario([&] { return transacionaCheque(valor, cheque); }))
        return false;
    AprovadoTef& aprovado = aprovadoDe(pago);
    aprovado.cheque = pago.ValorCH += valor;
    aprovado.cheques = pago.ChequesVenda = cheques;
    return true;
}

void ClienteTef::vendaGravada()
{
    if (pendente())
        aposGravacao();
}

bool ClienteTef::imprimeComprovantes(const QString& seDesistir)
{
    bool impressos = false;
    Protege([&] { impressos = imprimeVias(seDesistir); });
    return impressos;
}

void ClienteTef::confirma()
{
    if (!pendente())
        return;
    // The amounts stay on the sale and only the entry goes. If sending fails, the journal alone
    // carries the decision from here on.
    m_caixa.pagamento.aprovadoTef.reset();
    decide(true);
}

void ClienteTef::desfaz()
{
    if (!pendente())
        return;
    retiraDaVenda();
    decide(false);
}

void ClienteTef::retomaVenda()
{
    const auto diario = DiarioTef::le();
    if (!diario || diario->venda != m_caixa.venda.numero)
        return;
    // A decision that a full disk refused must reach it before the closing is forgotten.
    if (diario->decisao != DecisaoTef::Aberta)
        return diario->grava();
    aprovadoDe(m_caixa.pagamento);
}

void ClienteTef::recuperaPendencia(const std::function<void(int)>& cancelaVenda)
{
    // Cancelling a sale returns to idle too.
    if (m_emTransacao)
        return;
    const QScopedValueRollback emTransacao(m_emTransacao, true);
    const StatusEmCurso status("VERIFICANDO TEF...");
    const auto diario = DiarioTef::le();
    if (diario && diario->decisao != DecisaoTef::Aberta) {
        // While a stored outcome is waiting or cannot be sent, nothing further is undone.
        if (Agora() < m_proximoReenvio || !enviaAtrasados())
            return;
    } else if (diario || cupomPendente() > 0) {
        resolveInterrompida(diario ? diario->venda : 0, cancelaVenda);
    }
    // Stray transactions are undone only when no journal is left, since what the provider holds
    // may belong to the sale that it names.
    if (!DiarioTef::le())
        Protege([&] { desfazAvulsas(); });
}

bool ClienteTef::estorna(const PedidoEstorno&)
{
    MsgAtencao(semOperadora + ("\nUse " + Caminho::tefFuncoes + u'.'));
    return false;
}

bool ClienteTef::reimprime(const std::optional<QString>&, ViaTef)
{
    // The qualified call bypasses overrides: a client that implements only estorna would otherwise
    // give a payment back when asked for a reprint.
    return ClienteTef::estorna({});
}

void ClienteTef::registraCartao(Currency valor, const std::optional<tParcelasCt>& cartao, Currency desconto)
{
    EstadoPagamento& pago = m_caixa.pagamento;
    AprovadoTef& aprovado = aprovadoDe(pago);
    // The amounts go both here and into the totals of the sale, so that retiraDaVenda knows later
    // what to take off.
    aprovado.cartao += valor;
    aprovado.desconto += desconto;
    pago.ValorCT += valor;
    if (cartao) {
        aprovado.cartoes << *cartao;
        pago.ParcelasCt << *cartao;
    }
    concedeDesconto(m_caixa, desconto);
}

void ClienteTef::desfazTudo()
{
    // This must be read before retiraDaVenda, which clears the entry.
    const bool haviaOutros = pendente();
    retiraDaVenda();
    decide(false);
    if (haviaOutros)
        MsgAtencao("Os cartões já aprovados nesta venda também foram desfeitos.\nPasse-os novamente.");
}

bool ClienteTef::livreParaOutraOperacao()
{
    // One still to be decided belongs to a sale that waits for its fiscal printer, and must not be undone here.
    const auto diario = DiarioTef::le();
    const bool decidida = !diario || diario->decisao != DecisaoTef::Aberta;
    if (pendente() || m_emTransacao || !decidida) {
        MsgAtencao("Há uma sessão de cartão em andamento.");
        return false;
    }
    if (enviaAtrasados())
        return true;
    MsgAtencao("O TEF ainda não recebeu o desfecho do cartão anterior.\n"
               "Verifique se ele está ligado e tente novamente.");
    return false;
}

bool ClienteTef::comDiario(const std::function<bool()>& transacao)
{
    // The first approval of a sale opens the journal and later ones share it. A call made inside a
    // running transaction also comes here, and livreParaOutraOperacao turns it away.
    if (m_emTransacao || !pendente()) {
        if (!livreParaOutraOperacao())
            return false;
        if (m_caixa.venda.numero == 0)
            m_caixa.venda.numero = ProximoNumeroVenda(m_caixa);
        DiarioTef{m_caixa.venda.numero}.grava();
    }
    const QScopedValueRollback emTransacao(m_emTransacao, true);
    const auto destrava = qScopeGuard([] { TravaTeclado(false); });
    bool aprovada = false;
    // After a failure nobody knows how far the provider got.
    if (!Protege([&] { aprovada = transacao(); }))
        desfazTudo();
    // A refusal with nothing else pending drops the open journal. One that desfazTudo marked as
    // decided but could not send stays for the resend.
    if (!aprovada && !pendente() && DiarioTef::le().value_or(DiarioTef()).decisao == DecisaoTef::Aberta)
        DiarioTef::apaga();
    return aprovada;
}

void ClienteTef::decide(bool confirmar)
{
    // Stored first, so that a stop during the exchange does not lose the decision. If the write
    // fails, the sending still goes ahead.
    Protege([&] { DiarioTef{m_caixa.venda.numero, confirmar ? DecisaoTef::Confirmar : DecisaoTef::Desfazer}.grava(); });
    while (!envia(confirmar)) {
        if (!PerguntaSimNao("Não foi possível comunicar com o TEF.\nDeseja tentar novamente?")) {
            MsgAtencao(QString("%1 da transação TEF será enviad%2 quando o TEF voltar a responder.")
                           .arg(confirmar ? "A confirmação" : "O cancelamento", confirmar ? "a" : "o"));
            return;
        }
    }
}

bool ClienteTef::envia(bool confirmar)
{
    bool enviado = false;
    Protege([&] {
        enviado = enviaDesfecho(confirmar);
        if (enviado)
            DiarioTef::apaga();
    });
    // A failure holds back the retry at idle for 300 seconds, and a success clears the wait.
    // livreParaOutraOperacao does not look at it and tries at once.
    m_proximoReenvio = enviado ? QDateTime() : Agora().addSecs(segundosEntreReenvios);
    return enviado;
}

bool ClienteTef::enviaAtrasados()
{
    return !DiarioTef::le() || envia(DiarioTef::mandaConfirmar());
}

void ClienteTef::retiraDaVenda()
{
    EstadoPagamento& pago = m_caixa.pagamento;
    const AprovadoTef aprovado = std::exchange(pago.aprovadoTef, std::nullopt).value_or(AprovadoTef());
    // Any approved card amount clears the whole of ValorCT and its instalments; cheques below work
    // the same way.
    if (aprovado.cartao > 0) {
        pago.ValorCT = 0;
        pago.ParcelasCt.clear();
    }
    if (aprovado.cheque > 0) {
        pago.ValorCH = 0;
        pago.ChequesVenda.clear();
    }
    concedeDesconto(m_caixa, -aprovado.desconto);
}

void ClienteTef::resolveInterrompida(int venda, const std::function<void(int)>& cancelaVenda)
{
    BaseOffLine& dmECF = m_caixa.dmECF;
    // Instalments already settled cannot be opened again from here, so their payment stands.
    if (gravadoComCartao(dmECF, venda, MovtoCaixa::recebimento)) {
        m_caixa.pagamento.aprovadoTef.reset();
        return decide(true);
    }
    // A sale saved with a card or cheque is cancelled under its own number. Otherwise the pending
    // coupon may lead to the last sale, and 0 means that there is none to cancel.
    const int aCancelar =
        gravadoComCartao(dmECF, venda, MovtoCaixa::venda) ? venda : vendaDoCupom(dmECF, cupomPendente());
    retiraDaVenda();
    // The journal stays open until the sale is cancelled too, in case the program stops again.
    bool desfeita = false;
    // decide would mark the journal as decided, and after a restart the outcome would only be
    // resent, without cancelling the sale.
    Protege([&] { desfeita = enviaDesfecho(false); });
    if (aCancelar > 0) {
        MsgStatus("CANCELANDO CUPOM FISCAL VINCULADO AO TEF...");
        if (!Protege([&] { cancelaVenda(aCancelar); }))
            MsgAtencao(QString("O pagamento TEF da venda %1 foi desfeito.\nCancele a venda.").arg(aCancelar));
    }
    if (desfeita)
        return DiarioTef::apaga();
    MsgAtencao("Falha ao cancelar transação TEF pendente.\nPressione \"OK\" para tentar novamente.");
    decide(false);
}

ClienteTef& ExigeClienteTef(ClienteTef* tef)
{
    // AbortaComMsg must not return, since tef is dereferenced next.
    if (!tef)
        AbortaComMsg(semOperadora);
    return *tef;
}

std::chrono::milliseconds EsperaTef::proximaPausa() const
{
    return m_decorrido < 3s ? 50ms : 500ms;
}

bool EsperaTef::aguarda(std::chrono::milliseconds pausa)
{
    Aguarda(pausa);
    // m_decorrido adds up the requested pauses, and the question comes when the sum enters a new
    // minute: 59.8 s plus 0.5 s asks, 60.3 s plus 0.5 s does not.
    const auto antes = std::exchange(m_decorrido, m_decorrido + pausa);
    if (antes / 1min == m_decorrido / 1min)
        return true;
    TravaTeclado(false);
    return PerguntaSimNao("O TEF ainda não respondeu.\nDeseja continuar aguardando?"
                          + RespondendoNao("o que ele ainda aprovar será desfeito."));
}

bool ImprimeComprovantesDeCartao(const Caixa& caixa, const QStringList& textos)
{
    // An empty list counts as printed.
    return std::ranges::all_of(textos, [&](const QString& texto) {
        AbreComprovante("COMPROVANTE DE CARTÃO Nº " + ComZeros(6, caixa.venda.numero), Cabecalho::Nenhum);
        EscreveLinhaComprovante(texto);
        return ConcluiComprovante();
    });
}

int LocalizaAdmcPorBandeira(BaseOffLine& dmECF, int bandeira)
{
    // A link whose administrator is not in admc counts as none.
    const auto ligacao = dmECF.sys_tefadmc.localiza(&TefAdmcDbf::idbandtef, bandeira);
    return ligacao && dmECF.admc.existe(&AdmcDbf::codigo, ligacao->codigo) ? ligacao->codigo : 0;
}

QString NumeroDaAutorizacao(const QString& texto)
{
    // "A12-34" is kept as 1234.
    const QString digitos = soNumero(texto);
    return digitos.isEmpty() ? "0" : digitos;
}
