#pragma once

#include "platform/Banco.h"
#include "platform/Relogio.h"
#include "sales/Venda.h"
#include "stock/Locais.h"

/// Goods of a sale that may come back. Quantities are in base units.
struct t_ItensDev {
    int codProd = 0;
    int grade = 0;
    int cor = 0;
    int lote = 0;
    int encomenda = 0; ///< The order under which they still wait in the store; 0 once handed over.
    QString nome;
    QString un;
    QString nomeLote;
    QString local = Estoque::loja; ///< Where they left from, and go back to: "L", "D" or a location's number.
    QString ean;                   ///< Of the package sold.
    Currency fator = 1;
    bool inteiro = false; ///< It is sold in whole quantities only.
    Currency multiplo;    ///< It is sold only in multiples of this; 0 is free.

    Currency quant;     ///< To return now.
    Currency unitario;  ///< With its share of every discount of the sale.
    Currency descAcres; ///< The cents that keep the refunds of a line from differing from what it cost.

    qint64 movimento = 0; ///< The sale's ledger row; 0 in a return without a sale.
    Currency qtVendida;
    Currency qtDevolvida;  ///< By earlier returns.
    Currency valorDaLinha; ///< Before the discount or surcharge on the whole sale.
    Currency valorVendido;

    Currency disponivel() const { return qtVendida - qtDevolvida; }
    Currency total() const { return quant > 0 ? RoundToCurr(2, quant * unitario) + descAcres : 0; }
};

/// A return being put together.
struct Devolucao {
    int venda = 0; ///< 0 for a return without the sale's receipt.
    int cliente = 0;
    int vendedor = 0;
    QList<t_ItensDev> itens;
};

// A refusal warns, ends the operation and changes nothing.

/// What the sale sold and what earlier returns took back, with nothing to return yet.
[[nodiscard]] Devolucao CarregaItensVendaDevolucao(Banco& banco, int venda);

/// Gives each entry its share of a discount (negative) or surcharge on the whole sale, in place of the share it had.
void RateiaDescAcres(Devolucao& devolucao, Currency descAcres);

/// Asks about a typed quantity that is not the product's multiple, such as two square metres in place of two boxes.
/// With "Não" the operation ends.
void ConfirmaForaDoMultiplo(const t_ItensDev& produto, Currency quant, const QString& acao = "Devolver");

/// The same for one product of a sale, unless it is all that is left of a line or of them all.
void ConfereMultiploDevolvido(const QList<t_ItensDev>& linhas, Currency quant);

/// Sets how much of that entry comes back; 0 takes it out of the return.
void RegistraItemDevolucao(t_ItensDev& item, Currency quant);

/// Goods to find in the list. What is left empty matches any entry.
struct ItemDevolvido {
    int codProd = 0;
    int grade = 0;
    int cor = 0;
    std::optional<int> lote;
    QString ean;
    QString local;
    Currency quant;
};

/// The same for whichever entries hold those goods, filled in their order. Answers the index of the first.
int RegistraItemDevolucao(Devolucao& devolucao, const ItemDevolvido& devolvido);

Currency TotalItensDevolucao(const Devolucao& devolucao);

/// How a return is made good.
struct AcordoDeDevolucao {
    QDateTime emissao = Agora();
    Currency descAcres; ///< On the whole return; negative for a discount.
    Currency dinheiro;
    Currency credito;
    int ncaixa = 0; ///< The till that pays it; 0 for an order's.
};

/// Brings the goods back to the stock and gives the customer's credit, inside the caller's transaction; answers the
/// return's code. What another return took since the list was loaded is refused.
int FinalizaDevolucao(Banco& banco, const Devolucao& devolucao, const AcordoDeDevolucao& acordo);

/// What standing returns of the sale `venda` took back of its ledger row `movimento`, in base units: an expression for
/// a statement in which these are columns.
Sql DevolvidoDoMovimento(const char* venda, const char* movimento);

/// How much of each line of a stored sale no return has taken back, in the line's own unit.
QList<Currency> QuantidadesNaoDevolvidas(Banco& banco, int venda, const QList<tve_Itens>& linhas);
/// What those quantities are worth, of lines worth `valores`. Equal goods come back at their mean price, whatever
/// discount each line had.
QList<Currency> ValoresNaoDevolvidos(const QList<tve_Itens>& linhas, const QList<Currency>& quantidades,
                                     const QList<Currency>& valores);

/// The store credit that a return gave; 0 for none.
int CreditoDaDevolucao(Banco& banco, int devolucao);
bool CreditoDaDevolucaoUsado(Banco& banco, int devolucao);

/// Takes the goods out of the stock again and cancels the credit, unless some of that was spent. False when the
/// return is unknown or already cancelled.
bool CancelaDevolucao(Banco& banco, int devolucao);

/// What the sale's standing returns gave the customer, in cash or as credit, beside what came off the amount to pay.
Currency ReembolsoDado(Banco& banco, int venda);
/// What the customer has had of that: the cash, and what was spent of the credits.
Currency ReembolsoJaRecebido(Banco& banco, int venda);

/// For a sale whose cancellation can no longer be refused, and gives all its goods back: cancels its returns, with
/// what is left of their credits, inside the caller's transaction.
void AnulaDevolucoesDaVenda(Banco& banco, int venda);

/// Ends the operation with a warning when the sale has a standing return: cancelling it would take the goods back and
/// pay the customer a second time.
void ExigeVendaSemDevolucao(Banco& banco, int venda);
