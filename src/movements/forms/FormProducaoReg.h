/*
 * Declares the production order screen, whose base grid holds the products and whose `grid2` holds
 * the materials of one of them. The base class calls the hooks for showing, keys, deletion, saving
 * and printing, and the private handlers serve the fields and buttons. The number given at
 * construction decides between showing an order and entering new ones.
 */
#pragma once

#include "core/forms/FormRegLancto.h"
#include "stock/Producao.h"

/// Produces goods out of their raw materials.
class TFormProducaoReg : public TFormRegLancto<tEst_AProduzir> {
public:
    /// Shows that stored order; with 0, enters new ones.
    explicit TFormProducaoReg(int numero = 0);

private:
    void FormShow() override;
    bool FormKeyDown(QKeyCombination tecla) override;
    void ProcAfterNovo() override;
    // The materials on view may be those of the deleted line, so they are closed.
    void procAposExcluir() override { imgEscClick(); }
    // The person is required before the order is processed; the lines were already checked as they
    // were included.
    void procSubProcesso() override { VerificaEdits({edtResp}); }
    void processaF7() override;
    void ImprimirRelatorio() override;

    QWidget* montaGrades();
    void exibeGravada();
    void edtCodprodExit();
    void btnIncluirClick();
    void btnComposicaoClick();
    void imgEscClick();

    int m_numero; ///< The order shown, or the one saved last.

    QWidget* pnlCabecalho = nullptr;
    TEditCodigo* edtResp = cria<TEditCodigo>("edtResp");
    TVisor* edtNomeResp = cria<TVisor>("edtNomeResp");
    TVisor* edtData = cria<TVisor>("edtData");
    TVisor* edtPosicao = cria<TVisor>("edtPosicao");
    TAlignEdit* edtObs = cria<TAlignEdit>("edtObs");

    QWidget* pnlItem = nullptr;
    TAlignEdit* edtCodprod = cria<TAlignEdit>("edtCodprod", {.maximo = 14});
    TVisor* edtNomeProd = cria<TVisor>("edtNomeProd");
    TVisor* edtUnProd = cria<TVisor>("edtUnProd");
    TEditNum* edtQuant = cria<TEditNum>("edtQuant", {.decimais = 3});

    QWidget* pnlComposicao = nullptr;
    TRotulo* lblTitleComposicao = cria<TRotulo>("lblTitleComposicao");
    // Shows one product's materials at a time and is emptied whenever its panel is closed.
    tGrade<tEst_MateriaPrima>* grid2 = cria<tGrade<tEst_MateriaPrima>>("grid2");
};
