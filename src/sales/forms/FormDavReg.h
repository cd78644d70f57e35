#pragma once

#include "core/VersaoDeDocumento.h"
#include "core/forms/FormRegLancto.h"
#include "sales/dav/LancamentoDav.h"

enum class ModoDav { Novo, Consulta, Edicao, Replicacao };

/// The entry of a DAV: the quote that a seller prepares and that the till later turns into a sale.
class TFormDavReg : public TFormRegLancto<ItemDoDav> {
public:
    explicit TFormDavReg(ModoDav modo = ModoDav::Novo, int dav = 0);

    /// The code of the last DAV saved here; 0 for none.
    int ultimoGravado() const { return m_ultimoGravado; }

private:
    void FormShow() override;
    void ProcAfterNovo() override;
    void procSubProcesso() override;
    void processaF7() override;
    void ImprimirRelatorio() override;
    QString avisoDeFinalizado() const override;
    void procPosFinalizacao() override;
    QStringList retrato() const override;

    // The document
    void montaTela();
    void ligaCabecalho();
    void carrega();
    void exibeCabecalho();
    void exibeItemSe();
    void exibeValidade();
    void exibePlano();
    void edtOpExit();
    void edtRespExit();
    /// Whether the customer typed in place of a stored DAV's own is a slip: whoever wants the same goods needs a DAV
    /// too.
    bool recusaOutroCliente();
    void encerraLiberacao();
    void edtVendorExit();
    void edtReptanteExit();
    void edtItemSeExit();
    void edtPlanoveExit();
    void emiteAgora();
    /// Looks up the codes that the operator never passed through.
    void confereCabecalho();
    /// Takes what is only read at the end.
    void completaCabecalho();
    void btnTrocaTabelaClick();

    // Its totals
    DescAcres descAcresDigitado() const;
    void limpaDescAcres();
    /// A discount that is refused ends the operation, with the focus on it.
    void totaliza();
    void exibeTotais();

    // Its lines
    void defineColunas();
    void ligaItens();
    void alternaComP(TEditNum* campo);
    void edtCodProdExit();
    ValoresDoItem calculaItem();
    void btnIncluirClick();
    void btnF3Click() override;
    void btnFuncionarioItemClick();
    void anotaItem();
    void limparGets();
    void PreencheGrid();
    void atualizaLinhas();
    void mostraColunas();

    ModoDav m_modo;
    const int m_origem;
    VersaoDeDocumento m_versao; ///< Of the stored DAV that was opened.
    tve_Venda m_venda;
    tve_Pessoa m_dono; ///< The customer who would lose the stored DAV that is changed or replaced; none for a new one.
    int m_ultimoGravado = 0;
    std::optional<b_CheckCadEstoque> m_produto;
    Currency m_precoTabelado; ///< The price shown for the product being entered.
    DescAcres m_aceito;       ///< The discount that stands, which is not put to a supervisor a second time.

    TVisor* edtCodigo = cria<TVisor>("edtCodigo", Qt::AlignRight);
    TVisor* edtEmissao = cria<TVisor>("edtEmissao");
    TVisor* edtPosicao = cria<TVisor>("edtPosicao");
    TEditCodigo* edtOp = cria<TEditCodigo>("edtOp");
    TVisor* edtOpNome = cria<TVisor>("edtOpNome");
    TEditDate* edtDtValid = cria<TEditDate>("edtDtValid", TEditDate::Vencimento);
    TEditCodigo* edtItemSe = cria<TEditCodigo>("edtItemSe");
    TVisor* edtItemSeNome = cria<TVisor>("edtItemSeNome");
    TEditCodigo* edtResp = cria<TEditCodigo>("edtResp");
    TVisor* edtNome = cria<TVisor>("edtNome");
    TVisor* edtCpfCgc = cria<TVisor>("edtCpfCgc");
    TVisor* edtUF = cria<TVisor>("edtUF");
    TEditCodigo* edtVendor = cria<TEditCodigo>("edtVendor");
    TVisor* edtVendorNome = cria<TVisor>("edtVendorNome");
    TEditCodigo* edtReptante = cria<TEditCodigo>("edtReptante");
    TVisor* edtReptanteNome = cria<TVisor>("edtReptanteNome");
    TAlignEdit* edtObs = cria<TAlignEdit>("edtObs");
    TCombo* edtCondicao = cria<TCombo>("edtCondicao", {"Vista", "Prazo"});
    TVisor* edtTotal = cria<TVisor>("edtTotal", Qt::AlignRight);

    TEditCodigo* edtPlanove = cria<TEditCodigo>("edtPlanove");
    TVisor* edtPlanoveNome = cria<TVisor>("edtPlanoveNome");
    TVisor* edtModalidade = cria<TVisor>("edtModalidade");
    TEditNum* edtDesc = cria<TEditNum>("edtDesc", {.percentual = true});
    TEditNum* edtAcres = cria<TEditNum>("edtAcres", {.percentual = true});
    TVisor* edtTotalPlano = cria<TVisor>("edtTotalPlano", Qt::AlignRight);

    TAlignEdit* edtCodProd = cria<TAlignEdit>("edtCodProd", {.maximo = 40, .maiusculas = true});
    TVisor* edtNomeProd = cria<TVisor>("edtNomeProd");
    TVisor* edtUnProd = cria<TVisor>("edtUnProd");
    TEditNum* edtQuant = cria<TEditNum>("edtQuant", {.decimais = 3});
    TEditNum* edtUnitario = cria<TEditNum>("edtUnitario");
    TEditNum* edtDescItem = cria<TEditNum>("edtDescItem", {.percentual = true});
    TEditNum* edtAcresItem = cria<TEditNum>("edtAcresItem", {.percentual = true});
    TVisor* edtSubtotal = cria<TVisor>("edtSubtotal", Qt::AlignRight);
    TRotulo* lblEstoque = cria<TRotulo>("lblEstoque");
    TRotulo* lblAtribuido = cria<TRotulo>("lblAtribuido");
    TRotulo* lblStatusCanc = cria<TRotulo>("lblStatusCanc");
    TRotulo* lblMotivo = cria<TRotulo>("lblMotivo");

    QWidget* pnlCabecalho = nullptr;
    QWidget* pnlPlanove = nullptr;
    QWidget* pnlRegItem = nullptr;
    TBotao* btnFuncionarioItem = botao(
        "btnFuncionarioItem", "Funcionários", [this] { btnFuncionarioItemClick(); }, Qt::Key_F4);
    TBotao* btnTrocaTabela = botao(
        "btnTrocaTabela", "Trocar Plano", [this] { btnTrocaTabelaClick(); }, Qt::Key_F6);
};
