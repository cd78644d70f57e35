/*
 * Implements two windows that edit a product's bands, commission by discount and price by
 * quantity, on a common base that loads the product and provides the include button. Both add and
 * remove rows in a grid and write to the database only in ProcessarRelat. The commission window
 * keeps the rows it last read or saved in m_lidas, to hand them over beside the new ones. The
 * price window keeps its bands in m_precos, whose order must match the grid's, since rows are
 * deleted by position.
 */
#include "products/forms/precos/FormsDeFaixas.h"

#include "core/Dados.h"
#include "core/forms/FormReg.h"
#include "platform/Formatos.h"
#include "products/forms/precos/FormEstPrecificacaoManual.h"
#include "products/precos/PrecificacaoDoItem.h"
#include "stock/forms/QuantidadeDoItem.h"

namespace {

void avisaDaPromocao()
{
    Alo("::ATENÇÃO:: - Enquanto houver promoção ativa os preços cadastrados  não serão aplicados na venda.");
}

} // namespace

TFormFaixasDoProduto::TFormFaixasDoProduto(const QString& titulo, const QString& subtitulo, int produto)
    : TFormConfPreco(titulo, subtitulo)
    , m_produto(CarregaEstoque(BancoCentral(), produto))
    , btnIncluir(criaBotao(
          "btnIncluir", "Incluir",
          [this] {
              // F5 triggers the button without moving the focus, so the field still being edited
              // has to be validated before its value is used.
              validaCampoEmEdicao();
              btnIncluirClick();
          },
          Qt::Key_F5))
{
    btnOK->SetRotulo("Salvar");
    SetTamanho(800, 560);
}

// An empty grid answers no without asking, so callers can go straight on to delete the current row
// after a yes.
bool TFormFaixasDoProduto::confirmaExclusao(const GradeBase& grade)
{
    return !grade.Vazia() && PerguntaSimNao("Confirma a exclusão do registro ?");
}

TVisor* TFormFaixasDoProduto::visor(const QString& nome, const QString& texto, Qt::Alignment alinhamento)
{
    auto* novo = cria<TVisor>(nome, alinhamento);
    novo->setText(texto);
    return novo;
}

// The price is a parameter because the two windows take it from different places, m_produto and
// m_precos.
QBoxLayout* TFormFaixasDoProduto::identificacao(Currency venda)
{
    return EmLinha({{"Código:", visor("lblCodigo", QString::number(m_produto.codigo)), 7},
                    {"Descrição:", visor("lblNome", m_produto.nome, Qt::AlignLeft)},
                    {"Un.:", visor("lblUnidade", m_produto.un, Qt::AlignLeft), 4},
                    {"Venda:", visor("lblVenda", CurrToStr2(venda)), 10}});
}

TFormRegEst_ComissaoPorDesconto::TFormRegEst_ComissaoPorDesconto(int produto)
    : TFormFaixasDoProduto("Comissão Por Margem de Desconto", "Só anotação: o programa não calcula comissões.", produto)
{
    QBoxLayout* cabecalho = identificacao(m_produto.venda);
    ItemDeTela("Comissão:", visor("lblComissao", CurrToStr2(m_produto.comissao) + "%"), 8).entraEm(cabecalho);
    monta({
        cabecalho,
        EmLinha({{"Percentual de Desconto:", edtPercDesc, 18},
                 {"Percentual de Comissão:", edtPercComissao, 18},
                 btnIncluir}),
        grid,
    });
    grid->DefineColunas(
        {{"Percentual de Desconto", [](const FaixaDeComissao& f) { return CurrToStr2(f.desconto) + "%"; }},
         {"Percentual de Comissão", [](const FaixaDeComissao& f) { return CurrToStr2(f.comissao) + "%"; }}});
    // The same rows go to the grid and to m_lidas, which stays as they were read while the grid is
    // edited.
    grid->DefineLinhas(m_lidas = CarregaComissoes(BancoCentral(), produto));
    DefinePapel(edtPercDesc, "item");
    btnCancelar->SetRotulo("Fechar");
    botao("btnF3", "Excluir", [this] { btnF3Click(); });
    // The other window receives only the product's code, not the rows on screen. That is why the
    // button is disabled after each inclusion or deletion and enabled again once they are saved.
    btnAplicarOutros = botao(
        "btnAplicarOutros", "Aplicar em mais Produtos ", [produto] { TFormEstPrecificacaoManual(produto).exibe(); },
        Qt::Key_F8);
    btnAplicarOutros->setToolTip("Aplicar este padrão em outros produtos");
}

void TFormRegEst_ComissaoPorDesconto::btnIncluirClick()
{
    const Currency desconto = edtPercDesc->Valor();
    // Only the discount is required; a commission of zero is accepted.
    if (desconto == 0)
        recusa(edtPercDesc, " Percentual de Desconto deve ser maior que 0.");
    // Each discount can appear once: with a 10% row in the grid, another 10% is refused whatever
    // its commission.
    if (grid->Localiza([&](const FaixaDeComissao& faixa) { return faixa.desconto == desconto; }))
        recusa(edtPercDesc, descontoRepetido);
    grid->AdicionaLinha({desconto, edtPercComissao->Valor()});
    LimparCampos();
    Foca(edtPercDesc);
    btnAplicarOutros->setEnabled(false);
}

void TFormRegEst_ComissaoPorDesconto::btnF3Click()
{
    if (!confirmaExclusao(*grid))
        return;
    // Removes the row from the grid alone; the database keeps it until ProcessarRelat.
    grid->ExcluiLinha();
    btnAplicarOutros->setEnabled(false);
}

void TFormRegEst_ComissaoPorDesconto::ProcessarRelat()
{
    GravaComissoes(BancoCentral(), m_produto.codigo, m_lidas, grid->linhas());
    // The window stays open after saving, so the saved rows become the starting point for the next
    // save. Without this, a second save would compare against rows that are no longer the current
    // ones.
    m_lidas = grid->linhas();
    btnAplicarOutros->setEnabled(true);
}

// The base class has loaded m_produto by the time m_precos is built, so its price can be passed on
// here.
TFormRegEst_PrecoDiferenciado::TFormRegEst_PrecoDiferenciado(const TelaPrecosPorQuantidade& tela)
    : TFormFaixasDoProduto("Preços Diferenciados por Quantidade",
                           "Assistente de Cadastro. Os preços não têm data: valem até serem excluídos (F3).",
                           tela.produto)
    , m_precos(BancoCentral(), tela.produto, m_produto.venda)
{
    auto* lblLimite = cria<TRotulo>("lblLimite", "* Máximo de 6 cadastros.");
    monta({
        identificacao(m_precos.venda()),
        EmLinha({{"Quantidade:", edtQuant},
                 {"Preço Unitário:", edtPrecoUn},
                 {"Percentual de Desc.:", edtPercDesc, 15},
                 btnIncluir}),
        grid,
        EmLinha({lblLimite, ItemDeTela::folga(), lblPromoc}),
    });
    DefinePapel(lblLimite, "dica");
    lblPromoc->setTextFormat(Qt::RichText);
    lblPromoc->setText(
        QString("<a href='#' style='color: %1'>*Promoção está ativa os preços cadastrados não serão aplicados.</a>")
            .arg(Cores::vermelho.name()));
    lblPromoc->setHidden(!tela.promocaoAtiva);
    aoSinal(lblPromoc, &QLabel::linkActivated, avisaDaPromocao);

    DefinePapel(edtQuant, "item");
    // Comes before the columns are defined, because they read the field's number of decimals. The
    // grid shows at least two: a field with 0 gives 2, one with 3 gives 3.
    AjustaAoProduto(edtQuant, m_produto.codigo);
    grid->DefineColunas({{"Quantidade", &FaixaDePreco::quant, 0, std::max(2, edtQuant->Decimais())},
                         {"Preço Un.", &FaixaDePreco::valor},
                         {"Percentual de Desc.", [](const FaixaDePreco& f) { return CurrToStr(f.percDesc) + "%"; }}});
    grid->DefineLinhas(m_precos.faixas());

    aoSair(edtQuant, [this] { propoePreco(); });
    aoSair(edtPrecoUn, [this] {
        // An empty price becomes the sale price first, so the discount is worked out from the
        // price that will really be used.
        propoePreco();
        edtPercDesc->SetValor(m_precos.descontoDe(edtPrecoUn->Valor()));
    });
    // The reverse path: the discount rewrites the price, so whichever of the two was left last
    // decides the other.
    aoSair(edtPercDesc, [this] { edtPrecoUn->SetValor(m_precos.valorCom(edtPercDesc->Valor())); });

    botao("btnF3", "Excluir", [this] { btnF3Click(); });
    const RotulosDoLog rotulos{.campo = "Operação", .anterior = "Quantidade", .atual = "Preço"};
    botao(
        "btnHistorico", "Registros de Log",
        [=, this] { TFormRegLogCad(PrecosPorQuantidade::tabelaDoLog, m_produto.codigo, rotulos).exibe(); }, Qt::Key_F9)
        ->setToolTip("Visualizar histórico de alterações.");
    botao(
        "btnCFOP", "Ajuda",
        [] { Alo(" O Preço Unitário será aplicado quando a Quantidade vendida for atingida durante a venda."); },
        Qt::Key_F1);
}

void TFormRegEst_PrecoDiferenciado::FormActivate()
{
    // isHidden gives back the choice made with setHidden in the constructor, so the label also
    // serves as the record of whether a promotion is active.
    if (!lblPromoc->isHidden())
        avisaDaPromocao();
}

void TFormRegEst_PrecoDiferenciado::propoePreco()
{
    // Only a zero price is replaced; one already typed is kept when the quantity is left again.
    if (edtPrecoUn->Valor() == 0)
        edtPrecoUn->SetValor(m_precos.venda());
}

void TFormRegEst_PrecoDiferenciado::btnIncluirClick()
{
    Foca(edtQuant);
    VerificaEdits({{edtQuant, "Quantidade "}, edtPrecoUn, edtPercDesc});
    m_precos.inclui({edtQuant->Valor(), edtPrecoUn->Valor(), edtPercDesc->Valor()});
    // The row is read back from m_precos, not from the fields, so the grid shows the band as it
    // was stored. This relies on inclui putting the new band last.
    grid->AdicionaLinha(m_precos.faixas().last());
    LimparCampos();
}

void TFormRegEst_PrecoDiferenciado::btnF3Click()
{
    if (!confirmaExclusao(*grid))
        return;
    // The position has to be read while the row is still in the grid; deleting it first would make
    // the index point to another band.
    m_precos.exclui(grid->indiceAtual());
    grid->ExcluiLinha();
}

QString TFormRegEst_PrecoDiferenciado::alertaDoPreco() const
{
    // The cost is the recorded one, loaded with the product when the window was created.
    return VendaAbaixoDoCusto(m_precos.novoAbaixoDe(m_produto.custo), m_produto.custo);
}

void TFormRegEst_PrecoDiferenciado::ProcessarRelat()
{
    m_precos.grava();
    // Unlike the commission window, this one finishes once its bands are saved.
    conclui();
}
