#pragma once

#include "core/forms/FormConfRelat2.h"
#include "core/forms/Grade.h"
#include "sales/pedido/Fechamento.h"
#include "stock/ProdutoAtual.h"

#include <QCheckBox>

/// Closes an open or billed order with its payment and the goods that came back; any other is only shown.
class TFormAt_PedFinal : public TFormConfRelat2 {
public:
    explicit TFormAt_PedFinal(int venda);

private:
    void FormShow() override { carrega(); }
    void ProcessarRelat() override;

    QWidget* montaDevolucao();
    QWidget* montaPagamento();
    void defineColunas();
    void carrega();
    void exibeCabecalho();
    void btnF1Click();
    void btnF6Click();

    PagamentoDoPedido pagamento() const;
    void especieExit(const QString& especie);
    void LiberaFormaPagto();
    void AtuTotalizadores();
    void edtDescAcresEspExit();
    /// What one kind alone was to pay it goes on paying, whatever comes back or is taken off.
    void acompanhaTotal(Currency aPagar);

    void edtCodProdExit();
    /// A scanned box comes back in boxes, though the list counts what was in them.
    QString unidadeDigitada() const;
    void btnSalvaItemDevolucClick();
    void boxCredDevClick();
    void AtualizaTotalItens();

    const int m_venda;
    const QStringList m_locais;
    std::optional<FechamentoPedido> m_fechamento;
    b_CheckCadEstoque m_produto; ///< The package being returned.
    Currency m_aPagar;           ///< As it was last shown, with the closing's discount or surcharge.
    QString m_pagaTudo;          ///< The kind that was to pay all of it; empty for several.

    TVisor* edtCodigo = cria<TVisor>("edtCodigo", Qt::AlignRight);
    TVisor* edtData = cria<TVisor>("edtData");
    TVisor* edtNome = cria<TVisor>("edtNome");
    TVisor* edtDtEntrega = cria<TVisor>("edtDtEntrega");
    TVisor* edtTotalItens = cria<TVisor>("edtTotalItens", Qt::AlignRight);
    TVisor* edtPlanoveNome = cria<TVisor>("edtPlanoveNome");
    TVisor* edtModoPlano = cria<TVisor>("edtModoPlano");
    TVisor* edtDescAcres = cria<TVisor>("edtDescAcres", Qt::AlignRight);
    TVisor* edtEntrada = cria<TVisor>("edtEntrada", Qt::AlignRight);
    TVisor* edtParcela = cria<TVisor>("edtParcela", Qt::AlignRight);

    TAlignEdit* edtCodProd = cria<TAlignEdit>("edtCodProd", {.maximo = 40, .maiusculas = true});
    TVisor* edtNomeProd = cria<TVisor>("edtNomeProd");
    TEditNum* edtQtProd = cria<TEditNum>("edtQtProd", {.decimais = 3});
    TVisor* edtUnProd = cria<TVisor>("edtUnProd");
    TCombo* edtEstoque = cria<TCombo>("edtEstoque", m_locais);
    QCheckBox* boxCredDev = cria<QCheckBox>("boxCredDev");
    tGrade<t_ItensDev>* gridItens = cria<tGrade<t_ItensDev>>("gridItens");
    QWidget* pnlDevoluc = nullptr;
    TBotao* btnF4 = nullptr;

    QMap<QString, TEditNum*> m_especies;
    TEditNum* edtDescAcresEsp = cria<TEditNum>("edtDescAcresEsp", {.negativo = true});
    TRotulo* lblBonificacao = cria<TRotulo>("lblBonificacao", "BONIFICAÇÃO");
    TRotulo* lblFrete = cria<TRotulo>("lblFrete");
    TRotulo* lblImpostos = cria<TRotulo>("lblImpostos");
    TVisor* edtRecebido = cria<TVisor>("edtRecebido", Qt::AlignRight);
    TVisor* edtFalta = cria<TVisor>("edtFalta", Qt::AlignRight);
    TVisor* edtTotalGeral = cria<TVisor>("edtTotalGeral", Qt::AlignRight);
};
