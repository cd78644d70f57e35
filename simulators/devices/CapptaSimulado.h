#pragma once

#include "fiscal_devices/tef/cappta/ClienteCappta.h"
#include "simulators/card_manager/RedeDeCartoes.h"

/// One connection to the Cappta server, over the simulated network. It takes nothing before it is authenticated.
class CapptaSimulado : public ClienteCappta {
public:
    static constexpr auto senhaAdministrativa = "Simulada";

    explicit CapptaSimulado(RedeDeCartoes rede)
        : m_rede(std::move(rede))
    {
    }

    int autentica(const QString& cnpj, int pdv, const QString& chave) override;
    int abreSessao(int pagamentos) override;
    int confirmaPagamentos() override { return encerra(true); }
    int desfazPagamentos() override { return encerra(false); }

    int pagaDebito(Currency valor) override { return paga("DEBITO", valor, 1); }
    int pagaCredito(Currency valor, const ParcelamentoTef& parcelamento) override;
    int estorna(const QString& senha, const QString& controle) override;
    int reimprime(const QString& controle, ViaTef via) override;
    int reimprimeUltimo(ViaTef via) override { return reimprime(QString::number(m_rede.livro().size()), via); }

    cappta::Iteracao proximaIteracao() override;
    int responde(const QString& resposta, bool cancelada) override;

private:
    int encerra(bool confirmar);
    int paga(const QString& tipo, Currency valor, int parcelas);
    int impedimento() const;
    cappta::Iteracao estornada(const QString& controle);
    cappta::PerguntaLista listaParaEstorno() const;

    RedeDeCartoes m_rede;
    bool m_autenticado = false;
    int m_vagas = 0; ///< Payments that the session still takes.
    /// What the running operation reports next; empty when none runs.
    std::function<cappta::Iteracao()> m_proxima;
    std::function<cappta::Iteracao(const QString&)> m_comResposta;
};
