/*
 * Edits what varies within a product: its size and colour combinations, the components of its kit,
 * and its situations with a price each. Each form loads its rows into a grid and keeps a second
 * copy as read. Including, changing and removing touch only the grid. The database is written when
 * the form is confirmed, and the saving function then receives both the rows read and the rows in
 * the grid.
 */
#include "products/forms/cadastro/FormsDeVariacoes.h"

#include "core/Dados.h"
#include "core/forms/FormPedeTexto.h"
#include "platform/Texto.h"
#include "stock/Estoque.h"
#include "stock/Saldos.h"
#include "stock/forms/QuantidadeDoItem.h"

TFormRegEstoqueConfGradeCor::TFormRegEstoqueConfGradeCor(int produto)
    : TFormConfRelat2("Atribuição de Grade/Cor",
                      ComZeros(6, produto) + " - " + CarregaResumoDoProduto(BancoCentral(), produto).nome)
    , m_produto(produto)
{
    using Combinacao = GradeCorDoProduto;
    // The user types the name of the size, and this hidden field carries its code, which is what a
    // row needs.
    edtCodGrade->hide();
    monta({EmLinha({{"Grade:", edtGrade, 14}, {"Cor:", edtCor}, {"", edtNomeCor}, btnIncluir}), grid});
    // The bar code is put together from the product and the row whenever the column needs it, and
    // is not a field of the row. The product is captured by value because the grid keeps the
    // function after the constructor has ended.
    const auto codBarras = [produto](const Combinacao& combinacao) {
        return est_MontaCodBarGradeCor({.codigo = produto, .grade = combinacao.grade, .cor = combinacao.cor});
    };
    grid->DefineColunas({{"Grade", &Combinacao::nomeGrade, 14},
                         {"Cor", &Combinacao::cor, 6},
                         {"Descrição", &Combinacao::nomeCor},
                         {"Cód.Barras", codBarras, 15},
                         {"Ativo", &Combinacao::ativo, 5}});
    // An invalid QColor stands for no special colour, so only inactive rows turn grey.
    grid->corDaLinha = [](const Combinacao& combinacao) { return combinacao.ativo ? QColor() : Cores::cinza; };
    grid->DefineLinhas(m_lidas = CarregaGradesCor(BancoCentral(), produto));

    DefinePapel(edtGrade, "item");
    // Searches by name and gets the code, while the colour below is searched by code and gets the
    // name.
    aoSair(edtGrade, [this] { SQL_Browser(Dados::tTamanho, {{"nome", edtGrade}, {"codigo", edtCodGrade}}); });
    aoSair(edtCor, [this] { SQL_Browser(Dados::tCor, {{"codigo", edtCor}, {"nome", edtNomeCor}}); });
    botao("btnF2", "Cód. Barras", [this] {
        btnF2Click();
    })->setToolTip("F2 - Identificar a Grade/Cor através de Código de Barras");
    botao("btnF3", "Inativar", [this] { btnF3Click(); });
    botao("btnF6", "Semelhança", [this] { btnF6Click(); });
    SetTamanho(780, 540);
    guardaRetrato();
}

// Used for typed and for copied combinations, so both follow the same rule on what counts as a
// repeat.
bool TFormRegEstoqueConfGradeCor::jaLancada(const GradeCorDoProduto& combinacao)
{
    return grid->Localiza([&](const GradeCorDoProduto& lancada) { return lancada.mesmaDe(combinacao); });
}

void TFormRegEstoqueConfGradeCor::btnIncluirClick()
{
    // The searches run when a field is left. Without this, a size just typed might not have its
    // code in edtCodGrade when the row is built.
    validaCampoEmEdicao();
    Foca(edtGrade);
    VerificaEdits({edtGrade, edtCor});
    const GradeCorDoProduto nova{edtCodGrade->inteiro(), edtGrade->texto(), edtCor->inteiro(), edtNomeCor->text()};
    if (jaLancada(nova))
        Alo("Registro já lançado.");
    else
        grid->AdicionaLinha(nova);
    LimparCampos();
}

void TFormRegEstoqueConfGradeCor::btnF2Click()
{
    const std::optional<QString> texto = PedeTexto("Informe o Código de Barras:");
    // Only a cancelled prompt aborts here. An empty text goes on to LeCodBarGradeCor, which also
    // receives the product that the code must be read against.
    if (!texto)
        AbortaComMsg("Abortado pelo usuário.");
    const tEst_CodbarGradeCor lido = LeCodBarGradeCor(m_produto, texto->trimmed());
    edtCodGrade->SetInteiro(lido.grade);
    edtCor->SetInteiro(lido.cor);
    // Here the code is known and the name is missing, so the size is searched in the opposite
    // direction from the one used when its field is left.
    PreencheBusca(Dados::tTamanho, {{"codigo", edtCodGrade}, {"nome", edtGrade}});
    PreencheBusca(Dados::tCor, {{"codigo", edtCor}, {"nome", edtNomeCor}});
    // The combination is only proposed; the user still has to include it.
    Foca(btnIncluir);
}

void TFormRegEstoqueConfGradeCor::btnF3Click()
{
    if (grid->Vazia())
        return;
    // Works on a copy and puts it back in the same position. The button switches the row both
    // ways: pressed twice, it leaves the combination active again. This form marks combinations as
    // inactive and has no command to remove them.
    GradeCorDoProduto combinacao = *grid->atual();
    combinacao.ativo = !combinacao.ativo;
    grid->SubstituiLinha(grid->indiceAtual(), combinacao);
}

void TFormRegEstoqueConfGradeCor::btnF6Click()
{
    const std::optional<Linha> semelhante = EscolheRegistro(Dados::tEstoque);
    if (!semelhante)
        return;
    // Adds only what is missing. If the other product has three combinations and one is already in
    // the grid, two rows come in and the third is skipped without a message.
    for (const GradeCorDoProduto& combinacao : GradesCorParaCopia(BancoCentral(), (*semelhante)["codigo"].inteiro())) {
        if (!jaLancada(combinacao))
            grid->AdicionaLinha(combinacao);
    }
}

void TFormRegEstoqueConfGradeCor::ProcessarRelat()
{
    Foca(edtGrade);
    // The grid goes whole, inactive rows included.
    GravaGradesCor(BancoCentral(), m_produto, m_lidas, grid->linhas());
    conclui();
}

TFormRegEstoqueITP::TFormRegEstoqueITP(int produto)
    : TFormRegLancto("Índice Técnico de Produção", true)
    , m_produto(produto)
{
    SetTitulo(windowTitle(), "A venda não baixa estes componentes do estoque: use a Composição, no cadastro (Ctrl+O).");
    SetSalvarComGridVazio();
    SetNoTransaction();
    monta({EmLinha({{"Produto:", edtCodprod, 9}, {"", edtNomeProd}, {"Un.:", edtUnProd, 5}}),
           Quadro("Componentes de uma unidade",
                  {EmLinha({{"Código:", edtCodigo},
                            {"Descrição:", edtNome},
                            {"Un.:", edtUn, 5},
                            {"Quantidade:", edtQuant, 11},
                            criaBotao("btnPesquisar", "Incluir", [this] { btnPesquisarClick(); })}),
                   grid})});
    grid->DefineColunas({{"Código", &ComponenteDoKit::codProd, 8},
                         {"Descrição", &ComponenteDoKit::nome},
                         {"Un.", &ComponenteDoKit::un, 5},
                         {"Quantidade", &ComponenteDoKit::quant, 11, 3}});
    DefinePapel(edtCodigo, "item");
    aoSair(edtCodigo, [this] { edtCodigoExit(); });
    SetTamanho(800, 560);

    const ResumoDoProduto kit = CarregaResumoDoProduto(BancoCentral(), produto);
    edtCodprod->setNum(produto);
    edtNomeProd->setText(kit.nome);
    edtUnProd->setText(kit.un);
    // The grid and m_lidos start out equal, and processaF7 later hands over both.
    grid->DefineLinhas(m_lidos = CarregaComponentes(BancoCentral(), produto));
    guardaRetrato();
}

void TFormRegEstoqueITP::edtCodigoExit()
{
    // The filter hides the kit itself from the search, so that it cannot become its own component.
    SQL_Browser(Dados::tEstoque, {{"codigo", edtCodigo}, {"nome", edtNome}, {"un", edtUn}},
                {.filtro = Sql("codigo <> $1", {m_produto})});
    // Follows the search because the user may have picked another product there, and the quantity
    // field has to suit the final one.
    AjustaAoProduto(edtQuant, edtCodigo->inteiro());
}

void TFormRegEstoqueITP::btnPesquisarClick()
{
    validaCampoEmEdicao();
    Foca(edtCodigo);
    VerificaEdits({edtCodigo, edtQuant});
    // Must come before AdicionaLinha: it judges the new code against the rows as they stand,
    // before the code is among them.
    ConfereNovoComponente(m_produto, grid->linhas(), edtCodigo->inteiro());
    grid->AdicionaLinha({edtCodigo->inteiro(), edtNome->text().trimmed(), edtUn->text().trimmed(), edtQuant->Valor()});
    limparGets();
}

void TFormRegEstoqueITP::limparGets()
{
    // Names the four fields of the component, because the kit's own code, name and unit on the
    // same form must stay.
    std::ranges::for_each(QWidgetList{edtCodigo, edtNome, edtUn, edtQuant}, LimpaControle);
}

void TFormRegEstoqueITP::processaF7()
{
    // Only saves; unlike the other forms here, it does not call conclui itself.
    GravaComponentes(BancoCentral(), m_produto, m_lidos, grid->linhas());
}

TFormRegEstoqueSituacoes::TFormRegEstoqueSituacoes(int produto)
    : TFormPadrao("Situações de Item")
    , m_produto(produto)
{
    auto* lblLimite = new TRotulo("* Máximo de 4 cadastros de situações.");
    DefinePapel(lblLimite, "dica");
    pnlReg = Quadro("",
                    {EmLinha({{"Descrição:", edtDescricao},
                              {"Venda:", edtPreco, 11},
                              criaBotao("btnIncluirReg", "Salvar", [this] { btnIncluirRegClick(); }),
                              criaBotao(
                                  "btnCancelaReg", "Cancelar", [this] { fecha(); }, Qt::Key_Escape)}),
                     lblLimite});
    monta({EmLinha({{"Produto:", edtNomeProd}, {"Venda:", edtVenda, 11}}), grid, pnlReg});
    // All that is locked while the entry panel is open. The grid is included so that the current
    // row cannot change in the middle of an edit, since btnIncluirRegClick replaces whichever row
    // is current.
    m_comandos = {botao("btnF3", "Apagar", [this] { btnF3Click(); }),
                  botao("btnF4", "Editar", [this] { btnF4Click(); }),
                  botao("btnF5", "Inserir", [this] { GetPreco(Painel::Inclusao); }),
                  botaoPrincipal("btnF7", "Finalizar", [this] { btnF7Click(); }),
                  botaoFechar("btnCancelar", "Cancelar"),
                  grid};
    grid->DefineColunas({{"Descrição Situação", &SituacaoDoProduto::nome}, {"Preço", &SituacaoDoProduto::preco, 12}});
    SetTamanho(700, 480);

    const tEstoque cadastro = CarregaEstoque(BancoCentral(), produto);
    edtNomeProd->setText(cadastro.nome);
    edtVenda->SetValor(cadastro.venda);
    grid->DefineLinhas(m_lidas = CarregaSituacoes(BancoCentral(), produto, cadastro.venda));
    // Comes last because it reads the current row and enables the commands, so the grid and
    // m_comandos must be ready.
    GetPreco(Painel::Fechado);
}

// Switches between browsing the grid and typing in the panel. The fields take the current row in
// every mode, so an inclusion starts from a copy of that row's description and price, or from an
// empty situation if the grid has none.
void TFormRegEstoqueSituacoes::GetPreco(Painel painel)
{
    m_painel = painel;
    const bool aberto = painel != Painel::Fechado;
    const SituacaoDoProduto atual = grid->Vazia() ? SituacaoDoProduto() : *grid->atual();
    edtDescricao->setText(atual.nome);
    edtPreco->SetValor(atual.preco);
    pnlReg->setVisible(aberto);
    AcessarEnabled(m_comandos, !aberto);
    Foca(aberto ? static_cast<QWidget*>(edtDescricao) : grid);
}

void TFormRegEstoqueSituacoes::btnF3Click()
{
    // An empty grid is tested first, so the question is not asked when there is nothing to delete.
    if (!grid->Vazia() && PerguntaSimNao("Confirma exclusão do registro?"))
        grid->ExcluiLinha();
}

void TFormRegEstoqueSituacoes::btnF4Click()
{
    if (grid->Vazia())
        AbortaComMsg("Registro não encontrado.");
    GetPreco(Painel::Edicao);
}

void TFormRegEstoqueSituacoes::btnIncluirRegClick()
{
    Foca(edtDescricao);
    VerificaEdits({edtDescricao});
    const SituacaoDoProduto situacao{edtDescricao->texto(), edtPreco->Valor()};
    // The row being edited must not count as a repeat of itself. When row 1 is edited and keeps
    // its name, the loop skips it, but the same name in row 2 aborts. An inclusion uses -1, which
    // matches no row, so all are compared.
    const int editada = m_painel == Painel::Edicao ? grid->indiceAtual() : -1;
    for (int linha = 0; linha < grid->quantidade(); ++linha) {
        if (linha != editada && grid->linhas()[linha].nome == situacao.nome)
            AbortaComMsg(situacaoRepetida);
    }
    if (m_painel == Painel::Edicao) {
        grid->SubstituiLinha(grid->indiceAtual(), situacao);
        // An edit ends here, before the limit below, as it does not add a row. After an inclusion
        // the panel stays open and blank for the next one.
        return GetPreco(Painel::Fechado);
    }
    // Tested before adding, so a full grid refuses the new row.
    if (grid->quantidade() >= maximoDeSituacoes)
        RecusaSituacaoAMais();
    grid->AdicionaLinha(situacao);
    edtDescricao->clear();
    edtPreco->SetValor(0);
}

void TFormRegEstoqueSituacoes::btnF7Click()
{
    if (!PerguntaSimNao("Dados OK?"))
        return;
    // Also passes the product's sale price as it was loaded at opening.
    GravaSituacoes(BancoCentral(), m_produto, edtVenda->Valor(), m_lidas, grid->linhas());
    conclui();
}

// With the panel open, a request to close shuts only the panel and is refused for the form; a
// second request then goes through. Text typed in the panel is lost, because GetPreco refills the
// fields from the grid.
bool TFormRegEstoqueSituacoes::FormCloseQuery()
{
    if (m_painel == Painel::Fechado)
        return true;
    GetPreco(Painel::Fechado);
    return false;
}
