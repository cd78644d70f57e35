/*
 * Plays the operator from a queue of expected questions and their answers. The methods that
 * prepare a test add to its end through escolhera, and the questions take from its front through
 * proximaResposta, so the script must follow the order in which the program asks. Answers left
 * over when the object is destroyed fail the test.
 */
#include "support/OperadorRoteirizado.h"

#include "core/Dados.h"

#include <QTest>

#include <gtest/gtest.h>

void ExigeForaDeTransacao(const QString& dialogo)
{
    // The failure is only recorded, so the caller still carries on with its message or question.
    EXPECT_FALSE(BancoCentral().emTransacaoDeEscrita()) << "Shown inside a transaction: " << dialogo.toStdString();
}

OperadorRoteirizado::~OperadorRoteirizado()
{
    for (const Resposta& resposta : m_roteiro)
        ADD_FAILURE() << "Never asked: " << resposta.trecho.toStdString();
    // This comes after the loop above, so that an answer never asked for also brings out the
    // messages.
    if (testing::Test::HasFailure() && !mensagens.isEmpty())
        std::cout << "The operator saw:\n  " << mensagens.join("\n  ").toStdString() << std::endl;
}

void OperadorRoteirizado::responde(const QString& trecho, bool resposta)
{
    // Yes is any option and no is the lack of one, since pergunta looks only at whether there is a
    // value.
    escolhera(trecho, resposta ? std::optional(OpcaoEscolhida{0}) : std::nullopt);
}

void OperadorRoteirizado::escolhera(const QString& trecho, std::optional<OpcaoEscolhida> opcao)
{
    m_roteiro.push_back({trecho, std::move(opcao)});
}

void OperadorRoteirizado::liberara(const QString& trecho, int supervisor)
{
    // The supervisor's number travels as the option's index, which liberacaoSupervisor hands back.
    // A question that fails also gives 0 there, a refusal.
    escolhera(trecho, OpcaoEscolhida{supervisor});
}

void OperadorRoteirizado::motivara(std::optional<QString> texto)
{
    escolhera("Motivo", texto ? std::optional(OpcaoEscolhida{0, *texto}) : std::nullopt);
}

bool OperadorRoteirizado::viu(const QString& trecho) const
{
    return !mensagens.filter(trecho).isEmpty();
}

bool OperadorRoteirizado::pergunta(const QString& texto, bool)
{
    return proximaResposta(texto).has_value();
}

std::optional<OpcaoEscolhida> OperadorRoteirizado::escolhe(const Escolha& escolha)
{
    return proximaResposta(escolha.titulo);
}

int OperadorRoteirizado::liberacaoSupervisor(const QString& mensagem)
{
    return proximaResposta(mensagem).value_or(OpcaoEscolhida{0}).indice;
}

std::optional<QString> OperadorRoteirizado::motivo(int)
{
    const auto resposta = proximaResposta("Motivo");
    return resposta ? std::optional(resposta->texto) : std::nullopt;
}

void OperadorRoteirizado::status(const Andamento& andamento)
{
    if (!andamento.texto.isEmpty())
        andamentos << andamento.texto;
}

void OperadorRoteirizado::aguarda(std::chrono::milliseconds tempo)
{
    // Long enough for another process to move, without making tests sit through pauses meant for people.
    QTest::qWait(static_cast<int>(std::min<qint64>(tempo.count(), 50)));
}

void OperadorRoteirizado::mostra(const QString& texto)
{
    ExigeForaDeTransacao(texto);
    mensagens << texto;
}

std::optional<OpcaoEscolhida> OperadorRoteirizado::proximaResposta(const QString& texto)
{
    ExigeForaDeTransacao(texto);
    // A question that does not match leaves the expected answer at the front, so one surprise can
    // make later questions fail too. The empty result reads as no, Esc or refused.
    if (m_roteiro.empty() || !texto.contains(m_roteiro.front().trecho)) {
        ADD_FAILURE() << "Unexpected question: " << texto.toStdString();
        return std::nullopt;
    }
    const Resposta resposta = m_roteiro.front();
    m_roteiro.pop_front();
    return resposta.opcao;
}
