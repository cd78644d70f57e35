/*
 * Declares a form that works on rows of LinhaDeQuitacao and keeps the whole batch in m_lote, held
 * by value, so the batch lives exactly as long as the window. The search button and F2 both lead
 * to btnPesquisarClick(). The form is also its own DialogosDaBaixa: it overrides the questions of
 * that interface itself.
 */
#pragma once

#include "core/forms/FormRegLancto.h"
#include "finance/extrato/QuitacaoEmLote.h"

/// Settles several open instalments of one person at once, or shows a settlement made earlier.
class TFormFinancQuitacaoLtReg : public TFormRegLancto<LinhaDeQuitacao>, private DialogosDaBaixa {
public:
    /// With an operation's number it only shows that operation.
    explicit TFormFinancQuitacaoLtReg(TipoFinanc tipo, int operacao = 0);

private:
    void montaTela();
    void defineColunas();
    void FormShow() override;
    void ProcAfterNovo() override;
    void processaF7() override;

    void DispComando(bool disponivel);
    void btnPesquisarClick();
    void exibeParcelas();
    void recarrega();
    void exibeLinhas();
    void exibeSelecao();
    Currency descAcres() const;
    void AtuTotal();
    void btnF6Click();
    void btnPortadorClick();
    void exibeOperacao();

    // These three answer DialogosDaBaixa. That base is private, so only the form's own code can
    // pass the form on as that interface.
    void abreArquivosGerenciais() override;
    std::optional<MovimentoGerencial> selecionarMovimentoGerencial(const QList<MovimentoGerencial>& abertos) override;
    bool selecionarContaReceber(BaixaGerencial& baixa) override;

    const TipoFinanc m_tipo;
    // Zero, the default, stands for no earlier operation. Being const, it cannot turn an entry
    // window into a viewing one later.
    const int m_operacao;
    QuitacaoEmLote m_lote;
    Currency m_selecionado;

    // The controls are created by the member initialisers, so they already exist when the
    // constructor's body starts.
    TEditCodigo* edtResp = cria<TEditCodigo>("edtResp");
    TVisor* edtNomeResp = cria<TVisor>("edtNomeResp");
    TVisor* edtCpfResp = cria<TVisor>("edtCpfResp");
    TEditDate* edtData = cria<TEditDate>("edtData");
    TBotao* btnPesquisar = criaBotao(
        "btnPesquisar", "Pesquisar", [this] { btnPesquisarClick(); }, Qt::Key_F2);
    TVisor* pnlValorDeb = cria<TVisor>("pnlValorDeb", Qt::AlignRight);
    TVisor* pnlAcres = cria<TVisor>("pnlAcres", Qt::AlignRight);
    TVisor* pnlValorTotal = cria<TVisor>("pnlValorTotal", Qt::AlignRight);
    TVisor* edtVSelect = cria<TVisor>("edtVSelect", Qt::AlignRight);
    TCombo* boxDescAcres = cria<TCombo>("boxDescAcres", {"$", "%"});
    // Accepts a minus sign, and is read together with boxDescAcres, which offers an amount or a
    // percentage.
    TEditNum* edtDescAcres = cria<TEditNum>("edtDescAcres", {.negativo = true});
    TVisor* edtValorTot = cria<TVisor>("edtValorTot", Qt::AlignRight);
    TEditNum* edtDinheiro = cria<TEditNum>("edtDinheiro");
    TEditNum* edtCheque = cria<TEditNum>("edtCheque");
    TVisor* edtOutros = cria<TVisor>("edtOutros", Qt::AlignRight);
    TEditMemo* edtObs = cria<TEditMemo>("edtObs", {.linhas = 2});
    tGrade<DocumentoTransferido>* gridTransf = cria<tGrade<DocumentoTransferido>>("gridTransf");
    // Unlike the controls above, both panels start null and must be assigned before anything uses
    // them.
    QWidget* pnlTransf = nullptr;
    QWidget* pnlDebito = nullptr;
};
