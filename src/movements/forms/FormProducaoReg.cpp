/*
 * Enters production orders, or shows a stored one that can only be looked at. A product passes
 * from the code field through a lookup and a check into the grid, where its line carries the raw
 * materials calculated for its quantity. `btnComposicaoClick` shows those materials in a second
 * grid, without another query, and `imgEscClick` closes it. On saving, `processaF7` keeps the new
 * number in `m_numero`, which is where `ImprimirRelatorio` finds the order to print.
 */
#include "movements/forms/FormProducaoReg.h"

#include "core/Dados.h"
#include "core/forms/FormConsulta.h"
#include "movements/OrdemDeProducao.h"
#include "movements/ProdutoSemGrades.h"
#include "movements/forms/ProdutoNoCampo.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "stock/forms/QuantidadeDoItem.h"

#include <QSplitter>

TFormProducaoReg::TFormProducaoReg(int numero)
    : TFormRegLancto("Ordem de Produção", numero > 0)
    , m_numero(numero)
{
    // The header and the item panel are kept in members because `exibeGravada` disables the one
    // and hides the other.
    pnlCabecalho = Bloco({
        EmLinha({{"Pessoa:", edtResp}, {" ", edtNomeResp}, {"Data:", edtData, 19}, {"Posição:", edtPosicao, 11}}),
        {"Observações:", edtObs},
    });
    pnlItem = Quadro({},
                     {EmLinha({{"Código:", edtCodprod, 14},
                               {"Descrição:", edtNomeProd},
                               {"Un.:", edtUnProd, 4},
                               {"Quantidade:", edtQuant, 11},
                               {" ", criaBotao("btnIncluir", "Incluir", [this] { btnIncluirClick(); })}})});
    monta({pnlCabecalho, pnlItem, montaGrades()});
    botao(
        "btnComposicao", "Composição", [this] { btnComposicaoClick(); }, Qt::Key_F4);
    SetTamanho(900, 700);
    SetModePrint();

    aoSair(edtResp, [this] { SQL_Browser(Dados::tPessoa, {{"codigo", edtResp}, {"nome", edtNomeResp}}); });
    DefinePapel(edtCodprod, "item");
    aoSair(edtCodprod, [this] { edtCodprodExit(); });
    aoTeclar(edtCodprod, Qt::Key_Down, [this] { Foca(grid); });
}

QWidget* TFormProducaoReg::montaGrades()
{
    grid->DefineColunas({{"Código", &tEst_AProduzir::codigo, 7},
                         {"Descrição", &tEst_AProduzir::descProd},
                         {"Un.", &tEst_AProduzir::unProd, 4},
                         {"Quantidade", &tEst_AProduzir::quant, 12, decimaisDeQuantidade}});
    grid2->DefineColunas({{"Código", &tEst_MateriaPrima::codMat, 7},
                          {"Descrição", &tEst_MateriaPrima::descMat},
                          {"Un.", &tEst_MateriaPrima::unMat, 4},
                          {"Quantidade", &tEst_MateriaPrima::quantNec, 12, decimaisDeQuantidade}});
    TBotao* imgEsc = criaBotao(
        "imgEsc", "Fechar Composição", [this] { imgEscClick(); }, Qt::Key_Escape);
    pnlComposicao = Bloco({EmLinha({lblTitleComposicao, ItemDeTela::folga(), imgEsc}), grid2});

    auto* SplitterComposic = cria<QSplitter>("SplitterComposic", Qt::Vertical);
    // Neither grid can be dragged down to nothing.
    SplitterComposic->setChildrenCollapsible(false);
    SplitterComposic->setHandleWidth(8);
    SplitterComposic->addWidget(grid);
    SplitterComposic->addWidget(pnlComposicao);
    // Qt shares the space out in proportion to these sizes, so two equal values give each grid
    // half, whatever the height is by now.
    SplitterComposic->setSizes({height(), height()});
    return SplitterComposic;
}

void TFormProducaoReg::FormShow()
{
    // This comes first for a stored order too: the date, position and focus of a new entry are
    // then replaced by those of the order.
    novo();
    if (m_numero > 0)
        exibeGravada();
}

// While the materials are open, Escape closes them and goes no further; with them closed, it
// reaches the base class like other keys.
bool TFormProducaoReg::FormKeyDown(QKeyCombination tecla)
{
    if (tecla != Qt::Key_Escape || pnlComposicao->isHidden())
        return TFormRegLancto::FormKeyDown(tecla);
    imgEscClick();
    return true;
}

void TFormProducaoReg::ProcAfterNovo()
{
    LimparCampos();
    edtData->setText(FormataDataHora(Agora()));
    edtPosicao->setText("Inclusão");
    // It may move the focus to the grid, so the field that is to have it gets it afterwards.
    imgEscClick();
    Foca(edtResp);
}

void TFormProducaoReg::exibeGravada()
{
    const OrdemDeProducao ordem = CarregaOrdemDeProducao(BancoCentral(), m_numero);
    SetTitulo("Ordem de Produção", "Nº " + ComZeros(6, m_numero));
    edtResp->SetInteiro(ordem.resp);
    // The name is looked up by the code, which must already be in its field.
    PreencheBusca(Dados::tPessoa, {{"codigo", edtResp}, {"nome", edtNomeResp}});
    edtData->setText(FormataDataHora(ordem.data));
    edtPosicao->setText(ordem.posicao);
    edtObs->setText(ordem.obs);
    // The lines bring their `materias` along, so the materials of a stored order can be opened
    // like those of a new one.
    grid->DefineLinhas(ordem.itens);
    // With the header disabled and the entry panel and both buttons hidden, the order can't be
    // altered, yet `btnComposicao` still works.
    pnlCabecalho->setEnabled(false);
    AcessarVisible({pnlItem, btnF3, btnF7}, false);
    Foca(grid);
}

// A barcode is first exchanged for the product's code, then the lookup may let the operator choose
// another product. The checks that follow read the field again, so they must stay after both
// steps.
void TFormProducaoReg::edtCodprodExit()
{
    const QString nome = CodigoDoProdutoLido(edtCodprod);
    SQL_Browser(Dados::tEstoque, {{"codigo", edtCodprod}, {"nome", edtNomeProd}, {"un", edtUnProd}},
                {.filtro = ProdutosComComposicao(), .pesquisa = nome});
    ExigeProdutoSemGrades(BancoCentral(), edtCodprod->inteiro());
    AjustaAoProduto(edtQuant, edtCodprod->inteiro());
}

void TFormProducaoReg::btnIncluirClick()
{
    validaCampoEmEdicao();
    VerificaEdits({edtCodprod, edtQuant});
    const int produto = edtCodprod->inteiro();
    // A product has one line only. The comparison is by product code, so a barcode for a product
    // already listed is caught as well.
    if (grid->Localiza([produto](const tEst_AProduzir& item) { return item.codigo == produto; }))
        recusa(edtCodprod, "Item já informado.");
    // The materials are worked out here, for this quantity, and stay with the line until it is
    // saved.
    grid->AdicionaLinha(est_CalculaMateriaPrima(BancoCentral(), {.codigo = produto, .quant = edtQuant->Valor()}));
    for (QWidget* campo : QWidgetList{edtCodprod, edtNomeProd, edtUnProd, edtQuant})
        LimpaControle(campo);
    Foca(edtCodprod);
}

void TFormProducaoReg::btnComposicaoClick()
{
    // Closing first also returns the focus to the grid if it was among the materials. Without it,
    // F4 pressed there would fail the focus test below.
    imgEscClick();
    // `AbortaComMsg` must not return, since the next step dereferences the current line.
    if (grid->Vazia() || !VerificaFoco({grid}))
        AbortaComMsg("Selecione um item lançado e tente novamente.");
    const tEst_AProduzir& item = *grid->atual();
    if (item.materias.isEmpty())
        AbortaComMsg("Registro de composição não encontrado.");
    lblTitleComposicao->setText(QString::number(item.codigo) + "." + item.descProd);
    grid2->DefineLinhas(item.materias);
    pnlComposicao->show();
}

// Also used where nothing may be open, as after a new entry or a deletion.
void TFormProducaoReg::imgEscClick()
{
    // The focus leaves before the panel is hidden, or Qt would choose by itself where it goes.
    if (VerificaFoco({pnlComposicao}))
        Foca(grid);
    grid2->Limpa();
    pnlComposicao->hide();
}

void TFormProducaoReg::processaF7()
{
    // Copies the grid's lines into the list type that the order takes. The date on the screen
    // isn't handed over with them.
    const ListaAProduzir itens(grid->linhas().begin(), grid->linhas().end());
    m_numero =
        GravaOrdemDeProducao(BancoCentral(), {.resp = edtResp->inteiro(), .obs = edtObs->texto(), .itens = itens});
}

void TFormProducaoReg::ImprimirRelatorio()
{
    ImprimeOrdemDeProducao(BancoCentral(), m_numero);
}
