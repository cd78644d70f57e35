/*
 * Lets the buyer set the sale prices of what one purchase brought. The grid's rows hold the
 * decisions: each action takes a copy of a row, changes it and puts it back, and the prices chosen
 * here go to PrecificaCompra only in processaF7. Since other windows can change the same product
 * meanwhile, AtuLinha reads the row again around them and keeps the buyer's choice only while
 * price and cost are the same. m_mudouEmOutraTela remembers price changes made in those windows,
 * for the closing message.
 */
#include "purchasing/forms/FormCompraPrecificacao.h"

#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/PrecoUnitario.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "products/forms/precos/TelasDePrecos.h"
#include "products/precos/PrecificacaoDoItem.h"
#include "stock/Estoque.h"
#include "stock/Precos.h"

namespace {

using Produto = ProdutoAPrecificar;

// The lambda outlives this call inside the grid, so it captures field and decimals by value. The
// width grows with the decimals: 7 for two, 9 for four.
tGrade<Produto>::Coluna colunaPercentual(const QString& titulo, Currency Produto::*campo, int decimais)
{
    return {titulo, [=](const Produto& produto) { return QString(CurrToStr2(produto.*campo, decimais) + "%"); },
            5 + decimais};
}

/// Whether prices go down too, as a suggestion would have it that does not know why they were raised.
bool confirmaReducoes(const std::vector<Produto>& menores)
{
    // With nothing to lower there is nothing to ask, and the answer makes no difference to
    // AplicaSugestoes.
    if (menores.empty())
        return true;
    const Produto& exemplo = menores.front();
    // Name and prices go into one arg() call, which replaces its markers in a single pass: a
    // product name that contains "%4" is shown as it is and does not swallow the price.
    return PerguntaDefNao(QString("A sugestão é menor que o preço atual em %1 produto(s), como:\n   %2.%3, de %4 por "
                                  "%5\n\nDeseja baixar também estes preços?")
                              .arg(menores.size())
                              .arg(exemplo.codigo)
                              .arg(exemplo.nome, CurrToStr2(exemplo.venda), CurrToStr2(exemplo.sugestao)));
}

/// Whether the product's similar ones, if it has any, get its price too.
bool confirmaSimilares(int produto, Currency preco)
{
    const int similares = est_ContaSimilares(BancoCentral(), produto);
    return similares > 0
        && PerguntaSimNao("O item selecionado possui " + QString::number(similares)
                              + " produtos similares. \n"
                                " Gostaria de marcar para alterar seus preços ao finalizar?!\n"
                                "Todos passarão a custar R$ "
                              + CurrToStr2(preco) + ".",
                          similares + 1);
}

} // namespace

TEditNotaExt::TEditNotaExt()
    : TEditMascara(QString("aa-999999999"))
{
    SetLargura(13);
}

void TEditNotaExt::valida()
{
    // Skips the two characters and the hyphen before the number. "55-12345" gives "12345", which
    // is filled to nine digits and becomes "55-000012345"; without a number the text stays as
    // typed.
    const QString numero = texto().mid(3);
    if (numero.isEmpty())
        return;
    if (!SoTemDigitos(numero))
        AbortaComMsg("Informação inválida.\nPor favor, corrija.");
    setText(texto().left(3) + lStr(9, numero, u'0'));
}

void EditaProdutoDaCompra(int produto)
{
    if (!PermiteCadastroEstoque())
        AbortaComMsg("Função indisponível neste momento.\nFavor contactar o Administrador do Sistema para liberação.");
    AbreTela(TelaCadastroProduto{.codigo = produto});
}

TFormCompraPrecificacao::TFormCompraPrecificacao(int compra)
    : TFormRegLancto("Precificação de Itens", true)
    , m_compra(CarregaCompraAPrecificar(BancoCentral(), compra))
{
    monta({
        EmLinha({{"Compra:", edtCodigo, 8}, {"Nota:", edtNota}, {"Fornecedor:", edtFornec}, {"Valor:", edtValor, 13}}),
        grid,
        boxArq,
    });
    SetTitulo(windowTitle(), "Com \"Seu Preço\" 0,00, o preço de venda não muda.");
    SetTamanho(1580, 620);
    edtCodigo->setText(QString::number(compra));
    edtNota->setText(m_compra.refcia);
    // This masked edit only displays the document here, so neither the Tab key nor a click gives
    // it the focus.
    edtNota->setReadOnly(true);
    edtNota->setFocusPolicy(Qt::NoFocus);
    edtFornec->setText(m_compra.fornecedor);
    edtValor->setText(CurrToStr2(m_compra.valor));
    grid->DefineColunas({
        {"Código", &Produto::codigo, 6},
        {"Descrição", &Produto::nome, 32},
        {"Qt.Entrada", &Produto::qtEntrada, 8, decimaisDeQuantidade},
        {"Custo Ant.", &Produto::custoAnt, 8, decimaisDeUnitario},
        {"Custo Atual", &Produto::custo, 9, decimaisDeUnitario},
        {"Venda", &Produto::venda, 7},
        {"Sugestão", &Produto::sugestao, 7},
        {"Seu Preço", &Produto::seuPreco, 8},
        {"Precif. Similar", [](const Produto& produto) { return QString(produto.similar ? "Sim" : ""); }, 11},
        colunaPercentual("Lucro", &Produto::lucro, 2),
        colunaPercentual("Mrg.Custo", &Produto::mrgCusto, 4),
        colunaPercentual("Mrg.Venda", &Produto::mrgVenda, 4),
        {"Situação", [](const Produto& produto) { return QString(produto.ativo ? "Ativo" : "Inativo"); }, 7},
        {"Icms Deson.", &Produto::icmsDeson, 10},
    });
    aoEscolher(grid, [this] { marcaSimilar(); });

    btnF3->hide();
    botao("btnF4", "Editar", [this] {
        // selecionado() aborts on an empty grid before the registry opens. The price is compared
        // with the one read again afterwards, and |= keeps an earlier change: 10.00 to 12.00 sets
        // the flag, and a later visit that changes nothing does not clear it.
        const Currency antes = selecionado().venda;
        EditaProdutoDaCompra(selecionado().codigo);
        m_mudouEmOutraTela |= AtuLinha().venda != antes;
    });
    botao("btnF6", "Precificar", [this] { btnF6Click(); });
    botao(
        "btnAplicSugestao", "Aplicar Sugestão", [this] { btnAplicSugestaoClick(); }, Qt::Key_F8)
        ->setToolTip("Aplica as sugestões nos itens.");
    botao("btnPrint", "Imprimir", [this] { ImprimeItensParaPrecificar(m_compra, grid->linhas()); });
    botao("btnCtrlT", "Tabela de Preço", [this] {
        const int produto = selecionado().codigo;
        // A change in the price tables is recognised by dtUltVnd, read from the database before
        // and after the window, and not by the price in the row.
        const auto mudanca = [&] { return CarregaEstoque(BancoCentral(), produto).dtUltVnd; };
        const QDateTime antes = mudanca();
        AbreTela(TelaPrecosPorTabela{produto});
        m_mudouEmOutraTela |= mudanca() != antes;
    })->setVisible(tConfig::AtTabPreco());
    // The request box and the price table button exclude each other: AtTabPreco() shows one and
    // hides the other.
    boxArq->setVisible(!tConfig::AtTabPreco());
}

void TFormCompraPrecificacao::FormShow()
{
    grid->DefineLinhas(ProdutosAPrecificar(BancoCentral(), m_compra.codigo));
    Foca(grid);
}

bool TFormCompraPrecificacao::FormCloseQuery()
{
    return !temPreco()
        || PerguntaDefNao("Os preços definidos nesta tela ainda não foram gravados.\nDeseja sair sem gravá-los?");
}

bool TFormCompraPrecificacao::temPreco() const
{
    // A price of 0 leaves the product's price alone, so only a positive one counts as a decision
    // that would be lost on leaving.
    return std::ranges::any_of(grid->linhas(), [](const Produto& produto) { return produto.seuPreco > 0; });
}

Produto TFormCompraPrecificacao::selecionado() const
{
    // Callers rely on this check to stop them when no row exists. They get a copy, which stays
    // valid after SubstituiLinha replaces the row.
    if (grid->Vazia())
        AbortaComMsg("Registro não selecionado.");
    return *grid->atual();
}

Produto TFormCompraPrecificacao::AtuLinha()
{
    const Produto anterior = selecionado();
    // Asks for this product alone; front() requires that it still belongs to the purchase.
    Produto produto = ProdutosAPrecificar(BancoCentral(), m_compra.codigo, anterior.codigo).front();
    // What was chosen for another price or cost says nothing of these.
    if (produto.venda == anterior.venda && produto.custo == anterior.custo) {
        // With 12.00 chosen at a cost of 6.00, a cost that now reads 6.50 drops the 12.00 and both
        // marks, and the buyer has to decide again.
        produto.seuPreco = anterior.seuPreco;
        produto.escolhido = anterior.escolhido;
        produto.similar = anterior.similar;
    }
    grid->SubstituiLinha(grid->indiceAtual(), produto);
    return produto;
}

void TFormCompraPrecificacao::marcaSimilar()
{
    Produto produto = selecionado();
    // A second choice of the row only takes the mark off; its price and `escolhido` stay.
    if (produto.similar) {
        produto.similar = false;
    } else if (est_ContaSimilares(BancoCentral(), produto.codigo) > 0) {
        // The suggestion stands in only when no price was set and the product has a margin. With a
        // suggestion of 13.00 and no price, 13.00 is proposed; a price of 12.00 stays 12.00; with
        // neither price nor margin the result is 0 and the action aborts.
        const Currency preco = produto.seuPreco == 0 && produto.lucro > 0 ? produto.sugestao : produto.seuPreco;
        if (preco == 0)
            AbortaComMsg("Defina antes o preço deste produto com F6.");
        if (!confirmaSimilares(produto.codigo, preco))
            return;
        // The price that the question named: no suggestion replaces it.
        produto.seuPreco = preco;
        produto.escolhido = produto.similar = true;
    }
    grid->SubstituiLinha(grid->indiceAtual(), produto);
}

void TFormCompraPrecificacao::btnF6Click()
{
    const Produto antes = AtuLinha();
    const auto venda =
        AbreTela(TelaPrecificacaoItem{.produto = antes.codigo, .naoSalvarVenda = true, .venda = antes.seuPreco});
    if (!venda)
        return;
    // Read once more because the window may have been open for long. Cancelling returns above and
    // leaves the row as the first AtuLinha() made it.
    Produto produto = AtuLinha();
    // That window too may have stood open. It changes no price, and the cost only for who may: what else has changed is
    // left for F7 to find.
    produto.venda = antes.venda;
    // For a user who may not change costs, a cost that went from 6.00 to 6.50 meanwhile is put
    // back to 6.00. A former cost of 0 is not restored, so a newly found one stays.
    if (antes.custo > 0 && !PodeAlterarCusto())
        produto.custo = antes.custo;
    produto.seuPreco = *venda;
    // A price of 0 withdraws the choice, and suggestions may fill the row again. The similar
    // products are then not asked about, and an earlier mark falls too.
    produto.escolhido = *venda > 0;
    produto.similar = produto.escolhido && confirmaSimilares(produto.codigo, produto.seuPreco);
    grid->SubstituiLinha(grid->indiceAtual(), produto);
}

void TFormCompraPrecificacao::btnAplicSugestaoClick()
{
    std::vector<Produto> produtos = grid->linhas();
    // The question about reductions is answered before AplicaSugestoes changes the copy. The loop
    // below writes back by index, so rows must keep their number and order.
    const int semMargem = AplicaSugestoes(produtos, confirmaReducoes(ComSugestaoMenor(produtos)));
    for (int i = 0; i < grid->quantidade(); ++i)
        grid->SubstituiLinha(i, produtos[i]);
    if (semMargem > 0) {
        Alo(QString::number(semMargem)
            + " produto(s) sem margem de lucro ficaram sem preço sugerido.\nCom F6, digite o preço deles. Para definir a "
              "margem, volte a \"Mrg. Lucro\".");
    }
}

void TFormCompraPrecificacao::processaF7()
{
    // All rows go along, even those with price 0, since PrecificaCompra also marks the purchase as
    // priced.
    PrecificaCompra(BancoCentral(), m_compra.codigo, grid->linhas(), boxArq->isChecked());
}

QString TFormCompraPrecificacao::avisoDeFinalizado() const
{
    // A change made only in another window gets the plain message; the note on requests is added
    // only when prices were set here and the box is checked.
    if (temPreco() || m_mudouEmOutraTela)
        return TFormRegLancto::avisoDeFinalizado() + (temPreco() && boxArq->isChecked() ? soSolicitado : QString());
    return "Nenhum preço foi alterado. Para alterá-los depois, use " + Caminho::precificacaoAvulsa + '.';
}
