/*
 * Runs the screen that enters or shows a consignment note. Leaving the product code looks the
 * product up, Incluir checks the typed item and adds it to the grid, and the grid's lines are what
 * the total and the saved note are made from. Saving has two steps that share m_contadoSemEles:
 * procSubProcesso fills it and processaF7 hands it to GravaConsignacao. m_numero tells a stored
 * note from a new one at opening, and after a save it holds the number that printing uses.
 */
#include "movements/forms/FormAt_Consig.h"

#include "core/Caminhos.h"
#include "core/Dados.h"
#include "core/forms/FormConsulta.h"
#include "movements/ProdutoSemGrades.h"
#include "movements/forms/ProdutoNoCampo.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "sales/TelasDeVendas.h"
#include "stock/Produtos.h"
#include "stock/forms/QuantidadeDoItem.h"

TFormAt_Consig::TFormAt_Consig(int numero)
    : TFormRegLancto("Consignação", numero > 0)
    , m_numero(numero)
{
    if (numero == 0)
        SetTitulo(windowTitle(),
                  "Tira mercadoria do estoque. O que pode voltar se lança em " + Caminho::movimentacaoInterna + ".");
    grid->DefineColunas({{"Código", &ItemConsignado::codigo, 7},
                         {"Descrição", &ItemConsignado::nome},
                         {"Un.", &ItemConsignado::un, 4},
                         {"Quantidade", &ItemConsignado::quant, 11, 3},
                         {"Unitário", &ItemConsignado::unitario, 11},
                         {"Subtotal", &ItemConsignado::subtotal, 12}});
    pnlCabecalho = Bloco({
        EmLinha({{"Número:", edtCodigo, 8}, {"Data:", edtData}, {"Cliente:", edtResp}, {" ", edtRespNome}}),
        {"Observações:", edtObs},
    });
    pnlItem = Quadro({},
                     {EmLinha({{"Código:", edtCodProd, 14},
                               {"Descrição:", edtProdNome},
                               {"Un.:", edtProdUn, 4},
                               {"Quantidade:", edtQuant, 9},
                               {"Unitário:", edtUnitario, 9},
                               {"Subtotal:", edtSubtotal, 10},
                               {" ", criaBotao("btnIncluirItem", "Incluir", [this] { btnIncluirItemClick(); })}})});
    DefinePapel(edtValor, "destaque");
    monta({pnlCabecalho, pnlItem, grid, EmLinha({ItemDeTela::folga(), {"Total:", edtValor, 16}})});
    SetTamanho(1010, 660);
    SetModePrint();

    aoSair(edtResp, [this] { SQL_Browser(Dados::tPessoa, {{"codigo", edtResp}, {"nome", edtRespNome}}); });
    DefinePapel(edtCodProd, "item");
    aoSair(edtCodProd, [this] { edtCodProdExit(); });
    // Typing another code drops the package read before, or its doubt would be raised against a
    // different product.
    aoSinal(edtCodProd, &QLineEdit::textEdited, [this] { m_embalagem = {}; });
    aoMudar(edtQuant, [this] { exibeSubtotal(); });
    aoMudar(edtUnitario, [this] { exibeSubtotal(); });
    aoTeclar(edtCodProd, Qt::Key_Down, [this] { Foca(grid); });
}

void TFormAt_Consig::FormShow()
{
    // ProcAfterNovo empties the fields, so this has to come before a stored note is filled in.
    novo();
    if (m_numero > 0)
        exibeGravada();
}

void TFormAt_Consig::ProcAfterNovo()
{
    LimparCampos();
    edtData->SetData(Hoje());
    exibeSubtotal();
    totalizar();
    Foca(edtResp);
}

void TFormAt_Consig::exibeGravada()
{
    const Consignacao nota = CarregaConsignacao(BancoCentral(), m_numero);
    edtCodigo->setText(QString::number(m_numero));
    edtData->SetData(nota.data);
    edtResp->SetInteiro(nota.resp);
    // The code must already be in edtResp, since the name is looked up from it.
    PreencheBusca(Dados::tPessoa, {{"codigo", edtResp}, {"nome", edtRespNome}});
    edtObs->setText(nota.obs);
    grid->DefineLinhas(nota.itens);
    totalizar();
    pnlCabecalho->setEnabled(false);
    AcessarVisible({pnlItem, btnF3, btnF7}, false);
    Foca(grid);
}

void TFormAt_Consig::edtCodProdExit()
{
    const QString nome = CodigoDoProdutoLido(edtCodProd, &m_embalagem);
    const auto produto = SQL_Browser(
        Dados::tEstoque, {{"codigo", edtCodProd}, {"nome", edtProdNome}, {"un", edtProdUn}, {"venda", edtUnitario}},
        {.pesquisa = nome});
    // With no product chosen the multiple falls to 0, so that of the previous product does not
    // stay behind.
    m_multiplo = produto ? (*produto)["multiplo"].valor() : 0;
    ExigeProdutoSemGrades(BancoCentral(), edtCodProd->inteiro());
    AjustaAoProduto(edtQuant, edtCodProd->inteiro());
}

ItemConsignado TFormAt_Consig::item() const
{
    return {.codigo = edtCodProd->inteiro(),
            .nome = edtProdNome->text(),
            .un = edtProdUn->text(),
            .quant = edtQuant->Valor(),
            .unitario = edtUnitario->Valor()};
}

void TFormAt_Consig::btnIncluirItemClick()
{
    validaCampoEmEdicao();
    VerificaEdits({edtCodProd, edtQuant});
    const ItemConsignado novoItem = item();
    // The grid holds one line per product code: with code 15 already in it, a second 15 is
    // refused.
    if (grid->Localiza([&](const ItemConsignado& outro) { return outro.codigo == novoItem.codigo; }))
        recusa(edtCodProd, "Item já informado.");
    // The focus goes to the quantity before the checks below, so an operator who is stopped there
    // can retype it at once.
    Foca(edtQuant);
    est_ValidaQuantMultipla({.multiplo = m_multiplo, .quant = novoItem.quant, .avisa = true});
    const QString duvida = m_embalagem.duvida(novoItem.quant, novoItem.un);
    if (!duvida.isEmpty() && !PerguntaDefNao(duvida))
        return;
    grid->AdicionaLinha(novoItem);
    for (QWidget* campo : QWidgetList{edtCodProd, edtProdNome, edtProdUn, edtQuant, edtUnitario})
        LimpaControle(campo);
    m_embalagem = {};
    totalizar();
    Foca(edtCodProd);
}

void TFormAt_Consig::exibeSubtotal()
{
    // A temporary item does the arithmetic, so this field and the grid's Subtotal column follow
    // the same subtotal().
    edtSubtotal->setText(
        CurrToStr2(ItemConsignado{.quant = edtQuant->Valor(), .unitario = edtUnitario->Valor()}.subtotal()));
}

void TFormAt_Consig::totalizar()
{
    edtValor->setText(CurrToStr2(TotalConsignado(grid->linhas())));
}

Consignacao TFormAt_Consig::nota() const
{
    return {.data = edtData->Data(), .resp = edtResp->inteiro(), .obs = edtObs->texto(), .itens = grid->linhas()};
}

void TFormAt_Consig::procSubProcesso()
{
    VerificaEdits({edtResp, edtData});
    // Works on the note as it stands now. processaF7 builds the note again from the same fields,
    // so the answer kept here has to belong to those same lines.
    m_contadoSemEles = ContagensSemOsConsignados(BancoCentral(), nota());
}

void TFormAt_Consig::processaF7()
{
    // The new number replaces the 0 that the form was opened with, and ImprimirRelatorio prints by
    // it.
    m_numero = GravaConsignacao(BancoCentral(), nota(), m_contadoSemEles);
}

void TFormAt_Consig::ImprimirRelatorio()
{
    AbreTela(TelaImprimeConsignacao{m_numero});
}
