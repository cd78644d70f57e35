/*
 * Declares the delivery form and the row type of its grid. The form owns the delivery it edits,
 * and the controls show or collect that delivery's data.
 */
#pragma once

#include "core/forms/FormConsulta.h"
#include "core/forms/FormRegLancto.h"
#include "sales/dav/Entrega.h"

// One row of the grid: a copy of an item of the delivery, refreshed as quantities change, beside
// the stock figures read when the form is shown.
struct LinhaDaEntrega {
    tEntrega::tItem item;
    EstoqueDoItem estoque;
};

/// Defines a DAV's delivery: the address, and how much of each item goes.
class TFormVndEntregaReg : public TFormRegLancto<LinhaDaEntrega> {
public:
    explicit TFormVndEntregaReg(tEntrega entrega);

private:
    void FormShow() override;
    void procSubProcesso() override;
    void processaF7() override;

    void defineColunas();
    void atuInterface();
    void atuGrid();
    void edtRespExit();
    void btnF6Click();
    void SelecionarItemParaEntrega();

    // Held by value, so the caller's delivery does not change with what is typed here.
    tEntrega m_entrega;
    TVisor* edtCodigo = cria<TVisor>("edtCodigo", Qt::AlignRight);
    TVisor* edtData = cria<TVisor>("edtData");
    TVisor* edtPosicao = cria<TVisor>("edtPosicao");
    TEditCodigo* edtResp = cria<TEditCodigo>("edtResp");
    TVisor* edtNomeResp = cria<TVisor>("edtNomeResp");
    TAlignEdit* edtFone = cria<TAlignEdit>("edtFone", {.maximo = 20});
    TVisor* edtFone2 = cria<TVisor>("edtFone2");
    TAlignEdit* edtEndereco = cria<TAlignEdit>("edtEndereco", {.maximo = 100, .maiusculas = true});
    TAlignEdit* edtBairro = cria<TAlignEdit>("edtBairro", {.maximo = 60, .maiusculas = true});
    TEditCodigo* edtCidade = cria<TEditCodigo>("edtCidade");
    TVisor* edtNomeCidade = cria<TVisor>("edtNomeCidade");
    TVisor* edtNomeUF = cria<TVisor>("edtNomeUF");
    TEditMascara* edtCep = cria<TEditMascara>("edtCep", QString("99.999-999"));
    TAlignEdit* edtObs = cria<TAlignEdit>("edtObs");
    // Must stay below the three controls: members are initialized in the order of declaration, and
    // this one copies their pointers.
    const DestinosDeBusca m_cidade{{"codigo", edtCidade}, {"nome", edtNomeCidade}, {"uf", edtNomeUF}};
    TBotao* btnF6 = botao("btnF6", "Seleção", [this] { btnF6Click(); });
};
