#pragma once

#include "core/forms/PosicaoCamposGrid.h"
#include "purchasing/HistoricoDeCustos.h"

/// What a product cost in each finished purchase, and what that cost was made of.
class TFormCompraHistoricoCusto : public TFormPadrao {
public:
    explicit TFormCompraHistoricoCusto(const TelaHistoricoCustos& pedido);

private:
    void FormShow() override;
    bool FormCloseQuery() override;
    void FormClose() override;

    void defineColunas();
    void Novo();
    void ExibirHistoricoCusto(int produto);
    void edtCodigoExit();
    void btnPesquisarClick();
    void btnPrintClick();

    const TelaHistoricoCustos m_pedido;
    TAlignEdit* edtCodigo = cria<TAlignEdit>("edtCodigo", {.maximo = 14, .numerico = true, .codigo = true});
    TVisor* edtNome = cria<TVisor>("edtNome");
    TVisor* edtUltVenda = cria<TVisor>("edtUltVenda");
    TVisor* pnlQuantVenda = cria<TVisor>("pnlQuantVenda", Qt::AlignRight);
    TBotao* btnPesquisar = nullptr;
    tGrade<CustoNaCompra>* dbGrid = cria<tGrade<CustoNaCompra>>("dbGrid");
    tPosicaoCamposGrid m_colunas{dbGrid,
                                 QString("FormCompraHistoricoCusto%1_dbGrid").arg(m_pedido.porFilial ? "_Fil" : "")};
};

/// The history of a product that must exist, or of one to be typed.
void AbreHistoricoCusto(const TelaHistoricoCustos& pedido);
