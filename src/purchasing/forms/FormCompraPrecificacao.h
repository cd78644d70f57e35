#pragma once

#include "core/forms/FormRegLancto.h"
#include "purchasing/PrecificacaoDaCompra.h"

/// A purchase's document, "55-000012345". Zeros complete the number.
class TEditNotaExt : public TEditMascara {
public:
    TEditNotaExt();
    void valida() override;
};

/// The products of a purchase with their new costs, for the buyer to set their sale prices.
class TFormCompraPrecificacao : public TFormRegLancto<ProdutoAPrecificar> {
public:
    explicit TFormCompraPrecificacao(int compra);

private:
    void FormShow() override;
    bool FormCloseQuery() override;
    void processaF7() override;
    QString avisoDeFinalizado() const override;

    bool temPreco() const;
    ProdutoAPrecificar selecionado() const;
    /// The current row, read again, with what the buyer chose for it.
    ProdutoAPrecificar AtuLinha();
    void marcaSimilar();
    void btnF6Click();
    void btnAplicSugestaoClick();

    const CompraAPrecificar m_compra;
    bool m_mudouEmOutraTela = false; ///< A price was changed in the registry or in the price tables.
    TVisor* edtCodigo = cria<TVisor>("edtCodigo", Qt::AlignRight);
    TEditNotaExt* edtNota = cria<TEditNotaExt>("edtNota");
    TVisor* edtFornec = cria<TVisor>("edtFornec");
    TVisor* edtValor = cria<TVisor>("edtValor", Qt::AlignRight);
    QCheckBox* boxArq = cria<QCheckBox>("boxArq", "Enviar para Planilha de Solicitações.");
};

/// Opens the product registry on that product, for a user who may edit products.
void EditaProdutoDaCompra(int produto);
