/*
 * Declares the statement window, whose state is the person's row, the loaded statement and a flag
 * telling whether it is on the screen. Methods under Loading change that state and redraw from it;
 * those under Actions work on the marked row of the current page and mostly reload or clear
 * afterwards.
 */
#pragma once

#include "core/forms/FormPadrao.h"
#include "core/forms/GraficoDeBarras.h"
#include "finance/forms/extrato/GradesDoExtrato.h"

/// A person's financial statement: what is open, paid and cancelled, and what can be done about it.
class TFormFinancExtrato : public TFormPadrao {
public:
    /// Without a person, the operator types one code after another.
    explicit TFormFinancExtrato(TipoFinanc tipo, int pessoa = 0);

private:
    // Layout
    void montaCabecalho();
    void montaPaginas();
    void montaBotoes();
    void montaNavegador();
    void FormShow() override;
    bool FormCloseQuery() override;

    // Loading
    bool cliente() const { return m_tipo == TipoFinanc::Receber; }
    // Reads the code from the loaded row and not from the input field. Call it only after
    // exibeCabecalho, as an empty m_cabecalho must not be dereferenced.
    int pessoa() const { return (*m_cabecalho)["resp"].inteiro(); }
    void Novo();
    void edtRespExit();
    void exibeCabecalho(int codigo);
    // Called without an argument, it loads with a default filter, so an action that reloads this
    // way drops the filter chosen before.
    void carrega(const FiltroDoExtrato& filtro = {});
    void exibePaginas();
    void exibeTotais();
    void ajustaBotoes();

    // Actions
    bool naPagina(const QWidget* pagina) const { return pgControl->currentWidget() == pagina; }
    GradeBase* gradeAtual() const;
    /// Null on a page without instalments, or an empty one.
    const ParcelaDoExtrato* parcelaAtual() const;
    // Aborts with a message on pages that have no sales, so callers need not check the page first.
    int vendaAtual() const;
    void btnF3Click();
    void btnF4Click();
    void btnAltPortadorClick();
    void btnBoletoClick();
    void btnDelClick();
    void btnEditCliClick();
    void btnPrintClick();
    void btnVisualizaNFClick();
    void btnVendaClick();
    void btnFiltraExtratoClick();
    void btnRegAvulsoClick();

    // Must stay declared before m_titulo, whose initializer calls cliente() and so reads this
    // member.
    const TipoFinanc m_tipo;
    // 0 lets the operator type codes. A positive value loads that person on opening, skips the
    // "Dados OK?" question and makes the first close final.
    const int m_pessoaInicial;
    const QString m_titulo = cliente() ? "Extrato por Cliente" : "Extrato por Fornecedor";
    // Empty until exibeCabecalho runs and again after Novo.
    std::optional<Linha> m_cabecalho;
    ExtratoFinanceiro m_extrato;
    // True from carrega until Novo. The header alone does not set it, so a person refused at the
    // question counts as not loaded.
    bool m_carregado = false;
    QWidgetList m_botoesDaPessoa; ///< Those that need a statement on the screen.

    TEditCodigo* edtResp = cria<TEditCodigo>("edtResp");
    TVisor* edtPosicao = cria<TVisor>("edtPosicao");
    TVisor* edtLimite = cria<TVisor>("edtLimite", Qt::AlignRight);
    TVisor* edtDisp = cria<TVisor>("edtDisp", Qt::AlignRight);
    TVisor* edtCredDisp = cria<TVisor>("edtCredDisp", Qt::AlignRight);
    TVisor* edtObsText = cria<TVisor>("edtObsText");
    TVisor* edtFone1 = cria<TVisor>("edtFone1");
    TVisor* edtFone2 = cria<TVisor>("edtFone2");
    TVisor* edtFone3 = cria<TVisor>("edtFone3");
    QWidget* pnlTop = nullptr;

    QTabWidget* pgControl = cria<QTabWidget>("pgControl");
    // Null until montaPaginas creates them; they serve as keys to find a tab's index and to tell
    // which page is current.
    QWidget *tabAB = nullptr, *tabPG = nullptr, *tabCA = nullptr, *tabDependente = nullptr, *tabObs = nullptr,
            *tabPedidos = nullptr, *tabVnd = nullptr;
    // These three share a type that the other grids lack, and parcelaAtual relies on it to tell
    // instalments from other rows.
    GradeDeParcelas* gridAB = cria<GradeDeParcelas>("gridAB");
    GradeDeParcelas* gridPG = cria<GradeDeParcelas>("gridPG");
    GradeDeParcelas* gridCA = cria<GradeDeParcelas>("gridCA");
    tGrade<DependenteDoExtrato>* gridDep = cria<tGrade<DependenteDoExtrato>>("gridDep");
    tGrade<VendaAVista>* gridAVista = cria<tGrade<VendaAVista>>("gridAVista");
    tGrade<VendasDoMes>* gridVnd = cria<tGrade<VendasDoMes>>("gridVnd");
    TEditMemo* memoObs = cria<TEditMemo>("memoObs");
    TRotulo* lblGrafico = cria<TRotulo>("lblGrafico");
    TGraficoDeBarras* grafico = cria<TGraficoDeBarras>("grafico");

    TRotulo* edtVencido = cria<TRotulo>("edtVencido");
    TRotulo* edtQuitado = cria<TRotulo>("edtQuitado");
    TRotulo* edtVencer = cria<TRotulo>("edtVencer");
    TRotulo* edtVBrutoAB = cria<TRotulo>("edtVBrutoAB");
    TRotulo* edtJurosAb = cria<TRotulo>("edtJurosAb");
    TRotulo* edtTotalAB = cria<TRotulo>("edtTotalAB");
    TRotulo* lblObs = cria<TRotulo>("lblObs");
    TRotulo* pnlPG = cria<TRotulo>("pnlPG");
    TRotulo* pnlCA = cria<TRotulo>("pnlCA");
    TRotulo* pnlAvista = cria<TRotulo>("pnlAvista");

    // Both stay null where the button was not offered: without the permission to cancel, or for a
    // supplier.
    TBotao* btnF3 = nullptr;
    TBotao* btnVisualizaNF = nullptr;
};
