/*
 * Drives one started transaction to its end by polling the library's status and answering each
 * state it stops at. executa alternates between aguardaEstado, which waits while the library is
 * busy, and atende, which gets an answer from responde and hands it back with ScopeResumeParam.
 * Known prompts are answered from data the till already holds, and the rest go to the operator's
 * window. What the operator does there during a wait is kept in m_aoLado until a later step uses
 * it. The caller must start the transaction first, and must close the session afterwards.
 */
#include "fiscal_devices/tef/scope/ColetaScope.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "fiscal_devices/tef/ClienteTef.h"
#include "fiscal_devices/tef/scope/TextosScope.h"
#include "till_state/RotinasCaixa.h"

using namespace std::chrono_literals;

namespace {

constexpr auto pausa = 200ms;
/// After this long without a word from the library the cashier is given the cancel button.
constexpr auto demoraParaCancelar = 5s;
constexpr auto pedeCartao = "Digite o numero do cartao:";

/// Whether the library is busy with the network or the customer, and asks nothing of the operator.
bool semPergunta(int estado)
{
    // Besides 0xFE00 this covers 0xFCFC to 0xFCFE, the states in which the operator's window is
    // listened to between polls.
    return estado == scope::emAndamento || (estado >= scope::cartaoNoPinPad && estado <= scope::informacao);
}

void ImprimeComprovanteScope(const Caixa& caixa, const scope::Cupom& cupom)
{
    const QString cabecalho = cupom.cabecalho.trimmed() + "\n\n";
    // The setting picks the row: 1 gives the reduced text, then the store's text under the header.
    // QList::value returns an empty list for an index outside 0 to 2 instead of failing.
    const QList<QStringList> porConfiguracao{
        {cabecalho + cupom.cliente, cupom.loja},
        {cupom.reduzido, cabecalho + cupom.loja},
        {cabecalho + cupom.cliente, cupom.reduzido},
    };
    ImprimeComprovantesDeCartao(caixa, porConfiguracao.value(tConfig::TefScopeCupomResumido()));
}

} // namespace

ColetaScope::ColetaScope(Caixa& caixa, BibliotecaScope& scope, DialogosTef& dialogos, QString controle)
    : m_caixa(caixa)
    , m_scope(scope)
    , m_dialogos(dialogos)
    , m_controle(std::move(controle))
    , m_janela(dialogos.interacaoScope())
{
}

ColetaScope::Fim ColetaScope::executa()
{
    while (const auto estado = aguardaEstado()) {
        if (*estado < scope::primeiraColeta || *estado > scope::ultimaColeta) {
            const bool completa = *estado == scope::sucesso;
            MostraMensagemPDV(
                m_caixa, completa ? "Transacao completa" : QString("Transacao completa com erro: %1").arg(*estado));
            // A success from the library is not enough: after a cancellation, or after the prompt
            // to take the card out, a final 0 is still not an approval.
            return {*estado, completa && m_sessaoDeCartao};
        }
        // An invalid entry keeps the loop going, and the next poll finds what the library wants
        // now. Other errors end the dialogue unapproved.
        if (const int erro = atende(*estado); erro != scope::sucesso && erro != scope::dadoInvalido)
            return {erro};
    }
    MostraMensagemPDV(m_caixa, "Transacao cancelada");
    // The default result has retorno 0, the same as a success, so a caller must judge by aprovada.
    return {};
}

/// Nothing when the cashier cancelled meanwhile.
std::optional<int> ColetaScope::aguardaEstado()
{
    for (int volta = 0;; ++volta) {
        const int estado = m_scope.ScopeStatus();
        if (!semPergunta(estado))
            return estado;
        escuta(pausa);
        if (m_aoLado.botao == AcaoScope::Cancelar) {
            m_scope.ScopeResumeParam(estado, {}, AcaoScope::Cancelar);
            return std::nullopt;
        }
        // The PIN pad states go back to executa after a single pause, because they need a
        // ScopeResumeParam on each round; emAndamento is just polled again.
        if (estado != scope::emAndamento)
            return estado;
        MostraMensagemPDV(m_caixa, QString("... transacao em andamento ") + R"(|/-\)"[volta % 4]);
        // With rounds of 200 ms the 5 seconds are reached at round 25. The visibility test keeps
        // later rounds from opening the window again.
        if (volta * pausa >= demoraParaCancelar && !m_janela->visivel())
            m_janela->execFormAux({TelaScope::aoLadoDoPinPad | TelaScope::comCancelar, "... transacao em andamento"});
    }
}

void ColetaScope::escuta(std::chrono::milliseconds tempo)
{
    // A wait that ends without a button leaves the earlier answer in place, so a typed card number
    // survives until the library asks for it.
    if (const RespostaScope resposta = m_janela->espera(tempo); resposta.botao)
        m_aoLado = resposta;
}

int ColetaScope::atende(int estado)
{
    const RespostaScope resposta = responde(estado);
    // No button means that the till moves on by itself, and the data sent is then empty.
    const AcaoScope acao = resposta.botao.value_or(AcaoScope::Proximo);
    if (acao == AcaoScope::Cancelar)
        m_sessaoDeCartao = false;
    const int retorno = m_scope.ScopeResumeParam(estado, resposta.botao ? resposta.texto : QString(), acao);
    if (retorno == scope::sucesso)
        return retorno;
    // Reached for an invalid entry as well as for a real error, so the operator can see the
    // library's reason before the dialogue goes on.
    TelaScope ultima;
    if (const int erro = m_scope.ScopeGetLastMsg(ultima))
        MsgAtencao("ERRO NO ScopeGetLastMsg() = " + QString::number(erro, 16));
    else
        MostraMensagemPDV(m_caixa, ultima.operador1, ultima.operador2);
    return retorno;
}

RespostaScope ColetaScope::responde(int estado)
{
    TelaScope tela;
    m_scope.ScopeGetParam(estado, tela);
    if (estado == scope::coletaEmAndamento)
        return {};
    if (estado == scope::cartaoNoPinPad)
        return acompanhaLeituraDoCartao(tela);
    // Hands over the number typed beside the PIN pad and empties m_aoLado, so the same number is
    // not sent again if the library repeats the request.
    if (estado == scope::cartaoDigitado && !m_aoLado.texto.isEmpty())
        return std::exchange(m_aoLado, {});

    // For the coupon states this call also prints the receipts, so it must be made once per
    // answer.
    const QString pagina = textoDoEstado(estado);
    if (!pagina.isEmpty()) {
        tela.exibicao |= TelaScope::comDados;
        tela.texto = pagina;
    } else if (estado == scope::senha) {
        tela.exibicao |= TelaScope::senha;
        tela.texto = "Digite a senha:";
    } else {
        tela.exibicao |= estado == scope::informacao ? TelaScope::aoLadoDoPinPad : 0;
        tela.texto = estado == scope::cartao || estado == scope::cartaoDeNovo ? pedeCartao : "Coleta:";
    }
    return pergunta(tela);
}

/// While the PIN pad waits for the card, the cashier may type its number instead.
RespostaScope ColetaScope::acompanhaLeituraDoCartao(TelaScope tela)
{
    // This state can recur: one round opens the window, and a later one finds the number that
    // escuta stored. The number stays in m_aoLado until cartaoDigitado takes it.
    if (!m_aoLado.texto.isEmpty()) {
        // Stops the PIN pad; the library then asks for what was typed.
        m_scope.ScopeResumeParam(scope::cartaoNoPinPad, {}, AcaoScope::Cancelar);
        Aguarda(500ms);
    } else if (!m_janela->visivel()) {
        tela.exibicao |= TelaScope::aoLadoDoPinPad;
        tela.texto = pedeCartao;
        m_janela->execFormAux(tela);
    }
    return {};
}

RespostaScope ColetaScope::pergunta(const TelaScope& tela)
{
    // Returns before esconde, so that a window beside the PIN pad stays up.
    if (tela.exibicao & TelaScope::aoLadoDoPinPad)
        return m_janela->execFormAux(tela);
    m_janela->esconde();
    const auto digita = [](const QString& texto) { return RespostaScope{AcaoScope::Proximo, texto}; };
    // Prompts are recognised by their exact wording in the second operator line; one worded
    // differently goes to the operator.
    const QString pedido = tela.operador2.trimmed();
    if (pedido == "A vista? 1-Sim 0-Nao")
        return perguntaParcelamento();
    if (pedido == "1-Adm 2-Loja")
        return digita(QString::number(m_parcelamento.tipo));
    if (pedido == "Numero de Parcelas ?")
        return digita(QString::number(m_parcelamento.parcelas));
    if (pedido == "RETIRE O CARTAO") {
        m_sessaoDeCartao = false;
        MostraMensagemPDV(m_caixa, tela.operador1, pedido);
        return {};
    }
    if (pedido == "Imprimindo..." || tela.cliente2.trimmed() == "AUTORIZADO")
        return digita({});
    // A number that the library did not take is asked of the operator the second time.
    if (pedido == "Controle ?" && !m_controle.isEmpty())
        return digita(std::exchange(m_controle, {}));
    return m_janela->execFormAux(tela);
}

RespostaScope ColetaScope::perguntaParcelamento()
{
    const auto escolhido = m_dialogos.parcelamento();
    if (!escolhido)
        return {AcaoScope::Cancelar};
    // Kept for the prompts about type and number of instalments, which come later. With 3
    // instalments the answer here is "0" and the number prompt gets "3"; with a single one the
    // answer is "1".
    m_parcelamento = *escolhido;
    return {AcaoScope::Proximo, escolhido->parcelas == 1 ? "1" : "0"};
}

/// The page that a state has for the operator to read; empty for the states that have none.
QString ColetaScope::textoDoEstado(int estado)
{
    switch (estado) {
    case scope::imprimeCheque:
        return TextoDoChequeScope(m_scope);
    case scope::valorDaRecarga:
        return TextoDosValoresDeRecarga(m_scope);
    case scope::operadoraDaRecarga:
        return TextoDasOperadorasDeRecarga(m_scope);
    case scope::imprimeCupom:
    case scope::imprimeConsulta:
    case scope::imprimeCupomParcial:
        return imprimeCupom();
    default:
        return {};
    }
}

QString ColetaScope::imprimeCupom()
{
    scope::Cupom cupom;
    // The error text becomes the page, so the operator reads it in the window and nothing is
    // printed.
    if (const int erro = m_scope.ScopeGetCupomEx(cupom))
        return QString("Erro ScopeGetCupomEx: %1").arg(erro);
    m_janela->esconde();
    ImprimeComprovanteScope(m_caixa, cupom);
    return TextoDoCupomScope(cupom);
}
