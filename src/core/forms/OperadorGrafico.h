/*
 * Puts the requests of `Operador` on the screen: messages, questions, choices, supervisor release,
 * progress and waits. It owns the `Teclado`, whose constructor installs the application's key
 * filter, so that filter lives exactly as long as this object.
 */
#pragma once

#include "core/Operador.h"
#include "core/forms/Teclado.h"

class CartaoFlutuante;
class TFormPadrao;
enum class TipoMensagem;

/// The operator in front of the screen. There is one, for the whole run.
class OperadorGrafico : public Operador {
public:
    OperadorGrafico();
    // Must be defined where `CartaoFlutuante` is complete: the `unique_ptr` members delete a type
    // only declared here.
    ~OperadorGrafico() override;

    void atencao(const QString& texto) override;
    void informa(const QString& texto) override;
    void erro(const QString& texto) override;
    void notifica(const QString& texto) override;
    bool pergunta(const QString& texto, bool padrao) override;
    std::optional<OpcaoEscolhida> escolhe(const Escolha& escolha) override;
    int liberacaoSupervisor(const QString& mensagem) override;
    std::optional<QString> motivo(int maximo) override;
    void status(const Andamento& andamento) override;
    void travaTeclado(bool travar) override;
    void aguarda(std::chrono::milliseconds tempo) override;

private:
    bool exibe(TFormPadrao& caixa);
    void avisa(TipoMensagem tipo, const QString& texto);
    void aoFicarOcioso();

    // Declared before the cards, so it is destroyed after them.
    Teclado m_teclado;
    std::unique_ptr<CartaoFlutuante> m_status;
    std::unique_ptr<CartaoFlutuante> m_notificacao;
};
