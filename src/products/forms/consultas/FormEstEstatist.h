/*
 * Declares the yearly statistics screen, which works either for a product fixed by the caller or
 * for one that the operator types. The fields at the top are the input, and the grid and the three
 * balances are the result. No separate flag records whether a result is on screen: `processada`
 * reads that from the button.
 */
#pragma once

#include "core/forms/FormPadrao.h"
#include "core/forms/Grade.h"
#include "products/consultas/Estatistica.h"
#include "products/forms/cadastro/ControlesDoCadastro.h"

/// A product's entries and exits in a year, by month.
class TFormEstEstatist : public TFormPadrao {
public:
    /// With 0 the operator chooses the product.
    explicit TFormEstEstatist(int produto);

private:
    void defineColunas();
    void FormShow() override;
    void Novo();
    void edtCodigoExit();
    void mostra(const EstatisticaDoProduto& estatistica);
    void btnOkClick();
    void detalha();
    void mostraConsumidores(int mes);
    void btnPrintClick();
    bool FormCloseQuery() override;
    // The button's enabled state is the record of the form's state, so enabling or disabling it
    // for another reason would also change how the form closes and what the header does.
    bool processada() const { return !btnOk->isEnabled(); }

    const int m_produto;
    TEditDigitos* edtCodigo = cria<TEditDigitos>("edtCodigo", 6);
    TVisor* edtNome = cria<TVisor>("edtNome");
    TEditDigitos* edtAno = cria<TEditDigitos>("edtAno", 4);
    TBotao* btnOk = criaBotao(
        "btnOk", "Processar", [this] { btnOkClick(); }, Qt::Key_F7);
    tGrade<MovimentoDoMes>* grid = cria<tGrade<MovimentoDoMes>>("grid");
    // The balances may be below zero, so these three accept a minus sign.
    TVisorNum* edtQuantl = cria<TVisorNum>("edtQuantl", {.decimais = 3, .negativo = true});
    TVisorNum* edtQuantd = cria<TVisorNum>("edtQuantd", {.decimais = 3, .negativo = true});
    TVisorNum* edtEstoque = cria<TVisorNum>("edtEstoque", {.decimais = 3, .negativo = true});
    TBotao* btnPrint = botaoDeSaida("btnPrint", "Imprimir", [this] { btnPrintClick(); });
};
