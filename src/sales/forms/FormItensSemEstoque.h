#pragma once

#include "core/forms/FormRegLancto.h"
#include "sales/FaltaDeEstoque.h"

/// The lines that keep a document from being finished for want of stock. It concludes when the document may go on.
class TFormItensSemEstoque : public TFormRegLancto<ItemEmFalta> {
public:
    TFormItensSemEstoque(ItensSemEstoque& itens, OpcoesDeLiberacao opcoes);

private:
    void defineColunas();
    void montaAcoes();
    void atualiza();
    void procDelete() override { m_itens.apaga(grid->indiceAtual()); }
    void procAposExcluir() override { atualiza(); }
    void btnF7Click() override { done(m_itens.libera() ? Accepted : Rejected); }

    ItensSemEstoque& m_itens;
    TVisor* edtEmissao = cria<TVisor>("edtEmissao");
    TVisor* edtCliente = cria<TVisor>("edtCliente");
};
