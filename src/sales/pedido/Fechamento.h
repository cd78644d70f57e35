#pragma once

#include "core/Especie.h"
#include "sales/Devolucao.h"
#include "sales/pedido/Pagamentos.h"
#include "sales/pedido/Pedidos.h"

class tBoletos;

/// What each species pays, by its code: "DN", "CH", "CC", "CR", "CT".
using ValoresPorEspecie = QMap<QString, Currency>;
/// All but the ticket, which only the till takes.
inline const QStringList especiesDoPedido = Especie::todas(Especie::ticket, Especie::dinheiro, Especie::cheque,
                                                           Especie::carteira, Especie::credito, Especie::cartao)
                                                .sliced(1);

/// How an order is paid.
struct PagamentoDoPedido {
    ValoresPorEspecie valores;
    Currency descAcres; ///< Taken at the closing; negative for a discount.
    PagamentoEmCarteira carteira;
    PagamentoEmCheque cheque;
    PagamentoEmCredito credito;
    PagamentoEmCartao cartao;

    Currency recebido() const;
};

/// What a closed order was paid with.
ValoresPorEspecie PagamentoGravado(Banco& banco, int venda);
/// Writes the payment rows of an order locked by `TravaPedido`, and leaves it closed, with the discount or surcharge
/// that the closing took.
void InserePagtoEspecies(Banco& banco, int venda, const ValoresPorEspecie& valores, Currency descAcres = 0);
/// What an order's invoice says that it was paid with: what was recorded at its closing, or else what it was entered
/// with. The closing records a boleto as on account.
QStringList EspeciesDoPagamento(Banco& banco, int venda, const QStringList& previstas);

/// What the customer gets for goods returned at the closing.
enum class AcertoDaDevolucao {
    Dinheiro, ///< Off the amount to pay or, when that is already in receivables, paid back.
    Credito,
    Boletos,
};

/// Goods of the order that come back.
struct ItemADevolver {
    int codProd = 0;
    int grade = 0; ///< 0 to be asked, as the colour is.
    int cor = 0;
    QString ean;
    QString local;  ///< Where locations are asked.
    Currency quant; ///< In base units.
};

/// An order being closed, or shown once it can no longer be. A refusal warns and ends the operation.
class FechamentoPedido {
public:
    FechamentoPedido(Banco& banco, int venda);

    const tve_Venda& pedido() const { return m_pedido; }
    /// Whether it is open or billed.
    bool editavel() const;
    bool bonificacao() const { return m_pedido.tipo == TipoPedido::bonificacao; }
    const QList<ReceberDoPedido>& recebiveis() const { return m_recebiveis; }
    /// Whether it stands in that position, with open receivables.
    bool temBoletos(const QString& posicao) const;
    bool temBoletosQuitados() const;
    QString condicoesDoPlano() const;

    // The payment

    /// What the closing starts from, or what a closed order was paid with.
    PagamentoDoPedido pagamentoInicial() const;
    /// The order's value, less its down payment and a return that lowers it. The discount or surcharge taken at the
    /// closing is not in it, but decides what the goods that come back are worth.
    Currency totalAPagar(Currency descAcres = 0) const;
    /// What the boletos come to once they are lowered by a return. What a supervisor cancelled of them is not charged
    /// again by itself.
    Currency boletosAcertados(Currency descAcres) const;
    /// What the customer gets back in cash, as it cannot come off what is to be paid.
    Currency reembolso(Currency descAcres) const;
    /// What the species' receivables already come to; none when it has none, or they are being adjusted.
    std::optional<Currency> jaLancado(const QString& especie) const;
    /// Whether the operator may put an amount in the species.
    bool aceita(const QString& especie) const;
    /// What is wrong with an amount below the least that is configured for its species; empty for any other.
    static QString abaixoDoMinimo(const QString& especie, Currency valor);
    void confere(const PagamentoDoPedido& pagamento) const;
    /// Has a supervisor release what the entry would have had released: a discount beyond the plan's, and the credit
    /// that an order entered as cash only takes after all.
    void libera(const PagamentoDoPedido& pagamento);
    /// Whether the species' amount must be detailed before the closing. Where a supervisor cancelled what the order
    /// charged, it asks whether that is charged again.
    bool pedeDetalhe(const PagamentoDoPedido& pagamento, const QString& especie) const;

    // The return

    const QList<t_ItensDev>& itens() const { return m_devolucao.itens; }
    Currency totalEmItens() const;
    Currency devolvidoAntes() const;
    bool temDevolucao() const;
    /// Sets how much of those goods comes back, asking for their size, colour and lot. Answers the index of their first
    /// entry.
    int devolve(const ItemADevolver& item);
    /// For an order billed in receivables: asks whether they are lowered or a credit is given.
    void escolheAcerto();
    /// Whether that is still to be chosen: the customer has paid nothing yet that could be given back in cash.
    bool faltaAcerto() const;
    AcertoDaDevolucao acerto = AcertoDaDevolucao::Dinheiro;
    bool acertaBoletos() const { return acerto == AcertoDaDevolucao::Boletos && temDevolucao(); }

    /// Needs the right to close orders. Writes everything in one transaction, then prints the boletos. It throws only
    /// while nothing is written. Boletos or a production that fail are shown, stop nothing else, and are answered with
    /// false.
    bool ProcessaFechamento(const PagamentoDoPedido& pagamento);
    /// What the operator has to know of the boletos once it is closed; empty for nothing.
    QString avisoDosBoletos() const;
    /// That an NF-e still states the goods that came back, and where that of their return is made; empty for none.
    QString avisoDaNfe() const;

private:
    /// A bonus, unless it was paid before it became one.
    bool semPagamento() const;
    bool atingeMinimoDaFilial(const QString& especie) const;
    ValoresPorEspecie valoresIniciais() const;
    /// What an order may be closed without; true also for what it does not need.
    struct Complementos {
        bool boletos = true;
        bool producao = true;
    };
    Complementos grava(const PagamentoDoPedido& pagamento, tBoletos& boletos);
    void gravaCarteira(const PagamentoEmCarteira& carteira);
    /// As it stands with that discount or surcharge. Free goods earn nothing back.
    Devolucao devolucao(Currency descAcres) const;
    Currency jaCobrado() const;
    /// The order's whole value, at that discount or surcharge.
    Currency valorCom(Currency descAcres) const;
    void gravaDevolucao(Currency descAcres);
    Currency acrescimoDigitado(Currency descAcres) const;
    /// Whether the discount only brings the order down to its invoice, which has all the goods that stay.
    bool desceAteANota(Currency descAcres) const;
    void liberaDesconto(Currency descAcres);
    void registraBoletos(tBoletos& boletos, int conta);

    Banco& m_banco;
    tve_Venda m_pedido;
    tMdlFilial m_filial;
    QList<ReceberDoPedido> m_recebiveis;
    Devolucao m_devolucao;
    int m_opcaoDoAcerto = 0; ///< What was chosen last, for the next goods that come back.
};
