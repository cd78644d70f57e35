/*
 * Shows what one product cost in each purchase, or its last cost per branch, as the request it was
 * opened with asks. A product given by the caller and a code typed and searched both end in
 * ExibirHistoricoCusto, which loads the sales figures and the cost rows and then disables the code
 * field. FormCloseQuery reads that disabled field as "a search is on show": in a typed search the
 * first close goes back to an empty screen, and the next one leaves.
 */
#include "purchasing/forms/FormCompraHistoricoCusto.h"

#include "core/Dados.h"
#include "core/PrecoUnitario.h"
#include "core/Relatorios.h"
#include "core/Sessao.h"
#include "core/forms/FormConsulta.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "stock/Precificacao.h"
#include "stock/ProdutosLidos.h"

#include <QHeaderView>

namespace {

// The branch view wins over a month: with both set, the title names no month. btnPrintClick starts
// the printed title with this text too.
QString tituloDe(const TelaHistoricoCustos& pedido)
{
    if (pedido.porFilial)
        return "Último Custo por Filial";
    if (!pedido.mes.isValid())
        return "Histórico de Custos";
    return "Histórico de Custos - " + RetornarMes(pedido.mes.month()) + " de " + QString::number(pedido.mes.year());
}

} // namespace

TFormCompraHistoricoCusto::TFormCompraHistoricoCusto(const TelaHistoricoCustos& pedido)
    : TFormPadrao(tituloDe(pedido))
    , m_pedido(pedido)
{
    btnPesquisar = criaBotao(
        "btnPesquisar", "Pesquisar", [this] { btnPesquisarClick(); }, Qt::CTRL | Qt::Key_F);
    monta({
        EmLinha({{"Código:", edtCodigo, 14},
                 {"Descrição:", edtNome},
                 {"Últ. Venda:", edtUltVenda, 11},
                 {"Qnt. Venda:", pnlQuantVenda, 11},
                 {" ", btnPesquisar}}),
        Quadro(pedido.porFilial ? QString() : "Ordem decrescente por Emissão", {dbGrid}),
    });
    SetTamanho(pedido.porFilial ? 960 : 1640, 560);
    // The quantity sold is counted for the requested month, so without a month, or without a
    // product given, it stays hidden. btnPrintClick goes by the same visibility.
    pnlQuantVenda->setVisible(pedido.produto > 0 && pedido.mes.isValid());
    defineColunas();
    aoSair(edtCodigo, [this] { edtCodigoExit(); });

    botao("btnF6", "Visualizar", [this] {
        // atual() is dereferenced below, so an empty grid has to stop here.
        if (!dbGrid->Vazia())
            AbreTela(TelaRecebimentoCompra{dbGrid->atual()->compra});
    });
    botao("btnPrint", "Imprimir", [this] { btnPrintClick(); });
    // User 1 gets the choice of fields without the access check. Button and header click run the
    // same action, and Qt reports header clicks only once the sections are clickable.
    if (CodUsuarioLogado() == 1 || UsuarioTemAcesso("nOutSelectFieldCon")) {
        const Acao escolheCampos = [this] {
            if (!dbGrid->Vazia())
                m_colunas.escolheCampos();
        };
        botao("btnCtrlK", "Campos", escolheCampos);
        dbGrid->horizontalHeader()->setSectionsClickable(true);
        aoSinal(dbGrid->horizontalHeader(), &QHeaderView::sectionClicked, escolheCampos);
    }
    dbGrid->horizontalHeader()->setSectionsMovable(true);
    botaoFechar();
}

void TFormCompraHistoricoCusto::defineColunas()
{
    using Custo = CustoNaCompra;
    using Coluna = tGrade<Custo>::Coluna;
    std::vector<Coluna> colunas{
        {"Referência", &Custo::refcia, 12}, {"Emissão", &Custo::emissao, 10}, {"Dt. Entrada", &Custo::dtEntrada, 10}};
    const Coluna quantidade{"Quantidade", &Custo::quant, 10},
        custo{"Custo Final", &Custo::custo, 10, decimaisDeUnitario};
    if (m_pedido.porFilial) {
        colunas.insert(colunas.end(), {quantidade, custo});
    } else {
        colunas.insert(colunas.end(),
                       {{"Fornecedor", &Custo::fornecedor, 24},
                        quantidade,
                        {"Preço Item", &Custo::preco, 9, decimaisDeUnitario},
                        custo,
                        {"Outros", &Custo::outros, 6},
                        {"Desconto", &Custo::desconto, 8},
                        {"Seguro", &Custo::seguro, 6},
                        {"Frete", &Custo::frete, 6},
                        {"IPI", &Custo::ipi, 6},
                        {"Subst. Tributária", &Custo::st, 13},
                        {"Subtotal", &Custo::subtotal, 10}});
    }
    // In the branch view the branch tells the rows apart, so it becomes the first column, before
    // "Referência"; in the history it comes last.
    if (MultiLojas())
        colunas.insert(m_pedido.porFilial ? colunas.begin() : colunas.end(), {"Filial", &Custo::filial, 30});
    dbGrid->DefineColunas(colunas);
}

void TFormCompraHistoricoCusto::FormShow()
{
    Novo();
    if (m_pedido.produto == 0)
        return;
    edtCodigo->SetInteiro(m_pedido.produto);
    PreencheBusca(Dados::tEstoque, {{"codigo", edtCodigo}, {"nome", edtNome}});
    ExibirHistoricoCusto(m_pedido.produto);
}

bool TFormCompraHistoricoCusto::FormCloseQuery()
{
    // A product given by the caller, or a field still open for typing, lets the window close.
    // After a typed search the columns are saved before Novo() empties the grid.
    if (m_pedido.produto > 0 || edtCodigo->isEnabled())
        return true;
    m_colunas.salvaSeMudou();
    Novo();
    return false;
}

void TFormCompraHistoricoCusto::FormClose()
{
    m_colunas.salvaSeMudou();
}

void TFormCompraHistoricoCusto::Novo()
{
    dbGrid->Limpa();
    // Enabled before Foca() below, as Qt gives no focus to a disabled widget.
    AcessarEnabled({edtCodigo, btnPesquisar}, true);
    LimparCampos();
    Foca(edtCodigo);
}

void TFormCompraHistoricoCusto::ExibirHistoricoCusto(int produto)
{
    // A copy takes the typed product. m_pedido keeps its 0, by which FormCloseQuery knows that the
    // code was typed.
    TelaHistoricoCustos pedido = m_pedido;
    pedido.produto = produto;
    {
        const StatusEmCurso status("Aguarde, processando venda...");
        const VendasDoProduto vendas = CarregaVendasDoProduto(BancoCentral(), produto, pedido.mes);
        pnlQuantVenda->setText(CurrToStr2(vendas.quantNoMes, 3));
        edtUltVenda->setText(FormataData(vendas.ultima.date()));
        MsgStatus("Aguarde, acessando os registros...");
        dbGrid->DefineLinhas(HistoricoDeCustos(BancoCentral(), pedido));
    }
    m_colunas.Carregar();
    // The grid takes the focus before the code field is disabled; otherwise Qt would itself pass
    // the focus on from the disabled field.
    Foca(dbGrid);
    AcessarEnabled({edtCodigo, btnPesquisar}, false);
    if (dbGrid->Vazia())
        MsgAtencao("Registro não encontrado.");
}

void TFormCompraHistoricoCusto::edtCodigoExit()
{
    // Up to 11 characters, or anything with a name, go to the ordinary lookup; longer text is read
    // as a barcode. "1234" is a code, while the 13 digits of an EAN-13 go to est_ProdutoLido.
    constexpr int maiorCodigo = 11;
    if (!edtCodigo->nome().isEmpty() || edtCodigo->texto().size() <= maiorCodigo) {
        SQL_Browser(Dados::tEstoque, {{"codigo", edtCodigo}, {"nome", edtNome}});
        return;
    }
    const auto produto = est_ProdutoLido(BancoCentral(), {.codBarras = edtCodigo->texto(), .avisa = true});
    if (!produto)
        throw Abortado();
    edtCodigo->SetInteiro(produto->codigo);
    edtNome->setText(produto->nome);
}

void TFormCompraHistoricoCusto::btnPesquisarClick()
{
    // Ctrl+F fires with the focus still in the code field, so the field being edited is validated
    // before its code is used.
    validaCampoEmEdicao();
    Foca(edtCodigo);
    VerificaEdits({edtCodigo});
    if (PerguntaSimNao("Dados OK?"))
        ExibirHistoricoCusto(edtCodigo->inteiro());
}

void TFormCompraHistoricoCusto::btnPrintClick()
{
    if (dbGrid->Vazia())
        return;
    QString titulo = tituloDe(m_pedido) + " | " + ComZeros(4, edtCodigo->inteiro()) + "." + edtNome->text().trimmed();
    if (!EstaOculto(pnlQuantVenda))
        titulo += " | Qnt. Venda:  " + pnlQuantVenda->text();
    RelatorioDataSet(titulo, ListagemDaGrade(*dbGrid, {"Quantidade", "Subtotal"}), LojaNoTitulo::Nenhuma);
}

void AbreHistoricoCusto(const TelaHistoricoCustos& pedido)
{
    // Runs before the window exists, because FormShow loads the history as soon as it opens.
    // Product 0 has nothing to calculate and opens the empty search.
    if (pedido.produto > 0)
        tPrecificacao(BancoCentral()).CalculaPorUltimaCompra(pedido.produto);
    TFormCompraHistoricoCusto(pedido).exibe();
}
