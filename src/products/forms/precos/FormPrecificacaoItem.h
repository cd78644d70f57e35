/*
 * Declares the window that breaks down one product's prices, with m_calculo as the state that its
 * handlers share. The editable fields feed the calculation, and the TVisor fields show its
 * results, grouped for each price in a Composicao. All the widgets are created by the member
 * initialisers, so the constructor body can already arrange and fill them.
 */
#pragma once

#include "products/forms/precos/FormConfPreco.h"
#include "products/forms/precos/TelasDePrecos.h"
#include "stock/Precificacao.h"

/// One product's last purchase, and what its minimum, suggested and present prices are made of.
class TFormPrecificacaoItem : public TFormConfPreco {
public:
    explicit TFormPrecificacaoItem(const TelaPrecificacaoItem& tela);

    /// A price that nobody typed over keeps its fractions of a cent.
    Currency venda() const { return edtVenda->Valor(); }

private:
    /// The parts of one price, side by side.
    struct Composicao {
        // criaComposicao fills these by position, so their order must change in both places
        // together.
        TVisor *despesaOp, *icms, *pis, *cofins, *lucro;

        void mostra(const ComposicaoDePreco& partes) const;
    };

    void FormShow() override;
    QString alertaDoPreco() const override;
    void ProcessarRelat() override;

    // Makes a right-aligned field for showing a number; the member initialisers below call it
    // while the object is still being constructed.
    TVisor* valor(const QString& nome) { return cria<TVisor>(nome, Qt::AlignRight); }
    Composicao criaComposicao(const QString& nome, const QString& nomeDoIcms);
    QWidget* quadroDaCompra();
    QWidget* quadroDoCusto();
    QLayout* tabelaDePrecos();
    void mostraCompra();
    void edtCustoExit();
    void edtLucroExit();
    void edtVendaEnter();

    // When false, the price is chosen here but not saved by this window, and the focus starts on
    // it.
    const bool m_salvaVenda;
    bool m_vendaDigitada; ///< Here, or the last time that it was opened for this purchase.
    // Holds the product, its last purchase and the latest calculated prices; edtCustoExit
    // refreshes those prices.
    tPrecificacao m_calculo;

    TVisor* edtNumero = valor("edtNumero");
    TVisor* edtDtEntrada = cria<TVisor>("edtDtEntrada");
    TVisor* edtUnitario = valor("edtUnitario");
    TVisor* edtDesconto = valor("edtDesconto");
    TVisor* edtOutros = valor("edtOutros");
    TVisor* edtSeguro = valor("edtSeguro");
    TVisor* edtFrete = valor("edtFrete");
    TVisor* edtIPI = valor("edtIPI");
    TVisor* edtST = valor("edtST");
    TVisor* edtFcpSt = valor("edtFcpSt");
    TVisor* edtIcmsDeson = valor("edtIcmsDeson");

    TVisor* edtCustoLiq = valor("edtCustoLiq");
    TVisor* edtICMSCred = valor("edtICMSCred");
    TVisor* edtPisCred = valor("edtPisCred");
    TVisor* edtCofinsCred = valor("edtCofinsCred");
    TVisor* edtCustoDeduzido = valor("edtCustoDeduzido");

    TEditNum* edtCusto = cria<TEditNum>("edtCusto");
    TEditNum* edtCustoFixo = cria<TEditNum>("edtCustoFixo", {.percentual = true});
    TEditNum* edtLucro = cria<TEditNum>("edtLucro", {.percentual = true, .maximo = 99'999});
    TVisor* edtVendaMinima = valor("edtVendaMinima");
    TVisor* edtSugerido = valor("edtSugerido");
    TEditNum* edtVenda = cria<TEditNum>("edtVenda");
    // The pointers are fixed from here on; only the texts that they lead to change with each
    // calculation.
    const Composicao m_minimo = criaComposicao("Minimo", "edtIcmMinimo");
    const Composicao m_sugerido = criaComposicao("Sugerido", "edtICMSugerido");
    const Composicao m_atual = criaComposicao("Venda", "edtICMVenda");
    TVisor* edtLucroVendaPer = valor("edtLucroVendaPer");
    QCheckBox* boxArq = cria<QCheckBox>("boxArq", "Enviar para Planilha de Solicitações.");
};
