#pragma once

#include "core/forms/FormConfRelat2.h"
#include "core/forms/Grade.h"
#include "finance/forms/gerencial/EditConta.h"
#include "finance/gerencial/BaixaGerencial.h"

// The dialogs through which a settlement is posted to the management ledger.

/// Chooses the day file that takes the posting, and the account it starts from.
class TFormFinacQuitacaoGrBaixa : public TFormConfRelat2 {
public:
    explicit TFormFinacQuitacaoGrBaixa(const QList<MovimentoGerencial>& abertos);

    /// Once confirmed.
    MovimentoGerencial escolhido() const { return grid->linhas().at(m_marcado); }

private:
    void ProcessarRelat() override;
    void alternaMarca();
    void btnContaClick();

    int m_marcado = -1;
    tGrade<MovimentoGerencial>* grid = cria<tGrade<MovimentoGerencial>>("grid");
};

/// Confirms each instalment's account and cost centre, and spreads the discount or surcharge.
class TFormFinancGrSelecionaConta : public TFormConfRelat2 {
public:
    explicit TFormFinancGrSelecionaConta(BaixaGerencial baixa);

    const BaixaGerencial& baixa() const { return m_baixa; }

private:
    void ProcessarRelat() override;
    int linhaAtual() const;
    void exibeLinha(int indice);
    void exibeSaldo();
    void btnContaClick();
    void btnCentroCustoClick();
    void btnDescAcresClick();

    BaixaGerencial m_baixa;
    tGrade<ContasDaParcela>* grid = cria<tGrade<ContasDaParcela>>("grid");
    TRotulo* lblTotalDescAcres = cria<TRotulo>("lblTotalDescAcres");
    TBotao* btnConta = botao(
        "btnConta", "Conta", [this] { btnContaClick(); }, Qt::Key_F2);
    TBotao* btnCentroCusto = botao(
        "btnCentroCusto", "Centro de Custo", [this] { btnCentroCustoClick(); }, Qt::Key_F3);
    TBotao* btnDescAcres = botao(
        "btnDescAcres", "Desconto/Acréscimo", [this] { btnDescAcresClick(); }, Qt::Key_F4);
};

/// One instalment's discount, or its interest and fine, and their accounts.
class TFormFinancGrSelecionaContaAcrescimoDesconto : public TFormConfRelat2 {
public:
    TFormFinancGrSelecionaContaAcrescimoDesconto(bool desconto, Currency disponivel);

    ValorEmConta jurosOuDesconto() const { return m_juros.lido(); }
    ValorEmConta multa() const { return m_multa.lido(); }

private:
    struct Grupo {
        TAlignEdit* atalho;
        TEditConta* conta;
        TVisor* nome;
        TRotulo* codigo;
        TEditNum* valor;

        ValorEmConta lido() const;
    };

    Grupo criaGrupo(int numero, TEditNum* valor);
    void ProcessarRelat() override;

    const Currency m_disponivel;
    const Grupo m_juros = criaGrupo(3, cria<TEditNum>("edtJuros", {.negativo = true}));
    const Grupo m_multa = criaGrupo(4, cria<TEditNum>("edtMulta"));
};
