#pragma once

#include "core/forms/FormPadrao.h"
#include "core/forms/Grade.h"
#include "pos/itens/LotesDoDocumento.h"

/// Lists the lines of a DAV or pre-sale that their lots cannot cover.
class TFormEstVerificaLotesItens : public TFormPadrao {
public:
    explicit TFormEstVerificaLotesItens(const QList<LoteIrregular>& lotes);

private:
    tGrade<LoteIrregular>* grid = cria<tGrade<LoteIrregular>>("grid");
};
