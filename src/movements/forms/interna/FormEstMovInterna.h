#pragma once

#include "core/forms/FormRegLancto.h"
#include "movements/interna/GravacaoMovInterna.h"
#include "movements/interna/ImportacaoMovInterna.h"
#include "stock/ProdutoAtual.h"

/// The entry of internal movements or, with a number, that saved one: to be continued while it is open or pending, and
/// otherwise to be read and have lines reversed.
class TFormEstMovInterna : public TFormRegLancto<ItemMovInterna> {
public:
    explicit TFormEstMovInterna(int numero = 0);

private:
    void FormShow() override;
    void FormActivate() override;
    void ProcAfterNovo() override;
    void procSubProcesso() override;
    void processaF7() override;
    void ImprimirRelatorio() override;
    void procPosFinalizacao() override;
    void btnF3Click() override;
    void procDelete() override;
    void procAposExcluir() override;
    void passaAoProximoCampo() override;

    // The header

    void montaTela();
    void ligaCabecalho();
    void edtMovtoExit();
    void aplicaTipo();
    void mostraCabecalho();
    /// Brings what the header's fields hold into the movement.
    void leCabecalho();
    void abreSalvo();

    void montaReferencias();
    void buscaVinculado();
    void mostraVinculado(int codigo);
    void SetPnlVincNfProp(bool visivel);
    void mostraReferencias();
    ReferenciasMovInterna referencias() const;
    void confereReferencias();

    // The lines

    void ligaItens();
    void defineColunas();
    void carregaPontos();
    PontosEscolhidos pontosEscolhidos() const;
    /// Asks for those that the movement needs and the screen does not have yet.
    PontosEscolhidos exigePontos(const QList<TCombo*>& caixas);
    void btnF2Click();
    void edtCodigoExit();
    void pesquisaProduto();
    void mostraProduto(const std::optional<b_CheckCadEstoque>& produto);
    void edtQuantExit();
    void mostraSubtotal();
    void btnIncluirClick();
    void AtivarEdicaoDeItens(bool ativa);
    bool confirmaEstorno();
    void estornaItem();
    void mostraEstornados();
    /// Shows the movement's lines and totals, standing on that line.
    void mostraItens(int linha = 0);

    // The imports

    QWidget* montaImportacoes();
    /// Runs an import and shows what it left, also when it fails. One that keeps only the first `mantidas` lines asks
    /// before it drops any that were typed.
    void importa(const std::function<void()>& importacao, qsizetype mantidas = 0);
    /// The same for lines that come without stock points.
    void importaNosPontos(const std::function<void()>& importacao, qsizetype mantidas = 0);
    void btnImportaMovClick();
    void importaDaOrigem(int opcao);
    void desisteDaOrigem();
    void btnImportaCSVClick();
    void importaDoColetor();
    void btnImportItensCompraClick();
    void btnImportaPedidoClick();
    void importaDoFornecedor();
    void btnTransItensVendidosClick();
    void leArquivo();

    const int m_salvo;
    int m_gravado = 0; ///< The number that F7 gave.
    MovInterna m_mov;
    bool m_exigeOrigem = false;
    QMap<int, QString> m_pontos;
    std::optional<b_CheckCadEstoque> m_produto;
    int m_vinculadoDoProduto = 0;              ///< The invoice referred to when the product was looked up.
    std::optional<Currency> m_quantConvertida; ///< What the quantity was last converted to; that is not done twice.
    Currency m_precoProposto;                  ///< The price shown for the product being entered.

    TVisor* edtNumero = cria<TVisor>("edtNumero");
    TVisor* edtEmissao = cria<TVisor>("edtEmissao");
    TEditCodigo* edtResp = cria<TEditCodigo>("edtResp");
    TVisor* edtRespNome = cria<TVisor>("edtRespNome");
    TVisor* edtCNPJ = cria<TVisor>("edtCNPJ");
    TEditCodigo* edtMovto = cria<TEditCodigo>("edtMovto");
    TVisor* edtMovtoNome = cria<TVisor>("edtMovtoNome");
    TVisor* edtTipo = cria<TVisor>("edtTipo");
    TCombo* boxEstoque = cria<TCombo>("boxEstoque", {"Loja", "Depósito"});
    TEditCodigo* edtVendor = cria<TEditCodigo>("edtVendor");
    TVisor* edtVendorNome = cria<TVisor>("edtVendorNome");
    TEditCodigo* edtReptante = cria<TEditCodigo>("edtReptante");
    TVisor* edtReptanteNome = cria<TVisor>("edtReptanteNome");
    TEditCodigo* edtFilOp = cria<TEditCodigo>("edtFilOp");
    TVisor* edtFilOpNome = cria<TVisor>("edtFilOpNome");
    TAlignEdit* edtObs = cria<TAlignEdit>("edtObs");
    TRotulo* lblCancelado = cria<TRotulo>("lblCancelado");

    QTabWidget* PageCtrlNFeRef = cria<QTabWidget>("PageCtrlNFeRef");
    TEditCodigo* edtNumVinculado = cria<TEditCodigo>("edtNumVinculado");
    TEditCodigo* edtNfVinculado = cria<TEditCodigo>("edtNfVinculado");
    TVisor* edtDataNf = cria<TVisor>("edtDataNf");
    TVisor* edtNomeNf = cria<TVisor>("edtNomeNf");
    TVisor* edtValorNf = cria<TVisor>("edtValorNf", Qt::AlignRight);
    TAlignEdit* edtNFeRefAvulsas = cria<TAlignEdit>("edtNFeRefAvulsas");
    TAlignEdit* edtUF = cria<TAlignEdit>("edtUF", {.maximo = 2, .maiusculas = true});
    TAlignEdit* edtAnoE = cria<TAlignEdit>("edtAnoE", {.maximo = 2, .numerico = true});
    TAlignEdit* edtMesE = cria<TAlignEdit>("edtMesE", {.maximo = 2, .numerico = true});
    TAlignEdit* edtCPFCGC = cria<TAlignEdit>("edtCPFCGC", {.maximo = 14, .numerico = true});
    TAlignEdit* edtNSerie = cria<TAlignEdit>("edtNSerie", {.maximo = 3});
    TEditCodigo* edtRef = cria<TEditCodigo>("edtRef");

    TAlignEdit* edtCodigo = cria<TAlignEdit>("edtCodigo");
    TVisor* edtNome = cria<TVisor>("edtNome");
    TVisor* edtUn = cria<TVisor>("edtUn");
    TEditNum* edtQuant = cria<TEditNum>("edtQuant", {.decimais = 4});
    TEditNum* edtUnitario = cria<TEditNum>("edtUnitario");
    TVisor* edtSubtotal = cria<TVisor>("edtSubtotal", Qt::AlignRight);
    TRotulo* lblSaldos = cria<TRotulo>("lblSaldos");
    TCombo* boxEstLocal = cria<TCombo>("boxEstLocal");
    TCombo* boxEstLocalDest = cria<TCombo>("boxEstLocalDest");
    TBotao* btnIncluir = criaBotao("btnIncluir", "Incluir", [this] { btnIncluirClick(); });
    TBotao* btnF2 = botao("btnF2", "Estoque", [this] { btnF2Click(); });
    TVisor* edtTotal = cria<TVisor>("edtTotal", Qt::AlignRight);
    tGrade<ItemEstornado>* dbGrid = cria<tGrade<ItemEstornado>>("dbGrid");

    QWidget* pnlCabecalho = nullptr;
    QWidget* pnlOpcionais = nullptr;
    QWidget* pnlItem = nullptr;
    QWidget* pnlImportacoes = nullptr;
    QWidgetList m_importacoesLivres; ///< Those that a type bound to another store's exit does not allow.
};
