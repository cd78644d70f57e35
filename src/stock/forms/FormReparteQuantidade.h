#pragma once

#include "core/forms/FormRegLancto.h"
#include "stock/Reparticao.h"

/// The line whose quantity a dialog gives to lots, or to sizes and colours.
struct LinhaARepartir {
    int codigo = 0;
    QString nome;
    QString un;
    Currency quant;
    bool reparte = true;   ///< Otherwise one row takes all of it.
    bool contagem = false; ///< The rows begin with what the books have, and Enter proposes what makes the sum right.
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
    Currency resta() const { return m_linha.quant - qtLancado(); }
    const LinhaARepartir& linha() const { return m_linha; }
    bool editandoQuant() const { return !pnlQuant->isHidden(); }

    void FormShow() override;
    bool FormKeyDown(QKeyCombination tecla) override;
    bool FormCloseQuery() override;

private:
    virtual Currency qtLancado() const = 0;
    /// What Enter proposes for the current row.
    virtual Currency proposta() const = 0;
    /// Gives the quantity to the current row.
    virtual void lanca(Currency quant) = 0;
    /// Goes to a row that can take what is left or, in a count that has too much, that has it to lose.
    virtual void vaiParaOResto() = 0;

    void ativaGetQuant(bool ativa);
    void confirmaQuant();

    const LinhaARepartir m_linha;
    bool m_digitada = false; ///< Some quantity is the operator's own.
    GradeBase* m_grade = nullptr;
    TVisor* edtNome = cria<TVisor>("edtNome");
    TVisor* edtUn = cria<TVisor>("edtUn");
    TVisor* edtQtProd = cria<TVisor>("edtQtProd", Qt::AlignRight);
    TVisor* edtADefinir = cria<TVisor>("edtADefinir", Qt::AlignRight);
    TEditNum* edtQuant = cria<TEditNum>("edtQuant");
    TRotulo* lblTeclas = cria<TRotulo>("lblTeclas", "Enter - Confirmar        Esc - Voltar");
    QWidget* pnlQuant = Bloco({EmLinha({ItemDeTela::folga(), lblTeclas, {"Quantidade:", edtQuant}})});
};

/// Enter or a digit on a row asks its quantity, and the dialog finishes as soon as the rows add up to the line's. The
/// rows of a count may do so too early, so there only F7 finishes what was typed.
template <class Item>
class TFormReparteQuantidade : public TFormReparticao {
protected:
    /// The quantities typed go into the rows given, which must outlive the dialog. Where goods are taken from the rows,
    /// `saldo` is what each has, and `livre` what Enter goes on to by itself: it proposes no more than a row has,
    /// unless what is free in all of them together lacks the quantity.
    TFormReparteQuantidade(const QString& titulo, const LinhaARepartir& linha, QList<Item>& itens,
                           Currency Item::*saldo = nullptr, Currency Item::*livre = nullptr)
        : TFormReparticao(titulo, linha)
        , m_itens(itens)
        , m_saldo(saldo && SomaDisponivel(itens, livre) >= linha.quant ? saldo : nullptr)
        , m_livre(livre)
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
    Currency proposta() const final
    {
        const Item& atual = m_itens[grid->indiceAtual()];
        const Currency quant = linha().contagem ? atual.quant + resta()
            : m_saldo                           ? std::min(resta(), atual.*m_saldo)
                                                : resta();
        return std::max<Currency>(0, quant);
    }
    void vaiParaOResto() final
    {
        const int atual = grid->indiceAtual();
        if (linha().contagem)
            grid->vaiPara(LinhaQueTem(m_itens, atual, -resta(), &Item::quant));
        else if (m_saldo)
            grid->vaiPara(LinhaQueTem(m_itens, atual, 0.0001_rs,
                                      [this](const Item& item) { return item.*m_livre - item.quant; }));
    }

    QList<Item>& m_itens;
    Currency Item::*const m_saldo;
    Currency Item::*const m_livre;
};
