/*
 * Plays a card terminal library as a machine of steps, with `m_passo` as its state. The till opens
 * the library, session, data collection and PIN pad, and `inicia` then starts an operation. From
 * there the till polls `ScopeStatus`, reads the prompt with `ScopeGetParam` and answers with
 * `ScopeResumeParam`, until `consultaRede` decides and `termina` leaves the final code to be
 * polled. Sales enter the ledger as pending, and `ScopeFechaSessaoTEF` settles them along with the
 * reversals noted in the session.
 */
#include "simulators/devices/ScopeSimulado.h"

#include "platform/Texto.h"

namespace {

constexpr int negada = 51;
constexpr int semComunicacao = 0xFF00;
constexpr int cancelada = 0xFF02;
// Added to a transaction's number to make its handle: number 7 gives 0x10007, and
// `ScopeObtemCampoExt` subtracts it again.
constexpr int primeiroHandle = 0x10000;

} // namespace

int ScopeSimulado::ScopeOpen(const QString& modo, const QString& empresa, const QString& filial, const QString& pdv)
{
    m_aberto = modo == "2" && SoTemDigitos(empresa) && SoTemDigitos(filial) && SoTemDigitos(pdv);
    return m_aberto ? 0 : semComunicacao;
}

int ScopeSimulado::ScopeAbreSessaoTEF()
{
    // Opening a second time is refused and leaves the first session open.
    return exige(m_aberto && !std::exchange(m_sessao, true));
}

int ScopeSimulado::ScopeFechaSessaoTEF(bool confirmar, bool& anteriorDesfeita)
{
    if (!m_aberto)
        return foraDeOrdem;
    // The settling comes first in the condition so that it runs for both answers. It needs no open
    // session, so it also settles approvals left pending by an earlier run.
    anteriorDesfeita = m_rede.encerraPendentes(confirmar) > 0 && !confirmar;
    // The list is emptied either way, so reversals that were not confirmed are forgotten.
    for (const int nsu : std::exchange(m_estornos, {})) {
        if (confirmar)
            m_rede.estorna(nsu);
    }
    m_sessao = false;
    m_passo = Passo::Parado;
    return 0;
}

int ScopeSimulado::ScopeSetAplColeta()
{
    m_coleta = m_aberto;
    return exige(m_coleta);
}

int ScopeSimulado::ScopeConsultaPP(scope::PinPad& pinPad)
{
    pinPad = {.configurado = true, .porta = 1};
    return exige(m_aberto);
}

int ScopeSimulado::ScopePPOpen(int porta)
{
    m_pinPad = m_aberto && porta == 1;
    return exige(m_pinPad);
}

int ScopeSimulado::inicia(const QString& tipo, const QString& centavos)
{
    // Text that is not a number converts to 0 and is refused with the other amounts that are not
    // positive.
    if (!m_sessao || !m_coleta || !m_pinPad || m_passo != Passo::Parado || centavos.toLongLong() <= 0)
        return foraDeOrdem;
    // Starts from a fresh transaction, so its number is 0 until the network approves or a control
    // number is typed. An amount of "1250" means 12.50.
    m_transacao = {.tipo = tipo, .valor = Currency::deInteiro(centavos.toLongLong(), 2)};
    // The outcome is drawn now but takes effect only in `consultaRede`, after the till has
    // answered the prompts.
    m_desfecho = m_rede.proximoDesfecho(m_transacao.valor);
    if (tipo == "ESTORNO")
        m_passo = Passo::Controle;
    else
        m_passo = m_desfecho == Desfecho::Pergunta ? Passo::PinPad : depoisDoCartao();
    return 0;
}

int ScopeSimulado::ScopeStatus()
{
    // Taken before the network is consulted, so the till sees the operation in progress at least
    // once and the result on the next poll.
    const int estado = estadoAtual();
    if (m_passo == Passo::Rede)
        consultaRede();
    return estado;
}

int ScopeSimulado::estadoAtual() const
{
    // In the order of the steps.
    const int estados[] = {
        m_resultado, scope::cartaoNoPinPad, scope::cartaoDigitado, scope::senha, 0xFC0A, 0xFC0B, 0xFC0E,
        0xFC12,      scope::emAndamento,    scope::imprimeCupom,   0xFCFF};
    return estados[int(m_passo)];
}

int ScopeSimulado::ScopeGetParam(int estado, TelaScope& tela)
{
    static const std::map<Passo, QString> pedidos{
        {Passo::PinPad, "Insira ou passe o cartao"},
        {Passo::Digitado, "Numero do cartao ?"},
        {Passo::Senha, "Senha ?"},
        {Passo::AVista, "A vista? 1-Sim 0-Nao"},
        {Passo::Tipo, "1-Adm 2-Loja"},
        {Passo::Parcelas, "Numero de Parcelas ?"},
        {Passo::Controle, "Controle ?"},
        {Passo::Cupom, "Imprimindo..."},
        {Passo::Retire, "RETIRE O CARTAO"},
    };
    // Idle and network steps have no prompt, so they are refused here, and `at` below always finds
    // its entry.
    if (estado != estadoAtual() || !pedidos.contains(m_passo))
        return foraDeOrdem;
    tela = {
        .exibicao = TelaScope::comCancelar,
        .operador1 = m_passo == Passo::Retire ? "TRANSACAO NEGADA" : "REDE SIMULADA",
        .operador2 = pedidos.at(m_passo),
        .cliente1 = m_transacao.tipo,
        .cliente2 = m_passo == Passo::Cupom ? "AUTORIZADO" : "AGUARDE",
    };
    return 0;
}

int ScopeSimulado::ScopeResumeParam(int estado, const QString& dados, AcaoScope acao)
{
    // A cancellation may also carry the in-progress state, whatever the current step is.
    const bool atual = estado == estadoAtual() || (estado == scope::emAndamento && acao == AcaoScope::Cancelar);
    if (m_passo == Passo::Parado)
        return foraDeOrdem;
    if (!atual)
        return scope::dadoInvalido;
    if (acao != AcaoScope::Cancelar)
        return acao == AcaoScope::Proximo && aceita(dados) ? 0 : scope::dadoInvalido;
    // Cancelling at the PIN pad does not end the operation: it moves on to typing the card's
    // number.
    if (m_passo == Passo::PinPad) {
        m_passo = Passo::Digitado;
    } else {
        // At the receipt, this undoes the sale just approved. A purchase cancelled earlier still
        // has number 0, and the ledger stays as it was.
        m_rede.encerra(m_transacao.nsu, false);
        termina(cancelada);
    }
    return 0;
}

/// Moves on when the data is what this step asks for.
bool ScopeSimulado::aceita(const QString& dados)
{
    // Data that does not fit leaves the step unchanged, so the same prompt can be answered again.
    const auto segue = [&](bool valido, Passo proximo) {
        m_passo = valido ? proximo : m_passo;
        return valido;
    };
    switch (m_passo) {
    case Passo::Digitado:
        return segue(SoTemDigitos(dados) && dados.size() >= 13, Passo::Senha);
    case Passo::Senha:
        return segue(SoTemDigitos(dados), depoisDoCartao());
    case Passo::AVista:
        // A credit sale paid at once skips the instalment questions: "1" goes to the network, "0"
        // goes on to ask the type.
        return segue(dados == "0" || dados == "1", dados == "1" ? Passo::Rede : Passo::Tipo);
    case Passo::Tipo:
        return segue(dados == "1" || dados == "2", Passo::Parcelas);
    case Passo::Parcelas:
        m_transacao.parcelas = dados.toInt();
        // A single payment belongs to the earlier question, so 1 is not taken here.
        return segue(m_transacao.parcelas > 1, Passo::Rede);
    case Passo::Controle:
        m_transacao.nsu = dados.toInt();
        return segue(SoTemDigitos(dados), Passo::Rede);
    case Passo::Cupom:
    case Passo::Retire:
        termina(m_passo == Passo::Cupom ? scope::sucesso : negada);
        return true;
    default:
        // The PIN pad and network steps take the reply but do not move on because of it.
        return true;
    }
}

void ScopeSimulado::consultaRede()
{
    // The step stays at the network, so the till sees the operation in progress until it cancels
    // or closes the session.
    if (m_desfecho == Desfecho::Trava)
        return;
    if (m_desfecho == Desfecho::Falha || m_desfecho == Desfecho::Cancela)
        return termina(m_desfecho == Desfecho::Falha ? semComunicacao : cancelada);
    // Refusal is assumed first: each plain return below leaves the till at the prompt to remove
    // the card.
    m_passo = Passo::Retire;
    if (m_desfecho == Desfecho::Recusa)
        return;
    if (m_transacao.tipo == "ESTORNO") {
        const auto paga = m_rede.transacao(m_transacao.nsu);
        // A reversal must match a confirmed sale to the cent.
        if (!paga || paga->situacao != SituacaoCartao::Confirmada || paga->valor != m_transacao.valor)
            return;
        m_transacao = *paga;
        // Only this copy changes, for the receipt; the ledger waits for the session to be
        // confirmed.
        m_transacao.situacao = SituacaoCartao::Estornada;
        m_estornos << paga->nsu;
    } else {
        m_transacao = m_rede.aprova(m_transacao.tipo, m_transacao.valor, m_transacao.parcelas);
    }
    m_passo = Passo::Cupom;
}

void ScopeSimulado::termina(int resultado)
{
    m_passo = Passo::Parado;
    // `ScopeStatus` keeps reporting this while idle, until another operation starts.
    m_resultado = resultado;
}

int ScopeSimulado::ScopeGetLastMsg(TelaScope& tela)
{
    tela = {.operador1 = "DADO INVALIDO"};
    return exige(m_aberto);
}

int ScopeSimulado::ScopeGetCupomEx(scope::Cupom& cupom)
{
    if (m_passo != Passo::Cupom)
        return foraDeOrdem;
    cupom = {
        .cabecalho = "GETCARD SIMULADO",
        .cliente = m_transacao.comprovante("VIA DO CLIENTE").join('\n'),
        .loja = m_transacao.comprovante("VIA DA LOJA").join('\n'),
        .reduzido = "VIA REDUZIDA " + m_transacao.controle(),
    };
    return 0;
}

int ScopeSimulado::ScopeObtemHandle(int)
{
    // The argument is ignored: the handle is always that of the latest transaction.
    return m_transacao.nsu > 0 ? primeiroHandle + m_transacao.nsu : foraDeOrdem;
}

QString ScopeSimulado::ScopeObtemCampoExt(int handle, scope::Campo campo)
{
    const auto transacao = m_rede.transacao(handle - primeiroHandle);
    if (!transacao)
        return {};
    const std::map<scope::Campo, QString> campos{
        {scope::Campo::Valor, ComZeros(12, transacao->valor.paraInteiro(2))},
        {scope::Campo::Autorizacao, transacao->autorizacao()},
        {scope::Campo::Parcelas, ComZeros(2, transacao->parcelas)},
        {scope::Campo::Bandeira, ComZeros(3, RedeDeCartoes::bandeira)},
        {scope::Campo::Rede, "1"},
        {scope::Campo::NomeDaBandeira, RedeDeCartoes::nomeDaBandeira},
    };
    // `at` throws for a field with no entry above, so a field newly asked for needs one.
    return campos.at(campo);
}
