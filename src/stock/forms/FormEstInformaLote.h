#pragma once

#include "stock/DistribuicaoDeLotes.h"
#include "stock/forms/FormReparteQuantidade.h"

/// Says which lots a line comes from or goes into.
class TFormEstInformaLote : public TFormReparteQuantidade<LoteOferecido> {
public:
    explicit TFormEstInformaLote(DistribuicaoDeLotes& lotes);

private:
    void Refresh();
    void escolheLinha() override;
    void btnF7Click() override;
    void processaF7() override;
    void btnF5Click();
    void btnCtrlEClick();

    DistribuicaoDeLotes& m_lotes;
};
