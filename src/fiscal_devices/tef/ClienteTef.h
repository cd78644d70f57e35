#pragma once

#include "till_state/Caixa.h"

/// Values of `EcfTefOperadora`; 0 and 1 are the file exchange.
inline constexpr int operadoraCappta = 3;
inline constexpr int operadoraScope = 4;

/// The cheque that the card manager is asked to approve.
struct ChequeTef {
    QString cpfcgc; ///< Digits only.
    int banco = 0;
    QString agencia;
    QString conta;
    QString digitoConta;
    int numero = 0; ///< 0 sends the amount alone.
};

enum class PagamentoTef {
    Aprovado,
    NaoAprovado, ///< Refused, failed or given up; the cashier has been told.
    Manual,      ///< The client cannot be used: the till message says so, and the card is to be typed in.
};

enum class ViaTef { Todas = 1, Cliente = 2, Loja = 3 };

struct PedidoEstorno {
    QString controle;
    QString senha;  ///< Cappta only.
    Currency valor; ///< Scope only.
};

/// The till's card client, whichever is configured. An approval charges nobody until it is confirmed; until then it
/// stays in `caixa.pagamento.aprovadoTef`, which `ZeraTotaisEspecies` keeps on the sale. A sale goes:
///
///     tef.pagaCartao(restante);      // any number of times, as `aprovaCheque`
///     ...                            // the sale is saved
///     tef.vendaGravada();
///     ...                            // the fiscal document is issued
///     if (tef.imprimeComprovantes())
///         tef.confirma();            // or else the sale is cancelled, and then `desfaz`
///
/// A sale given up before the save calls `desfaz`. All of these do nothing for a sale without approvals.
class ClienteTef {
public:
    virtual ~ClienteTef() = default;
    ClienteTef(const ClienteTef&) = delete;
    ClienteTef& operator=(const ClienteTef&) = delete;

    /// Takes a card payment of up to that amount. An approval is added to `ValorCT` and, when the client reports the
    /// card, to `ParcelasCt`; there `administradora` is 0 for a brand that the shop has not registered.
    PagamentoTef pagaCartao(Currency valor);

    /// Whether cheques must be approved by `aprovaCheque`.
    virtual bool aprovaCheques() const { return false; }
    /// For after each cheque dialog, even one given up: asks for the approval of what `ValorCH` holds beyond the
    /// cheques already approved. Without it, only those stay on the sale.
    bool aprovaCheque(const ChequeTef& cheque);

    /// Whether the sale under way has approvals that were neither confirmed nor undone.
    bool pendente() const { return m_caixa.pagamento.aprovadoTef.has_value(); }

    /// The sale is on disk. The clients that work in sessions confirm now, and print what goes on the receipt printer.
    void vendaGravada();

    /// Prints the remaining receipts; false when the cashier gave up on them. Whoever asks him says what that leads to,
    /// such as "a venda será cancelada.".
    bool imprimeComprovantes(const QString& seDesistir = {});
    /// When the provider cannot be reached, this decision or the next is kept on disk and sent later, so the sale may
    /// count on it.
    void confirma();
    /// Also takes the approved amounts off the sale.
    void desfaz();

    /// After a restart, makes pending again what the provider still holds for the saved sale being concluded.
    void retomaVenda();

    /// For each return to idle, before the sale is cleared: undoes what a stop of the program or an abandoned sale left
    /// pending. `cancelaVenda` is given the sale that was saved with such a payment, or whose coupon it belongs to.
    void recuperaPendencia(const std::function<void(int venda)>& cancelaVenda);

    /// The provider's own menu. False when it has none or is not running.
    virtual bool administra() { return false; }
    /// Gives an earlier payment back. True when it went to the provider, whatever was answered.
    virtual bool estorna(const PedidoEstorno& pedido);
    /// Without a control number, the last transaction.
    virtual bool reimprime(const std::optional<QString>& controle, ViaTef via);

protected:
    explicit ClienteTef(Caixa& caixa)
        : m_caixa(caixa)
    {
    }

    /// Whether the card has to be typed in; the till message then says why.
    virtual bool pedeLancamentoManual() { return false; }
    virtual bool transacionaCartao(Currency valor) = 0;
    virtual bool transacionaCheque(Currency, const ChequeTef&) { return false; }
    /// Confirms or undoes all that the provider holds pending for this till; false when it could not be told.
    virtual bool enviaDesfecho(bool confirmar) = 0;
    virtual void aposGravacao() { confirma(); }
    virtual bool imprimeVias(const QString& /*seDesistir*/) { return true; }
    /// The fiscal coupon that a transaction still to be undone names, or 0.
    virtual int cupomPendente() { return 0; }
    /// Undoes the transactions that no sale accounts for.
    virtual void desfazAvulsas() {}

    /// Puts an approval on the sale.
    void registraCartao(Currency valor, const std::optional<tParcelasCt>& cartao, Currency desconto = 0);
    /// Puts the decision on disk and sends it. One that the provider does not take now is sent later.
    void decide(bool confirmar);
    /// For when the provider cannot drop its last transaction alone: the sale's earlier approvals go with it.
    void desfazTudo();
    /// Whether the provider holds nothing of any sale, which a reversal or a reprint needs; otherwise warns.
    bool livreParaOutraOperacao();

    Caixa& m_caixa;

private:
    bool comDiario(const std::function<bool()>& transacao);
    bool envia(bool confirmar);
    bool enviaAtrasados();
    void retiraDaVenda();
    void resolveInterrompida(int venda, const std::function<void(int)>& cancelaVenda);

    bool m_emTransacao = false;
    QDateTime m_proximoReenvio;
};

/// Ends the operation with a warning on a till that has no card client.
ClienteTef& ExigeClienteTef(ClienteTef* tef);

/// Pauses between looks at a provider, and lets the cashier give up on one that takes minutes.
class EsperaTef {
public:
    /// Short at first, so that a prompt answer is seen at once.
    std::chrono::milliseconds proximaPausa() const;
    /// False when the cashier gave up.
    bool aguarda(std::chrono::milliseconds pausa);
    std::chrono::milliseconds decorrido() const { return m_decorrido; }

private:
    std::chrono::milliseconds m_decorrido{};
};

/// Card receipts on the receipt printer, under the number of the sale. Once the cashier gives up on one, the others are
/// not tried.
bool ImprimeComprovantesDeCartao(const Caixa& caixa, const QStringList& textos);

/// The administrator that the shop registered for a card brand; 0 for none.
int LocalizaAdmcPorBandeira(BaseOffLine& dmECF, int bandeira);

/// An authorization as the sale keeps it: its digits, or "0".
QString NumeroDaAutorizacao(const QString& texto);
