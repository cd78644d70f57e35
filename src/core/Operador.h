#pragma once

#include "platform/Erro.h"

#include <QStringList>

#include <chrono>
#include <functional>
#include <optional>

/// A choice among options, one of which may come with something to type.
struct Escolha {
    QString titulo;
    QStringList opcoes;
    int padrao = 0;
    int opcaoComTexto = -1; ///< The option that shows the entry; -1 for none.
    QString texto;          ///< What the entry starts with.
};

struct OpcaoEscolhida {
    int indice;
    QString texto;
};

/// What the status window shows.
struct Andamento {
    QString texto; ///< Empty closes the window.
    QString detalhe;
    std::optional<int> percentual;
};

/// The person at the keyboard, as the rules see them: message boxes in the program, a script in tests.
class Operador {
public:
    virtual ~Operador() = default;

    virtual void atencao(const QString& texto) = 0;
    virtual void informa(const QString& texto) = 0;
    virtual void erro(const QString& texto) = 0;
    /// A notice that needs no answer and goes away by itself.
    virtual void notifica(const QString& texto) = 0;
    virtual bool pergunta(const QString& texto, bool padrao) = 0;
    virtual std::optional<OpcaoEscolhida> escolhe(const Escolha& escolha) = 0;
    /// The code of the supervisor who came and released the operation; 0 when nobody did.
    virtual int liberacaoSupervisor(const QString& mensagem) = 0;
    /// The reason typed for a cancellation; none when the operator gave up.
    virtual std::optional<QString> motivo(int maximo) = 0;
    virtual void status(const Andamento& andamento) = 0;
    virtual void travaTeclado(bool travar) = 0;
    /// Lets time pass with the screen alive.
    virtual void aguarda(std::chrono::milliseconds tempo) = 0;
};

/// Makes an operator the current one for the length of a scope.
class UsaOperador {
public:
    explicit UsaOperador(Operador& operador);
    ~UsaOperador();
    UsaOperador(const UsaOperador&) = delete;
    UsaOperador& operator=(const UsaOperador&) = delete;

private:
    Operador* m_anterior;
};

Operador& OperadorAtual();

// Nobody is waited for inside a transaction that can write, since a till may be waiting for its rows. A message given
// there is shown once it has been committed or undone; a question must be asked before it begins.

/// A warning; the keyboard is unlocked first.
void MsgAtencao(const QString& texto);
/// The warning, then the silent end of the running operation, which keeps the text.
[[noreturn]] void AbortaComMsg(const QString& texto);
/// A piece of information.
void Alo(const QString& texto);
void MostraNotificacao(const QString& texto);

[[nodiscard]] bool PerguntaSimNao(const QString& texto);
/// A question that touches so many rows, which its text names. From two on, No is preselected.
[[nodiscard]] bool PerguntaSimNao(const QString& texto, qsizetype linhas);
/// The same question with No preselected.
[[nodiscard]] bool PerguntaDefNao(const QString& texto);
[[nodiscard]] bool ConfirmaOperacaoUsuario();
[[nodiscard]] std::optional<OpcaoEscolhida> EscolheOpcao(const Escolha& escolha);
/// The message is its title lines, then "|" and the detail. Answers the supervisor's code, or 0 when refused.
[[nodiscard]] int SolicitaLiberacaoSupervisor(const QString& mensagem);
[[nodiscard]] std::optional<QString> PedeMotivo(int maximo = 300);

/// Shows the status window; an empty text closes it.
void MsgStatus(const QString& texto, std::optional<int> percentual = {});
void MsgStatusCompleto(const QString& texto, const QString& detalhe);
void TravaTeclado(bool travar);
void Aguarda(std::chrono::milliseconds tempo);

/// The status window for the length of a scope.
class StatusEmCurso {
public:
    explicit StatusEmCurso(const QString& texto) { MsgStatus(texto); }
    ~StatusEmCurso() { MsgStatus({}); }
    StatusEmCurso(const StatusEmCurso&) = delete;
    StatusEmCurso& operator=(const StatusEmCurso&) = delete;
};

/// Runs what a key, click or timer started. A failure is shown and goes no further; answers whether it ran to its end.
bool Protege(const std::function<void()>& operacao);

/// What `Protege` does after showing a lost database connection: the till goes off-line.
void DefineReacaoAConexaoPerdida(std::function<void()> reacao);
