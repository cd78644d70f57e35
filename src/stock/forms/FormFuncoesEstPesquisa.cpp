/*
 * Runs the product search between an input box, a grid and a panel of details that follows the
 * current row. The rows belong to the caller's PesquisaDeProdutos, and the grid's index is used as
 * an index into it, so the two must change together. New searches and orders go through
 * mudaPesquisa, which ends in exibeResultado or, on an error, in limpaResultado. The filter and
 * the last search are kept outside the form, in MemoriaDaPesquisaAtual, and so are there for the
 * next one.
 */
#include "stock/forms/FormFuncoesEstPesquisa.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Sessao.h"
#include "core/forms/FormConsulta.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "stock/Produtos.h"
#include "stock/forms/FormFuncoesEstPesquisa_Filtro.h"

#include <QApplication>
#include <QHeaderView>
#include <QScreen>

TFormFuncoesEstPesquisa::TFormFuncoesEstPesquisa(const TelaPesquisaProduto& pedido)
    : TFormPadrao(pedido.pesquisa.titulo())
    , m_pesquisa(pedido.pesquisa)
    , m_posicaoInicial(pedido.posicao)
{
    setWindowTitle("Pesquisa");
    montaCorpo();
    montaBotoes();
    montaNavegador();
    ligaGrade();
    edtPesq->setText(pedido.texto);
    btnF6->setVisible(pedido.mostraSelecionar);

    const QSize tela = screen()->availableSize();
    // An available area of 1920 by 1040 gives 1680 by 766; with 1024 by 768 the minimums of 1010
    // and 740 take over.
    SetTamanho(std::max(1010, tela.width() * 7 / 8), std::max(740, tela.height() - tela.width() / 7));
}

void TFormFuncoesEstPesquisa::montaCorpo()
{
    TBotao* btnPesq = criaBotao("btnPesq", "Pesquisar", [this] { btnPesqClick(); });
    QBoxLayout* pnlTop = EmLinha({{"Descrição:", edtPesq}, cbConsultaRapida, btnPesq});
    pnlTop->setAlignment(cbConsultaRapida, Qt::AlignBottom);
    cbConsultaRapida->setChecked(m_pesquisa.consultaRapida);
    DefinePapel(lblDescFiltro, "alerta");
    imgProd->setFixedSize(110, 84);
    edtObsItem->setReadOnly(true);
    edtObsItem->setFocusPolicy(Qt::NoFocus);
    // With its width hint ignored, a long text doesn't widen the whole form.
    edtDescComp->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);

    QWidget* detalhe = Quadro("Detalhamento",
                              {EmLinha({EmColuna({EmLinha({{"Observação:", edtObsItem},
                                                           {"Últ. Compra:", edtDtUltCo, 11},
                                                           {"Últ. Venda:", edtDtUltVe, 11}}),
                                                  edtDescComp}),
                                        imgProd})});
    detalhe->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    monta({pnlTop, lblDescFiltro, dbGrid, detalhe});
    cbConsultaRapida->setVisible(tConfig::AtivaPesqRapidaConsModular());

    aoTeclar(edtPesq, Qt::Key_Return, [this] { btnPesqClick(); });
    aoTeclar(edtPesq, Qt::Key_Down, [this] { dbGrid->setFocus(); });
}

void TFormFuncoesEstPesquisa::montaBotoes()
{
    const auto oferece = [this](const char* nome, const QString& rotulo, const QString& dica, Acao acao) {
        botao(nome, rotulo, std::move(acao))->setToolTip(dica);
    };
    const int modo = SessaoAtual().modoExecucao;
    // Editing and including need both a session that allows them and the permission for the
    // product register.
    if ((modo == 1 || modo == 3 || SessaoAtual().naRetaguarda) && PermiteCadastroEstoque()) {
        oferece("btnF4", "Editar", "F4 - Editar", [this] { editaProduto(); });
        oferece("btnF5", "Incluir", "F5 - Incluir", [this] { incluiProduto(); });
    }
    oferece("btnF8", "Imagem", "F8 - Visualizar Imagem", [this] { exibeImagem(); });
    oferece("btnF9", "Similares", "F9 - Visualizar Similares", [this] { exibeSimilares(); });
    oferece("btnF10", "Observação", "F10 - Exibe a observação do item.", [this] { exibeObservacao(); });
    if (tConfig::DavEmbalagemProdAcab()) {
        oferece("btnF11", "Acabados", "F11 - Selecionar fabricante para itens Acabados.",
                [this] { escolheFabricante(); });
    }
    if (MultiLojas()) {
        oferece("btnCtrlE", "Saldos", "Ctrl+E - Saldo em estoque nas Filiais.", [this] {
            AbreTela(TelaSaldoGradeCor{.produto = linhaAtual()["codigo"].inteiro(), .comHistorico = false});
        });
    }
    oferece("btnCtrlF4", "Filtro", "Ctrl+F4 - Ativa parâmetros para filtro na consulta.", [this] { alteraFiltro(); });
    if (PodeEscolherColunas()) {
        oferece("btnF2", "Campos", "O mesmo que um clique no título de uma coluna.",
                [this] { m_colunas.escolheCampos(); });
        oferece("btnCtrlF2", "Ordenar", "O mesmo que Ctrl e um clique no título da coluna.",
                [this] { escolheOrdem(); });
    }
    btnF6->setToolTip("F6 - Confirma seleção do registro.");
    botaoFechar("btnEsc")->setToolTip("Esc - Encerrar");
}

void TFormFuncoesEstPesquisa::montaNavegador()
{
    const auto oferece = [this](const char* nome, const QString& rotulo, const QString& dica, auto passo) {
        TBotao* seta = criaBotao(nome, rotulo, [grade = dbGrid, passo] { (grade->*passo)(); });
        seta->setToolTip(dica);
        // The focus stays on the grid, where FormKeyDown needs it to turn a typed letter into a
        // new search.
        seta->setFocusPolicy(Qt::NoFocus);
        pnlTitulo->layout()->addWidget(seta);
    };
    oferece("btnFirst", "Primeiro", "Primeiro Registro", &GradeBase::Primeiro);
    oferece("btnPrior", "Anterior", "Registro Anterior", &GradeBase::Anterior);
    oferece("btnNext", "Próximo", "Próximo Registro", &GradeBase::Proximo);
    oferece("btnLast", "Último", "Último Registro", &GradeBase::Ultimo);
}

void TFormFuncoesEstPesquisa::ligaGrade()
{
    aoTeclar(dbGrid, Qt::Key_Home, [this] { dbGrid->Primeiro(); });
    aoTeclar(dbGrid, Qt::Key_End, [this] { dbGrid->Ultimo(); });
    aoMudar(dbGrid, [this] { tQryAfterScroll(); });
    aoSinal(dbGrid, &QAbstractItemView::doubleClicked, [this] { seleciona(); });
    // A single row is taken without asking. Where the form was opened without the button to
    // select, Enter does nothing.
    aoTeclar(dbGrid, Qt::Key_Return, [this] {
        if (btnF6->isVisible() && !dbGrid->Vazia()
            && (dbGrid->quantidade() == 1 || PerguntaSimNao("Confirma seleção?")))
            seleciona();
    });
    aoTeclar(dbGrid, Qt::CTRL | Qt::Key_P, [this] {
        if (btnF6->isVisible() && dbGrid->quantidade() == 1)
            exibeSimilares();
    });
    connect(dbGrid->horizontalHeader(), &QHeaderView::sectionClicked, this,
            [this](int coluna) { Protege([&] { dbGridTitleClick(coluna); }); });
}

// The search may have run before the form opened, so its result is shown at once. The starting
// position may lie beyond the rows there are now, and is then ignored.
void TFormFuncoesEstPesquisa::FormShow()
{
    atuBtnF4();
    exibeResultado();
    if (m_posicaoInicial < dbGrid->quantidade())
        dbGrid->vaiPara(m_posicaoInicial);
}

bool TFormFuncoesEstPesquisa::FormKeyDown(QKeyCombination tecla)
{
    // Key codes up to that one are Latin-1 characters; those of keys such as Esc or the arrows are
    // far above and would not fit in a QChar.
    const QChar letra = tecla.key() <= Qt::Key_ydiaeresis ? QChar(tecla.key()) : QChar();
    const bool comando = tecla.keyboardModifiers() & (Qt::ControlModifier | Qt::AltModifier);
    if (focusWidget() != dbGrid || comando || !(letra.isLetterOrNumber() || letra == u'%'))
        return TFormPadrao::FormKeyDown(tecla);
    // The letter replaces the old text and the focus moves with it, so the keys that follow
    // continue the word in the box.
    Foca(edtPesq);
    edtPesq->setText(letra);
    return true;
}

// With a search open, the first attempt to close only clears it; the next one closes the form.
bool TFormFuncoesEstPesquisa::FormCloseQuery()
{
    if (!m_pesquisa.aberta())
        return true;
    edtPesq->clear();
    limpaResultado();
    return false;
}

// Stops with a message when there is no row, so the actions that start from it need no test of
// their own.
Linha TFormFuncoesEstPesquisa::linhaAtual() const
{
    if (dbGrid->Vazia())
        AbortaComMsg("Registro não selecionado.");
    return m_pesquisa.linha(dbGrid->indiceAtual());
}

void TFormFuncoesEstPesquisa::mudaPesquisa(const Acao& mudanca)
{
    // The column settings are saved while the old result is still there, since exibeResultado then
    // loads those for the new one.
    m_colunas.salvaSeMudou();
    try {
        mudanca();
    } catch (const Erro&) {
        // After a failure the rows in the grid may no longer match the search, so both are emptied
        // before the error goes on to be reported.
        limpaResultado();
        throw;
    }
    exibeResultado();
}

// Columns are loaded after the rows are renewed, and the details are then filled explicitly,
// without waiting for the cursor to move. "Not found" is only said of a search that ran; before
// the first one the status stays blank. The focus goes to the rows or, without any, back to the
// box.
void TFormFuncoesEstPesquisa::exibeResultado()
{
    dbGrid->atualiza();
    m_colunas.Carregar();
    tQryAfterScroll();
    const char* semLinhas = m_pesquisa.aberta() ? "Registro não encontrado." : " ";
    Status(dbGrid->Vazia() ? semLinhas : m_pesquisa.contagem());
    Foca(dbGrid->Vazia() ? static_cast<QWidget*>(edtPesq) : dbGrid);
}

void TFormFuncoesEstPesquisa::limpaResultado()
{
    // The grid is emptied before the search is closed, so no row on screen refers to a closed
    // result. The call to tQryAfterScroll then finds no row and blanks the details.
    dbGrid->Limpa();
    m_pesquisa.fecha();
    tQryAfterScroll();
    Status(" ");
    Foca(edtPesq);
}

void TFormFuncoesEstPesquisa::tQryAfterScroll()
{
    // Without a current row, linhaAtual would stop with a message, so it isn't called and the
    // fields are read from an empty cell instead.
    const auto linha = dbGrid->indiceAtual() < 0 ? std::nullopt : std::optional(linhaAtual());
    const auto campo = [&](const char* coluna) { return linha ? (*linha)[coluna] : Celula(); };
    edtObsItem->setPlainText(campo("obs_item").texto());
    edtDtUltCo->setText(FormataData(campo("dtultco").data()));
    edtDtUltVe->setText(FormataData(campo("dtultve").data()));
    edtDescComp->setText(campo("desccomp").texto().trimmed());
    imgProd->CarregaImagem(campo("codigo").inteiro());
}

// Called when the form opens too, as a filter set in an earlier search may still be active; the
// label warns that rows are being held back.
void TFormFuncoesEstPesquisa::atuBtnF4()
{
    const FiltroDeProdutos& filtro = MemoriaDaPesquisaAtual().filtro;
    lblDescFiltro->setText(filtro.descricao());
    lblDescFiltro->setVisible(filtro.ativo());
}

void TFormFuncoesEstPesquisa::btnPesqClick()
{
    VerificaEdits({{edtPesq, "Descrição"}});
    // Set before the search runs, so that the box counts as it stands now.
    m_pesquisa.consultaRapida = cbConsultaRapida->isChecked();
    mudaPesquisa([this] { m_pesquisa.procura(edtPesq->texto()); });
}

void TFormFuncoesEstPesquisa::seleciona()
{
    // Proposed again, a scanned label would give the next one its size unasked.
    const Linha linha = linhaAtual();
    // Not every result has this column, so its presence is tested before its value is read.
    const bool comTamanho = linha.tem("grade") && linha["grade"].inteiro() > 0;
    MemoriaDaPesquisaAtual().ultima =
        comTamanho ? UltimaPesquisa() : UltimaPesquisa{edtPesq->texto(), dbGrid->indiceAtual()};
    conclui();
}

// A plain click opens the choice of columns and Ctrl with a click sorts; before a search has been
// opened, neither does anything.
void TFormFuncoesEstPesquisa::dbGridTitleClick(int coluna)
{
    if (!PodeEscolherColunas() || !m_pesquisa.aberta())
        return;
    if (QApplication::keyboardModifiers() & Qt::ControlModifier)
        ordenaPor(coluna);
    else
        m_colunas.escolheCampos();
}

void TFormFuncoesEstPesquisa::ordenaPor(int coluna)
{
    mudaPesquisa([this, coluna] { m_pesquisa.ordenaPor(dbGrid->nomeDaColuna(coluna)); });
}

void TFormFuncoesEstPesquisa::escolheOrdem()
{
    if (dbGrid->Vazia())
        return;
    const QList<int> colunas = dbGrid->colunasVisiveis();
    QStringList titulos;
    for (const int coluna : colunas)
        titulos << dbGrid->formatos()[coluna].titulo;
    // The answer is a position among the visible columns, not a column number. With columns 0, 2
    // and 5 visible, the second title gives index 1, which leads back to column 2.
    if (const auto escolha = EscolheOpcao({.titulo = "Ordenar por", .opcoes = titulos}))
        ordenaPor(colunas[escolha->indice]);
}

void TFormFuncoesEstPesquisa::editaProduto()
{
    if (dbGrid->Vazia())
        AbortaComMsg("Registro não encontrado.");
    // The code is kept because the search is run again after the edit, and a changed name may put
    // the product in another row; the cursor is then taken to where it is now.
    const int codigo = linhaAtual()["codigo"].inteiro();
    AbreTela(TelaCadastroProduto{codigo});
    btnPesqClick();
    dbGrid->vaiPara(m_pesquisa.indiceDe(codigo));
}

void TFormFuncoesEstPesquisa::incluiProduto()
{
    // A positive answer is the new product's code. Code 42 is searched for as "000042", which
    // leaves the new product as the search in the box.
    if (const int codigo = AbreTela(TelaCadastroProduto{-1}); codigo > 0) {
        edtPesq->setText(ComZeros(6, codigo));
        btnPesqClick();
    }
}

void TFormFuncoesEstPesquisa::exibeImagem()
{
    const int codigo = linhaAtual()["codigo"].inteiro();
    if (est_PegaArquivoImagem(codigo).isEmpty())
        AbortaComMsg("Não foi encontrado imagem/foto vinculado ao item.");
    TFormRegEstoque_Imagem(codigo).exibe();
}

void TFormFuncoesEstPesquisa::exibeSimilares()
{
    // The current row is read before procuraSimilares replaces the result it comes from.
    mudaPesquisa([this] { m_pesquisa.procuraSimilares(linhaAtual()); });
}

void TFormFuncoesEstPesquisa::exibeObservacao()
{
    const QString obs = linhaAtual()["obs_item"].texto().trimmed();
    if (obs.isEmpty())
        AbortaComMsg("Registro de observação não encontrado.");
    Alo(obs);
}

void TFormFuncoesEstPesquisa::escolheFabricante()
{
    const auto fabricante = MostraConsulta(FabricantesDeAcabados(BancoCentral()), "Consulta", "cliente");
    // Giving up the choice sets 0 and restores the plain label, which is how a manufacturer chosen
    // before is dropped. The rows found under the former choice are cleared in either case.
    m_pesquisa.fabricanteDeAcabados = fabricante ? (*fabricante)["codigo"].inteiro() : 0;
    RotuloDe(edtPesq)->setText(fabricante ? "Descrição (" + (*fabricante)["nome"].texto().trimmed() + "):"
                                          : "Descrição:");
    limpaResultado();
}

void TFormFuncoesEstPesquisa::alteraFiltro()
{
    TFormFuncoesEstPesquisa_Filtro().exibe();
    atuBtnF4();
    // The rows on screen were found under the former filter, so they go, and the operator has to
    // search again.
    limpaResultado();
}
