#pragma once

#include "core/forms/FormRegLancto.h"
#include "stock/Reparticao.h"

/// The line whose quantity a dialog gives to lots, or to sizes and colours.
struct LinhaARepartir {
    int codigo = 0;
    QString nome;
    QString un;
    Currency quant;
    bool reparte = true; ///< Otherwise one row takes all of it.
};

/// What those dialogs do, whatever their rows are. Derive from `TFormReparteQuantidade`.
class TFormReparticao : public TFormLancamento {
protected:
    TFormReparticao(const QString& titulo, const LinhaARepartir& linha);

    void montaCom(GradeBase* grade);
    /// Enter on a row, where one row takes the whole quantity.
    virtual void escolheLinha() {}
    /// Shows what is left to give.
    void atualizaADefinir();
    bool editandoQuant() const { return !pnlQuant->isHidden(); }

    bool FormKeyDown(QKeyCombination tecla) override;
    bool FormCloseQuery() override;

private:
    virtual Currency qtLancado() const = 0;
    /// Gives the quantity to the current row.
    virtual void lanca(Currency quant) = 0;

    void ativaGetQuant(bool ativa);
    void confirmaQuant();

    const LinhaARepartir m_linha;
    GradeBase* m_grade = nullptr;
    TVisor* edtNome = cria<TVisor>("edtNome");
    TVisor* edtUn = cria<TVisor>("edtUn");
    TVisor* edtQtProd = cria<TVisor>("edtQtProd", Qt::AlignRight);
    TVisor* edtADefinir = cria<TVisor>("edtADefinir", Qt::AlignRight);
    TEditNum* edtQuant = cria<TEditNum>("edtQuant");
    TRotulo* lblTeclas = cria<TRotulo>("lblTeclas", "Enter - Confirmar        Esc - Voltar");
    QWidget* pnlQuant = Bloco({EmLinha({ItemDeTela::folga(), lblTeclas, {"Quantidade:", edtQuant}})});
};

/// Enter or a digit on a row asks its quantity, and the dialog finishes as soon as the rows add up to the line's.
template <class Item>
class TFormReparteQuantidade : public TFormReparticao {
protected:
    /// The quantities typed go into the rows given, which must outlive the dialog.
    TFormReparteQuantidade(const QString& titulo, const LinhaARepartir& linha, QList<Item>& itens)
        : TFormReparticao(titulo, linha)
        , m_itens(itens)
    {
        montaCom(grid);
    }

    /// Shows the rows as they now are, on that one.
    void exibeItens(int atual)
    {
        grid->DefineLinhas(m_itens);
        grid->vaiPara(atual);
        atualizaADefinir();
    }

    void lanca(Currency quant) final
    {
        m_itens[grid->indiceAtual()].quant = quant;
        exibeItens(grid->indiceAtual());
    }

    tGrade<Item>* const grid = cria<tGrade<Item>>("grid");

private:
    GradeBase& itens() final { return *grid; }
    Currency qtLancado() const final { return QtLancado(m_itens); }

    QList<Item>& m_itens;
};
