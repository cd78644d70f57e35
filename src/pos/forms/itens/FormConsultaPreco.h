#pragma once

#include "core/forms/FormPadrao.h"
#include "pos/Pdv.h"

/// Shows the price of one product after another, without selling any.
class TFormConsultaPreco : public TFormPadrao {
public:
    explicit TFormConsultaPreco(Pdv& pdv);

private:
    void consulta();

    Pdv& m_pdv;
    TAlignEdit* edtCodigo = cria<TAlignEdit>("edtCodigo", {.maximo = 80, .maiusculas = true});
    TVisor* lblNome = cria<TVisor>("lblNome");
    TVisor* lblPreco = cria<TVisor>("lblPreco", Qt::AlignRight);
    TRotulo* lblDetalhe = cria<TRotulo>("lblDetalhe");
};

/// Lets the cashier put another price table in force for the sale about to start.
void EscolheTabelaDePreco(Pdv& pdv);
