/*
 * Declares the ledger screen of a product, opened through a link that may already name the
 * product, the size, the colour, the lot and the branch. The base class supplies the grid and the
 * cycle of filters, search and printing, and the overrides fill in its steps. What was searched is
 * kept apart from what the fields show.
 */
#pragma once

#include "core/Tabelas.h"
#include "core/forms/FormConsultaModulos.h"
#include "products/consultas/Historico.h"
#include "products/forms/cadastro/ControlesDoCadastro.h"
#include "stock/TelasDeEstoque.h"

/// A product's ledger, from which the document behind each posting opens.
class TFormEstHistorico : public TFormConsultaModulos {
public:
    explicit TFormEstHistorico(const TelaHistoricoEstoque& link);

private:
    void FormShow() override;
    void ConsultarComBaseNoLink();
    void escolheProduto(const PedidoDeProduto& pedido);
    void buscaOuGeral(const TabelaDeDados& tabela, TAlignEdit* codigo, TVisor* nome);
    int escolheLote(const QString& tipo);
    void btnPesquisarClick() override;
    void tQryAfterOpen() override;
    void btnPrintClick() override;
    void descreveCampos(DescricoesDeCampos& campos) override;
    // Closes at the first request, even with rows listed, since the screen has nothing to save.
    bool FormCloseQuery() override { return true; }

    // Kept for the life of the form: the branch of every search comes from it, and so does the lot
    // while its product is still the chosen one.
    const TelaHistoricoEstoque m_link;
    QString m_loja; ///< Whose rows they are.
    // Filled by `escolheProduto`. The search takes the product's code and its lot control from
    // here, but size and colour from the fields, which the operator can change afterwards.
    b_CheckCadEstoque m_produto;
    FiltroDoHistorico m_filtro; ///< Of the rows shown.
    QDateTime m_desde;          ///< Since when they are complete, when older ones were left out.
    TAlignEdit* edtCodigo = cria<TAlignEdit>("edtCodigo", {.maximo = 14, .maiusculas = true});
    TVisor* edtNome = cria<TVisor>("edtNome");
    TVisor* edtUn = cria<TVisor>("edtUn");
    TEditDate* edtDt1 = cria<TEditDate>("edtDt1", TEditDate::Passado);
    TEditDate* edtDt2 = cria<TEditDate>("edtDt2", TEditDate::Passado);
    TCombo* boxTipo = cria<TCombo>("boxTipo", {"Loja", "Depósito"});
    TCombo* boxMovto = cria<TCombo>("boxMovto");
    TEditDigitos* edtGrade = cria<TEditDigitos>("edtGrade", 4);
    TVisor* edtNomeGrade = cria<TVisor>("edtNomeGrade");
    TEditDigitos* edtCor = cria<TEditDigitos>("edtCor", 3);
    TVisor* edtNomeCor = cria<TVisor>("edtNomeCor");
};
