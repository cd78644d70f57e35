/*
 * Declares the stock dialog, in which `boxOpcao` decides whether the grid's products count or are
 * ignored.
 */
#pragma once

#include "core/forms/Edits.h"
#include "core/forms/FormPadraoECF.h"
#include "core/forms/Grade.h"
#include "till_state/Caixa.h"

/// Makes the stock file, of every product or of those listed.
class TFormPaf_Estoque : public TFormPadraoECF {
public:
    explicit TFormPaf_Estoque(Caixa& caixa);

private:
    // A grid row; the name is there for the user, and just the code goes into the request.
    struct Produto {
        int codigo;
        QString nome;
    };

    void btnF7Click() override;
    // Index 1 is "Estoque Parcial", so this depends on the order of the items in `boxOpcao`.
    bool parcial() const { return boxOpcao->currentIndex() == 1; }
    bool buscaProduto();
    void inclui();
    void exclui();

    Caixa& m_caixa;
    TCombo* const boxOpcao = cria<TCombo>("boxOpcao", {"Estoque Total", "Estoque Parcial"});
    TEditCodigo* const edtCodigo = cria<TEditCodigo>("edtCodigo");
    TVisor* const edtNome = cria<TVisor>("edtNome");
    TBotao* const btnIncluir = criaBotao(
        "btnIncluir", "Incluir", [this] { inclui(); }, Qt::Key_F5);
    TBotao* const btnExcluir = criaBotao(
        "btnExcluir", "Excluir", [this] { exclui(); }, Qt::Key_F6);
    tGrade<Produto>* const grid = cria<tGrade<Produto>>("grid");
};
