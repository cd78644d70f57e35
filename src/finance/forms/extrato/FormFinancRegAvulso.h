/*
 * Declares the form for manual entries and the dialog that changes a single row of its grid. The
 * form keeps no separate model of the document: the controls hold the values, and serie() and
 * parcelasConferidas() turn them into data when needed. The order of the members matters, because
 * several controls are created from constants declared above them.
 */
#pragma once

#include "core/forms/FormConfRelat2.h"
#include "core/forms/Grade.h"
#include "finance/extrato/LancamentoAvulso.h"
#include "finance/forms/gerencial/EditConta.h"

/// Enters receivables or payables by hand: one instalment, or a series.
class TFormFinancRegAvulso : public TFormConfRelat2 {
public:
    /// With a person it enters for that person, and closes once it has saved.
    explicit TFormFinancRegAvulso(TipoFinanc tipo, int pessoa = 0);

private:
    void montaTela();
    void ligaBuscas();
    void FormShow() override;
    void ProcessarRelat() override;

    // Tied to the order of the items in boxLancto, where "Misto" is second; inserting an item
    // before it would change the mode that is tested.
    bool misto() const { return boxLancto->currentIndex() == 1; }
    // Likewise depends on "Fixo" being the second item of edtVenctoOp.
    bool diaFixo() const { return edtVenctoOp->currentIndex() == 1; }
    void limpa();
    void trocaModo();
    void explicaDias();
    void exibeVendedorDe(const std::optional<Linha>& pessoa);
    void edtGrContaExit();
    SerieDeParcelas serie() const;
    void geraParcelas();
    void editaParcela();
    QList<ParcelaAvulsa> parcelasConferidas();

    // Must stay above edtRefcia and m_comSinal, whose initialisers read it; members are
    // initialised in the order of declaration.
    const TipoFinanc m_tipo;
    // Zero means that the user chooses the person; any other value is put back by limpa() and
    // cannot be edited.
    const int m_pessoa;
    // The accounts that may receive entries, loaded each time FormShow() runs and consulted when
    // the user leaves edtGrConta.
    QStringList m_analiticas;

    TCombo* boxLancto = cria<TCombo>("boxLancto", {"Avulso", "Misto"});
    TEditNota* edtDocto = cria<TEditNota>("edtDocto");
    TAlignEdit* edtParcela = cria<TAlignEdit>("edtParcela", {.maximo = 3, .numerico = true});
    TEditCodigo* edtResp = cria<TEditCodigo>("edtResp");
    TVisor* edtNomeResp = cria<TVisor>("edtNomeResp");
    TAlignEdit* edtRefcia = cria<TAlignEdit>("edtRefcia", {.maximo = m_tipo == TipoFinanc::Receber ? 20 : 30});
    TEditDate* edtEmissao = cria<TEditDate>("edtEmissao");
    TEditDate* edtVencto = cria<TEditDate>("edtVencto", TEditDate::Vencimento);
    /// A minus that got lost would make a debt of a supplier's credit. With it, the entry is refused.
    const OpcoesNum m_comSinal{.negativo = m_tipo == TipoFinanc::Pagar};
    // Uses m_comSinal, as edtValorParam does, so that constant has to remain declared before both.
    TEditNum* edtValor = cria<TEditNum>("edtValor", m_comSinal);
    TEditNum* edtTaxa = cria<TEditNum>("edtTaxa");
    TAlignEdit* edtProtesto = cria<TAlignEdit>("edtProtesto", {.maximo = 3, .numerico = true});
    TEditCodigo* getPortador = cria<TEditCodigo>("getPortador");
    TVisor* edtNomePort = cria<TVisor>("edtNomePort");
    TAlignEdit* edtObs = cria<TAlignEdit>("edtObs");
    TEditCodigo* edtCodfil = cria<TEditCodigo>("edtCodfil");
    TVisor* edtCodfilNome = cria<TVisor>("edtCodfilNome");
    TEditCodigo* edtVendor = cria<TEditCodigo>("edtVendor");
    TVisor* edtNomeVendor = cria<TVisor>("edtNomeVendor");
    TEditConta* edtGrConta = cria<TEditConta>("edtGrConta");
    TVisor* edtNomeConta = cria<TVisor>("edtNomeConta");
    // Never shown: it stores the code of the chosen account, and is empty when none is valid.
    TRotulo* lblGrConta = cria<TRotulo>("lblGrConta");
    TEditCodigo* edtCentroCusto = cria<TEditCodigo>("edtCentroCusto");
    TVisor* edtNomeCentroCusto = cria<TVisor>("edtNomeCentroCusto");

    TCombo* edtVenctoOp = cria<TCombo>("edtVenctoOp", {"Adicionais", "Fixo"});
    // Whole numbers up to 999, wide enough for a count of days; with "Fixo" the same field holds a
    // day of the month.
    TEditNum* edtVenctoParam = cria<TEditNum>("edtVenctoParam", {.decimais = 0, .maximo = 999});
    TCombo* boxValorOp =
        cria<TCombo>("boxValorOp", {"Dividir o valor entre as parcelas.", "Aplicar o valor às parcelas."});
    TEditNum* edtValorParam = cria<TEditNum>("edtValorParam", m_comSinal);
    tGrade<ParcelaAvulsa>* grid = cria<tGrade<ParcelaAvulsa>>("grid");
    // Null until montaTela() creates the panel.
    QWidget* pnlMisto = nullptr;
};

/// Changes one instalment of a series before it is saved.
class TFormFinancRegAvulsoEdit : public TFormConfRelat2 {
public:
    TFormFinancRegAvulsoEdit(const ParcelaAvulsa& parcela, QDate emissao, const OpcoesNum& valor);

    // Joins the unchanged number with the edited date and value, so the row keeps its place in the
    // series.
    ParcelaAvulsa parcela() const { return {m_numero, edtVencto->Data(), edtValor->Valor()}; }

private:
    void ProcessarRelat() override;

    const int m_numero;
    const QDate m_emissao;
    TEditDate* edtVencto = cria<TEditDate>("edtVencto", TEditDate::Vencimento);
    // Has no initialiser here because its options arrive through the constructor.
    TEditNum* edtValor;
};
