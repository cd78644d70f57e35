/*
 * Declares the consignment screen, which keeps its items in the grid of TFormRegLancto and
 * overrides that base's hooks for opening, clearing, saving and printing. What has to outlive a
 * single event, such as the package last read, is held in the fields.
 */
#pragma once

#include "core/forms/FormRegLancto.h"
#include "movements/Consignacao.h"
#include "stock/EmbalagemLida.h"

/// Lends goods to a customer.
class TFormAt_Consig : public TFormRegLancto<ItemConsignado> {
public:
    /// Shows that stored note; with 0, enters new ones.
    explicit TFormAt_Consig(int numero = 0);

private:
    void FormShow() override;
    void ProcAfterNovo() override;
    // The total is kept as text, so it has to be worked out again once a line is gone.
    void procAposExcluir() override { totalizar(); }
    void procSubProcesso() override;
    void processaF7() override;
    void ImprimirRelatorio() override;

    void exibeGravada();
    void edtCodProdExit();
    void btnIncluirItemClick();
    void exibeSubtotal();
    void totalizar();
    ItemConsignado item() const;
    Consignacao nota() const;

    int m_numero; ///< The note shown, or the one saved last.
    // Answered by ContagensSemOsConsignados in procSubProcesso and passed on when the note is
    // saved.
    bool m_contadoSemEles = true;
    // Read with the product on leaving its code, for the check in btnIncluirItemClick; 0 when none
    // was found.
    Currency m_multiplo;
    EmbalagemLida m_embalagem;

    QWidget* pnlCabecalho = nullptr;
    TVisor* edtCodigo = cria<TVisor>("edtCodigo", Qt::AlignRight);
    TEditDate* edtData = cria<TEditDate>("edtData");
    TEditCodigo* edtResp = cria<TEditCodigo>("edtResp");
    TVisor* edtRespNome = cria<TVisor>("edtRespNome");
    TAlignEdit* edtObs = cria<TAlignEdit>("edtObs");
    TVisor* edtValor = cria<TVisor>("edtValor", Qt::AlignRight);

    QWidget* pnlItem = nullptr;
    TAlignEdit* edtCodProd = cria<TAlignEdit>("edtCodProd", {.maximo = 14});
    TVisor* edtProdNome = cria<TVisor>("edtProdNome");
    TVisor* edtProdUn = cria<TVisor>("edtProdUn");
    TEditNum* edtQuant = cria<TEditNum>("edtQuant", {.decimais = 3});
    TEditNum* edtUnitario = cria<TEditNum>("edtUnitario");
    TVisor* edtSubtotal = cria<TVisor>("edtSubtotal", Qt::AlignRight);
};
