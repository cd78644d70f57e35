/*
 * Shows a product's balances in a grid with one column for each active store, broken down by size,
 * colour or lot. The constructor loads the product and the stores, defines the columns from them
 * and runs the first consulta(), which the Grade and Cor buttons repeat with another breakdown.
 * The history and location buttons act on the current cell: its row gives the key through
 * selecionado(), and its column gives the store through checkFil(). m_quebra tells what kind of
 * key the rows hold.
 */
#include "stock/forms/FormRegEstoque_SaldoGradeCor.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Sessao.h"

namespace {

// These follow the order in which defineColunas() adds the columns. The store at index i of
// m_filiais sits in column colPrimeiraFilial + i, that is, 3 + i.
enum Coluna { colCodigo, colDescricao, colTotal, colPrimeiraFilial };

QString nomeComSigla(const FilialAtiva& filial)
{
    return filial.sigla.isEmpty() ? filial.nome : "[" + filial.sigla + "] " + filial.nome;
}

} // namespace

TFormRegEstoque_SaldoGradeCor::TFormRegEstoque_SaldoGradeCor(const TelaSaldoGradeCor& pedido)
    : TFormPadrao("Saldo em Estoque")
    , m_produto(CarregaResumoDoProduto(BancoCentral(), pedido.produto))
    , m_filiais(FiliaisAtivas(BancoCentral()))
{
    edtCodigo->setNum(m_produto.codigo);
    edtNome->setText(m_produto.nome);
    edtUn->setText(m_produto.un);
    defineColunas();
    QWidget* pnlFiliais = Quadro("Filiais", {GradeFil});
    pnlFiliais->setMaximumHeight(190);
    monta({EmLinha({{"Código:", edtCodigo, 8}, {"Descrição:", edtNome}, {"Un.:", edtUn, 6}}), grid, pnlFiliais});
    pnlFiliais->setVisible(MultiLojas());
    SetTamanho(820, MultiLojas() ? 660 : 500);

    if (tConfig::EstGradeCor()) {
        SetTitulo(windowTitle(), "Cada tamanho soma todas as cores, e cada cor todos os tamanhos.");
        botao(
            "btnGrade", "Grade", [this] { consulta(QuebraDoSaldo::Grade); }, Qt::ALT | Qt::Key_G);
        botao(
            "btnCor", "Cor", [this] { consulta(QuebraDoSaldo::Cor); }, Qt::ALT | Qt::Key_C);
    }
    if (pedido.comHistorico && SessaoAtual().modoExecucao == 1)
        botao("btnF5", "Histórico Mov.", [this] {
            btnF5Click();
        })->setToolTip("Exibir Histórico de Movimentação do Item");
    if (tConfig::EstEstoqueDeposito())
        botao("btnF6", "Local", [this] {
            btnF6Click();
        })->setToolTip("Informa a quantidade estocada em local/depósito.");
    botaoFechar();
    // This comes last because it needs the columns in place. Without sizes and colours the
    // breakdown is by lot, and the buttons that change it do not exist.
    consulta(tConfig::EstGradeCor() ? QuebraDoSaldo::Grade : QuebraDoSaldo::Lote);
}

void TFormRegEstoque_SaldoGradeCor::defineColunas()
{
    // A row with key 0 shows an empty code.
    std::vector<tGrade<SaldoPorFilial>::Coluna> colunas{
        {"Cód.", [](const SaldoPorFilial& saldo) { return saldo.chave ? ValorExibido(saldo.chave) : QString(); }, 6},
        {"Descrição", &SaldoPorFilial::descricao},
        {"Total", &SaldoPorFilial::total, 11, decimaisDeQuantidade}};
    for (qsizetype i = 0; i < m_filiais.size(); ++i) {
        const FilialAtiva& filial = m_filiais[i];
        // A store without an abbreviation is headed by its code, as in "Filial 2".
        colunas.push_back({filial.sigla.isEmpty() ? QString("Filial %1").arg(filial.codigo) : filial.sigla,
                           [i](const SaldoPorFilial& saldo) { return saldo.porFilial[i]; }, 11, decimaisDeQuantidade});
    }
    grid->DefineColunas(colunas);
    grid->setSelectionBehavior(QAbstractItemView::SelectItems);
    GradeFil->DefineColunas({{"Código", &FilialAtiva::codigo, 7}, {"Razão Social", nomeComSigla}});
    GradeFil->DefineLinhas(m_filiais);
    GradeFil->setFocusPolicy(Qt::NoFocus);
    GradeFil->setSelectionMode(QAbstractItemView::NoSelection);
    GradeFil->clearSelection();
}

void TFormRegEstoque_SaldoGradeCor::consulta(QuebraDoSaldo quebra)
{
    grid->DefineLinhas(SaldosPorFilial(BancoCentral(), m_produto.codigo, quebra, m_filiais));
    // Set only after the rows are in place, so a query that throws leaves m_quebra describing the
    // rows still shown.
    m_quebra = quebra;
    // A product without lots, in a store without sizes and colours, normally gives a single row
    // with nothing to describe. The description is then hidden, and the cursor starts on the total
    // because its usual column is gone.
    const bool semNomes = !tConfig::EstGradeCor() && !m_produto.lote && grid->quantidade() < 2;
    grid->setColumnHidden(colDescricao, semNomes);
    grid->setCurrentIndex(grid->model()->index(0, semNomes ? colTotal : colDescricao));
    grid->setFocus();
}

const SaldoPorFilial& TFormRegEstoque_SaldoGradeCor::selecionado() const
{
    if (grid->Vazia())
        AbortaComMsg("Registro não selecionado.");
    // The reference is to a row of the grid, so it should not be kept across consulta(), which
    // replaces the rows.
    return *grid->atual();
}

int TFormRegEstoque_SaldoGradeCor::checkFil() const
{
    if (!MultiLojas())
        return CodFilialAtual();
    // Column 4 gives m_filiais[1]. Code, description and total belong to no store and abort, as
    // does a grid without a current cell, whose column is -1.
    const int coluna = grid->currentIndex().column();
    if (coluna < colPrimeiraFilial)
        AbortaComMsg("Favor selecionar uma coluna de filial.");
    return m_filiais[coluna - colPrimeiraFilial].codigo;
}

void TFormRegEstoque_SaldoGradeCor::btnF5Click()
{
    // The row's key goes only into the field of the current breakdown, and the others get 0. With
    // colours shown and key 7, the history opens with lote 0, grade 0 and cor 7.
    const auto chaveSe = [this](QuebraDoSaldo quebra) { return m_quebra == quebra ? selecionado().chave : 0; };
    AbreTela(TelaHistoricoEstoque{.produto = m_produto.codigo,
                                  .filial = checkFil(),
                                  .lote = chaveSe(QuebraDoSaldo::Lote),
                                  .grade = chaveSe(QuebraDoSaldo::Grade),
                                  .cor = chaveSe(QuebraDoSaldo::Cor)});
}

void TFormRegEstoque_SaldoGradeCor::btnF6Click()
{
    const SaldoPorFilial& saldo = selecionado();
    InformaLojaEDeposito(BancoCentral(), m_produto.codigo, m_quebra, saldo, checkFil());
}
