/*
 * Edits the materials that make up a product, with its yield and operating cost. The screen has
 * two states: first the operator picks the product, then acessa() reads the stored composition and
 * abre() fills the form and shows the material entry. composicao() gathers what the form holds
 * now, while m_lida keeps what was read; saving is handed both, and the cost warning is skipped
 * when their unit costs agree. Closing with a product open leads back to the first state.
 */
#include "movements/forms/FormProducaoIndustrial.h"

#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/fiscal/TipoDeItem.h"
#include "platform/Formatos.h"
#include "products/precos/PrecificacaoDoItem.h"
#include "stock/GradeCor.h"
#include "stock/LinhasDeProduto.h"
#include "stock/Saldos.h"
#include "stock/forms/QuantidadeDoItem.h"

namespace {

b_CheckCadEstoque pesquisa(const TAlignEdit* codigo)
{
    // An unknown code gives an empty product with its quantity set to 0, so the callers can show
    // the result without testing it.
    return est_PesquisaProduto(BancoCentral(), {.texto = codigo->texto()}).value_or(b_CheckCadEstoque{.quant = 0});
}

} // namespace

TFormProducaoIndustrial::TFormProducaoIndustrial(int produto)
    : TFormRegLancto("Composição")
    , m_recebido(produto)
{
    if (!ConfigLigada("Ecf_ProdAuto")) {
        SetTitulo(windowTitle(),
                  "A venda não baixa a matéria-prima. Lance o que foi feito em " + Caminho::ordemDeProducao + ".");
    }
    using Material = MaterialDaComposicao;
    grid->DefineColunas({{"Código", &Material::codigo, 7},
                         {"Descrição", &Material::nome},
                         {"Un.", &Material::un, 4},
                         {"Quantidade", &Material::quant, 12, 3},
                         {"Custo", &Material::custo, 12}});
    pnlLanctoItem =
        Quadro("Discriminação da Matéria-Prima",
               {EmLinha({{"Código:", edtCodItem, 14},
                         {"Descrição:", edtNomeItem},
                         {"Un.:", edtUnItem, 4},
                         {"Quantidade:", edtQuantItem, 10},
                         {"Custo:", edtCustoItem, 10},
                         {" ", criaBotao("btnIncluirItemComposic", "Incluir", [this] { btnIncluirClick(); })}})});
    monta({
        EmLinha({{"Código:", edtCodigo, 14},
                 {"Descrição:", edtNomeProd},
                 {"Un.:", edtUnProd, 4},
                 {"Grade:", edtGradeProd, 8},
                 {"Cor:", edtCorProd, 10},
                 {" ", btnAcessar}}),
        EmLinha({{"Rendimento:", edtRendimento, 14},
                 ItemDeTela::folga(),
                 {"Custo Mat.:", edtCustoMat, 12},
                 {"Operacional:", edtCustoOp, 12},
                 {"Custo Total:", edtCustoTot, 12}}),
        pnlLanctoItem,
        grid,
    });
    AcessarVisible({edtGradeProd, edtCorProd}, tConfig::EstGradeCor());
    SetTamanho(900, 620);

    aoSair(edtCodigo, [this] { exibeProduto(pesquisa(edtCodigo)); });
    aoSair(edtCustoOp, [this] { totaliza(); });
    DefinePapel(edtCodItem, "item");
    aoSair(edtCodItem, [this] {
        // Looking it up again by its code would lose the package that came with its barcode.
        if (m_material.codigo == 0)
            exibeMaterial(pesquisa(edtCodItem));
    });
    // Emptied so that leaving the field searches for the new text instead of keeping the earlier
    // material.
    aoSinal(edtCodItem, &QLineEdit::textEdited, [this] { m_material = {}; });
    aoMudar(edtQuantItem, [this] { edtCustoItem->setText(CurrToStr2(material().custo())); });
    aoTeclar(edtCodItem, Qt::Key_Down, [this] { Foca(grid); });
}

void TFormProducaoIndustrial::FormShow()
{
    novo();
    // Without a product handed in, or when its row is not found, the form stays at the choice of
    // product.
    const auto recebido = m_recebido != 0 ? LinhaDoProduto(BancoCentral(), {m_recebido}) : std::nullopt;
    if (!recebido)
        return;
    exibeProduto(ProdutoDaLinha(*recebido));
    // Ready for its first material, which would otherwise be typed as the product to be made.
    abre(acessa());
}

bool TFormProducaoIndustrial::FormCloseQuery()
{
    // SetAberta enables btnAcessar just while no product is open, so here the button tells the two
    // states apart.
    if (btnAcessar->isEnabled())
        return true;
    // With a product open the window itself stays: if the base class agrees to leave, the form
    // goes back to the choice of product, and closing once more ends it.
    if (TFormRegLancto::FormCloseQuery())
        novo();
    return false;
}

void TFormProducaoIndustrial::ProcAfterNovo()
{
    m_produto = {};
    LimparCampos();
    SetAberta(false);
    totaliza();
    Foca(edtCodigo);
}

void TFormProducaoIndustrial::SetAberta(bool aberta)
{
    AcessarEnabled({edtCodigo, btnAcessar}, !aberta);
    AcessarVisible({pnlLanctoItem, btnDesfazerProducao}, aberta);
}

void TFormProducaoIndustrial::exibeProduto(const b_CheckCadEstoque& produto)
{
    m_produto = produto;
    edtCodigo->SetInteiro(produto.codigo);
    edtNomeProd->setText(produto.nome);
    edtUnProd->setText(produto.un);
    edtRendimento->SetDecimais(DecimaisNoEstoque(produto));
    edtGradeProd->setText(produto.descGrade);
    edtCorProd->setText(produto.descCor);
}

void TFormProducaoIndustrial::btnAcessarClick()
{
    if (edtCodigo->texto() == "0")
        recusa(edtCodigo, "Código do item é inválido.");
    validaCampoEmEdicao();
    VerificaEdits({edtCodigo});
    abre(acessa());
}

Composicao TFormProducaoIndustrial::acessa()
{
    ListasDeLancamento listas;
    // Receives m_produto, which is shown again below so that the header agrees with the product
    // whose composition is loaded.
    if (!est_SolicitaGradeCorReferencia(BancoCentral(), listas, m_produto, 0, edtRendimento->Valor()))
        AbortaComMsg("Operação não confirmada.");
    const StatusEmCurso status("Aguarde, acessando...");
    exibeProduto(m_produto);
    const Composicao gravada = CarregaComposicao(BancoCentral(), m_produto.codigo);
    // An empty composition is announced but not refused, since this is how a new one is begun.
    if (gravada.materiais.empty())
        MsgAtencao("Itens de composição não encontrado.");
    return gravada;
}

void TFormProducaoIndustrial::abre(const Composicao& composicao)
{
    // Kept as the state before editing: procSubProcesso compares its unit cost, and processaF7
    // passes it along with the new composition.
    m_lida = composicao;
    // What was typed for a product that has nothing stored yet is kept.
    if (composicao.rendimento != 0 || composicao.custoOperacional != 0) {
        edtRendimento->SetValor(composicao.rendimento);
        edtCustoOp->SetValor(composicao.custoOperacional);
    }
    grid->DefineLinhas(composicao.materiais);
    SetAberta(true);
    totaliza();
    exibeMaterial({.quant = 0});
    Foca(edtCodItem);
    guardaRetrato();
}

void TFormProducaoIndustrial::exibeMaterial(const b_CheckCadEstoque& material)
{
    m_material = material;
    edtCodItem->SetInteiro(material.codigo);
    edtNomeItem->setText(material.nome);
    edtUnItem->setText(material.un);
    // A negative quantity is shown as 0, while a 2 that came with the material stays 2.
    edtQuantItem->SetValor(std::max(material.quant, Currency()));
    // The cost is worked out from the quantity field, so that is set first. The this-> is needed
    // because the parameter hides the method of the same name.
    edtCustoItem->setText(CurrToStr2(this->material().custo()));
}

void TFormProducaoIndustrial::btnIncluirClick()
{
    validaCampoEmEdicao();
    // Moved before the checks, so that an operator whose material is turned down by
    // confereMaterial is already at its code.
    Foca(edtCodItem);
    VerificaEdits({edtCodItem, edtQuantItem});
    composicao().confereMaterial(m_material.codigo);
    const MaterialDaComposicao incluido = material();
    // Taken now, like the line above, because exibeMaterial replaces m_material before the notice
    // is given.
    const bool quantFixa = m_material.tipo == TipoDeItem::embalagem;
    grid->AdicionaLinha(incluido);
    totaliza();
    exibeMaterial({.quant = 0});
    if (quantFixa) {
        MsgAtencao(incluido.nome
                   + " é do tipo 02: cada ordem leva só esta quantidade, seja quanto for feito.\n"
                     "Se vai em cada produto, dê-lhe o tipo 10 no cadastro.");
    }
}

void TFormProducaoIndustrial::totaliza()
{
    // The totals come from the same composicao() that is handed over on saving, rather than being
    // added up separately here.
    const Composicao atual = composicao();
    edtCustoMat->setText(CurrToStr2(atual.custoDosMateriais()));
    edtCustoTot->setText(CurrToStr2(atual.custoTotal()));
}

MaterialDaComposicao TFormProducaoIndustrial::material() const
{
    // A package's barcode stands for the units in it.
    const bool embalado = m_material.fatorEan != 1;
    // Two packages with a fatorEan of 6 enter as a quantity of 12, while custoUnitario is passed
    // on unmultiplied. For a package the name is read again by the product's code.
    return {.codigo = m_material.codigo,
            .nome = embalado ? CarregaResumoDoProduto(BancoCentral(), m_material.codigo).nome : m_material.nome,
            .un = m_material.un,
            .quant = edtQuantItem->Valor() * m_material.fatorEan,
            .custoUnitario = m_material.custo};
}

Composicao TFormProducaoIndustrial::composicao() const
{
    return {.produto = m_produto.codigo,
            .rendimento = edtRendimento->Valor(),
            .custoOperacional = edtCustoOp->Valor(),
            .materiais = grid->linhas()};
}

/// A quantity in grams where the material is kept in kilos makes the product cost more than it is sold for.
void TFormProducaoIndustrial::procSubProcesso()
{
    VerificaEdits({edtRendimento});
    const Currency custo = composicao().custoUnitario();
    // When the unit cost is still the one that was read, the product is not looked up and no
    // question is asked. A composition that already cost more than the selling price can so be
    // saved again without the warning, as long as its unit cost stays the same.
    const auto produto =
        custo == m_lida.custoUnitario() ? std::nullopt : LinhaDoProduto(BancoCentral(), {m_produto.codigo});
    const QString alerta = produto ? VendaAbaixoDoCusto((*produto)["vendapadrao"].valor(), custo) : QString();
    if (!alerta.isEmpty() && !PerguntaDefNao(alerta + "\nConfira as quantidades e o Rendimento. Confirma?"))
        throw Abortado();
}

void TFormProducaoIndustrial::processaF7()
{
    GravaComposicao(BancoCentral(), m_lida, composicao());
}

void TFormProducaoIndustrial::btnDesfazerProducaoClick()
{
    // Refused when there is nothing on the grid and nothing was read. If the operator has removed
    // the lines from the grid but m_lida still has some, the stored ones can be deleted.
    if (grid->Vazia() && m_lida.materiais.empty())
        AbortaComMsg("Acesse a matéria prima do produto!");
    VerificaEdits({edtRendimento});
    if (!PerguntaDefNao("A composição de " + edtNomeProd->text().trimmed()
                        + " será apagada, com o rendimento e o custo operacional.\n"
                          "Deseja realmente desfazer a produção?"))
        return;
    DesfazComposicao(BancoCentral(), m_produto.codigo);
    // Discards what is still on the form, which would otherwise go on showing the composition just
    // deleted.
    novo();
}
