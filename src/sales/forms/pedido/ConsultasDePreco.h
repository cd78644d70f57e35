#pragma once

#include "core/forms/FormConsultaModulos.h"
#include "sales/Venda.h"
#include "sales/pedido/TabelaDePrecos.h"

#include <QCheckBox>

// What a seller looks up while pricing an order.

/// Every product's price in every price table.
class TFormAt_TabelaPreco : public TFormConsultaModulos {
public:
    /// With a product, the filter starts on it.
    explicit TFormAt_TabelaPreco(int produto);

    /// The product of the row that the operator left last; 0 for none.
    int produto() const { return m_escolhido; }

private:
    void btnPesquisarClick() override;
    void descreveCampos(DescricoesDeCampos& campos) override;
    void btnPrintClick() override;
    void novo() override;

    FiltroDaTabela filtro() const;
    void boxOpClick();
    void edtCodigoExit();

    int m_escolhido = 0;
    TCombo* boxEstoque = cria<TCombo>("boxEstoque", {"Geral", "Positivo", "Negativo"});
    TCombo* boxOp = cria<TCombo>("boxOp", {"Nenhum", "Grupo", "Subgrupo", "Código", "Descrição"});
    TEditCodigo* edtCodigo = cria<TEditCodigo>("edtCodigo");
    TVisor* edtNome = cria<TVisor>("edtNome");
    TAlignEdit* edtDescricao = cria<TAlignEdit>("edtDescricao", {.maiusculas = true});
    QCheckBox* boxAlterados =
        cria<QCheckBox>("boxAlterados", "Filtrar produtos com preço de tabelamento diferente do preço de venda.");
    QCheckBox* boxSaldo = cria<QCheckBox>("boxSaldo", "&Incluir saldo em Estoque.");
};

/// What a customer paid for one product in closed orders.
class TFormAt_ConsultaUltPrecoItem : public TFormPadrao {
public:
    TFormAt_ConsultaUltPrecoItem(const tve_Pessoa& cliente, int produto);

private:
    void btnPesquisarClick();
    void btnOKClick();

    const tve_Pessoa m_cliente;
    QString m_produtoListado;
    TAlignEdit* edtCodProd = cria<TAlignEdit>("edtCodProd", {.maximo = 14, .numerico = true});
    TVisor* edtNomeProd = cria<TVisor>("edtNomeProd");
    TGradeConsulta* dbGrid = cria<TGradeConsulta>("dbGrid");
};

// These two answer the product chosen, or 0.
int ConsultaTabelaPreco(int produto);
int ItensVendidosCliente(const tve_Pessoa& cliente);

/// Looks up a product by its code, or by its barcode when more than six digits are typed.
void BuscaProduto(TAlignEdit* codigo, TVisor* nome);
