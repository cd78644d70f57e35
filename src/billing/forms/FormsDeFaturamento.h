#pragma once

#include "billing/PedidosEmLote.h"
#include "core/forms/FormRegLancto.h"

/// Bills the orders that it lists, and prints their documents.
class TFormAt_PedFaturamento : public TFormRegLancto<PedidoDoLote> {
public:
    /// It lists those of the orders that are open or billed.
    explicit TFormAt_PedFaturamento(const QList<int>& vendas);

private:
    void btnF7Click() override;
    void btnImprimirDocsClick();
    void procAposExcluir() override { atuTotal(); }
    TAlignEdit* criaVias(const QString& nome);
    QList<int> vendasListadas() const;
    void rele();
    void atuTotal();

    TAlignEdit* getViasBoleto = criaVias("getViasBoleto");
    TAlignEdit* getViasNF = criaVias("getViasNF");
    TAlignEdit* getViasOutros = criaVias("getViasOutros");
    TAlignEdit* getViasCarne = criaVias("getViasCarne");
    TEditNum* edtReducao = cria<TEditNum>("edtReducao", {.percentual = true});
};

/// Closes the billed orders that the operator marks.
class TFormAt_PedFechtoEmLote : public TFormRegLancto<PedidoDoLote> {
public:
    /// It lists those of the orders that are billed, and does not open when there is none.
    explicit TFormAt_PedFechtoEmLote(const QList<int>& vendas);

private:
    void FormShow() override;
    void btnSelecClick();
    void btnSelecTodosClick();
    void procSubProcesso() override;
    void processaF7() override;
    QList<PedidoDoLote> marcados() const;

    QSet<int> m_marcadas;
    bool m_todas = false;
};
