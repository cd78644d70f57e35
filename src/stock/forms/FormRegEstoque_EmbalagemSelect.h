#pragma once

#include "core/forms/FormConfRelat2.h"
#include "stock/Embalagens.h"

class QScrollArea;

/// One choice among a few, shown as a large tile.
struct Cartao {
    QString titulo;
    QString detalhe;
    QString valor; ///< On the right.
    QString dica;
};

/// The base of the dialogs that choose a tile, with the arrows or a click, and confirm it with Enter.
class TFormEscolheCartao : public TFormConfRelat2 {
public:
    int escolhido() const { return m_escolhido; }

protected:
    TFormEscolheCartao(const QString& titulo, const QString& subtitulo, const QList<Cartao>& cartoes);

    /// What is asked before the tile is taken; empty asks nothing.
    virtual QString perguntaDe(const Cartao&) const { return {}; }

private:
    void FormShow() override { setFocoBtnChart(0); }
    void ProcessarRelat() override { conclui(); }
    QPushButton* constroiBtn(int indice);
    void setFocoBtnChart(int indice);

    const QList<Cartao> m_cartoes;
    QList<QPushButton*> m_botoes;
    QScrollArea* ScrollBox;
    int m_escolhido = 0;
};

/// Chooses the package that a product is sold in.
class TFormRegEstoque_EmbalagemSelect : public TFormEscolheCartao {
public:
    explicit TFormRegEstoque_EmbalagemSelect(const QList<Embalagem>& embalagens);

private:
    QString perguntaDe(const Cartao& cartao) const override;
};
