#pragma once

#include "fiscal_devices/tef/cappta/ClienteCappta.h"

/// The card client of the Cappta server (`EcfTefOperadora` 3). A sale's cards share one session, which is confirmed
/// when the sale is saved.
class TefCappta : public ClienteTef {
public:
    /// Connects to the server; null when it is not installed.
    using Conector = std::function<std::unique_ptr<ClienteCappta>()>;

    TefCappta(Caixa& caixa, Conector conecta, DialogosTef& dialogos);

    bool estorna(const PedidoEstorno& pedido) override;
    bool reimprime(const std::optional<QString>& controle, ViaTef via) override;

private:
    bool pedeLancamentoManual() override;
    bool transacionaCartao(Currency valor) override;
    bool enviaDesfecho(bool confirmar) override;
    void aposGravacao() override;
    bool imprimeVias(const QString& seDesistir) override;
    /// The receipts of a sale whose coupon failed must not come out for the next customer.
    void desfazAvulsas() override { LimpaViasCappta(); }

    /// What a failure leads to is told with it.
    bool conecta(const QString& seFalhar = {});
    bool preparaOutraOperacao();
    bool concluiOutraOperacao();
    bool EfetuaPagamentoCappta(const FormaPagtoTef& forma, const ParcelamentoTef& parcelamento);
    void GuardaViaCappta(const cappta::Aprovada& aprovada);
    void ImprimeComprovanteDebito();
    bool ImprimeViaCappta(const QStringList& vias);
    void LimpaViasCappta();

    const Conector m_conecta;
    DialogosTef& m_dialogos;
    std::unique_ptr<ClienteCappta> m_cliente; ///< Only ever an authenticated one.
    bool m_indisponivel = false;              ///< The last attempt to connect failed; payments do not try again.
    QStringList m_comprovantesDebito;         ///< For the receipt printer.
    QStringList m_viasCliente;                ///< For the fiscal printer, as the next.
    QStringList m_viasLoja;
};
