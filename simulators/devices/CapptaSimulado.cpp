/*
 * Answers a till that polls for the progress of a card operation. After `autentica` and
 * `abreSessao`, a payment, reversal or reprint only stores in `m_proxima` what to report;
 * `proximaIteracao` runs it on each poll until an approval or refusal ends the operation.
 * Questions are answered through `responde`, which passes the text to `m_comResposta`. Approved
 * payments stay pending in the ledger until `encerra` confirms or undoes them.
 */
#include "simulators/devices/CapptaSimulado.h"

#include "platform/Relogio.h"

namespace {

constexpr int naoAutenticado = 1;
constexpr int dadoInvalido = 3;
constexpr int senhaInvalida = 4;
constexpr int ocupado = 5;
constexpr int semSessao = 6;

const cappta::Negada canceladaPeloOperador{17, "Operação cancelada."};

cappta::Aprovada aprovada(const TransacaoCartao& transacao, ViaTef via = ViaTef::Todas)
{
    // Puts each receipt line in quotes of its own, so lines A and B become "A" and "B" on separate
    // lines.
    const auto texto = [&](const QString& nome) { return '"' + transacao.comprovante(nome).join("\"\n\"") + '"'; };
    return {
        .autorizacao = "A" + transacao.autorizacao(),
        .viaCliente = via == ViaTef::Loja ? "" : texto("VIA DO CLIENTE"),
        .viaLoja = via == ViaTef::Cliente ? "" : texto("VIA DA LOJA"),
        .nomeDaBandeira = RedeDeCartoes::nomeDaBandeira,
        .bandeira = RedeDeCartoes::bandeira,
    };
}

// Repeats the same report on every poll, from a copy that outlives the caller's.
std::function<cappta::Iteracao()> sempre(cappta::Iteracao iteracao)
{
    return [iteracao] { return iteracao; };
}

} // namespace

int CapptaSimulado::autentica(const QString& cnpj, int pdv, const QString& chave)
{
    // A failed attempt also drops an earlier authentication.
    m_autenticado = cnpj.size() == 14 && pdv > 0 && !chave.isEmpty();
    return m_autenticado ? 0 : dadoInvalido;
}

int CapptaSimulado::abreSessao(int pagamentos)
{
    // Without authentication the session gets no places, so `paga` cannot use it; the number
    // returned does not tell the two cases apart.
    m_vagas = m_autenticado ? pagamentos : 0;
    return int(m_rede.livro().size()) + 1;
}

int CapptaSimulado::pagaCredito(Currency valor, const ParcelamentoTef& parcelamento)
{
    const bool valido = parcelamento.parcelas >= 1 && (parcelamento.tipo == 1 || parcelamento.tipo == 2);
    return valido ? paga("CREDITO", valor, parcelamento.parcelas) : dadoInvalido;
}

int CapptaSimulado::estorna(const QString& senha, const QString& controle)
{
    if (const int erro = impedimento())
        return erro;
    if (senha != senhaAdministrativa)
        return senhaInvalida;
    m_comResposta = [this](const QString& escolhido) { return estornada(escolhido); };
    // With no control number, the till first gets the list to choose from, and its answer reaches
    // `estornada` through `m_comResposta`.
    m_proxima = controle.isEmpty() ? sempre(listaParaEstorno()) : [this, controle] { return estornada(controle); };
    return 0;
}

int CapptaSimulado::reimprime(const QString& controle, ViaTef via)
{
    if (const int erro = impedimento())
        return erro;
    const auto transacao = m_rede.transacao(controle.toInt());
    if (!transacao || transacao->situacao == SituacaoCartao::Desfeita)
        return dadoInvalido;
    m_proxima = sempre(aprovada(*transacao, via));
    return 0;
}

cappta::Iteracao CapptaSimulado::proximaIteracao()
{
    if (!m_proxima)
        return cappta::Negada{semSessao, "Nenhuma operação em andamento."};
    const cappta::Iteracao iteracao = m_proxima();
    // Messages and questions leave the operation running, so the next poll reports again. Only a
    // final result frees the connection for another one.
    if (std::holds_alternative<cappta::Aprovada>(iteracao) || std::holds_alternative<cappta::Negada>(iteracao))
        m_proxima = {};
    return iteracao;
}

int CapptaSimulado::responde(const QString& resposta, bool cancelada)
{
    if (!m_proxima || resposta.isEmpty())
        return dadoInvalido;
    // The reply is not acted on here: the next poll runs it. The text is captured by value because
    // it must last until then.
    m_proxima = cancelada ? sempre(canceladaPeloOperador) : [this, resposta] { return m_comResposta(resposta); };
    return 0;
}

int CapptaSimulado::encerra(bool confirmar)
{
    if (!m_autenticado)
        return naoAutenticado;
    // Settles every pending entry in the ledger, whichever connection made it.
    m_rede.encerraPendentes(confirmar);
    m_vagas = 0;
    m_proxima = {};
    return 0;
}

int CapptaSimulado::paga(const QString& tipo, Currency valor, int parcelas)
{
    if (const int erro = impedimento())
        return erro;
    if (m_vagas == 0)
        return semSessao;
    // Runs on a later poll, hence the copies. A place is used up and the ledger written only at
    // approval, so a refusal costs no place.
    m_comResposta = [=, this](const QString&) {
        --m_vagas;
        return aprovada(m_rede.aprova(tipo, valor, parcelas));
    };
    // Drawn after the checks above, so a call they turn down uses up no scripted outcome.
    switch (m_rede.proximoDesfecho(valor)) {
    case Desfecho::Falha:
        // `m_proxima` is still empty here, so the till can try again at once.
        return ocupado;
    case Desfecho::Recusa:
        m_proxima = sempre(cappta::Negada{51, "Transação negada."});
        break;
    case Desfecho::Cancela:
        m_proxima = sempre(canceladaPeloOperador);
        break;
    case Desfecho::Trava:
        // Repeats until the till replies or closes the session.
        m_proxima = sempre(cappta::Mensagem{"Aguardando a rede..."});
        break;
    case Desfecho::Pergunta:
        m_proxima = sempre(cappta::Pergunta{"Digite os 4 últimos dígitos do cartão"});
        break;
    default:
        m_proxima = [this] { return m_comResposta({}); };
    }
    return 0;
}

int CapptaSimulado::impedimento() const
{
    if (!m_autenticado)
        return naoAutenticado;
    return m_proxima ? ocupado : 0;
}

cappta::Iteracao CapptaSimulado::estornada(const QString& controle)
{
    if (!m_rede.estorna(controle.toInt()))
        return cappta::Negada{25, "Transação não encontrada."};
    // Read again after the change, so that the receipt is headed as a reversal.
    return aprovada(*m_rede.transacao(controle.toInt()));
}

cappta::PerguntaLista CapptaSimulado::listaParaEstorno() const
{
    cappta::PerguntaLista lista{"Informe o número de controle da transação a estornar"};
    for (const TransacaoCartao& transacao : m_rede.livro()) {
        // `estornada` would refuse a transaction in any other status. The ledger keeps no dates,
        // so the list shows the current time.
        if (transacao.situacao == SituacaoCartao::Confirmada)
            lista.transacoes << cappta::Transacao{transacao.controle(), RedeDeCartoes::nomeDaBandeira, "SIMULADA",
                                                  Agora(), transacao.valor};
    }
    return lista;
}
