#pragma once

#include "billing/ListaDePedidos.h"
#include "core/forms/FormConfRelat2.h"
#include "core/forms/FormConsultaFiltrada.h"

/// The orders, and all that the office does with them from entry to closing.
class TFormAt_PedConsulta : public TFormConsultaFiltrada {
public:
    /// With a customer, it opens filtered by that customer.
    explicit TFormAt_PedConsulta(int cliente = 0);

private:
    // Filters
    void montaPesquisa();
    void btnPesquisarClick() override;
    QString tituloDaListagem() const;
    void descreveCampos(DescricoesDeCampos& campos) override { DescreveListaDePedidos(campos); }
    void tQryAfterOpen() override;
    void btnPrintClick() override;
    bool cancelada(const Linha& pedido) const override;

    // Actions
    void montaAcoes();
    QList<int> selecionados() const;
    Linha pedidoSelecionado() const;
    int vendaSelecionada() const { return pedidoSelecionado()["codpk"].inteiro(); }
    /// The sale codes of the rows in those positions, or of all.
    QList<int> listados(const QStringList& posicoes = {}) const;
    /// The action, followed by a refresh also when it fails: part of its work may have been done.
    Acao atualizando(Acao trabalho);
    void btnF6Click();
    void btnEmitClick();
    void btnOperacoesClick();
    void btnNfeClick();
    void btnTrocaCliVndClick();
    void mFaturamentoClick();
    void mAlteraFilialPedExternoClick();

    bool m_porItem = false; ///< What was searched, whatever the filter says by now.

    TCombo* boxPeriodo = cria<TCombo>("boxPeriodo", {"Emissão", "Entrega"});
    TCombo* boxPosicao = cria<TCombo>("boxPosicao");
    TCombo* boxEntrega = cria<TCombo>("boxEntrega");
    TCombo* BoxNatureza = cria<TCombo>("BoxNatureza");
    TCombo* BoxModalidade = cria<TCombo>("BoxModalidade");
    TEditCodigo* edtCodigo = cria<TEditCodigo>("edtCodigo");
    TVisor* edtCodNome = cria<TVisor>("edtCodNome");
    TAlignEdit* edtDescricao = cria<TAlignEdit>("edtDescricao", {.maximo = 60, .maiusculas = true});
    TRotulo* lblDica = cria<TRotulo>("lblDica", "Use Ctrl para selecionar vários registros.");
};

/// Gives an order another delivery date.
class TFormAt_PedDataEntrega : public TFormConfRelat2 {
public:
    explicit TFormAt_PedDataEntrega(int venda);

private:
    void ProcessarRelat() override;

    const int m_venda;
    TEditDate* edtDt = cria<TEditDate>("edtDt", TEditDate::Vencimento);
};
