#pragma once

#include "core/forms/FormConfRelat2.h"
#include "movements/Balanco.h"

/// Corrects a product's balance in one place to what was counted there.
class TFormEstBalanco : public TFormConfRelat2 {
public:
    /// With 0 the operator counts one product after another.
    explicit TFormEstBalanco(int produto = 0);

private:
    void FormShow() override;
    void btnOkClick() override;
    void ProcessarRelat() override;

    void edtCodigoExit();
    void exibeProduto(const ProdutoLocalizado& produto);
    void esqueceContagem();
    void exibeSaldo();
    void confereSaldo();
    void exibeDiferenca();

    const int m_recebido;
    int m_produto = 0;
    EmbalagemLida m_embalagem;
    Currency m_saldo;
    bool m_contado = false;    ///< The operator typed a quantity, which may be 0.
    QuantPorParte m_correcoes; ///< Of its sizes and lots, should he answer "Não" afterwards.
    TCombo* boxTipo = cria<TCombo>("boxTipo");
    TAlignEdit* edtCodigo = cria<TAlignEdit>("edtCodigo", {.maximo = 14});
    TVisor* edtNome = cria<TVisor>("edtNome");
    TVisor* edtUn = cria<TVisor>("edtUn");
    TEditNum* edtQuant = cria<TEditNum>("edtQuant", {.decimais = 3});
    TVisor* edtQuantAtu = cria<TVisor>("edtQuantAtu", Qt::AlignRight);
    TVisor* edtDif = cria<TVisor>("edtDif", Qt::AlignRight);
};
