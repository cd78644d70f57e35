/*
 * Builds the tool buttons of the product registration form and handles their clicks, together with
 * the clicks on the photo and on the stock count. montaFerramentas holds a table with one row per
 * tool and turns the offered rows into buttons, whose actions call the handlers below or open a
 * screen directly. Most handlers settle which product is loaded, open a screen for its code and
 * then reload the record if the screen may have changed it. They count on AbortaComMsg not
 * returning: the lines after a refusal use the record or the result as if the test had passed.
 */
#include "products/forms/cadastro/FormRegEstoque.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Sessao.h"
#include "core/forms/Dialogos.h"
#include "core/forms/FormPedeTexto.h"
#include "products/cadastro/PainelDoProduto.h"
#include "products/forms/cadastro/FormRegEstoqueCodbar.h"
#include "products/forms/cadastro/FormsDeTributos.h"
#include "products/forms/cadastro/FormsDeVariacoes.h"
#include "products/forms/consultas/FormEstEstatist.h"
#include "products/forms/precos/TelasDePrecos.h"
#include "products/tributacao/AjusteTributario.h"
#include "stock/PrecoDeVenda.h"
#include "stock/Precos.h"
#include "stock/TelasDeCompras.h"
#include "stock/TelasDeEtiquetas.h"
#include "stock/TelasDeMovimentacao.h"
#include "stock/TelasDeProdutos.h"

#include <QFileDialog>

namespace {

// One row of the tool table. montaFerramentas fills it and unpacks it by position, so a field
// added or moved here needs the same change in the rows and in the structured binding of the loop.
struct Ferramenta {
    const char* nome;
    const char* rotulo;
    QKeyCombination tecla;
    const char* dica;
    TFormPadrao::Acao acao;
    // Rows that leave this out are offered. The value is worked out when the table is built, so a
    // setting changed later does not show until the tools are built again.
    bool oferecida = true;
};

// Rows with a plain key such as F11 need no helper, since a Qt::Key converts to QKeyCombination by
// itself.
constexpr QKeyCombination ctrl(Qt::Key tecla)
{
    return QKeyCombination(Qt::ControlModifier, tecla);
}

} // namespace

QWidget* TFormRegEstoque::montaFerramentas()
{
    // Called at the click and not while the table is built, so each tool gets the product loaded
    // at that moment, or the refusal if there is none.
    const auto produto = [this] { return produtoSelecionado(); };
    // clang-format off
    const Ferramenta ferramentas[] = {
        {"btnF11", "Cód. Barras", Qt::Key_F11, "Códigos de barras e embalagens", [this] { btnF11Click(); }},
        {"btnPesqCodBar", "Pesquisar Barras", ctrl(Qt::Key_F2), "Pesquisar por Código de Barras",
         [this] { btnPesqCodBarClick(); }},
        {"btnCtrlQ", "Central de Custos", ctrl(Qt::Key_Q), "Ctrl+Q - Central de Custos", [this] { btnCtrlQClick(); }},
        {"btnPrecosPorFil", "Preços da Filial", ctrl(Qt::Key_L), "Alterar a composição de Custos/Preços da Filial",
         [this] { btnPrecosPorFilClick(); }, tConfig::CompraCustoPorFilial()},
        {"btnPromocao", "Promoção", ctrl(Qt::Key_R), "Promoção do Item", [this] { btnPromocaoClick(); }},
        {"btnTabpreco", "Tabela de Preço", tConfig::ModoAtacado() ? ctrl(Qt::Key_T) : QKeyCombination(),
         "Preços do item em cada tabela", [this] { btnTabprecoClick(); }, tConfig::AtTabPreco()},
        {"btnPrecoDif", "Preço por Quant.", ctrl(Qt::Key_U), "Preço Diferenciado Por Quantidade",
         [this] { btnPrecoDifClick(); }, VendePorQuantidade()},
        {"btnComissaPorDesc", "Comissões", ctrl(Qt::Key_M), "Gerenciar comissão por Margem de Desconto.",
         [=] { AbreTela(TelaComissaoPorDesconto{produto()}); }, ConfigLigada("Est_ComissaoPorDesc")},
        {"btnEstsit", "Situações", ctrl(Qt::Key_S), "Ctrl+S - Situações.", [this] { btnEstsitClick(); },
         ConfigLigada("Est_SitVnd")},
        {"btnGradeCor", "Grade/Cor", ctrl(Qt::Key_G), "Atribuição de Grade/Cor",
         [this] { exibirConfGradeCor(codigoAtual()); }, tConfig::EstGradeCor()},
        {"btnIndiceTecProd", "Kit (ITP)", ctrl(Qt::Key_I), "Tabela do Índice Técnico de Produção",
         [=] { TFormRegEstoqueITP(produto()).exibe(); }},
        {"btnComposicao", "Composição", ctrl(Qt::Key_O), "Matérias-primas do produto", [this] { btnComposicaoClick(); }},
        {"btnFigFiscal", "Ajuste Tributário", ctrl(Qt::Key_F), "Ajuste Tributário Fiscal", [this] { btnFigFiscalClick(); },
         tConfig::TipoIntegracaoFiscal() != 0},
        {"btnNfe", "Tributos da Nota", ctrl(Qt::Key_N), "Configuração dos Tributos para Nota Fiscal",
         [=] { TFormRegEstoqueConfTributoNF(produto()).exibe(); }},
        {"ToolButton1", "ICMS por Estado", ctrl(Qt::Key_J), "Alíq. ICMS, FCP e MVA por Estado.",
         [=] { TFormEstInterEstadualUF(produto()).exibe(); }},
        {"btnEstCfop", "CFOP de Atacado", ctrl(Qt::Key_K), "CFOPs de Pedido em Atacado",
         [=] { TFormRegEst_CfopAtacado(produto()).exibe(); }, tConfig::ModoAtacado()},
        {"btnEstatist", "Estatística", ctrl(Qt::Key_E), "Ctrl+E - Estatística do Item",
         [=] { TFormEstEstatist(produto()).exibe(); }},
        {"btnHistoricoCusto", "Histórico de Custo", ctrl(Qt::Key_H), "O que o item custou em cada compra",
         [this] { btnHistoricoCustoClick(false); }},
        {"btnUltimoCustoFil", "Custo por Filial", ctrl(Qt::Key_Y), "Último Custo Por Filial",
         [this] { btnHistoricoCustoClick(true); }, MultiLojas()},
        {"BtnEtiq", "Etiqueta", Qt::Key_F8, "Emissão de Etiqueta", [this] {
             // Passes its own refusal text; the other tools that ask for the selected product here
             // use the default one.
             AbreTela(TelaEtiquetaDoProduto{produtoSelecionado("Registro não selecionado para emissão de Etiqueta.")}); }},
        {"btnDuplicaEst", "Copiar Produto", ctrl(Qt::Key_D), "Copiar Cadastro de Produto", [this] { btnDuplicaEstClick(); }},
        {"ExportarProdutosdeLojaVirtual1", "Exportar Loja Virtual", ctrl(Qt::Key_W), "Exportar Produtos de Loja Virtual",
         [this] { ExportarProdutosdeLojaVirtual1Click(); }},
    };
    // clang-format on

    QGroupBox* quadro = Quadro("", {});
    quadro->layout()->setContentsMargins(4, 4, 4, 4);
    quadro->layout()->setSpacing(0);
    quadro->layout()->setAlignment(Qt::AlignTop);
    for (const auto& [nome, rotulo, tecla, dica, acao, oferecida] : ferramentas) {
        // A tool that is not offered gets neither a button nor that button's key. Outside
        // ModoAtacado, for example, btnEstCfop is never created.
        if (!oferecida)
            continue;
        TBotao* botao = criaBotao(nome, rotulo, acao, tecla);
        botao->setToolTip(dica);
        DefinePapel(botao, "ferramenta");
        quadro->layout()->addWidget(botao);
        // btnF11 goes to its own member and btnEstatist to neither place, so whatever is done to
        // m_ferramentas as a group leaves these two alone.
        if (botao->objectName() == "btnF11")
            btnF11 = botao;
        else if (botao->objectName() != "btnEstatist")
            m_ferramentas << botao;
    }
    // These two answer their keys even when their buttons do not, to say why.
    aoTeclar(Qt::Key_F11, [this] { btnF11Click(); });
    // Bound even when Est_SitVnd is off and the button was skipped above; btnEstsitClick then
    // gives the refusal. During editing the key does nothing.
    aoTeclar(ctrl(Qt::Key_S), [this] {
        if (!editando())
            btnEstsitClick();
    });
    return quadro;
}

// Gives the loaded product's code or aborts with the given text. As the abort comes while a caller
// is still building the argument of its screen, the screen does not open without a product.
int TFormRegEstoque::produtoSelecionado(const QString& recusa) const
{
    if (!registro())
        AbortaComMsg(recusa);
    return codigoAtual();
}

void TFormRegEstoque::btnF11Click()
{
    // A product still being included is refused with directions, while having no record at all
    // simply does nothing.
    if (modo() == ModoDoCadastro::Inclusao)
        AbortaComMsg("Função indisponível no modo inserção.\nSalve o produto antes (F7). Se outra inclusão começar, "
                     "cancele-a (F6) e tecle F11.");
    // The form receives the sum of the two quantities as they stand on the screen: 3 in edtQtl and
    // 7 in edtQtd arrive as 10.
    if (registro())
        TFormRegEstoqueCodbar({codigoAtual(), edtQtl->Valor() + edtQtd->Valor()}).exibe();
}

void TFormRegEstoque::btnPesqCodBarClick()
{
    // A cancelled prompt and a text of blanks both end up empty here, so they share one refusal.
    const QString padrao = PedeTexto("Informe o Cód. de Barras:").value_or("").trimmed();
    if (padrao.isEmpty())
        AbortaComMsg("Código de Barras não informado ou inválido.");
    const StatusEmCurso status("Aguarde, processando...");
    const QList<int> achados = ProdutosPorCodBarras(BancoCentral(), padrao);
    if (achados.isEmpty())
        AbortaComMsg("Registro não encontrado.");
    // Several matches narrow the form to their codes, and a single match puts an empty filter in
    // place of one left by an earlier search. If 12 and 40 are found, both stay within reach and
    // the first is shown; a later search that finds only 7 lifts the restriction. It is set before
    // localiza so that the old filter cannot leave out the new product.
    SetFiltro(achados.size() > 1 ? Sql("codigo = ANY($1)", {achados}) : Sql());
    localiza(achados.first());
    if (achados.size() > 1)
        Status(QString("%1 produtos encontrados: PgUp e PgDn passam só por eles, até a próxima pesquisa.")
                   .arg(achados.size()));
}

void TFormRegEstoque::exibirConfGradeCor(int produto)
{
    // With the feature off this returns without a word, unlike the two refusals that follow.
    if (!tConfig::EstGradeCor())
        return;
    if (!UsuarioTemAcesso("nOutAtribGradeCor"))
        AbortaComMsg("Acesso não permitido.");
    // The button passes codigoAtual() without looking at the record first, so the code is checked
    // here.
    if (produto <= 0)
        AbortaComMsg(
            "Não é possível exibir as configurações de Grade/Cor do item.\nRegistro não selecionado ou inválido.");
    TFormRegEstoqueConfGradeCor(produto).exibe();
}

void TFormRegEstoque::btnEstsitClick()
{
    // Tested again although the button depends on the same setting, because Ctrl+S gets here
    // without the button.
    if (!ConfigLigada("Est_SitVnd"))
        AbortaComMsg("Função não configurada - módulo indisponível.");
    if (registro())
        TFormRegEstoqueSituacoes(codigoAtual()).exibe();
}

void TFormRegEstoque::btnFigFiscalClick()
{
    if (!registro())
        return;
    tCtrlFiguraFiscal provedor;
    // The query calls this function back with the classifications it found. It returns the chosen
    // one, or nullopt when the selection form is not confirmed.
    ConsultaTributacaoDoProduto(BancoCentral(), provedor, codigoAtual(), [](const auto& figuras) {
        TFormRegEstoque_TributacaoSelect escolha(figuras);
        return escolha.exibe() ? std::optional(escolha.escolhido()) : std::nullopt;
    });
    // Runs after the query whether or not a classification was chosen.
    btnRefreshClick();
}

/// Answers whether the pricing was confirmed.
bool TFormRegEstoque::btnCtrlQClick()
{
    // The record is reloaded only after a confirmation, so on true the fields already show the
    // stored prices. btnPrecosPorFilClick relies on that to compare the old price with the new
    // one.
    if (!registro() || !AbreTela(TelaPrecificacaoItem{.produto = codigoAtual()}))
        return false;
    btnRefreshClick();
    return true;
}

void TFormRegEstoque::btnPrecosPorFilClick()
{
    // Must be read before btnCtrlQClick, whose refresh writes over the field. With 10.00 before
    // and after, the quantity prices are updated below; going from 10.00 to 12.00 skips that step,
    // and acompanhaNovoPreco runs in both cases.
    const Currency anterior = edtVenda->Valor();
    if (!btnCtrlQClick())
        return;
    // A changed price has taken them along already; an unchanged one may differ from the store that set them last.
    if (edtVenda->Valor() == anterior && VendePorQuantidade())
        est_AtualizaPrecoPorQuant(BancoCentral(), codigoAtual(), anterior);
    acompanhaNovoPreco();
}

void TFormRegEstoque::btnTabprecoClick()
{
    AbreTela(TelaPrecosPorTabela{produtoSelecionado()});
    // Runs whatever the screen answered, and updates only this part of the form instead of
    // reloading the record.
    exibeSaldoEPromocao();
}

void TFormRegEstoque::btnPrecoDifClick()
{
    AbreTela(TelaPrecosPorQuantidade{.produto = produtoSelecionado(), .promocaoAtiva = PromocaoAtiva});
}

void TFormRegEstoque::btnPromocaoClick()
{
    // Only a confirmed promotion reloads the record.
    if (AbreTela(TelaPromocaoItem{produtoSelecionado()}))
        btnRefreshClick();
}

void TFormRegEstoque::btnComposicaoClick()
{
    // Shows a message and returns, where most handlers abort.
    if (!registro())
        return Alo("Selecione um produto de composição");
    AbreTela(TelaComposicao{codigoAtual()});
    btnRefreshClick();
}

void TFormRegEstoque::btnAvulsoClick()
{
    AbreTela(TelaBalanco{produtoSelecionado("Selecione um produto para balanço.")});
    btnRefreshClick();
}

// Serves two buttons: btnHistoricoCusto passes false and btnUltimoCustoFil passes true.
void TFormRegEstoque::btnHistoricoCustoClick(bool porFilial)
{
    // Both rights are needed, and they are tested before the product, so a user without them gets
    // the access message even with nothing selected.
    if (!UsuarioTemAcesso("MCOM") || !UsuarioTemAcesso("MCOMHISTCUSTO"))
        AbortaComMsg("Acesso indisponível.");
    AbreTela(TelaHistoricoCustos{.produto = produtoSelecionado(), .porFilial = porFilial});
}

void TFormRegEstoque::btnDuplicaEstClick()
{
    // Called only for its check; the code it returns is not used. It makes the dereference of
    // registro() on the next line valid.
    produtoSelecionado("Selecione um produto no estoque");
    // A copy and not a reference, because everything below still reads the source after mF5Click
    // has moved the form on to the new product.
    const Linha origem = *registro();
    if (!PerguntaDefNao("Deseja copiar produto: " + origem["nome"].texto()))
        return;
    mF5Click();

    for (QWidget* controle : edits()) {
        static const QStringList copiadas{"subgrupo",     "fornec",  "un",       "quantm",  "custo",  "lucro",
                                          "venda",        "codncm",  "origem",   "piscof",  "fatorc", "codcest",
                                          "natrecpiscof", "balanca", "aliquota", "ultvenda"};
        // The column is the control's name without its first three letters, in lower case:
        // edtCodNcm becomes codncm, which is in the list, while edtNomeSub becomes nomesub and is
        // passed over. Renaming a control therefore stops it from being copied.
        const QString coluna = controle->objectName().mid(3).toLower();
        // A null column leaves the control as the new record has it.
        if (copiadas.contains(coluna) && !origem[coluna].nulo())
            PreencheControle(controle, origem[coluna], origem.tipo(coluna));
    }
    edtNome->setText(origem["nome"].texto() + "(COPIADO)");
    // Comes after the loop, which brings over the source's code.
    NcmCopiado = edtCodNcm->texto();
    propoePeloNcm(); // The source's own classification comes after it.
    // The loop copied codes only; these searches fill in the names and rates that go with them.
    PreencheBusca(Dados::tSubgrupo, {{"codigo", edtSubgrupo}, {"nome", edtNomeSub}});
    PreencheBusca(Dados::tPessoa,
                  {{"codigo", findChild<QWidget*>("edtFornec")}, {"nome", findChild<QWidget*>("edtFornecNome")}});
    PreencheBusca(Dados::tAliquota, destinosDaAliquota());
    PreencheBusca(Dados::tPisCof, destinosDoPisCof());
    exibeClassificacao(origem);
    exibeNatureza();
    aplicaRegraDoCusto();
    edtCustoExit();
    // The loop may have changed edtBalanca, and this field may be used only while that box is
    // checked.
    edtFlag_ComparaPeso->setEnabled(edtBalanca->isChecked());
    FocusPrin();
}

void TFormRegEstoque::ExportarProdutosdeLojaVirtual1Click()
{
    QFileDialog dialogo(this, "Selecione o diretório");
    dialogo.setFileMode(QFileDialog::Directory);
    dialogo.setOption(QFileDialog::ShowDirsOnly);
    // An empty path means that no folder was chosen, and the click ends without exporting.
    if (const QString pasta = EscolheArquivo(dialogo); !pasta.isEmpty())
        Status("Arquivo gravado: " + ExportaProdutosDaLojaVirtual(BancoCentral(), pasta));
}

void TFormRegEstoque::imgFotoClick()
{
    if (!editando())
        AbortaComMsg("Para selecionar uma imagem o registro precisa estar em inserção ou edição.");
    const QString arquivo = SelectArq("Imagem", extensoesDeFoto);
    if (arquivo.isEmpty())
        return;
    // Does not rely on the dialog's own filter. Only the part after the last dot counts, in either
    // case, so foto.v2.JPG passes.
    if (!extensoesDeFoto.contains(QFileInfo(arquivo).suffix(), Qt::CaseInsensitive))
        AbortaComMsg("A foto deve ser um arquivo jpg, jpeg ou ico.");
    // The path is only remembered and the picture shown; nothing is stored at this point.
    m_fotoEscolhida = arquivo;
    imgFoto->CarregaArquivo(arquivo);
}
