#pragma once

#include "core/forms/FormPadrao.h"
#include "pos/Pdv.h"

/// Where the cashier picks the species by number and watches what is still to pay. It closes, confirmed, as soon as the
/// total is covered.
class TFormFormaPagto : public TFormPadrao {
public:
    explicit TFormFormaPagto(Pdv& pdv);

private:
    struct LinhaDeEspecie {
        QString especie;
        Currency EstadoPagamento::*valor;
        TBotao* botao;
        QLabel* lblValor;
        QLabel* imgInd;
    };

    void FormShow() override;
    void FormActivate() override;
    bool FormCloseQuery() override;
    void FormClose() override;
    bool FormKeyDown(QKeyCombination tecla) override;

    QLayout* montaEspecies();
    QWidget* montaTotais();
    TBotao* botaoDeTecla(const QString& nome, const QString& rotulo, Qt::Key tecla, Acao acao);
    void informa(const QString& especie);
    QLabel* criaValor(const QString& nome);
    void alternaTef();
    void AtualizaTotaisFormaPagto();
    void atuDescVista();

    Pdv& m_pdv;
    Caixa& m_caixa = m_pdv.caixa;
    std::vector<LinhaDeEspecie> m_linhas;
    bool m_tefCancelado = false; ///< The cards were undone: nothing more is taken until the form is opened again.

    QLabel* getSubtotal = criaValor("getSubtotal");
    QLabel* getDesc = criaValor("getDesc");
    QLabel* getAcres = criaValor("getAcres");
    QLabel* getTotalVenda = criaValor("getTotalVenda");
    QLabel* getPago = criaValor("getPago");
    QLabel* lblTot = cria<TRotulo>("lblTot", "TOTAL:");
    QLabel* getTotal1 = cria<TRotulo>("getTotal1");
    QLabel* lblPdvDescVista = cria<TRotulo>("lblPdvDescVista");
    QLabel* lblTEF = cria<TRotulo>("lblTEF", "TEF");
    TBotao* btnCtrlF5 = nullptr;
    TBotao* btnF7 = nullptr;
};
