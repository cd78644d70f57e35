#pragma once

#include "core/forms/Grade.h"
#include "products/forms/precos/FormConfPreco.h"
#include "products/precos/Promocoes.h"

/// The base of the dialogs that ask for a promotion's period.
class TFormComPeriodo : public TFormConfPreco {
protected:
    explicit TFormComPeriodo(const QString& titulo);

    QLayout* camposDoPeriodo();
    /// A start or end that is missing leaves its fields as they are.
    void mostraPeriodo(const Promocao& promocao);
    /// The period is required.
    Promocao promocaoDe(Currency preco);
    /// As the fields stand.
    Promocao digitada(Currency preco) const;

private:
    TEditDate* const edtDt1 = cria<TEditDate>("edtDt1", TEditDate::Vencimento);
    TEditHora* const edtH1;
    TEditDate* const edtDt2 = cria<TEditDate>("edtDt2", TEditDate::Vencimento);
    TEditHora* const edtH2;
    QDateTime m_inicio, m_fim; ///< As they were shown.
};

class TFormRegEstoquePromocItem : public TFormComPeriodo {
public:
    explicit TFormRegEstoquePromocItem(int produto);

private:
    void FormShow() override;
    QString alertaDoPreco() const override;
    QString lembreteDoPreco() const override;
    void ProcessarRelat() override;

    const int m_produto;
    PromocaoDoItem m_lida;
    Promocao m_mostrada;
    TEditNum* edtValor = cria<TEditNum>("edtValor");
    QCheckBox* boxSinc = cria<QCheckBox>("boxSinc", "Incluir nos arquivos de Exportação (Sincronização de Dados).");
};

/// A product's price and promotion in each price table.
class TFormRegEstoqueTabpreco : public TFormComPeriodo {
public:
    explicit TFormRegEstoqueTabpreco(int produto);

private:
    void FormShow() override;
    bool FormCloseQuery() override;
    /// Saves the row being edited.
    void ProcessarRelat() override;

    void ExibeTabPreco();
    void mostraObs();
    void GetPreco(bool editar);
    void confirmaPrecos(const PrecoNaTabela& lidos, const PrecoNaTabela& precos) const;
    void btnF4Click();
    void btnF6Click();

    const int m_produto;
    TVisor* edtNome = cria<TVisor>("edtNome");
    TVisor* edtVenda = cria<TVisor>("edtVenda", Qt::AlignRight);
    tGrade<PrecoNaTabela>* grid = cria<tGrade<PrecoNaTabela>>("grid");
    TVisor* edtObs = cria<TVisor>("edtObs");
    TEditNum* edtPrecoTab = cria<TEditNum>("edtPrecoTab");
    TEditNum* edtPromocv = cria<TEditNum>("edtPromocv");
    QWidget* pnlPrecoTab = nullptr;
    bool m_precoDigitado = false;
    BasesDaPromocao m_bases;
    TBotao* btnF4 = botao("btnF4", "Atualizar Preço", [this] { btnF4Click(); });
    TBotao* btnF6 = botao("btnF6", "Tabelamento Auto.", [this] { btnF6Click(); });
};
