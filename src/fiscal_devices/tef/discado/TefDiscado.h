#pragma once

#include "fiscal_devices/tef/ClienteTef.h"
#include "fiscal_devices/tef/discado/GerenciadorTef.h"

/// The card client that talks to a card manager through text files (`EcfTefOperadora` 0 or 1).
class TefDiscado : public ClienteTef {
public:
    /// Reads the settings. Without its two folders the client stays inactive, and refuses every payment.
    explicit TefDiscado(Caixa& caixa);

    bool aprovaCheques() const override { return m_gerenciador && m_gerenciador->config().TEFCHQ; }
    bool administra() override { return ExecutaOperacaoTef("ADM"); }

private:
    bool transacionaCartao(Currency valor) override;
    bool transacionaCheque(Currency valor, const ChequeTef& cheque) override;
    bool enviaDesfecho(bool confirmar) override;
    /// Nothing is confirmed before its receipt is out.
    void aposGravacao() override {}
    bool imprimeVias(const QString& seDesistir) override;
    int cupomPendente() override;
    void desfazAvulsas() override;

    bool ExecutaOperacaoTef(const QString& comando);
    std::optional<ArquivoTef> EfetuaTransacaoTef(const QString& comando, Currency valor, const ArquivoTef& cheque = {});
    std::optional<ArquivoTef> consulta(const QString& comando, const ArquivoTef& campos);
    bool ConfirmaTransacaoTef(const QString& copia);
    bool CancelaTransacaoTef(const QString& copia);
    bool EnviaConfirmacaoTef(const QString& comando, const ArquivoTef& resposta);
    bool cancelaTodas(DonoDaResposta dono);

    std::optional<GerenciadorTef> m_gerenciador;
};
