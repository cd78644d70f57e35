/*
 * Declares the dialog that edits the search filter, whose combo box index doubles as the filter
 * type.
 */
#pragma once

#include "core/forms/FormConfRelat2.h"
#include "stock/FiltroDeProdutos.h"

/// Sets, or switches off, the filter of the product search.
class TFormFuncoesEstPesquisa_Filtro : public TFormConfRelat2 {
public:
    TFormFuncoesEstPesquisa_Filtro();

private:
    void FormShow() override;
    void ProcessarRelat() override;
    // FormShow() makes the opposite conversion, from type to index, so the two must stay in step.
    FiltroDeProdutos::Tipo tipo() const { return FiltroDeProdutos::Tipo(boxOp1->currentIndex()); }
    void boxOp1Click();
    void buscaFabricante();
    void btnF8Click();

    // The order of the texts must follow the values of FiltroDeProdutos::Tipo. Index 3, "Faixa de
    // Valores", becomes the type with value 3, so a text inserted in the middle would shift the
    // meaning of those after it.
    TCombo* boxOp1 = cria<TCombo>("boxOp1", {"Nenhum", "Grupo", "Subgrupo", "Faixa de Valores"});
    TAlignEdit* edtCod1 = cria<TAlignEdit>("edtCod1", {.maximo = 6, .numerico = true, .codigo = true});
    TVisor* edtNome1 = cria<TVisor>("edtNome1");
    TEditNum* edtValor1 = cria<TEditNum>("edtValor1", {.moeda = true});
    TEditNum* edtValor2 = cria<TEditNum>("edtValor2", {.moeda = true});
    TAlignEdit* edtFabric = cria<TAlignEdit>("edtFabric", {.maximo = 6, .numerico = true, .codigo = true});
    TVisor* edtFabricNome = cria<TVisor>("edtFabricNome");
    QCheckBox* boxEstPositivo = cria<QCheckBox>("boxEstPositivo", "Somente com Saldo positivo em Estoque.");
};
