#pragma once

#include "finance/Cartao.h"
#include "finance/Cheque.h"
#include "sales/pedido/Carteira.h"

// The detail of each species that pays an order. It is only collected: the closing writes it all at once.
// A refusal warns and ends the operation.

struct PagamentoEmCarteira {
    Parcelamento condicoes;
    ParcelasCarteira parcelas;
    bool emitirBoleto = false;
    int banco = 0; ///< The collection account of the boletos.
    /// What an adjustment is shared among; empty for new instalments. They keep their due dates and bearers.
    ParcelasCarteira documentos;

    Currency restante() const;
    /// The documents that were taken out of the list.
    ParcelasCarteira retirados() const;
    /// Puts it in its place by due date. In an adjustment it brings back the document with that date.
    void inclui(tParcelaCarteira parcela);
    /// Whether there are to be boletos, and no account to draw them on.
    bool faltaBanco(Banco& base) const;
    void confere(Banco& base) const;
};

struct ChequeDoPedido : tCheque {
    int portador = 0;
    QString nomePortador;
};

struct PagamentoEmCheque {
    Currency valor; ///< What the cheques must reach.
    QList<ChequeDoPedido> cheques;
    bool trocoEmCredito = false;

    /// Negative when there is change.
    Currency restante() const;
    void inclui(Banco& banco, const ChequeDoPedido& cheque);
    /// Confirms the list with the operator, and asks what becomes of the change.
    void conclui();
    void grava(Banco& banco, const tve_Venda& pedido) const;
    void gravaTroco(Banco& banco, const tve_Venda& pedido) const;
};

struct CreditoDoPedido {
    int codigo = 0;
    QDate emissao;
    QString processo;
    Currency aberto;
    QString cliente;
};

struct PagamentoEmCredito {
    int cliente = 0;
    Currency valor;
    QList<CreditoDoPedido> creditos;

    /// A condition on `credito`: the customer's open ones, and those that anybody may use.
    Sql disponiveis() const;
    Currency restante() const;
    void inclui(Banco& banco, int credito);
    void confere() const;
    /// Spends them in order, as they stand now. Throws when too little is left of them.
    void grava(Banco& banco, int venda) const;
};

struct CartaoDoPedido : VendaCartao {
    QString nomeAdmc;
};

struct PagamentoEmCartao {
    Currency valor;
    int maximoDeParcelas = 1;
    bool trocaDePlano = false; ///< The order can still get a plan that takes more.
    QList<CartaoDoPedido> cartoes;

    Currency restante() const;
    void confereValor(Currency lancado) const;
    void inclui(const CartaoDoPedido& cartao);
    void confere() const;
    void grava(Banco& banco, int venda) const;
};

/// How an order's amount on account is proposed: in equal instalments by its plan or, in an adjustment, over those that
/// it has open.
PagamentoEmCarteira CarteiraProposta(const tve_Venda& pedido, Currency valor, const QList<ReceberDoPedido>& acertados);

/// A condition on `admc`.
Sql AdministradorasDaLoja();
