#pragma once

#include "stock/GradeCor.h"
#include "stock/Saldos.h"
#include "stock/forms/FormReparteQuantidade.h"

/// Chooses the size and colour of a line or, in a receipt, shares its quantity among several.
class TFormEstInformaGradeCor_Refcia : public TFormReparteQuantidade<CombinacaoGradeCor> {
public:
    explicit TFormEstInformaGradeCor_Refcia(GradeCorDaReferencia& referencia);

private:
    void escolheLinha() override;
    void btnF7Click() override;
    void processaF7() override { m_referencia.finaliza(grid->indiceAtual()); }
    void exibeCombinacoes();
    void btnF8Click();

    GradeCorDaReferencia& m_referencia;
};

/// Shares the quantity of an internal movement's line among sizes and colours.
class TFormEstInformaGradeCorComposto : public TFormReparteQuantidade<CombinacaoGradeCor> {
public:
    TFormEstInformaGradeCorComposto(const ResumoDoProduto& produto, Currency quant);

    const GradesDoItem& grades() const { return m_grades; }

private:
    void btnF7Click() override;
    void processaF7() override { m_grades = ReparteEntreCombinacoes(m_combinacoes, m_quant); }
    bool FormCloseQuery() override { return !editandoQuant() || TFormReparticao::FormCloseQuery(); }

    QList<CombinacaoGradeCor> m_combinacoes;
    const Currency m_quant;
    GradesDoItem m_grades;
};
