#pragma once

#include "core/forms/FormPadrao.h"
#include "core/forms/Grade.h"
#include "stock/Saldos.h"
#include "stock/TelasDeEstoque.h"

/// A product's balances: a row for each size, colour or lot, and a column for each store.
class TFormRegEstoque_SaldoGradeCor : public TFormPadrao {
public:
    explicit TFormRegEstoque_SaldoGradeCor(const TelaSaldoGradeCor& pedido);

private:
    void defineColunas();
    void consulta(QuebraDoSaldo quebra);
    const SaldoPorFilial& selecionado() const;
    /// The store of the selected column.
    int checkFil() const;
    void btnF5Click();
    void btnF6Click();

    const ResumoDoProduto m_produto;
    const QList<FilialAtiva> m_filiais;
    QuebraDoSaldo m_quebra = QuebraDoSaldo::Lote;
    TVisor* edtCodigo = cria<TVisor>("edtCodigo", Qt::AlignRight);
    TVisor* edtNome = cria<TVisor>("edtNome");
    TVisor* edtUn = cria<TVisor>("edtUn");
    tGrade<SaldoPorFilial>* grid = cria<tGrade<SaldoPorFilial>>("grid");
    tGrade<FilialAtiva>* GradeFil = cria<tGrade<FilialAtiva>>("GradeFil");
};
