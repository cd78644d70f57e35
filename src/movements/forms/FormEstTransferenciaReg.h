#pragma once

#include "core/forms/FormRegLancto.h"
#include "movements/Transferencia.h"
#include "stock/ProdutoAtual.h"

/// Moves goods between the store and its deposit, or between locations.
class TFormEstTransferenciaReg : public TFormRegLancto<ItemTransferido> {
public:
    /// Shows that stored transfer; with 0, enters new ones.
    explicit TFormEstTransferenciaReg(int numero = 0);

private:
    void FormShow() override;
    void ProcAfterNovo() override;
    void processaF7() override;
    void ImprimirRelatorio() override;

    void montaTela();
    void defineColunas();
    void exibeGravada();
    void limparGets();
    void exibeProduto(const b_CheckCadEstoque& produto);
    void edtCodExit();
    /// Goods are fetched from the deposit, if it has any, unless the operator has chosen the direction himself.
    void propoeDirecao();
    void btnF2Click();
    void exigeLocal(TCombo* box);
    void btnIncluirClick();
    void btnArqColetorClick();
    ItemTransferido item() const;

    const int m_numero;
    const bool m_porLocal;
    b_CheckCadEstoque m_produto;
    int m_direcaoProposta = 0; ///< The index in `boxOrigem`.
    QList<int> m_gravadas;     ///< By the last F7.

    QWidget* pnlCabecalho = nullptr;
    TAlignEdit* edtRequerente = cria<TAlignEdit>("edtRequerente", {.maximo = 60});
    TVisor* edtEmissao = cria<TVisor>("edtEmissao");
    TVisor* edtPosicao = cria<TVisor>("edtPosicao");
    TAlignEdit* edtObs = cria<TAlignEdit>("edtObs");

    QWidget* pnlItem = nullptr;
    TAlignEdit* edtCod = cria<TAlignEdit>("edtCod");
    TVisor* edtNome = cria<TVisor>("edtNome");
    TVisor* edtUN = cria<TVisor>("edtUN");
    TVisor* edtQtl = cria<TVisor>("edtQtl", Qt::AlignRight);
    TVisor* edtQtd = cria<TVisor>("edtQtd", Qt::AlignRight);
    TVisor* edtQtMin = cria<TVisor>("edtQtMin", Qt::AlignRight);
    TVisor* edtMultiplo = cria<TVisor>("edtMultiplo", Qt::AlignRight);
    TCombo* boxOrigem = cria<TCombo>("boxOrigem");
    TCombo* boxDestino = cria<TCombo>("boxDestino");
    TEditNum* edtQuant = cria<TEditNum>("edtQuant", {.decimais = 3});

    TBotao* btnF2 = botao("btnF2", "Estoque", [this] { btnF2Click(); });
    TBotao* btnArqColetor = botao(
        "btnArqColetor", "Arquivo do Coletor", [this] { btnArqColetorClick(); }, Qt::Key_F4);
};
