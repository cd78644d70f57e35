#pragma once

#include "core/forms/FormRegLancto.h"
#include "stock/Abate.h"

/// A carcass that left stock and the parts that entered. It only shows; with 0 it is empty.
class TFormRendimentoBovinoLancto : public TFormRegLancto<ItemDoAbate> {
public:
    explicit TFormRendimentoBovinoLancto(int numero);

private:
    void FormShow() override;

    const int m_numero;
    TVisor* edtNumero = cria<TVisor>("edtNumero");
    TVisor* edtData = cria<TVisor>("edtData");
    TVisor* edtFornecNome = cria<TVisor>("edtFornecNome");
    TVisor* edtrefcia = cria<TVisor>("edtrefcia");
    TVisor* edtProduto = cria<TVisor>("edtProduto");
    TVisor* edtNomeProd = cria<TVisor>("edtNomeProd");
    TVisor* edtPerda = cria<TVisor>("edtPerda", Qt::AlignRight);
    TVisor* edtQuant = cria<TVisor>("edtQuant", Qt::AlignRight);
};
