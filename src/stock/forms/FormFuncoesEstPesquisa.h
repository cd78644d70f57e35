#pragma once

#include "core/forms/PosicaoCamposGrid.h"
#include "stock/TelasDeEstoque.h"
#include "stock/forms/FormRegEstoque_Imagem.h"
#include "stock/forms/GradeDeProdutos.h"

/// The product list, where the operator refines a search and selects a product. The first Esc empties it and the
/// second leaves.
class TFormFuncoesEstPesquisa : public TFormPadrao {
public:
    explicit TFormFuncoesEstPesquisa(const TelaPesquisaProduto& pedido);

    /// The current row; with none, the operation ends with a warning.
    Linha linhaAtual() const;

private:
    void FormShow() override;
    bool FormKeyDown(QKeyCombination tecla) override;
    bool FormCloseQuery() override;
    void FormClose() override { m_colunas.salvaSeMudou(); }

    void montaCorpo();
    void montaBotoes();
    void montaNavegador();
    void ligaGrade();

    /// Runs a change to the search, and shows what it leaves even when it fails.
    void mudaPesquisa(const Acao& mudanca);
    void exibeResultado();
    void limpaResultado();
    void tQryAfterScroll();
    void atuBtnF4();

    void btnPesqClick();
    void seleciona();
    void dbGridTitleClick(int coluna);
    void ordenaPor(int coluna);
    void escolheOrdem();
    void editaProduto();
    void incluiProduto();
    void exibeImagem();
    void exibeSimilares();
    void exibeObservacao();
    void escolheFabricante();
    void alteraFiltro();

    PesquisaDeProdutos& m_pesquisa;
    const int m_posicaoInicial;
    TAlignEdit* edtPesq = cria<TAlignEdit>("edtPesq", {.maximo = 40, .maiusculas = true});
    QCheckBox* cbConsultaRapida = cria<QCheckBox>("cbConsultaRapida", "Consulta Rápida");
    TRotulo* lblDescFiltro = cria<TRotulo>("lblDescFiltro");
    TGradeDeProdutos* dbGrid = cria<TGradeDeProdutos>("dbGrid", m_pesquisa);
    tPosicaoCamposGrid m_colunas{dbGrid, "ConsultaModularEst_dbGrid"};
    TFotoDoProduto* imgProd = cria<TFotoDoProduto>("imgProd");
    TEditMemo* edtObsItem = cria<TEditMemo>("edtObsItem", {.linhas = 2});
    TVisor* edtDtUltCo = cria<TVisor>("edtDtUltCo");
    TVisor* edtDtUltVe = cria<TVisor>("edtDtUltVe");
    TRotulo* edtDescComp = cria<TRotulo>("edtDescComp");
    TBotao* btnF6 = botaoPrincipal("btnF6", "Selecionar", [this] { seleciona(); });
};
