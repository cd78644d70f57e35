#pragma once

#include "core/Campos.h"
#include "core/forms/Grade.h"
#include "stock/PesquisaDeProdutos.h"

/// A grid over what a product search found. It holds only row numbers, so a row is read when it is first painted.
class TGradeDeProdutos : public tGrade<int> {
public:
    explicit TGradeDeProdutos(const PesquisaDeProdutos& pesquisa);

    /// Shows the search as it now stands, with its usual columns.
    void atualiza();

    QString nomeDaColuna(int coluna) const override { return m_campos[coluna].nome; }

private:
    const PesquisaDeProdutos& m_pesquisa;
    DescricoesDeCampos m_campos;
};
