#pragma once

#include "offline/Caixa.h"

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
///     if (!tef.conclui(emitido))
///         ...                        // the payment was undone: cancel the sale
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
    /// Asks for the approval of what `ValorCH` holds beyond the cheques already approved. When it is not given, that
    /// part is taken off the sale.
    bool aprovaCheque(const ChequeTef& cheque);

    /// Whether the sale under way has approvals that were neither confirmed nor undone.
    bool pendente() const { return m_caixa.pagamento.aprovadoTef.has_value(); }

    /// The sale is on disk. The clients that work in sessions confirm now, and print what goes on the receipt printer.
    void vendaGravada();

    /// Prints the remaining receipts and confirms. When the fiscal document that was wanted failed, or the cashier
    /// gives up on the receipts, it undoes what is still pending instead, and answers false.
    bool conclui(bool documentoEmitido);

    /// The parts of `conclui`, for a closing that decides by itself. When the provider cannot be reached, the decision
    /// is kept on disk and sent later, so the sale may count on it.
    bool imprimeComprovantes();
    void confirma();
    /// Also takes the approved amounts off the sale.
    void desfaz();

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

    virtual PagamentoTef transacionaCartao(Currency valor) = 0;
    virtual bool transacionaCheque(Currency, const ChequeTef&) { return false; }
    /// Confirms or undoes all that the provider holds pending for this till; false when it could not be told.
    virtual bool enviaDesfecho(bool confirmar) = 0;
    virtual void aposGravacao() { confirma(); }
    virtual bool imprimeVias() { return true; }
    /// Undoes what no sale accounts for. Answers the fiscal coupon that a pending transaction names, or 0.
    virtual int recolheAvulsas() { return 0; }

    /// Puts an approval on the sale.
    void registraCartao(Currency valor, const std::optional<tParcelasCt>& cartao, Currency desconto = 0);
    /// Undoes the sale's earlier approvals too, for when the provider cannot drop the last transaction alone.
    void desfazTudo();

    Caixa& m_caixa;

private:
    /// Keeps a transaction on disk from before it starts. False while an earlier sale's is still to be settled.
    bool comDiario(const std::function<void()>& transacao);
    bool decide(bool confirmar);

protected:
    /// Whether an earlier sale's confirmation is still to be sent.
    static bool confirmacaoAtrasada();
    /// Sends what earlier sales left decided; false when the provider still cannot be told.
    bool enviaAtrasados();
};

/// The administrator that the shop registered for a card brand; 0 for none.
int LocalizaAdmcPorBandeira(BaseOffLine& dmECF, int bandeira);
