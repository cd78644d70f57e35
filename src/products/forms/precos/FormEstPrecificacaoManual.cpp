/*
 * Lists products, lets the operator mark some of them, and changes the marked ones in one of three
 * ways: with the parameters typed, with cost and price worked out from the composition, or by
 * copying the commissions of another product. `btnPesquisarClick` fills the grid and locks the
 * search. The marks live in the grid's own rows, from which `selecionados` collects them.
 * `btnOkClick` words the question from what is about to change, and `ProcessarRelat` picks the way
 * by `m_origemDasComissoes` and the kind of search. `Novo` empties the screen and unlocks the
 * search.
 */
#include "products/forms/precos/FormEstPrecificacaoManual.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/PrecoUnitario.h"
#include "core/Telas.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "core/forms/CamposFiscais.h"
#include "core/forms/FormConsulta.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "products/precos/ComissaoPorDesconto.h"
#include "products/precos/PrecificacaoDoItem.h"
#include "stock/Coletor.h"
#include "stock/FiltroDeProdutos.h"
#include "stock/NomesDeProdutos.h"

#include <QAction>
#include <QDesktopServices>
#include <QUrl>

namespace {

// Stands beside a code of 0, which leaves that field of the products as it is.
const QString naoAlterar = " Não Alterar";
const QString semRegistro = "Registro não selecionado.";

/// The items of `cbCesta`.
enum Cesta { Marcar, Desmarcar, Nenhuma };

// Goes through the codes, since the names are fetched for a whole list at once.
QString nomesDe(const QList<ProdutoListado>& produtos)
{
    QList<int> codigos;
    std::ranges::transform(produtos, std::back_inserter(codigos), &ProdutoListado::codigo);
    return est_NomesDeProdutos(BancoCentral(), codigos);
}

// Begins with a blank line because it is added to the end of a message. Without products it is
// empty, so callers can join several of these without testing them.
QString ressalva(const QString& texto, const QList<ProdutoListado>& produtos)
{
    return produtos.isEmpty() ? QString() : "\n\n" + texto + nomesDe(produtos);
}

/// Says how many products kept their price and why, and names the first ones.
QString ressalvaDe(const QList<ProdutoListado>& semPreco)
{
    return ressalva(QString::number(semPreco.size())
                        + " produto(s) sem margem de lucro ou sem custo ficaram com o preço que tinham:",
                    semPreco);
}

// A price of 0.30 raised by 1% would move by 0.003, which is less than a cent, so it stays as it
// was.
QString ressalvaDosCentavos(const QList<ProdutoListado>& semMudanca)
{
    return ressalva(QString::number(semMudanca.size())
                        + " produto(s) ficaram com o preço que tinham, pois o percentual não chega a um centavo:",
                    semMudanca);
}

// Ends with a blank line, unlike the caveats above, because it goes before "Dados OK?" in the
// question. The hash gives the codes as its keys, and goes along whole so that its texts can be
// shown with the names.
QString ressalvaDosAcabados(const QList<ProdutoListado>& produtos)
{
    const QHash<int, QString> maisBaratos = AcabadosMaisBaratos(produtos);
    return maisBaratos.isEmpty()
        ? QString()
        : "Ficarão mais baratos:" + est_NomesDeProdutos(BancoCentral(), maisBaratos.keys(), maisBaratos) + "\n\n";
}

// Compares before anything is written, while the operator can still say no.
QString ressalvaDoReajuste(const QList<ProdutoListado>& produtos, const Reajuste& reajuste)
{
    const QList<ProdutoListado> abaixoDoCusto = QueVenderaoAbaixoDoCusto(produtos, reajuste);
    return abaixoDoCusto.isEmpty() ? QString() : "Serão vendidos abaixo do custo:" + nomesDe(abaixoDoCusto) + "\n\n";
}

// Makes a column's reader out of a field. The pointer to the member is captured by value, so the
// reader can outlive this call.
auto emPercentual(Currency ProdutoListado::*campo)
{
    return [campo](const ProdutoListado& produto) { return CurrToStr2(produto.*campo) + "%"; };
}

} // namespace

TFormEstPrecificacaoManual::TFormEstPrecificacaoManual(int origemDasComissoes)
    : TFormConfRelat2("Precificação Avulsa de Itens", "As operações realizadas neste módulo não poderão ser desfeitas.")
    , m_origemDasComissoes(origemDasComissoes)
{
    setWindowTitle("Módulo para Precificação");
    monta({EmLinha({{"Pesquisar por:", boxOp, 18}, {"Descrição:", edtNome, 40}, btnPesquisar, ItemDeTela::folga()}),
           grid, Panel1});
    SetTamanho(1200, 800);
    fisco_CarregaComboTributo(edtCST);
    edtCST->insertItem(0, "Não Declarar");
    cbCesta->setCurrentIndex(Nenhuma);
    edtComissao->setHidden(!tConfig::EstComissaoItem());
    // The handler isn't connected yet, so it is called once to make the captions agree with the
    // initial choice.
    boxAplicClick();
    ligaSelecao();

    // A description is typed for one kind of search only. Clearing it on a change keeps a hidden
    // text from coming back with the field.
    aoMudar(boxOp, [this] {
        edtNome->clear();
        edtNome->setVisible(busca() == PorDescricao);
    });
    aoTeclar(edtNome, Qt::Key_Return, [this] { btnPesquisarClick(); });
    aoMudar(boxAplic, [this] { boxAplicClick(); });
    for (TEditNum* campo : {edtCusto, edtVenda}) {
        // Read as an amount, "-30" or "30%" would become every product's price.
        aoMudar(campo, [campo] {
            if (campo->Percentual() || !(campo->text().contains(u'-') || campo->text().contains(u'%')))
                return;
            // Zeroed before the message appears, so the wrong amount is already gone while the
            // operator reads it.
            campo->SetValor(0);
            MsgAtencao("Para um percentual, escolha antes \"Percentual sobre o Valor\" em \"Aplicar\".");
        });
    }
    // A request doesn't take the tax fields, so they are hidden. The rate and the PIS/Cofins code
    // share a block with the display of their name, so the parent is hidden to take both.
    aoMudar(boxArquivo, [this] {
        AcessarVisible({edtCST, edtAliq->parentWidget(), edtPisCof->parentWidget(), edtNCM}, !boxArquivo->isChecked());
    });
}

TAlignEdit* TFormEstPrecificacaoManual::criaCodigo(const QString& nome, int digitos)
{
    auto* edit = cria<TAlignEdit>(nome, {.maximo = digitos, .numerico = true, .codigo = true});
    edit->SetLargura(digitos);
    return edit;
}

// Joins a code field to a display that shows what the code stands for, and registers the pair so
// that `Novo` can reset it. The handler keeps a reference to `tabela`, which must therefore
// outlive the form, while the column and the filter are copied.
QWidget* TFormEstPrecificacaoManual::comNome(TAlignEdit* edit, const QString& nome, const TabelaDeDados& tabela,
                                             const QString& coluna, const Sql& filtro)
{
    auto* visor = cria<TVisor>(nome);
    // The column "valor" holds a rate and not a name, so the display gets a percent sign: 18 shows
    // as 18%.
    const bool taxa = coluna == "valor";
    if (taxa)
        DefinePapel(visor, "taxa");
    m_codigos.append({edit, visor});
    aoSair(edit, [=, &tabela] {
        // A 0 skips the search, and a search that ends without a choice has the same effect, so a
        // code that wasn't confirmed isn't applied.
        if (edit->texto() == "0" || !SQL_Browser(tabela, {{"codigo", edit}, {coluna, visor}}, {.filtro = filtro})) {
            edit->setText("0");
            visor->setText(naoAlterar);
        } else if (taxa) {
            visor->setText(visor->text() + u'%');
        }
    });
    return Bloco({EmLinha({edit, visor})});
}

QWidget* TFormEstPrecificacaoManual::quadroDeParametros()
{
    using namespace Dados;
    auto* lblNota = cria<TRotulo>(
        "lblNota", "Os campos abaixo que estiverem vazios ou zerados serão desconsiderados na atualização.");
    DefinePapel(lblNota, "dica");
    // In two pages, so that a small screen has room for the products too.
    auto* abas = new QTabWidget;
    // The height is limited to what the tabs need, which leaves the rest of the window to the
    // grid.
    abas->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Maximum);
    abas->setCornerWidget(lblNota);
    lblNota->setContentsMargins(0, 0, 0, 8);
    AdicionaAba(
        abas, "Parâmetros para Aplicação",
        {EmLinha({{"Aplicar:", boxAplic},
                  {"Valor Custo:", edtCusto, 10},
                  {"Valor Venda:", edtVenda, 10},
                  {"Lucro:", edtLucro, 8},
                  boxRecalcVenda}),
         EmLinha({{"Tributação:", edtCST},
                  {"Cód. Alíquota (0 - Não Alterar):", comNome(edtAliq, "edtAliqValor", tAliquota, "valor")},
                  {"PIS/Cofins (0 - Não Alterar):", comNome(edtPisCof, "edtNomePisCof", Dados::tPisCof, "descricao")},
                  {"NCM:", edtNCM},
                  {"CEST:", edtCodCest},
                  {"Comissão:", edtComissao, 8}})});
    AdicionaAba(
        abas, "Classificação",
        {EmLinha({{"Subgrupo (0 - Não Alterar):", comNome(edtSubgrupo, "edtNomeSubgrupo", tSubgrupo)},
                  {"Similar (0 - Não Alterar):", comNome(edtSimilar, "edtNomeSimilar", tSimilar)},
                  {"Artigo:", comNome(edtArtigo, "edtNomeArtigo", tArtigo)},
                  {"Linha:", comNome(edtLinha, "edtNomeLinha", tLinha)}}),
         EmLinha({{"Coleção:", comNome(edtColecao, "edtNomeColecao", tColecao)},
                  {"Fornecedor:", comNome(edtFornecedor, "edtNomeFornecedor", tPessoa, "nome", FiltroDeFabricantes())},
                  {"Fabricante:", comNome(edtFabricante, "edtNomeFabricante", tPessoa, "nome", FiltroDeFabricantes())},
                  {"Cesta Básica:", cbCesta}})});
    auto* lblTributacao = cria<TRotulo>("lblTributacao", "\"Não Declarar\" não muda a tributação.");
    DefinePapel(lblTributacao, "dica");
    QWidget* quadro = Quadro({}, {abas, EmLinha({boxInativa, boxArquivo, lblTributacao, ItemDeTela::folga()})});
    // The frame isn't made with `cria`, so it gets its object name here.
    quadro->setObjectName("Panel1");
    return quadro;
}

void TFormEstPrecificacaoManual::ligaSelecao()
{
    botao("btnF6", "Selecionar", [this] { btnF6Click(); });
    // The assignment flips the flag and passes on its new value: the first press after a search
    // marks the whole list and the next one clears it.
    botao(
        "btnSelectAll", "Selecionar Todos", [this] { selecionaTodos(m_todosSelecionados = !m_todosSelecionados); },
        Qt::Key_F8);
    aoEscolher(grid, [this] { btnF6Click(); });
    aoSinal(grid->addAction("Selecionar"), &QAction::triggered, [this] { btnF6Click(); });
    aoSinal(grid->addAction("Selecionar Todos"), &QAction::triggered, [this] { selecionaTodos(true); });
    // Qt shows the actions added above as a menu on the right button only under this policy.
    grid->setContextMenuPolicy(Qt::ActionsContextMenu);
    grid->corDaLinha = [](const ProdutoListado& produto) { return produto.selecionado ? Cores::azul : QColor(); };
}

// The columns depend on the kind of search, so this runs again whenever a list is loaded or
// cleared.
void TFormEstPrecificacaoManual::defineColunas()
{
    using P = ProdutoListado;
    const bool acabados = busca() == DeAcabados;
    // The mark comes first, so that it shows on a narrow screen.
    std::vector<tGrade<P>::Coluna> colunas = {
        {"Selec.", [](const P& p) { return QString(p.selecionado ? "Sim" : ""); }, 5},
        {"Código", &P::codigo, 6},
        {"Descrição", &P::nome, 32},
        {"Custo", &P::custo, 7, decimaisDeUnitario}};
    // Finished products show the new cost next to the current one, and further on the new price
    // next to the current price, so that the effect can be judged before it is applied.
    if (acabados)
        colunas.push_back({"Novo Custo", &P::novoCusto, 10, decimaisDeUnitario});
    colunas.insert(colunas.end(), {{"Lucro", emPercentual(&P::lucro), 7}, {"Venda", &P::venda, 7}});
    if (acabados) {
        colunas.push_back({"Novo Preço", &P::novoPreco, 10});
    } else {
        // The tax columns appear only in the other searches, as finished products get cost and
        // price and no parameters.
        colunas.insert(colunas.end(),
                       {{"Tributação", &P::tributacao, 13},
                        {"ICMS", emPercentual(&P::aliqIcms), 6},
                        {"PIS/Cofins", &P::pisCof, 16},
                        {"NCM", &P::ncm, 8},
                        {"CEST", &P::cest, 7}});
        if (tConfig::EstComissaoItem())
            colunas.push_back({"Comissão", emPercentual(&P::comissao), 8});
    }
    colunas.push_back({"Situação", [](const P& p) { return QString(p.ativo ? "Ativo" : "Inativo"); }, 7});
    grid->DefineColunas(colunas);
}

void TFormEstPrecificacaoManual::Novo()
{
    LimparCampos();
    edtCST->setCurrentIndex(0);
    // A code of 0 and its text mean "leave as it is". They are put back after `LimparCampos`,
    // because a blank field wouldn't say so to the operator.
    for (const auto& [edit, visor] : std::as_const(m_codigos)) {
        edit->setText("0");
        visor->setText(naoAlterar);
    }
    // Left as they were, these would change the next products unnoticed.
    for (QCheckBox* opcao : {boxInativa, boxRecalcVenda, boxArquivo})
        opcao->setChecked(false);
    cbCesta->setCurrentIndex(Nenhuma);

    grid->Limpa();
    defineColunas();
    // Copying commissions uses none of the parameters, so the panel is out of sight in that mode.
    Panel1->setHidden(m_origemDasComissoes != 0);
    AcessarEnabled({boxOp, edtNome, btnPesquisar, Panel1}, true);
    Foca(boxOp);
}

bool TFormEstPrecificacaoManual::FormCloseQuery()
{
    // An enabled `boxOp` means that no list is loaded, so there is nothing to lose. With a list on
    // screen, the first request to close just returns to the search.
    if (boxOp->isEnabled())
        return true;
    // The marks of those that get commissions stay once these are written.
    if (m_origemDasComissoes == 0 && !mudancas().isEmpty()
        && !PerguntaDefNao("O reajuste ainda não foi gravado. Deseja descartá-lo?"))
        return false;
    // Leaves the copying of commissions for good. It has to come before `Novo`, which shows or
    // hides the panel by this value.
    m_origemDasComissoes = 0;
    Novo();
    return false;
}

void TFormEstPrecificacaoManual::boxAplicClick()
{
    // Cost and sale switch together, which is why `parametros` can read the mode from the sale
    // field and have it hold for both.
    const bool percentual = boxAplic->currentIndex() == 1;
    edtCusto->SetPercentual(percentual);
    edtVenda->SetPercentual(percentual);
    RotuloDe(edtCusto)->setText(percentual ? "Sobre o Custo:" : "Valor Custo:");
    RotuloDe(edtVenda)->setText(percentual ? "Sobre a Venda:" : "Valor Venda:");
}

QList<ProdutoListado> TFormEstPrecificacaoManual::procura()
{
    if (busca() == PorDescricao) {
        if (edtNome->texto().isEmpty())
            recusa(edtNome, "Favor informar a descrição.");
        return ListaPorDescricao(BancoCentral(), edtNome->texto());
    }
    QList<int> codigos;
    // The operator picks from the finished products or from the active ones, depending on the kind
    // of search, and the codes picked are then read in full.
    for (const Linha& linha :
         EscolheRegistros(Dados::tEstoque, busca() == DeAcabados ? FiltroDeAcabados() : FiltroDeAtivos()))
        codigos << linha["codigo"].inteiro();
    // Stops here when nothing was picked, before the caller has touched the screen.
    if (codigos.isEmpty())
        AbortaComMsg("Solicitação não confirmada.");
    return ListaProdutos(BancoCentral(), codigos);
}

void TFormEstPrecificacaoManual::btnPesquisarClick()
{
    // Comes first because it can abort, and the screen must then stay as it was.
    const QList<ProdutoListado> produtos = procura();
    // The new rows come unmarked, so the next F8 has to mark them.
    m_todosSelecionados = false;
    defineColunas();
    grid->DefineLinhas(produtos);
    Panel1->setEnabled(busca() != DeAcabados);
    // Depends on what the user is allowed to change, and is set again after each search, since the
    // whole panel may have been disabled in between.
    edtCusto->setEnabled(PodeAlterarCusto());
    edtLucro->setEnabled(PodeAlterarMargem());
    for (TEditNum* campo : {edtCusto, edtLucro}) {
        // `parametros` reads disabled fields too, so an amount left in one that the user may not
        // change would still be applied.
        if (!campo->isEnabled())
            campo->SetValor(0);
    }
    // The focus moves before the search fields are disabled, or Qt would choose where it goes.
    Foca(grid);
    AcessarEnabled({boxOp, edtNome, btnPesquisar}, false);
}

void TFormEstPrecificacaoManual::btnF6Click()
{
    if (grid->Vazia())
        AbortaComMsg(semRegistro);
    // Works on a copy and hands it back, so that the grid redraws the row with its new mark and
    // colour.
    ProdutoListado produto = *grid->atual();
    produto.selecionado = !produto.selecionado;
    grid->SubstituiLinha(grid->indiceAtual(), produto);
}

void TFormEstPrecificacaoManual::selecionaTodos(bool selecionar)
{
    // Redefining the rows can lose the current one, so its index is kept and restored at the end.
    const int atual = grid->indiceAtual();
    std::vector<ProdutoListado> produtos = grid->linhas();
    for (ProdutoListado& produto : produtos)
        produto.selecionado = selecionar;
    grid->DefineLinhas(produtos);
    grid->vaiPara(atual);
}

// Turns the screen into the set of changes to apply. Zeros and blanks mean that a field is left
// alone, as the note above the fields tells the operator. The tax situation at index 0, "Não
// Declarar", gives an empty text. The basic basket has three answers: `Marcar` gives true,
// `Desmarcar` gives false, and `Nenhuma` gives no value, which must not be confused with false.
Reajuste TFormEstPrecificacaoManual::parametros() const
{
    const int cesta = cbCesta->currentIndex();
    return {.percentual = edtVenda->Percentual(),
            .custo = edtCusto->Valor(),
            .venda = edtVenda->Valor(),
            .lucro = edtLucro->Valor(),
            .recalculaVenda = boxRecalcVenda->isChecked(),
            .icmsSai = edtCST->currentIndex() > 0 ? fisco_CheckCodTributo(edtCST->currentText()) : QString(),
            .aliquota = edtAliq->inteiro(),
            .pisCof = edtPisCof->inteiro(),
            .ncm = edtNCM->texto(),
            .cest = edtCodCest->texto(),
            .subgrupo = edtSubgrupo->inteiro(),
            .similar = edtSimilar->inteiro(),
            .artigo = edtArtigo->inteiro(),
            .linha = edtLinha->inteiro(),
            .colecao = edtColecao->inteiro(),
            .fornecedor = edtFornecedor->inteiro(),
            .fabricante = edtFabricante->inteiro(),
            .comissao = edtComissao->Valor(),
            .inativa = boxInativa->isChecked(),
            .cestaBasica = cesta == Nenhuma ? std::nullopt : std::optional(cesta == Marcar),
            .comoSolicitacao = boxArquivo->isChecked()};
}

// Aborts when nothing is marked, so a caller that goes on has at least one product. The result is
// a copy and keeps the values listed even after the database changes.
QList<ProdutoListado> TFormEstPrecificacaoManual::selecionados() const
{
    QList<ProdutoListado> produtos;
    std::ranges::copy_if(grid->linhas(), std::back_inserter(produtos), &ProdutoListado::selecionado);
    if (produtos.isEmpty())
        AbortaComMsg("Nenhum registro selecionado!");
    return produtos;
}

// Counts without aborting, for the places where having no mark is a normal answer.
qsizetype TFormEstPrecificacaoManual::quantosSelecionados() const
{
    return std::ranges::count(grid->linhas(), true, &ProdutoListado::selecionado);
}

// Describes what OK would do, and is empty when it would do nothing. The marks are counted first
// and without `selecionados`, because closing the form also asks this and must not be aborted for
// lack of a mark.
QString TFormEstPrecificacaoManual::mudancas() const
{
    if (quantosSelecionados() == 0)
        return {};
    if (m_origemDasComissoes != 0)
        return "comissões do produto " + QString::number(m_origemDasComissoes);
    return busca() == DeAcabados ? "custo e venda pela composição" : DescreveReajuste(parametros()).join(", ");
}

void TFormEstPrecificacaoManual::btnOkClick()
{
    const QString feitas = mudancas();
    // With nothing to describe the plain question is enough, and whatever is missing is reported
    // when the processing starts.
    if (feitas.isEmpty()) {
        setPergunta("Dados OK?");
    } else {
        // A description that isn't empty implies a marked product, so `selecionados` doesn't abort
        // here. Copying commissions changes no price and needs no warning.
        const QString ressalva = m_origemDasComissoes != 0 ? QString()
            : busca() == DeAcabados                        ? ressalvaDosAcabados(selecionados())
                                                           : ressalvaDoReajuste(selecionados(), parametros());
        const auto quantos = quantosSelecionados();
        // Reads, for three products, "3 produtos: " followed by the changes, any warning and the
        // question. The last argument is true just for a single product without a warning; for
        // several, or with a warning, Enter alone isn't enough.
        setPergunta(
            QString("%1 produto%2: %3.\n%4Dados OK?").arg(quantos).arg(quantos == 1 ? "" : "s", feitas, ressalva),
            quantos == 1 && ressalva.isEmpty());
    }
    // The base class asks the question, so the text must be set before this call.
    TFormConfRelat2::btnOkClick();
}

void TFormEstPrecificacaoManual::ProcessarRelat()
{
    if (grid->Vazia())
        AbortaComMsg(semRegistro);
    // Returns before `Novo`, so the list stays and the same marks can be used again.
    if (m_origemDasComissoes != 0)
        return aplicarComissaoPorDesc();
    // Both ways read the grid and the fields, so `Novo` can clear them only after the message is
    // complete.
    const QString ressalva = busca() == DeAcabados ? aplicarAosAcabados() : aplicarParametros();
    Alo("Registros atualizados com sucesso!" + ressalva);
    Novo();
}

QString TFormEstPrecificacaoManual::aplicarParametros()
{
    const Reajuste reajuste = parametros();
    // Checks the tax codes before anything is written, so a wrong one leaves the products
    // untouched.
    ConfereCodigosFiscais(reajuste);
    // The price can't be both typed and worked out from the margin. A price of 0 counts as not
    // typed.
    if (reajuste.recalculaVenda && reajuste.venda != 0) {
        recusa(edtVenda,
               "O preço de venda não pode ser informado se \"Recalcular venda com Custo sobre Lucro\" estiver ativo.");
    }
    // Taken once and used for the update and for both caveats, which therefore compare with the
    // prices as listed and not with those just written.
    const QList<ProdutoListado> produtos = selecionados();
    AplicaReajuste(BancoCentral(), produtos, reajuste);
    // A request is announced first, since the prices then wait for it, and after that come the
    // products that kept their price, by reason.
    return (reajuste.comoSolicitacao ? soSolicitado : QString()) + ressalvaDe(SemVendaPelaMargem(produtos, reajuste))
        + ressalvaDosCentavos(ComPrecoDemaisBaixo(produtos, reajuste));
}

QString TFormEstPrecificacaoManual::aplicarAosAcabados()
{
    const QList<ProdutoListado> produtos = selecionados();
    const ContaDoReajuste conta = ReajustaAcabados(BancoCentral(), produtos);
    // The prices have changed by now, whatever happens to the file.
    Protege([&] {
        const QString arquivo = PastaSistema() + "listaPrecificados.txt";
        // The list is written before it is opened below, by the system's own program for text
        // files where there is one.
        GravaLinhas(arquivo, conta.linhas);
        if (!conta.recusados.isEmpty())
            Alo("Existem produtos que precisam ser revisados.");
        // When the system can't open the file, the program's own text screen shows it, titled with
        // the first line. That needs the list to have at least one.
        if (!QDesktopServices::openUrl(QUrl::fromLocalFile(arquivo)))
            AbreTela(TelaArquivoDeTexto{conta.linhas.first(), arquivo});
    });
    // One finished product can be part of another. If the outer one was worked out with the inner
    // one's old cost, it has to be done a second time, so the search for these runs after the new
    // costs are in place.
    return ressalvaDe(conta.recusados)
        + ressalva("Pesquise e aplique de novo estes, que levam produtos cujo custo só agora mudou:",
                   QueMudaramDeCusto(BancoCentral(), produtos));
}

// Copies the commissions of the source product to the marked ones. Without a mark `selecionados`
// aborts before anything is copied.
void TFormEstPrecificacaoManual::aplicarComissaoPorDesc()
{
    QList<int> codigos;
    for (const ProdutoListado& produto : selecionados())
        codigos << produto.codigo;
    CopiaComissoes(BancoCentral(), m_origemDasComissoes, codigos);
    Alo("Concluído!");
}
