#pragma once

#include "core/Operador.h"

#include <deque>

/// Fails the test when something waits for a person while the program's connection may hold locks.
void ExigeForaDeTransacao(const QString& dialogo);

/// An operator who answers from a script and remembers what was shown. A question that the script did not foresee
/// fails the test with its text.
class OperadorRoteirizado : public Operador {
public:
    ~OperadorRoteirizado() override;

    /// The next question must hold this piece of text, and gets this answer.
    void responde(const QString& trecho, bool resposta);
    /// The next choice's title must hold this piece of text; no option means Esc.
    void escolhera(const QString& trecho, std::optional<OpcaoEscolhida> opcao);
    /// The next release asked must hold this piece of text, and is given by this supervisor; 0 refuses it.
    void liberara(const QString& trecho, int supervisor);
    /// The next thing asked is a cancellation's reason; none means Esc.
    void motivara(std::optional<QString> texto);

    /// Whether a warning, information, error or notice holding this piece of text was shown.
    bool viu(const QString& trecho) const;

    QStringList mensagens;
    QStringList andamentos;
    bool tecladoTravado = false;

    void atencao(const QString& texto) override { mostra(texto); }
    void informa(const QString& texto) override { mostra(texto); }
    void erro(const QString& texto) override { mostra(texto); }
    void notifica(const QString& texto) override { mensagens << texto; }
    bool pergunta(const QString& texto, bool padrao) override;
    std::optional<OpcaoEscolhida> escolhe(const Escolha& escolha) override;
    int liberacaoSupervisor(const QString& mensagem) override;
    std::optional<QString> motivo(int maximo) override;
    void status(const Andamento& andamento) override;
    void travaTeclado(bool travar) override { tecladoTravado = travar; }
    void aguarda(std::chrono::milliseconds tempo) override;

private:
    struct Resposta {
        QString trecho;
        std::optional<OpcaoEscolhida> opcao;
    };

    void mostra(const QString& texto);
    std::optional<OpcaoEscolhida> proximaResposta(const QString& texto);

    std::deque<Resposta> m_roteiro;
};
