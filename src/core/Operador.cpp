/*
 * Business rules talk to whoever is at the keyboard through free functions that forward to one
 * current operator, kept in a file-wide pointer. Boxes and questions unlock the keyboard first,
 * and messages may be put off until a writing transaction ends. `Protege` is the outer edge:
 * exceptions raised by the rules end there, the screen is released and the caller gets false. A
 * `UsaOperador` must be alive before any of this is called, or a logic error is thrown.
 */
#include "core/Operador.h"

#include "core/Dados.h"
#include "core/FalhaDeConexao.h"

namespace {

Operador* operadorAtual = nullptr;
std::function<void()> reacaoAConexaoPerdida;

// A failed operation may have left its status window open and the keyboard locked, since the
// exception skipped the lines that would have undone both.
void liberaTela()
{
    MsgStatus({});
    TravaTeclado(false);
}

/// Nobody could answer a box while the keyboard is locked.
Operador& operadorComTeclado()
{
    TravaTeclado(false);
    return OperadorAtual();
}

void mostraSemTravas(void (Operador::*caixa)(const QString&), const QString& texto)
{
    // The text and the member pointer are captured by value, because the call may run after this
    // function has returned. The operator is looked up only then, and the keyboard unlocked only
    // then.
    const auto mostra = [=] { (operadorComTeclado().*caixa)(texto); };
    if (BancoCentral().emTransacaoDeEscrita())
        BancoCentral().aoEncerrarTransacao(mostra);
    else
        mostra();
}

} // namespace

// The former operator is remembered and put back at the end, so scopes can be nested if they end
// in reverse order.
UsaOperador::UsaOperador(Operador& operador)
    : m_anterior(std::exchange(operadorAtual, &operador))
{
}

UsaOperador::~UsaOperador()
{
    operadorAtual = m_anterior;
}

Operador& OperadorAtual()
{
    if (!operadorAtual)
        throw std::logic_error("no Operador is in use");
    return *operadorAtual;
}

void MsgAtencao(const QString& texto)
{
    mostraSemTravas(&Operador::atencao, texto);
}

void AbortaComMsg(const QString& texto)
{
    MsgAtencao(texto);
    // The message has already been given, or is queued for the end of the transaction, so
    // `Protege` catches this type without showing it again.
    throw Abortado(texto);
}

void Alo(const QString& texto)
{
    mostraSemTravas(&Operador::informa, texto);
}

void MostraNotificacao(const QString& texto)
{
    OperadorAtual().notifica(texto);
}

bool PerguntaSimNao(const QString& texto)
{
    return operadorComTeclado().pergunta(texto, true);
}

bool PerguntaSimNao(const QString& texto, qsizetype linhas)
{
    return linhas > 1 ? PerguntaDefNao(texto) : PerguntaSimNao(texto);
}

bool PerguntaDefNao(const QString& texto)
{
    return operadorComTeclado().pergunta(texto, false);
}

bool ConfirmaOperacaoUsuario()
{
    return PerguntaSimNao("Confirma a operação?");
}

std::optional<OpcaoEscolhida> EscolheOpcao(const Escolha& escolha)
{
    return operadorComTeclado().escolhe(escolha);
}

int SolicitaLiberacaoSupervisor(const QString& mensagem)
{
    return operadorComTeclado().liberacaoSupervisor(mensagem);
}

std::optional<QString> PedeMotivo(int maximo)
{
    return operadorComTeclado().motivo(maximo);
}

void MsgStatus(const QString& texto, std::optional<int> percentual)
{
    OperadorAtual().status({.texto = texto, .percentual = percentual});
}

void MsgStatusCompleto(const QString& texto, const QString& detalhe)
{
    OperadorAtual().status({.texto = texto, .detalhe = detalhe});
}

void TravaTeclado(bool travar)
{
    OperadorAtual().travaTeclado(travar);
}

void Aguarda(std::chrono::milliseconds tempo)
{
    OperadorAtual().aguarda(tempo);
}

bool Protege(const std::function<void()>& operacao)
{
    try {
        operacao();
        return true;
    } catch (const Abortado&) {
        liberaTela();
    } catch (const ConexaoPerdida& erro) {
        liberaTela();
        mostraSemTravas(&Operador::erro, AvisoDaFalha(erro));
        // Taken out while it runs, so that a reaction that loses the connection too does not call itself.
        if (const auto reacao = std::exchange(reacaoAConexaoPerdida, nullptr)) {
            // The nested call catches the reaction's own failure and shows it, so the next line is
            // reached and the reaction is kept for the next lost connection.
            Protege(reacao);
            reacaoAConexaoPerdida = reacao;
        }
    } catch (const std::exception& erro) {
        liberaTela();
        mostraSemTravas(&Operador::erro, QString::fromUtf8(erro.what()));
    }
    return false;
}

void DefineReacaoAConexaoPerdida(std::function<void()> reacao)
{
    reacaoAConexaoPerdida = std::move(reacao);
}
