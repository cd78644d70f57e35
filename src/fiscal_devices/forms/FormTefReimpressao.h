#pragma once

#include "core/forms/FormPadraoECF.h"
#include "fiscal_devices/tef/ClienteTef.h"

/// Prints a card receipt again.
class TFormTefReimpressao : public TFormPadraoECF {
public:
    /// The client may be null, on a till that has none.
    explicit TFormTefReimpressao(ClienteTef* tef);

private:
    void btnF7Click() override;
    bool doUltimo() const { return rGroupUltimoCupom->indice() == 0; }

    ClienteTef* const m_tef;
    TGrupoOpcoes* rGroupViaImpressao =
        cria<TGrupoOpcoes>("rGroupViaImpressao", {.itens = {"Todas", "Cliente", "Loja"}, .colunas = 3});
    TGrupoOpcoes* rGroupUltimoCupom = cria<TGrupoOpcoes>("rGroupUltimoCupom", {.itens = {"Sim", "Não"}, .colunas = 3});
    TAlignEdit* edtNumControle = cria<TAlignEdit>("edtNumControle", {.maximo = 20});
};
