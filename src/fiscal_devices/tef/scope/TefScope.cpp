/*
 * Runs card payments and reversals through the Scope library, inside sessions whose closing
 * decides their outcome. Communication is opened once and kept; a session is opened on demand and
 * closed with a yes or no that covers every transaction in it. The order is communication,
 * session, PIN pad, start of the transaction, then the dialogue in ColetaScope. m_sessaoAberta is
 * cleared when the library accepts the closing, so after a failed one AbreSessaoScope knows that
 * it has to try again. The failure paths of a payment look at pendente() first, because closing
 * with a no would undo the earlier transactions too.
 */
#include "fiscal_devices/tef/scope/TefScope.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "fiscal_devices/tef/DiarioTef.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "till_state/RotinasCaixa.h"

TefScope::TefScope(Caixa& caixa, std::unique_ptr<BibliotecaScope> biblioteca, DialogosTef& dialogos)
    : ClienteTef(caixa)
    , m_scope(std::move(biblioteca))
    , m_dialogos(dialogos)
{
}

bool TefScope::estorna(const PedidoEstorno& pedido)
{
    if (!livreParaOutraOperacao() || !prepara())
        return false;
    MostraMensagemPDV(m_caixa, "Processando estorno");
    const int erro = IniciaTransacaoScope(Operacao::Cancelamento, pedido.valor);
    const bool estornado = erro == 0 && coleta(pedido.controle);
    // The closing stands first in the condition so that it runs in both cases: it confirms an
    // approved reversal and undoes a failed one.
    if (!FechaSessaoScope(estornado) || !estornado)
        MsgAtencao("O estorno não foi efetuado.");
    // True means that the reversal was attempted, not that it succeeded; false is kept for one
    // that could not begin.
    return true;
}

bool TefScope::enviaDesfecho(bool confirmar)
{
    return AbreComunicacaoScope() && FechaSessaoScope(confirmar);
}

bool TefScope::prepara()
{
    MostraMensagemPDV(m_caixa, "ACESSANDO TEF GETCARD...");
    if (!AbreComunicacaoScope() || !AbreSessaoScope())
        return false;
    if (!m_coletaConfigurada) {
        MostraMensagemPDV(m_caixa, "Configurando tipo de coleta ...");
        m_scope->ScopeSetAplColeta();
        m_scope->ScopeConfigura(1, 1);
        // Set once and kept, so later operations skip this step. A PIN pad that fails leaves it
        // false, and the next call repeats the whole set-up.
        m_coletaConfigurada = ValidaPinPadScope();
    }
    if (!m_coletaConfigurada)
        FechaSessaoScope(false);
    MostraMensagemPDV(m_caixa, m_coletaConfigurada ? "" : "Falha na abertura do PIN pad...");
    return m_coletaConfigurada;
}

bool TefScope::AbreComunicacaoScope()
{
    if (m_comunicando)
        return true;
    MostraMensagemPDV(m_caixa, "Abrindo comunicacao...");
    const QString terminal = LeGravaIniPDV("PDVScope").trimmed();
    // Without a library object this stays false, and a later call tries again.
    m_comunicando =
        m_scope && m_scope->ScopeOpen("2", tConfig::GetCardEmpresa(), tConfig::GetCardFilial(), terminal) == 0;
    MostraMensagemPDV(m_caixa, m_comunicando ? "Comunicando..." : "Erro na comunicacao com o GetCard...");
    // The last run may have left a session open.
    if (m_comunicando)
        FechaSessaoScope(DiarioTef::mandaConfirmar());
    return m_comunicando;
}

// An open session is reused while something is pending. Otherwise it is closed as undone and the
// method calls itself once more, this time with the flag cleared; if the closing fails, no session
// is offered.
bool TefScope::AbreSessaoScope()
{
    // One that failed to close still holds what was to be undone.
    if (m_sessaoAberta)
        return pendente() || (FechaSessaoScope(false) && AbreSessaoScope());
    MostraMensagemPDV(m_caixa, "Iniciando sessao TEF...");
    m_sessaoAberta = m_scope->ScopeAbreSessaoTEF() == 0;
    MostraMensagemPDV(m_caixa, m_sessaoAberta ? "Sessao iniciada..." : "Falha na inicializacao da sessao...");
    return m_sessaoAberta;
}

bool TefScope::ValidaPinPadScope()
{
    m_scope->ScopeValidaInterfacePP(2);
    scope::PinPad pinPad;
    if (m_scope->ScopeConsultaPP(pinPad) != 0)
        return false;
    // The port is opened here just for a PIN pad that is configured and not exclusive. Having none
    // configured counts as success.
    return !pinPad.configurado || pinPad.exclusivo || m_scope->ScopePPOpen(pinPad.porta) == 0;
}

bool TefScope::FechaSessaoScope(bool confirmar)
{
    bool anteriorDesfeita = false;
    if (const int erro = m_scope->ScopeFechaSessaoTEF(confirmar, anteriorDesfeita)) {
        MostraMensagemPDV(m_caixa, QString("Erro no fecham/to da sessao: + %1").arg(erro));
        return false;
    }
    m_sessaoAberta = false;
    MostraMensagemPDV(m_caixa, "Sessao finalizada.", anteriorDesfeita ? "Transacao anterior desfeita." : "");
    return true;
}

bool TefScope::EfetuaPagamentoScope(Currency maximo)
{
    MostraMensagemPDV(m_caixa, "Informações de pagamento");
    const auto forma = m_dialogos.formaPagto(maximo);
    if (forma && forma->credito)
        MostraMensagemPDV(m_caixa, "Processando pagamento");
    if (!forma || IniciaTransacaoScope(forma->credito ? Operacao::Credito : Operacao::Debito, forma->valor) != 0) {
        // Reached when the cashier chose no payment or the library refused to start one. With
        // something pending the session stays open, since this closing would undo it.
        if (!pendente())
            FechaSessaoScope(false);
        MostraMensagemPDV(m_caixa, forma ? "Erro ao processar pagamento" : "");
        return false;
    }
    if (!coleta()) {
        descartaTransacao();
        return false;
    }
    registraCartao(forma->valor, GeraParcelasScope());
    return true;
}

int TefScope::IniciaTransacaoScope(Operacao operacao, Currency valor)
{
    // The library takes cents as digits, so 12.34 is sent as 1234.
    const QString centavos = ComZeros(3, valor.paraInteiro(2));
    if (operacao == Operacao::Cancelamento) {
        MostraMensagemPDV(m_caixa, "... Cancelamento de transacao");
        return m_scope->ScopeCancelamento(centavos, "0");
    }
    const bool credito = operacao == Operacao::Credito;
    MostraMensagemPDV(m_caixa, "... Compra ", credito ? "a credito" : "a debito");
    return credito ? m_scope->ScopeCompraCartaoCredito(centavos, "0") : m_scope->ScopeCompraCartaoDebito(centavos);
}

bool TefScope::coleta(const QString& controle)
{
    // A new ColetaScope for each transaction keeps a typed card number, an instalment choice or a
    // cancellation from carrying over to the next.
    const ColetaScope::Fim fim = ColetaScope(m_caixa, *m_scope, m_dialogos, controle).executa();
    if (fim.retorno != 0)
        MostraMensagemPDV(m_caixa, QString("Pronto. Retorno do SCoPE: %1").arg(fim.retorno));
    return fim.aprovada;
}

void TefScope::descartaTransacao()
{
    // Only an error tells that the session does not hold the transaction.
    const int estado = m_scope->ScopeStatus();
    const bool coletando = estado >= scope::primeiraColeta && estado <= scope::ultimaColeta;
    // A status of 0, 0xFE00 or a prompt such as 0xFC11 is no refusal, so the session may hold this
    // transaction and everything is undone. After a real error, pending transactions are left
    // alone.
    const bool recusada = estado != scope::sucesso && estado != scope::emAndamento && !coletando;
    // Copied before the undoing, which can show messages of its own, so that the reason for the
    // refusal can be shown again at the end.
    const Letreiro motivo = m_caixa.letreiro;
    if (!pendente() || !recusada)
        desfazTudo();
    MostraMensagemPDV(m_caixa, "Transacao nao aprovada", motivo.unica);
}

std::optional<tParcelasCt> TefScope::GeraParcelasScope()
{
    const int handle = m_scope->ScopeObtemHandle(0);
    // The approved payment is still registered in this case, but without the library's details.
    if (!scope::handleValido(handle))
        return std::nullopt;
    const auto campo = [&](scope::Campo qual) { return m_scope->ScopeObtemCampoExt(handle, qual).trimmed(); };
    // A number of instalments below 1 becomes 1, and the amount is turned back from cents, so 1234
    // gives 12.34.
    return tParcelasCt{
        .administradora = LocalizaAdmcPorBandeira(m_caixa.dmECF, StrToInt2(campo(scope::Campo::Bandeira))),
        .parcelas = std::max(1, StrToInt2(campo(scope::Campo::Parcelas))),
        .nomeAdministradora = campo(scope::Campo::NomeDaBandeira),
        .autorizacao = NumeroDaAutorizacao(campo(scope::Campo::Autorizacao)),
        .valor = Currency::deInteiro(campo(scope::Campo::Valor).toLongLong(), 2),
    };
}
