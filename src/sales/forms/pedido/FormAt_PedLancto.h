#pragma once

#include "core/forms/FormRegLancto.h"
#include "core/forms/PainelTransporte.h"
#include "sales/pedido/ItensDoPedido.h"
#include "sales/pedido/Lancamento.h"

/// The entry of wholesale orders, typed or made from a quote, and the view or change of a stored one.
class TFormAt_PedLancto : public TFormRegLancto<tve_Itens> {
public:
    /// With 0 it takes one new order after another.
    explicit TFormAt_PedLancto(int venda = 0);

    /// The orders whose closing followed their entry here.
    const QList<int>& levadosAoFechamento() const { return m_levadosAoFechamento; }

private:
    void FormShow() override;
    void ProcAfterNovo() override;
    void escolheLocalPadrao();
    void btnF7Click() override;
    void procSubProcesso() override;
    void processaF7() override;
    void ImprimirRelatorio() override;
    void procPosFinalizacao() override;
    QStringList retrato() const override { return TFormRegLancto::retrato() << m_pedido.total.texto(); }

    // The order
    void montaCabecalho();
    void montaPaginas();
    void montaAcoes();
    void carrega();
    void limitaAlteracao();
    void exibeCabecalho();
    void exibeCliente();
    void exibePlano();
    void exibeSupervisor();
    void edtRespExit();
    /// The seller and the plan that the last customer came with give way to the new one's.
    void trazVendedor(bool doOrcamento);
    void liberaVendedor();
    void trazPlano();
    void avisaPlanoDoCliente();
    void edtFunarioExit();
    void edtReptanteExit();
    void edtPlanoveExit();
    /// Looks up the codes that the operator never passed through, and demands the customer and the plan.
    void confereCabecalho();
    /// A quote may name a plan that its customer's segment is not offered; so may lines that had another customer.
    void exigePlanoPermitido();
    void liberaDescontoDosItens();
    const tve_Pessoa& clienteExigido();
    void btnAlteraPlanoVeClick();
    void btnCtrlOClick();

    // Its lines
    QWidget* montaItem();
    void defineColunas();
    void mostraColunas();
    void edtCodProdExit();
    ItemDoPedido edtQuantProdExit();
    void btnIncluirClick();
    /// Shows the line that the routine adds to the order, whose index it answers.
    void lancarNoGrid(const std::function<int()>& inclui);
    void btnF3Click() override;
    void btnF4Click();
    /// What the operator has in the code's field, also before leaving it; 0 for nothing.
    int produtoDigitado();
    void btnCtrlEClick();
    void btnCtrlTClick();
    void btnCtrlVClick();
    void btnImportaGridClick();
    void LimparGets();
    void RefazLanctoGrade();
    void atuTot();

    // Its freight
    QWidget* montaFrete();
    void exibeFrete(const Transporte& frete);
    void edtTransport_MODEChange();
    void btnVeiculoClick();
    /// Moves the freight's volumes and weights by as much as the lines' did since then.
    void ajustaCarga(const QList<tve_Itens>& antes);

    const int m_origem;
    const bool m_comFrete;
    const QStringList m_locais;
    tve_Venda m_pedido;
    AnaliseDoCliente m_cliente;
    std::optional<b_CheckCadEstoque> m_produto;
    Currency m_precoTabelado;     ///< The price shown for the product being entered.
    QMap<int, Currency> m_saldos; ///< Of an external order's products.
    int m_clienteLiberado = 0;
    /// What came with the customer, and the seller that it replaced; 0 for what was typed or is the order's own.
    struct {
        int vendedor = 0, vendedorAntes = 0, plano = 0;
    } m_doCliente;
    int m_planoPadrao = 0;
    bool m_pedeTabela = false;   ///< A notice asks for the price table, which is the plan.
    Currency m_descontoLiberado; ///< Of the lines, as the percentage that a supervisor has let pass.
    int m_gravado = 0;
    bool m_alteravel = true;
    bool m_fechaEmSeguida = false;
    QList<int> m_levadosAoFechamento;

    TVisor* edtCodoff = cria<TVisor>("edtCodoff", Qt::AlignRight);
    TVisor* edtData = cria<TVisor>("edtData");
    TEditCodigo* edtResp = cria<TEditCodigo>("edtResp");
    TVisor* edtNomeResp = cria<TVisor>("edtNomeResp");
    TVisor* edtCpfCgc = cria<TVisor>("edtCpfCgc");
    TVisor* edtSegtoNome = cria<TVisor>("edtSegtoNome");
    TEditCodigo* edtFunario = cria<TEditCodigo>("edtFunario");
    TVisor* edtNomeFunario = cria<TVisor>("edtNomeFunario");
    TEditCodigo* edtReptante = cria<TEditCodigo>("edtReptante");
    TVisor* edtReptanteNome = cria<TVisor>("edtReptanteNome");
    TEditCodigo* edtPlanove = cria<TEditCodigo>("edtPlanove");
    TVisor* edtPlanoveNome = cria<TVisor>("edtPlanoveNome");
    TCombo* boxTipo = cria<TCombo>("boxTipo", {"Faturamento", "Bonificação", "Outros"});

    TVisor* edtDemonstrativo = cria<TVisor>("edtDemonstrativo");
    TVisor* edtMemoCli = cria<TVisor>("edtMemoCli");
    TEditMemo* edtMemo1 = cria<TEditMemo>("edtMemo1");
    TEditMemo* edtMemo2 = cria<TEditMemo>("edtMemo2");

    TAlignEdit* edtCodprod = cria<TAlignEdit>("edtCodprod", {.maximo = 40, .maiusculas = true});
    TVisor* edtNomeProd = cria<TVisor>("edtNomeProd");
    TVisor* edtUnProd = cria<TVisor>("edtUnProd");
    TEditNum* edtVolume = cria<TEditNum>("edtVolume", {.decimais = 0, .maximo = 999'999});
    TEditNum* edtQuantProd = cria<TEditNum>("edtQuantProd", {.decimais = 3});
    TEditNum* edtPrecoProd = cria<TEditNum>("edtPrecoProd");
    TCombo* boxDescAcresItem = cria<TCombo>("boxDescAcresItem", {"$", "%"});
    TEditNum* edtDescAcresItem = cria<TEditNum>("edtDescAcresItem", {.negativo = true});
    TVisor* edtTotalProd = cria<TVisor>("edtTotalProd", Qt::AlignRight);
    TCombo* edtEstoque = cria<TCombo>("edtEstoque", m_locais);
    TRotulo* lblEstoque = cria<TRotulo>("lblEstoque");
    TRotulo* edtPrecoVariavel = cria<TRotulo>("edtPrecoVariavel");

    TVisor* edtTrat = cria<TVisor>("edtTrat");
    TVisor* edtTotalItens = cria<TVisor>("edtTotalItens", Qt::AlignRight);
    TVisor* edtDescAcresItens = cria<TVisor>("edtDescAcresItens", Qt::AlignRight);
    TVisor* edtDescAcresItensPer = cria<TVisor>("edtDescAcresItensPer", Qt::AlignRight);
    TVisor* edtDescAcres = cria<TVisor>("edtDescAcres", Qt::AlignRight);
    TVisor* edtTotal = cria<TVisor>("edtTotal", Qt::AlignRight);
    TRotulo* edtNomeSupervisor = cria<TRotulo>("edtNomeSupervisor");
    TRotulo* lblVendaCancelada = cria<TRotulo>("lblVendaCancelada");

    TPainelTransporte* pnlTransporte = cria<TPainelTransporte>(
        "pnlTransporte",
        {.modos = {"Sem Frete", "0- Frete por conta do Remetente (CIF) ", "1- Frete por conta do Destinatário (FOB) ",
                   "2- Frete por conta de Terceiros ", "3- Próprio por conta do Remetente ",
                   "4- Próprio por conta do Destinatário "},
         .maiusculas = true});

    QTabWidget* abas = cria<QTabWidget>("abas");
    QWidget* pnlProd = nullptr;
    QWidget* pnlObsCli = nullptr;
    TBotao* btnF2 = nullptr;
    TBotao* btnF4 = nullptr;
    TBotao* btnCtrlO = nullptr;
    TBotao* btnImportaGrid = nullptr;
    TBotao* btnAlteraPlanoVe = nullptr;
    TBotao* btnPedidosAbertos = nullptr;
};
