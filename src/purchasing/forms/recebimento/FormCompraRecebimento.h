#pragma once

#include "core/forms/FormPadrao.h"
#include "core/forms/Grade.h"
#include "purchasing/PedidoCompra.h"
#include "purchasing/forms/recebimento/EditChaveNfe.h"
#include "purchasing/recebimento/Gravacao.h"

#include <QMenu>

/// The receipt of a supplier's invoice: its header, its lines, and the totals it declares beside those they add up to.
/// Opened on a stored purchase it closes once that is saved; otherwise it goes on to the next invoice.
class TFormCompraRecebimento : public TFormPadrao {
public:
    explicit TFormCompraRecebimento(int compra = 0);

    /// The receipt as it stands on the screen.
    Recebimento recebimento() const;

private:
    /// A declared total, and the label of the lines' sum when it has one.
    struct Total {
        Currency TotaisDaCompra::*campo;
        TEditNum* declarado;
        QLabel* somado;
    };

    void FormShow() override;
    bool FormCloseQuery() override;

    // FormCompraRecebimentoArranjo.cpp
    QWidget* montaCabecalho();
    void montaGrade();
    QWidget* montaTotais();
    QWidget* montaTotalizadores();
    void montaComandos();
    QAction* acrescenta(QMenu* menu, const QString& nome, const QString& rotulo, Acao acao, Qt::Key tecla = {});
    TBotao* botaoDeRateio(const QString& nome, const QString& rotulo, const QString& dica,
                          void (*rateia)(Recebimento&));

    void Novo();
    void carrega(int compra);
    /// All that can be changed here, to tell whether anything was.
    QStringList retrato() const;
    /// Whether the lines, or a stored purchase's changes, would be lost by leaving them.
    bool temOQuePerder() const;
    void mostra(const Recebimento& compra);
    void trazFornecedor(const tPessoa& fornecedor);
    void mostraFornecedor();
    void mostraTotais(const Recebimento& compra);
    void habilita();
    void AtualizaCalculo();
    void ajustaTotais(void (Recebimento::*ajuste)());

    void edtFornecExit();
    void edtPedidoExit();
    void edtTipoNotaClick();
    void edtChaveNfeEnter();
    void edtTotalNotaEnter();
    void btnFuncoesPedidoClick();
    void btnContasPagarClick();

    void gridItensEnter();
    void alteraFator();
    bool RegistroItem(bool novo);
    void cF2Click();
    void cF3Click();
    void cF5Click();
    void EditarItem1Click();
    void alteraTributos();
    void Consulta1Click();
    void mProcessaPedClick();
    void ImportardoXMLNFe1Click();
    void aplicaRateio(void (*rateia)(Recebimento&));

    void SalvarLancamento(ModoDeSalvar modo);
    bool confirmaFinalizacao() const;
    Recebimento conferido(ModoDeSalvar modo);
    void aposFinalizar(const Recebimento& compra, int codigo);

    const int m_aberta;        ///< The stored purchase that the form was opened on.
    Recebimento m_compra;      ///< Holds what no control shows.
    QStringList m_aoAbrir;     ///< The `retrato` of the stored purchase.
    Currency m_totalAoAbrir;   ///< Its total; 0 once another entry is on the screen.
    tPedidoCoDao PedidoCompra; ///< The order linked.
    int m_pedidoEscolhido = 0; ///< The last one picked to be copied.
    bool m_emItem = false;
    std::vector<Total> m_totais;

    TEditCodigo* edtPedido = cria<TEditCodigo>("edtPedido");
    TAlignEdit* edtFornec = cria<TAlignEdit>("edtFornec", {.maximo = 6, .numerico = true, .codigo = true});
    TVisor* edtNome = cria<TVisor>("edtNome");
    TVisor* edtCNPJ = cria<TVisor>("edtCNPJ");
    TVisor* getInscEst = cria<TVisor>("getInscEst");
    TVisor* edtEndereco = cria<TVisor>("edtEndereco");
    TVisor* edtCidade = cria<TVisor>("edtCidade");
    TVisor* edtUfFornec = cria<TVisor>("edtUfFornec");
    TCombo* edtTipoNota =
        cria<TCombo>("edtTipoNota",
                     {"01 - Nota Fiscal", "1B - Nota Fiscal Avulsa", "04 - Nota Fiscal Produtor",
                      "06 - Energia Elétrica", "22 - Telecomunicação", "55 - NF-e", "65 - NFC-e", "99 - Outros"});
    TEditCodigo* edtNumero = cria<TEditCodigo>("edtNumero");
    TAlignEdit* edtSerie = cria<TAlignEdit>("edtSerie", {.maximo = 3, .maiusculas = true});
    TEditDate* edtEmissao = cria<TEditDate>("edtEmissao");
    TEditDate* edtDtEntrada = cria<TEditDate>("edtDtEntrada");
    TCombo* edtCRT = cria<TCombo>(
        "edtCRT", {"1.Simples Nacional", "2.Simples Nacional - excesso limite receita bruta", "3.Regime Normal"});
    TCombo* boxFormaPagto = cria<TCombo>("boxFormaPagto", {"Vista", "Prazo", "Bonificado"});
    TCombo* boxEstoque = cria<TCombo>("boxEstoque", {"Loja", "Depósito"});
    TEditChaveNfe* edtChaveNfe = cria<TEditChaveNfe>("edtChaveNfe");
    TAlignEdit* edtObs = cria<TAlignEdit>("edtObs");
    QWidget* pnlTop = nullptr;

    tGrade<ItemDeCompra>* gridItens = cria<tGrade<ItemDeCompra>>("gridItens");

    TEditNum* edtValorItens = cria<TEditNum>("edtValorItens");
    TEditNum* edtTotalNota = cria<TEditNum>("edtTotalNota");
    TEditNum* edtFreteC = cria<TEditNum>("edtFreteC");
    TEditNum* edtIcmsRet = cria<TEditNum>("edtIcmsRet");
    TEditNum* edtOutrosCustos = cria<TEditNum>("edtOutrosCustos");
    TCombo* BoxRateioFreteC = cria<TCombo>("BoxRateioFreteC", {"Valor", "Peso", "Quantidade"});
    QCheckBox* BoxAtuCustoItens = cria<QCheckBox>("BoxAtuCustoItens", "Não atualizar o custo dos Itens.");
    QCheckBox* boxAtuEstoque = cria<QCheckBox>("boxAtuEstoque", "Não atualizar Estoque.");
    QWidget* pnlButton = nullptr;

    TRotulo* edtNRegs = cria<TRotulo>("edtNRegs");
    TRotulo* lblPosicao = cria<TRotulo>("lblPosicao");
    TRotulo* lblCA = cria<TRotulo>("lblCA", "Registro Cancelado!");

    QMenu* popMenu = new QMenu(this);
    /// What only an editable receipt offers.
    QWidgetList m_botoesDeEdicao;
    QList<QAction*> m_acoesDeEdicao;
};
