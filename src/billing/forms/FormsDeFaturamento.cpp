/*
 * Builds the two screens that work on several orders at once, one to bill them and one to close
 * them. Each receives sale codes, reads the orders afresh with LePedidosDoLote and drops the ones
 * it cannot work on. Billing runs over all the rows of its grid, and reads them again after the
 * run and before printing. Closing runs only over the orders whose codes are in m_marcadas:
 * procSubProcesso checks and confirms the choice, and processaF7 does the work. Both put the
 * number and the sum of the orders in the question that comes before the run.
 */
#include "billing/forms/FormsDeFaturamento.h"

#include "billing/Faturamento.h"
#include "billing/FechamentoEmLote.h"
#include "core/Campos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "platform/Formatos.h"

#include <span>

namespace {

using Colunas = std::vector<tGrade<PedidoDoLote>::Coluna>;

/// What both grids show of an order, followed by their own columns.
Colunas colunasDoPedido(const Colunas& proprias)
{
    Colunas colunas{{"Número", &PedidoDoLote::numero, 6},
                    {"Emissão", &PedidoDoLote::emissao, 16},
                    {"Natureza", [](const PedidoDoLote& pedido) { return TextoDaNatureza(pedido.tipo); }, 10},
                    {"Cliente", &PedidoDoLote::cliente},
                    {"Valor", &PedidoDoLote::total, 9}};
    colunas.insert(colunas.end(), proprias.begin(), proprias.end());
    return colunas;
}

ValorExibido numeroDaNota(const PedidoDoLote& pedido)
{
    // A zero in nota means that the order has no invoice, and the cell is then left blank instead
    // of showing a number.
    return pedido.nota == 0 ? ValorExibido() : ValorExibido(pedido.numeroNota);
}

QString situacaoDaNota(const PedidoDoLote& pedido)
{
    return TextoDoCodigo("fc_nf", "nfe_sit", pedido.situacaoNota);
}

/// What the question before a run over several orders begins with.
QString quantos(std::span<const PedidoDoLote> pedidos)
{
    Currency total;
    for (const PedidoDoLote& pedido : pedidos)
        total += pedido.total;
    // The plural hangs on the second argument: one order gives "1 pedido" and three give "3
    // pedidos". The text ends in a blank line, because each caller appends its own explanation.
    return QString("%1 pedido%2, no total de R$ %3.\n\n")
        .arg(pedidos.size())
        .arg(pedidos.size() == 1 ? "" : "s", CurrToStr2(total));
}

QWidget* nota(const QString& texto)
{
    auto* rotulo = new TRotulo(texto);
    rotulo->setWordWrap(true);
    DefinePapel(rotulo, "dica");
    return rotulo;
}

} // namespace

TFormAt_PedFaturamento::TFormAt_PedFaturamento(const QList<int>& vendas)
    : TFormRegLancto("Faturamento de Pedidos de Venda", true)
{
    setWindowTitle("Faturamento");
    grid->DefineColunas(colunasDoPedido({{"Nota Fiscal", numeroDaNota, 9}, {"Situação NF-e", situacaoDaNota, 12}}));
    monta(
        {nota(
             "O procedimento irá gerar as faturas (caso haja pagamento em Boleto), também a Nota Fiscal correspondente."),
         grid,
         EmLinha({Quadro("Vias",
                         {EmLinha({{"Boleto:", getViasBoleto, 8},
                                   {"Nota Fiscal:", getViasNF, 8},
                                   {"Outros:", getViasOutros, 8},
                                   {"Carnê:", getViasCarne, 8},
                                   ItemDeTela::folga()})}),
                  Quadro("Preços da Nota Fiscal", {EmLinha({{"Redução:", edtReducao}, ItemDeTela::folga()})})})});
    AcessarEnabled({getViasCarne, RotuloDe(getViasCarne)}, tConfig::EcfEmitirCarne());
    btnF3->setToolTip("Retira o pedido desta lista, sem alterá-lo.");
    // The F7 button gets a new name and label here, while its work is in the override of
    // btnF7Click.
    btnF7->setObjectName("btnFaturarPedidos");
    btnF7->SetRotulo("Faturar");
    btnF7->setToolTip("Vincula os Pedidos a Nota Fiscal e gera as faturas no Contas a Receber.");
    botao(
        "btnImprimirDocs", "Imprimir", [this] { btnImprimirDocsClick(); }, Qt::CTRL | Qt::Key_P);
    SetTamanho(1000, 620);

    QList<PedidoDoLote> pedidos = LePedidosDoLote(BancoCentral(), vendas);
    // The codes come from rows searched earlier, so the test is made on what the database says
    // now. The grid may end up empty; vendasListadas then stops both billing and printing.
    pedidos.removeIf([](const PedidoDoLote& pedido) { return !pedido.faturavel(); });
    grid->DefineLinhas(pedidos);
    atuTotal();
}

// Called by the field initialisers in the header, so it runs after the base is built and before
// the constructor's body. It must not rely on fields declared further down or on anything the body
// sets up.
TAlignEdit* TFormAt_PedFaturamento::criaVias(const QString& nome)
{
    TAlignEdit* vias = cria<TAlignEdit>(nome, {.maximo = 2, .numerico = true});
    vias->SetInteiro(1);
    return vias;
}

QList<int> TFormAt_PedFaturamento::vendasListadas() const
{
    if (grid->Vazia())
        AbortaComMsg("Registro não encontrado.");
    QList<int> vendas;
    for (const PedidoDoLote& pedido : grid->linhas())
        vendas << pedido.codigo;
    return vendas;
}

void TFormAt_PedFaturamento::rele()
{
    // The codes come from the grid, so an order that the operator took out does not return. Unlike
    // the constructor, this does not filter by faturavel: an order stays listed after the run has
    // changed its state, and its documents can be printed.
    grid->DefineLinhas(LePedidosDoLote(BancoCentral(), vendasListadas()));
    atuTotal();
}

void TFormAt_PedFaturamento::atuTotal()
{
    Currency total;
    for (const PedidoDoLote& pedido : grid->linhas())
        total += pedido.total;
    Status(" Total em " + QString::number(grid->quantidade()) + " registro(s): " + CurrToStr2(total));
}

void TFormAt_PedFaturamento::btnF7Click()
{
    // Taken before the question, so an empty grid ends in a message and the operator is not asked
    // to confirm nothing.
    const QList<int> vendas = vendasListadas();
    if (!PerguntaSimNao(
            quantos(grid->linhas())
                + "O procedimento vincula os Pedidos a uma Nota Fiscal e gera as faturas no Contas a Receber.\n"
                  "Obs.: A operação não poderá ser desfeita.\n\nTem certeza de que deseja continuar?",
            vendas.size()))
        return;
    // The index is used as a row of the grid. That holds because vendas was filled in the order of
    // the rows, index 0 being the first, so no row may be moved or removed during the run.
    FaturaPedidos(BancoCentral(), vendas, edtReducao->Valor(), [this](int indice, const PedidoDoLote& pedido) {
        grid->SubstituiLinha(indice, pedido);
        grid->vaiPara(indice);
    });
    rele();
}

void TFormAt_PedFaturamento::btnImprimirDocsClick()
{
    // The orders are read again first, so that the grid shows their present state when the
    // documents are printed.
    rele();
    ImprimeFaturamento(BancoCentral(), vendasListadas(),
                       {.boleto = getViasBoleto->inteiro(),
                        .notaFiscal = getViasNF->inteiro(),
                        .outros = getViasOutros->inteiro(),
                        .carne = getViasCarne->inteiro()});
}

TFormAt_PedFechtoEmLote::TFormAt_PedFechtoEmLote(const QList<int>& vendas)
    : TFormRegLancto("Fechamento de Pedidos de Venda Em Lote", true)
{
    setWindowTitle("Fechamento de Pedidos Em Lote");
    SetNoTransaction();
    // The mark is worked out from m_marcadas whenever the grid asks for the cell, and is not
    // stored in the row. Going by sale code and not by row number, it stays with its order if the
    // rows move.
    const auto marca = [this](const PedidoDoLote& pedido) {
        return QString(m_marcadas.contains(pedido.codigo) ? "Sim" : "");
    };
    grid->DefineColunas(colunasDoPedido(
        {{"N° nota", numeroDaNota, 6}, {"Plano de Venda", &PedidoDoLote::plano, 13}, {"Selecionado", marca, 9}}));
    monta({nota("O procedimento irá fechar os Pedidos de venda selecionados na forma de pagamento informada no Pedido. "
                "Pedidos que não estiverem nas espécies Dinheiro, Carteira ou Boleto e/ou houver mais de uma forma de "
                "pagamento marcada abrirá a tela de fechamento para fechar manualmente."),
           grid});
    botao(
        "btnSelec", "Selecionar", [this] { btnSelecClick(); }, Qt::Key_F5);
    botao(
        "btnSelecTodos", "Selecionar Todos", [this] { btnSelecTodosClick(); }, Qt::Key_F6);
    aoEscolher(grid, [this] { btnSelecClick(); });
    SetTamanho(1000, 620);

    QList<PedidoDoLote> pedidos = LePedidosDoLote(BancoCentral(), vendas);
    // Stricter than the billing screen: an order still open is dropped here, as only billed ones
    // can be closed in a batch.
    pedidos.removeIf([](const PedidoDoLote& pedido) { return pedido.posicao != PosicaoPedido::faturado; });
    grid->DefineLinhas(pedidos);
}

void TFormAt_PedFechtoEmLote::FormShow()
{
    if (grid->Vazia())
        AbortaComMsg("Não Pedidos possíveis para esta função!\nSó os já faturados se fecham em lote.");
}

void TFormAt_PedFechtoEmLote::btnSelecClick()
{
    // QSet::remove tells whether the code was there, which makes this a toggle. For an unmarked
    // order 15 it answers false and 15 is added; the next time it answers true and 15 stays out.
    // With no current row nothing changes.
    if (const PedidoDoLote* pedido = grid->atual(); pedido && !m_marcadas.remove(pedido->codigo))
        m_marcadas << pedido->codigo;
    // The grid does not know that the set has changed, so it has to be told to repaint.
    grid->viewport()->update();
}

void TFormAt_PedFechtoEmLote::btnSelecTodosClick()
{
    // The flag remembers only the last press of this button, not the marks made one by one. After
    // everything was marked and one order unmarked by hand, the next press clears them all.
    m_todas = !m_todas;
    m_marcadas.clear();
    for (const PedidoDoLote& pedido : grid->linhas()) {
        if (m_todas)
            m_marcadas << pedido.codigo;
    }
    grid->viewport()->update();
}

QList<PedidoDoLote> TFormAt_PedFechtoEmLote::marcados() const
{
    QList<PedidoDoLote> pedidos;
    // Going through the grid keeps the order seen on the screen, which a QSet does not have. It
    // also leaves out marks whose orders are no longer listed.
    for (const PedidoDoLote& pedido : grid->linhas()) {
        if (m_marcadas.contains(pedido.codigo))
            pedidos << pedido;
    }
    return pedidos;
}

void TFormAt_PedFechtoEmLote::procSubProcesso()
{
    const QList<PedidoDoLote> pedidos = marcados();
    if (pedidos.isEmpty())
        AbortaComMsg("Selecione pelo menos um pedido da lista.");
    if (!PerguntaSimNao(quantos(pedidos)
                            + "O procedimento fechará os Pedidos e irá gerar as faturas no Contas a Receber.\n"
                              "Obs.: A operação não poderá ser desfeita.\n\nTem certeza de que deseja continuar?",
                        pedidos.size()))
        throw Abortado();
}

void TFormAt_PedFechtoEmLote::processaF7()
{
    FechaPedidosEmLote(BancoCentral(), marcados());
}
