#pragma once

#include "finance/Financ.h"
#include "sales/Venda.h"

// What a customer owes for an order.

/// An instalment on account. Its number is its place in the list, from 1.
struct tParcelaCarteira {
    QDate Vencto;
    Currency Valor;
    int Portador = 0;
    int receber = 0; ///< In an adjustment, the receivable that takes the value.
};
using ParcelasCarteira = QList<tParcelaCarteira>;

struct Parcelamento {
    Currency valor;
    int parcelas = 1; ///< 0 counts as 1.
    QDate base;
    int diasPrazo = 0; ///< From the base to the first.
    int nDiasParc = 0;
};

/// Equal instalments with the usual bearer; the last takes the rounding.
ParcelasCarteira DivideEmParcelas(const Parcelamento& parcelamento);
/// A loaded order's `total` by its plan, from its delivery date, or from today if that is later. One without a number
/// of instalments ends the operation.
ParcelasCarteira GeraParcelasCarteira(const tve_Venda& pedido);
/// The order's `total` by its plan, from its delivery date or else its issue. Without a plan `PdvNDias` gives the
/// first.
Parcelamento ParcelamentoDoPedido(const tve_Venda& pedido);

/// "PE000123": how the order is named on its receivables and on the change of its cheques.
QString ReferenciaDoPedido(int numero);

/// A receivable of an order.
struct ReceberDoPedido {
    int codigo = 0;
    QString docto;
    int parcela = 0;
    QDate vencto;
    Currency valor;
    Currency valorAb;
    bool aberto = false;
    int codFil = 0;
    int portador = 0;
    QString nomePortador;

    QString especie() const { return EspecieDoTitulo(docto); }
    bool emCarteira() const { return especie() == Especie::carteira; }
    bool teveBaixa() const { return !aberto || valorAb != valor; }
};

/// Whether billing makes the order's receivables. Any other is charged only as it closes.
bool CobraAoFaturar(const tve_Venda& pedido);

/// Those not cancelled, by instalment. What a settlement with the same number created is not among them.
QList<ReceberDoPedido> RecebiveisDoPedido(Banco& banco, int venda);
/// By how much those of a loaded order differ from its `total` because they were made to add up to its invoice.
Currency DiferencaParaANota(Banco& banco, const tve_Venda& pedido);
/// What a supervisor cancelled of the sale's instalments, in the customer's statement. The rest is then what is owed,
/// whatever the sale or its invoice comes to. With a species, only its instalments count.
Currency CanceladoNoExtrato(Banco& banco, int venda, const QString& especie = {});
/// Whether there is any.
bool ParcelaCanceladaNoExtrato(Banco& banco, int venda);
/// Whether a supervisor cancelled all that the order charged, in the customer's statement. What was agreed instead is
/// charged there, so that the order must not be charged again by itself.
bool DebitoCanceladoNoExtrato(Banco& banco, int venda);
/// The same, as an expression on `at_pedido p`.
Sql SqlDebitoCancelado();
/// Whether any of its receivables has a boleto, or had one that was cancelled.
bool TeveBoleto(Banco& banco, int venda);
/// Whether an order that was agreed by boleto gets none: its nature keeps it from one, and it never had any.
bool BoletoImpedido(Banco& banco, const tve_Venda& pedido);
/// Whether an order agreed by boleto has an open instalment without one: an expression on `at_pedido p`.
Sql SqlFaltaBoleto();

// These write inside the caller's transaction.

/// Writes the instalments as receivables of the order's customer, seller and store, under its plan's prefix.
void GravaReceberPedido(Banco& banco, const tve_Venda& pedido, const ParcelasCarteira& parcelas);
/// After a return, gives the new values to the order's open receivables on account, and cancels those that are not in
/// the list. The boletos of those whose value changed are cancelled, and all of them when new ones will be issued.
/// Throws for a longer list, and when something of the order was already paid.
void AjustaReceberDevolucao(Banco& banco, int venda, const ParcelasCarteira& parcelas, bool emitirBoleto);
/// Cancels the order's receivables on account, with their boletos. Throws when something of it was already paid.
void CancelaReceberPedido(Banco& banco, int venda, const QString& motivo);
