#pragma once

#include "fiscal_devices/tef/ClienteTef.h"
#include "fiscal_devices/tef/scope/ColetaScope.h"

/// The card client of the GetCard service (`EcfTefOperadora` 4). A sale's cards share one session, which stays open
/// until the sale is saved or given up.
class TefScope : public ClienteTef {
public:
    /// Without a library the link never opens.
    TefScope(Caixa& caixa, std::unique_ptr<BibliotecaScope> biblioteca, DialogosTef& dialogos);

    bool estorna(const PedidoEstorno& pedido) override;
    /// The service has no reprint.
    bool reimprime(const std::optional<QString>&, ViaTef) override { return false; }

private:
    enum class Operacao { Credito, Debito, Cancelamento };

    bool transacionaCartao(Currency valor) override { return prepara() && EfetuaPagamentoScope(valor); }
    bool enviaDesfecho(bool confirmar) override;

    bool prepara();
    bool AbreComunicacaoScope();
    bool AbreSessaoScope();
    bool ValidaPinPadScope();
    bool FechaSessaoScope(bool confirmar);
    bool EfetuaPagamentoScope(Currency maximo);
    int IniciaTransacaoScope(Operacao operacao, Currency valor);
    bool coleta(const QString& controle = {});
    void descartaTransacao();
    std::optional<tParcelasCt> GeraParcelasScope();

    const std::unique_ptr<BibliotecaScope> m_scope;
    DialogosTef& m_dialogos;
    bool m_comunicando = false;
    bool m_sessaoAberta = false;
    bool m_coletaConfigurada = false;
};
