/*
 * Declares the form that edits an item's shares; the caller shows it and then reads the list.
 */
#pragma once

#include "core/forms/FormRegLancto.h"
#include "sales/Venda.h"

/// Who performs a service: each share is of one or two employees.
class TFormVendaItem_Funcionario : public TFormRegLancto<tve_ItensFunc> {
public:
    explicit TFormVendaItem_Funcionario(const tve_Itens& item);

    QList<tve_ItensFunc> funcionarios() const { return {grid->linhas().begin(), grid->linhas().end()}; }

private:
    // The controls for one employee's part of a share.
    struct Campos {
        TEditCodigo* codigo;
        TVisor* nome;
        TAlignEdit* fracao;
        TEditDate* inicio;
        TEditDate* fim;
    };

    Campos criaCampos(const QString& sufixo);
    QLayout* montaCampos(const QString& rotulo, const Campos& campos, bool opcional);
    void inclui();
    void procSubProcesso() override;

    // Created ahead of the constructor's body, which already lays both groups out.
    const Campos m_primeiro = criaCampos({});
    const Campos m_segundo = criaCampos("2");
};
