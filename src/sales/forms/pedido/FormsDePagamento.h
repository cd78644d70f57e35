/*
 * Declares the dialogs that detail a payment by species. Each species' dialog holds its own copy
 * of a payment, whose list the user edits, and hands it back through pagamento(). The base
 * template drives the refresh: it calls LimpaGets when the form is shown and again after a
 * deletion, so a derived form only changes m_pagamento and lets LimpaGets redraw. The dialog of
 * receivables stands apart, with no payment to return.
 */
#pragma once

#include "core/forms/FormRegLancto.h"
#include "sales/pedido/Pagamentos.h"

#include <QCheckBox>

// The dialogs in which the closing of an order has each species detailed. They write nothing.

/// What they share: F7 checks the list and closes, and Esc gives up without a question.
template <class Pagamento, class Item>
class TFormAt_PedPagto : public TFormRegLancto<Item> {
public:
    // The reference points into the dialog, so it must be copied before the dialog is destroyed if
    // it is needed later.
    const Pagamento& pagamento() const { return m_pagamento; }

protected:
    // Takes the payment by value and moves it in, so edits stay in the dialog's own copy.
    TFormAt_PedPagto(const QString& titulo, Pagamento pagamento)
        : TFormRegLancto<Item>(titulo, true)
        , m_pagamento(std::move(pagamento))
    {
        // The base class depends on a template parameter, so its members are found only through
        // this->.
        this->SetNoTransaction();
        this->btnFechar->SetRotulo("Cancelar");
    }

    /// Shows the list, and readies the fields for the next entry.
    virtual void LimpaGets() = 0;
    // The constructor cannot do this: a virtual call there would not reach the derived form, whose
    // fields do not exist yet.
    void FormShow() override { LimpaGets(); }
    void procAposExcluir() override { LimpaGets(); }

    Pagamento m_pagamento;
};

class TFormAt_PedPagtoCC : public TFormAt_PedPagto<PagamentoEmCarteira, tParcelaCarteira> {
public:
    /// In an adjustment, over the order's open receivables; one deleted from the list is then cancelled.
    TFormAt_PedPagtoCC(const tve_Venda& pedido, Currency valor, const QList<ReceberDoPedido>& acertados);

private:
    void LimpaGets() override;
    // The grid's index is used as the list's index, so the grid must show the instalments one to
    // one and in list order.
    void procDelete() override { m_pagamento.parcelas.removeAt(grid->indiceAtual()); }
    void procSubProcesso() override;
    void btnIncluirClick();

    QMap<int, QString> m_portadores;
    // These initialisers run after the base constructor and before the body of this one, which can
    // therefore use the fields.
    TEditDate* edtVencto = cria<TEditDate>("edtVencto", TEditDate::Vencimento);
    TEditNum* edtValor = cria<TEditNum>("edtValor");
    TEditCodigo* edtPort = cria<TEditCodigo>("edtPort");
    TVisor* edtNomePort = cria<TVisor>("edtNomePort");
    QCheckBox* cbEmitirBoleto = cria<QCheckBox>("cbEmitirBoleto", "Emitir Boleto(s)");
    TEditCodigo* edtBanco = cria<TEditCodigo>("edtBanco");
    TVisor* edtBancoNome = cria<TVisor>("edtBancoNome");
};

class TFormAt_PedPagtoCH : public TFormAt_PedPagto<PagamentoEmCheque, ChequeDoPedido> {
public:
    TFormAt_PedPagtoCH(const tve_Venda& pedido, Currency valor);

private:
    void LimpaGets() override;
    void btnF3Click() override;
    void procSubProcesso() override;
    void btnIncluirClick();
    void leCMC7();

    const QDate m_doPedido;
    TAlignEdit* edtBanco = cria<TAlignEdit>("edtBanco", {.maximo = 3, .numerico = true});
    // The lengths come from tCheque, so a change there reaches the form too.
    TAlignEdit* edtAgencia = cria<TAlignEdit>("edtAgencia", {.maximo = tCheque::digitosDaAgencia, .numerico = true});
    TAlignEdit* edtConta = cria<TAlignEdit>("edtConta", {.maximo = tCheque::digitosDaConta, .numerico = true});
    // Not limited to digits, because some banks use a letter, such as X, as check digit.
    TAlignEdit* edtContaDig = cria<TAlignEdit>("edtContaDig", {.maximo = 2, .maiusculas = true});
    TAlignEdit* edtNumero = cria<TAlignEdit>("edtNumero", {.maximo = 6, .numerico = true});
    TEditDate* edtVencto = cria<TEditDate>("edtVencto", TEditDate::Vencimento);
    TEditNum* edtValor = cria<TEditNum>("edtValor");
    TEditCPFCGC* edtCpfCgc = cria<TEditCPFCGC>("edtCpfCgc");
    TEditCodigo* edtPort = cria<TEditCodigo>("edtPort");
    TVisor* edtNomePort = cria<TVisor>("edtNomePort");
};

class TFormAt_PedPagtoCR : public TFormAt_PedPagto<PagamentoEmCredito, CreditoDoPedido> {
public:
    TFormAt_PedPagtoCR(int cliente, Currency valor);

private:
    void LimpaGets() override;
    void procDelete() override { m_pagamento.creditos.removeAt(grid->indiceAtual()); }
    // The check belongs to the payment, so its rule stays out of the dialog.
    void procSubProcesso() override { m_pagamento.confere(); }
    void btnInserirClick();

    TEditCodigo* edtCodCredito = cria<TEditCodigo>("edtCodCredito");
    TVisor* edtData = cria<TVisor>("edtData");
    TVisor* edtPosicao = cria<TVisor>("edtPosicao");
    TVisor* edtValor = cria<TVisor>("edtValor", Qt::AlignRight);
    TVisor* edtValorAB = cria<TVisor>("edtValorAB", Qt::AlignRight);
    TVisor* edtCliente = cria<TVisor>("edtCliente");
};

class TFormAt_PedPagtoCT : public TFormAt_PedPagto<PagamentoEmCartao, CartaoDoPedido> {
public:
    TFormAt_PedPagtoCT(const tve_Venda& pedido, Currency valor);

private:
    void LimpaGets() override;
    // As with the instalments on account, row and list position must agree.
    void procDelete() override { m_pagamento.cartoes.removeAt(grid->indiceAtual()); }
    void procSubProcesso() override;
    void btnIncluirClick();

    const int m_parcelas;
    TEditNum* edtValor = cria<TEditNum>("edtValor");
    TEditCodigo* edtAdmc = cria<TEditCodigo>("edtAdmc");
    TVisor* edtAdmcNome = cria<TVisor>("edtAdmcNome");
    TAlignEdit* edtAutorizacao = cria<TAlignEdit>("edtAutorizacao", {.maximo = 20, .maiusculas = true});
    // Two digits, so no more than 99 can be typed.
    TAlignEdit* edtParc = cria<TAlignEdit>("edtParc", {.maximo = 2, .numerico = true});
    TEditDate* edtData = cria<TEditDate>("edtData");
};

/// An order's receivables.
class TFormAt_ReceberPedido : public TFormPadrao {
public:
    // The list comes ready from the caller.
    TFormAt_ReceberPedido(int numero, const QList<ReceberDoPedido>& recebiveis);
};
