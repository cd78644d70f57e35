/*
 * Declares the product registry form: the base's hooks that it overrides, the handlers of its
 * controls and the state that they share. Controls made with cria exist as soon as the members are
 * initialised, before the constructor's body lays them out, while the pointers that start null are
 * filled in during construction. The text given to cria is the control's object name, by which the
 * base form saves many of them, so it is part of how a column is stored and not a mere label. What
 * the base does not save that way goes through colunasSemEdit.
 */
#pragma once

#include "core/Telas.h"
#include "core/forms/CamposFiscais.h"
#include "core/forms/FormReg.h"
#include "products/cadastro/CadastroDeProdutos.h"
#include "products/cadastro/CodigosDeBarras.h"
#include "products/forms/cadastro/ControlesDoCadastro.h"
#include "stock/forms/FormRegEstoque_Imagem.h"

/// The product registry. Its code is in four files: the record's life, the layout, the display and the tools.
class TFormRegEstoque : public TFormReg {
public:
    explicit TFormRegEstoque(const TelaCadastroProduto& pedido = {});

private:
    // FormRegEstoque.cpp

    void ProcBeforeIns() override;
    void ProcIns() override;
    void preencheDoArquivo(const CadastroInicial& inicial);
    void propoeBalanca();
    void propoePeloNcm();
    void avisaDaMedida();
    QString pedeCodBarras();
    // True when some product already has the barcode, after telling the user which one. What
    // follows is up to the caller.
    bool avisaSeEmUso(const QString& codBarras);
    void ProcAfterEdit() override;
    // Enables the margin and the location by the user's rights alone, so a stricter lock has to be
    // applied after it.
    void aplicaDireitos();
    void ProcAoIniciarF7() override;
    bool confirmaF7() override;
    void ProcSetValueFields() override;
    // One map serves the snapshot as editing begins, the comparison in alterado and the writing in
    // ProcBeforePost, so a column added to it is covered in all three.
    QMap<QString, QString> colunasSemEdit() const;
    void ProcBeforePost() override;
    void ProcGravaFilhos() override;
    void ProcAfterPost(ModoDoCadastro gravado) override;
    void acompanhaNovoPreco();
    void ofereceSimilares();
    void ProcAfterDelete(int codigo) override;
    void passaAoProximoCampo() override;
    void AtualizarFuncoes() override;
    void mF2Click() override;
    void mF7Click() override;
    bool alterado() const override;

    // FormRegEstoqueArranjo.cpp

    QLayout* montaCabecalho();
    void montaAbaGeral();
    QWidget* montaPrecos();
    void montaAbaTributacao();
    void montaAbaEstoque();
    void montaAbaOutros();
    QLayout* montaSaldos();
    QLayout* comNome(const QString& rotulo, TAlignEdit* codigo, const TabelaDeDados& tabela, const Sql& filtro = {});
    // Hidden controls still exist and hold values, so code may read them whatever the settings.
    void ocultaOQueNaoSeUsa();
    void ligaEventos();

    // FormRegEstoqueExibicao.cpp

    void cliDtSetAfterScroll() override;
    void exibeClassificacao(const Linha& produto);
    void exibeSaldoEPromocao();
    void aplicaRegraDoCusto();
    QString tipoDoItem() const;
    void CheckEmbLink();
    void edtTribSaiClick();
    // Serves four fields and not one: the indexer, the net weight, the purchase variation and the
    // cost factor call it when left.
    void edtVarCompraExit();
    // Also runs on leaving the sale price, commission, operating expenses, margin or purchase
    // factor, and once in ProcIns after the defaults are in. A change made for the cost alone
    // would affect all of these.
    void edtCustoExit();
    // Called on leaving the rate or the PIS/COFINS code, and when the kind of item changes.
    void verificaLucroAtu();
    void edtNatRecPisCofExit();
    void exibeNatureza();
    // This and the two below pair columns with the controls that a lookup fills; ligaEventos hands
    // the first two to ligaBusca.
    DestinosDeBusca destinosDaAliquota() const;
    DestinosDeBusca destinosDoPisCof() const;
    DestinosDeBusca destinosDaNatureza() const;

    // FormRegEstoqueFerramentas.cpp

    QWidget* montaFerramentas();
    int produtoSelecionado(const QString& recusa = "Registro não selecionado.") const;
    void btnF11Click();
    void btnPesqCodBarClick();
    void exibirConfGradeCor(int produto);
    void btnEstsitClick();
    void btnFigFiscalClick();
    bool btnCtrlQClick();
    void btnPrecosPorFilClick();
    void btnTabprecoClick();
    void btnPrecoDifClick();
    void btnPromocaoClick();
    void btnComposicaoClick();
    void btnAvulsoClick();
    void btnHistoricoCustoClick(bool porFilial);
    void btnDuplicaEstClick();
    void ExportarProdutosdeLojaVirtual1Click();
    void imgFotoClick();

    // Where ProcIns looks for the data of a product to include; when there is none, it asks for a
    // barcode instead.
    const QString ArquivoCadastroInicial;
    // Read once, as the form is built. Only a value above 0 is offered, when the user enters the
    // PIS/COFINS field while it holds 0.
    const int m_pisCofPadrao;
    // Waits for the user to enter an empty NCM field, which then receives it. F7 and a finished
    // post empty it, so it does not linger for later products.
    QString NcmCopiado;
    bool m_codBarrasInformado = false; ///< A new product's was asked for, or came with it.
    bool PromocaoAtiva = false;
    Currency m_promocao;                      ///< The price of the running one, without a price table.
    QString m_tipoGravado;                    ///< Stands while the combo, which lacks some kinds, shows none.
    QMap<QString, QString> m_colunasIniciais; ///< `colunasSemEdit` as the editing began.
    // Path of a picture not stored yet. It counts as a change in alterado, and is dropped when an
    // inclusion or an edit begins.
    QString m_fotoEscolhida;
    // Holds from ProcSetValueFields to the end of mF7Click; outside a save it tells of the last
    // one validated.
    bool m_precoMudou = false;
    bool m_medicamento = false, m_livro = false; ///< What the new product's NCM said last.
    bool m_comCodBarras = false;                 ///< The new product was saved with one, and nothing was said yet.
    bool m_passouAPesar = false;                 ///< It is sold by the scale from this change on.
    ModoDoCadastro m_gravado = ModoDoCadastro::Consulta;
    QWidgetList m_ferramentas; ///< Those that work only while browsing.

    QTabWidget* abas = cria<QTabWidget>("abas");
    TVisor* edtCodigo = cria<TVisor>("edtCodigo", Qt::AlignRight);
    TAlignEdit* edtNome = cria<TAlignEdit>("edtNome");
    // Upper case here as in pedeCodBarras, so a code typed in either place comes out the same.
    // Shown only during an inclusion.
    TAlignEdit* getCodbar = cria<TAlignEdit>("getCodbar", {.maximo = tamanhoDoCodBarras, .maiusculas = true});
    TAlignEdit* edtDescResumo = cria<TAlignEdit>("edtDescResumo");
    TAlignEdit* edtDescComp = cria<TAlignEdit>("edtDescComp");
    TEditDigitos* edtSubgrupo = cria<TEditDigitos>("edtSubgrupo", 6);
    TVisor* edtNomeSub = cria<TVisor>("edtNomeSub");
    // Upper case and two characters at most, which lets the code compare it directly with units
    // such as "KG" or "M2".
    TAlignEdit* edtUN = cria<TAlignEdit>("edtUN", {.maximo = 2, .maiusculas = true});
    TCombo* boxTipo = cria<TCombo>("boxTipo", TiposDeItem());
    TFotoDoProduto* imgFoto = cria<TFotoDoProduto>("imgFoto");

    // Its decimals are not fixed: preencheDoArquivo sets them from the cost that it receives.
    TEditNum* edtCusto = cria<TEditNum>("edtCusto");
    TEditNum* edtFatorc = cria<TEditNum>("edtFatorc", {.decimais = 3});
    TEditNum* edtCustoFixo = cria<TEditNum>("edtCustoFixo", {.percentual = true});
    TEditNum* edtLucro = cria<TEditNum>("edtLucro", {.percentual = true});
    TEditNum* edtVenda = cria<TEditNum>("edtVenda");
    TEditNum* edtComissao = cria<TEditNum>("edtComissao", {.percentual = true});
    TVisor* GetVendaSugerida = cria<TVisor>("GetVendaSugerida", Qt::AlignRight);
    TVisor* GetDespesas = cria<TVisor>("GetDespesas", Qt::AlignRight);
    TVisor* GetLucro = cria<TVisor>("GetLucro", Qt::AlignRight);
    TVisor* GetPrecoPraticado = cria<TVisor>("GetPrecoPraticado", Qt::AlignRight);
    TVisor* GetMrgVenda = cria<TVisor>("GetMrgVenda", Qt::AlignRight);
    TVisor* GetMrgCusto = cria<TVisor>("GetMrgCusto", Qt::AlignRight);
    // Null until montaPrecos creates the button, so nothing that runs before it in the constructor
    // may use it.
    TBotao* lblUltVenda = nullptr;
    TRotulo* edtUltVenda = cria<TRotulo>("edtUltVenda");
    TRotulo* lblCustoMPrima = cria<TRotulo>("lblCustoMPrima");
    TRotulo* lblVendaF = cria<TRotulo>("lblVendaF");

    QWidget* pnlIndexador = nullptr;
    // TEditDigitos sets a width of max(digits, 6) + 1: these 4 digits get 7, the same as 6 digits
    // would, while a 9-digit code gets 10.
    TEditDigitos* edtIndexador = cria<TEditDigitos>("edtIndexador", 4);
    TVisor* edtIndexadorNome = cria<TVisor>("edtIndexadorNome");
    // Filled by the indexer's lookup. Being a TVisorNum, it keeps decimals that it does not show,
    // so its value may be finer than its text.
    TVisorNum* edtIndexadorValor = cria<TVisorNum>("edtIndexadorValor");
    // Not shown under any setting: it just receives pesol from the indexer's lookup and holds it.
    TVisor* getIndexadorPesoL = cria<TVisor>("getIndexadorPesoL");
    TEditNum* edtVarCompra = cria<TEditNum>("edtVarCompra", {.decimais = 3});
    TEditNum* edtFatorCusto = cria<TEditNum>("edtFatorCusto", {.decimais = 3});
    TVisorNum* edtVarCompraValor = cria<TVisorNum>("edtVarCompraValor");
    TVisorNum* edtMultiplicador = cria<TVisorNum>("edtMultiplicador");

    // Empty until montaAbaTributacao loads it. Its items must stand in the order of
    // SituacaoTributaria::todas, because preencheDoArquivo and propoePeloNcm select by positions
    // taken from that list.
    TCombo* edtTribSai = cria<TCombo>("edtTribSai");
    TEditDigitos* edtCodCest = cria<TEditDigitos>("edtCodCest", 7);
    TEditDigitos* edtAliquota = cria<TEditDigitos>("edtAliquota", 3);
    TVisorAliquota* edtValorAliq = cria<TVisorAliquota>("edtValorAliq");
    TVisorNum* edtAliq_FCP = cria<TVisorNum>("edtAliq_FCP");
    TVisorNum* edtReducaoBase = cria<TVisorNum>("edtReducaoBase");
    TEditDigitos* edtCodNcm = cria<TEditDigitos>("edtCodNcm", 8);
    TCombo* edtOrigem = cria<TCombo>("edtOrigem", OrigensDaMercadoria());
    TAlignEdit* edtEmbLink = cria<TAlignEdit>("edtEmbLink");
    TEditDigitos* edtEstgen = cria<TEditDigitos>("edtEstgen", 2);
    TVisor* edtEstgenNome = cria<TVisor>("edtEstgenNome");
    TEditDigitos* edtPisCof = cria<TEditDigitos>("edtPisCof", 3);
    TVisor* edtPisCofDesc = cria<TVisor>("edtPisCofDesc");
    TVisor* edtPisCofSaida = cria<TVisor>("edtPisCofSaida");
    TVisorNum* edtAliq_Pis = cria<TVisorNum>("edtAliq_Pis");
    TVisorNum* edtAliq_Cofins = cria<TVisorNum>("edtAliq_Cofins");
    TEditDigitos* edtNatRecPisCof = cria<TEditDigitos>("edtNatRecPisCof", 3);
    TVisor* edtNatRecPisCofDesc = cria<TVisor>("edtNatRecPisCofDesc");
    TCombo* edtIPPT = cria<TCombo>("edtIPPT", {"Próprio", "Terceiros"});
    TCombo* edtIAT = cria<TCombo>("edtIAT", {"Arredondamento", "Truncamento"});
    QCheckBox* edtCestaBasica = cria<QCheckBox>("edtCestaBasica", "Cesta básica");

    TEditNum* edtQuantM = cria<TEditNum>("edtQuantM", {.decimais = 3});
    TEditNum* edtQuantMax = cria<TEditNum>("edtQuantMax", {.decimais = 3});
    TEditNum* edtPesoL = cria<TEditNum>("edtPesoL", {.decimais = 3});
    TEditNum* edtPesoB = cria<TEditNum>("edtPesoB", {.decimais = 3});
    // 0 means that no multiple applies, as its help button tells the user.
    TEditNum* edtMultiplo = cria<TEditNum>("edtMultiplo", {.maximo = 99'999.99_rs});
    TEditDigitos* edtTpConsumo = cria<TEditDigitos>("edtTpConsumo", 3);
    TEditDigitos* edtLocal = cria<TEditDigitos>("edtLocal", 4);
    TAlignEdit* edtCodAux1 = cria<TAlignEdit>("edtCodAux1");
    TAlignEdit* edtCodAux2 = cria<TAlignEdit>("edtCodAux2");
    TAlignEdit* edtCodAux3 = cria<TAlignEdit>("edtCodAux3");
    QCheckBox* edtBalanca = cria<QCheckBox>("edtBalanca", "Item de balança");
    TEditDigitos* edtBalancaVal = cria<TEditDigitos>("edtBalancaVal", 3);
    QCheckBox* edtFlag_ComparaPeso = cria<QCheckBox>("edtFlag_ComparaPeso", "Comparar peso");
    QCheckBox* boxLote = cria<QCheckBox>("boxLote", "Controle por lote");
    QCheckBox* boxSituacao = cria<QCheckBox>("boxSituacao", "Inativar");
    QCheckBox* boxSituacaoCompra = cria<QCheckBox>("boxSituacaoCompra", "Inativar para compra");

    QCheckBox* edtDescItem = cria<QCheckBox>("edtDescItem", "Desconto no item");
    QCheckBox* edtDescPlano = cria<QCheckBox>("edtDescPlano", "Desconto do plano");
    QCheckBox* edtComissionado = cria<QCheckBox>("edtComissionado", "Comissionado");
    QCheckBox* edtprodweb = cria<QCheckBox>("edtprodweb", "Loja virtual");
    TEditDigitos* edtCodANP = cria<TEditDigitos>("edtCodANP", 9);
    TAlignEdit* edtDescANP = cria<TAlignEdit>("edtDescANP", {.maiusculas = true});
    TEditNum* edtpGLP = cria<TEditNum>("edtpGLP", {.decimais = 4, .percentual = true});
    TEditNum* edtPGNn = cria<TEditNum>("edtPGNn", {.decimais = 4, .percentual = true});
    TEditNum* edtPGNi = cria<TEditNum>("edtPGNi", {.decimais = 4, .percentual = true});
    TEditNum* edtVlPart = cria<TEditNum>("edtVlPart");

    // Stock may be below zero, so this and the deposit's quantity admit negative values.
    TVisorNum* edtQtl = cria<TVisorNum>("edtQtl", {.decimais = 3, .negativo = true});
    TVisorNum* edtQtd = cria<TVisorNum>("edtQtd", {.decimais = 3, .negativo = true});
    TRotulo* edtGrupo = cria<TRotulo>("edtGrupo");
    TRotulo* edtCurvaABC = cria<TRotulo>("edtCurvaABC");
    TRotulo* edtPromocao = cria<TRotulo>("edtPromocao");
    // Null until montaSaldos creates it.
    TBotao* lblVerSaldoEstoque = nullptr;
    TBotao* btnF11 = nullptr;
    TBotao* btnLog = nullptr;
};
