#pragma once

#include "core/forms/FormPadraoECF.h"
#include "core/forms/Grade.h"
#include "pos/itens/TelasDeItens.h"

/// Offers the sizes and colours that a product has in stock.
class TFormSelectGradeCor : public TFormPadraoECF {
public:
    explicit TFormSelectGradeCor(const TelaSelectGradeCor& pedido);

    GradeCorDoItem resposta() const { return *grid->atual(); }

private:
    void btnF7Click() override;

    tGrade<GradeCorDoItem>* grid = cria<tGrade<GradeCorDoItem>>("grid");
};

/// Takes a size and a colour by their codes.
class TFormInfoGradeCor : public TFormPadraoECF {
public:
    explicit TFormInfoGradeCor(const TelaInfoGradeCor& pedido);

    GradeCorDoItem resposta() const;

private:
    void btnF7Click() override;

    TAlignEdit* edtGrade = cria<TAlignEdit>("edtGrade", {.maximo = 4, .numerico = true, .codigo = true});
    TAlignEdit* edtCor = cria<TAlignEdit>("edtCor", {.maximo = 3, .numerico = true, .codigo = true});
    TVisor* edtGradeNome = cria<TVisor>("edtGradeNome");
    TVisor* edtCorNome = cria<TVisor>("edtCorNome");
};
