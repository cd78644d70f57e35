#pragma once

#include "fiscal_devices/tef/scope/BibliotecaScope.h"
#include "till_state/Caixa.h"

/// The dialogue of one Scope transaction that has been started: it answers what the till knows, and asks the rest.
class ColetaScope {
public:
    struct Fim {
        int retorno = 0; ///< The library's last value.
        bool aprovada = false;
    };

    /// The control number is that of the payment being reversed, if any.
    ColetaScope(Caixa& caixa, BibliotecaScope& scope, DialogosTef& dialogos, QString controle = {});

    Fim executa();

private:
    std::optional<int> aguardaEstado();
    void escuta(std::chrono::milliseconds tempo);
    int atende(int estado);
    RespostaScope responde(int estado);
    RespostaScope acompanhaLeituraDoCartao(TelaScope tela);
    RespostaScope pergunta(const TelaScope& tela);
    RespostaScope perguntaParcelamento();
    QString textoDoEstado(int estado);
    QString imprimeCupom();

    Caixa& m_caixa;
    BibliotecaScope& m_scope;
    DialogosTef& m_dialogos;
    QString m_controle;
    const std::unique_ptr<InteracaoScope> m_janela;
    RespostaScope m_aoLado; ///< What the operator did in the window beside the PIN pad.
    ParcelamentoTef m_parcelamento;
    bool m_sessaoDeCartao = true; ///< Cleared by a cancellation and by the prompt to take the card out.
};
