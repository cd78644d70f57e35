/*
 * Lets the operator list, add, generate, replicate, inactivate and delete the barcodes of one
 * product, and edit the package behind a code. In the list form each action works on the selected
 * row or on the typed code, writes to the central database and then reloads the grid through
 * AtuInterface(), which selects a given code again. The package form loads one code, keeps a copy
 * of it as read, and keeps factor, difference and price in step as fields are left. The last form
 * shows which other products use the same auxiliary codes, one grid for each code in conflict.
 */
#include "products/forms/cadastro/FormRegEstoqueCodbar.h"

#include "core/Campos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/forms/FormPedeTexto.h"
#include "platform/Formatos.h"
#include "products/precos/PrecificacaoDoItem.h"
#include "stock/Saldos.h"

TFormRegEstoqueCodbar::TFormRegEstoqueCodbar(const ProdutoDoCodbar& produto)
    : TFormRegLancto("Código de Barras", true)
    , m_produto(produto)
{
    const QString nome =
        QString("%1.%2").arg(produto.codigo).arg(CarregaResumoDoProduto(BancoCentral(), produto.codigo).nome);
    SetTitulo("Código de Barras", nome);
    setWindowTitle(" Código de Barras [ " + nome + " ]");
    TBotao* btnOK = criaBotao("btnOK", "Incluir", [this] { btnOKClick(); });
    monta({EmLinha({{"Código:", edtCodigo}, {"Observação:", edtObs}, btnOK}), grid});
    defineColunas();
    btnF7->hide();
    botao(
        "btnCodBar", "Gerar", [this] { btnCodBarClick(); }, Qt::Key_F4)
        ->setToolTip("Gerar código de barras.");
    // The same setting decides these buttons, the window's width and the columns in
    // defineColunas(), so the three must change together.
    if (tConfig::EstEmbalagemPorItem()) {
        botao("btnCtrlE", "Embalagem", [this] { BtnCtrlEClick(); });
        botao("btnCtrlD", "Replicar Ean", [this] { btnCtrlDClick(); });
        botao(
            "btnInativar", "Inativar", [this] { btnInativarClick(); }, Qt::CTRL | Qt::Key_I);
    }
    SetTamanho(tConfig::EstEmbalagemPorItem() ? 1000 : 660, 480);
    AtuInterface();
}

void TFormRegEstoqueCodbar::defineColunas()
{
    using Codigo = CodigoDoProduto;
    if (!tConfig::EstEmbalagemPorItem())
        return grid->DefineColunas({{"Código", &Codigo::exibido, 22}, {"Observação", &Codigo::obs}});
    const auto diferenca = [](const Codigo& codigo) { return CurrToStr2(codigo.difVenda, 4) + u'%'; };
    // A factor of zero gives a balance of zero instead of a division by zero. With a balance of
    // 120 and a factor of 12 the column shows 10 packages. The balance is the one handed to the
    // constructor, so reloading the grid does not refresh it.
    const auto saldo = [this](const Codigo& codigo) {
        return codigo.fator == 0 ? Currency() : Currency(m_produto.saldo / codigo.fator);
    };
    grid->DefineColunas({{"Código", &Codigo::exibido, 14},
                         {"Un.", &Codigo::un, 3},
                         {"Fator", &Codigo::fator, 5, decimaisDeQuantidade},
                         {"Preço", &Codigo::preco, 7},
                         {"Dif.Venda", diferenca, 9},
                         {"Saldo Aprox.", saldo, 9, decimaisDeQuantidade},
                         {"Observação", &Codigo::obs, 16},
                         {"Inativo Pedido", &Codigo::inativo, 5},
                         {"Inativo Caixa", &Codigo::inativoNoCaixa, 5}});
}

// Reads the codes again on each call, so the rows reflect what was just saved. The match is on
// ean, not on the displayed form of the code.
void TFormRegEstoqueCodbar::AtuInterface(const QString& selecionar)
{
    grid->DefineLinhas(CodigosDoProduto(BancoCentral(), m_produto.codigo));
    grid->Localiza([&](const CodigoDoProduto& codigo) { return codigo.ean == selecionar; });
}

// Returns a copy, which stays valid when the grid is reloaded. With an empty grid it does not
// return: a typed code brings the request to include it first, and otherwise the message says that
// no record was found.
CodigoDoProduto TFormRegEstoqueCodbar::selecionado()
{
    if (!grid->Vazia())
        return *grid->atual();
    if (!edtCodigo->texto().isEmpty())
        exigeInclusao();
    AbortaComMsg("Registro não encontrado.");
}

void TFormRegEstoqueCodbar::exigeInclusao()
{
    recusa(edtCodigo, "Inclua antes o código digitado.");
}

// An empty field does not count as another code, nor does one that repeats the selected row's ean.
bool TFormRegEstoqueCodbar::outroDigitado(const CodigoDoProduto& codigo) const
{
    return !edtCodigo->texto().isEmpty() && edtCodigo->texto() != codigo.ean;
}

// When the field holds a different code, the question names the selected one and goes through
// PerguntaDefNao instead of PerguntaSimNao. The trim removes the leading space that some callers
// put in their question.
bool TFormRegEstoqueCodbar::confirma(const CodigoDoProduto& codigo, const QString& pergunta) const
{
    return outroDigitado(codigo)
        ? PerguntaDefNao("Selecionado está " + codigo.exibido() + ", não o código digitado.\n" + pergunta.trimmed())
        : PerguntaSimNao(pergunta + u'\n' + codigo.exibido());
}

// The typed code is copied before LimparCampos(), since it is still needed to find the row. If the
// inclusion fails the fields keep their text for correction, and the reload still runs, which
// selects the code if the product already has it.
void TFormRegEstoqueCodbar::btnOKClick()
{
    Foca(edtCodigo);
    VerificaEdits({edtCodigo});
    const QString digitado = edtCodigo->texto();
    if (Protege([&] { IncluiCodBarras(BancoCentral(), m_produto.codigo, digitado, edtObs->texto()); }))
        LimparCampos();
    AtuInterface(digitado);
}

// Just fills the field with a code derived from the product's number. Nothing is saved until the
// operator chooses "Incluir".
void TFormRegEstoqueCodbar::btnCodBarClick()
{
    edtCodigo->setText(EanInterno(m_produto.codigo));
    Foca(edtObs);
}

// A different typed code is refused here rather than confirmed, because the package form would
// open for the selected row. The list is reloaded after the form, whether or not anything was
// saved in it.
void TFormRegEstoqueCodbar::BtnCtrlEClick()
{
    const CodigoDoProduto codigo = selecionado();
    if (codigo.doFornecedor())
        AbortaComMsg("Não é possível efetuar tratamento de embalagem ao item.");
    if (outroDigitado(codigo))
        exigeInclusao();
    TFormRegEstoqueCodbar_Embalagem(m_produto.codigo, codigo.ean).exibe();
    AtuInterface(codigo.ean);
}

// The model is read first, so a missing selection stops the action before the operator is asked
// for a new code. Cancelling the prompt and entering blanks both end without a change. The row to
// select is the code that ReplicaCodBarras() returns.
void TFormRegEstoqueCodbar::btnCtrlDClick()
{
    const QString modelo = selecionado().ean;
    const QString novo = PedeTexto("Informe o novo Cód. de Barras:").value_or("").trimmed();
    if (!novo.isEmpty() && PerguntaSimNao(" Confirmar inserção dos dados?"))
        AtuInterface(ReplicaCodBarras(BancoCentral(), m_produto.codigo, modelo, novo));
}

void TFormRegEstoqueCodbar::btnInativarClick()
{
    const CodigoDoProduto codigo = selecionado();
    if (!confirma(codigo, " Deseja inativar esse código de barras para selecção?"))
        return;
    InativaCodBarras(BancoCentral(), m_produto.codigo, codigo.ean);
    AtuInterface(codigo.ean);
}

// An empty grid is ignored silently here, unlike in selecionado(). The reload gets no code to look
// for, as the selected one has just been deleted.
void TFormRegEstoqueCodbar::btnF3Click()
{
    if (grid->Vazia())
        return;
    const CodigoDoProduto codigo = *grid->atual();
    if (!confirma(codigo, "Confirma exclusão do registro?"))
        return;
    ExcluiCodBarras(BancoCentral(), m_produto.codigo, codigo.ean);
    AtuInterface();
}

TFormRegEstoqueCodbar_Embalagem::TFormRegEstoqueCodbar_Embalagem(int produto, const QString& ean)
    : TFormConfPreco("Registro de Embalagem")
    , m_produto(produto)
    , m_ean(ean)
{
    monta(
        {EmLinha({{"Código:", edtCodigo, 22}, {"Produto:", edtNome}, {"Un.:", edtUnProd, 4}, {"Venda:", edtVenda, 9}}),
         Quadro("Embalagem",
                {EmLinha({{"Unidade:", edtUn, 6},
                          {"Fator:", edtFator, 10},
                          {"Preço Unitário:", edtVendaUnit, 11},
                          {"Preço da Embalagem:", edtPrecoEmbalagem, 14},
                          {"Dif. Venda:", edtDifVenda, 11},
                          {"Seu Preço:", edtSeuPreco, 11}}),
                 EmLinha({{"Descrição:", edtObs, 26}, edtInativar, edtInativarCaixa})})});
    // Without a cost per branch the unit price is for display. Removing its focus also keeps the
    // operator from triggering the exit handler set below.
    if (!tConfig::CompraCustoPorFilial()) {
        edtVendaUnit->setReadOnly(true);
        edtVendaUnit->setFocusPolicy(Qt::NoFocus);
    }
    // A new factor keeps the percentage difference and moves the package price.
    aoSair(edtFator, [this] {
        edtFatorExit();
        // A click may pass over the difference, and Enter then takes the price that is shown.
        edtDifVendaExit();
    });
    // A new unit price works the other way: the operator's own price is the starting point and the
    // difference is worked out again from it.
    aoSair(edtVendaUnit, [this] {
        edtFatorExit();
        edtSeuPrecoExit();
    });
    aoSair(edtDifVenda, [this] { edtDifVendaExit(); });
    aoSair(edtSeuPreco, [this] { edtSeuPrecoExit(); });
    SetItem();
}

// The fields must be filled before the two exit handlers run, because these calculate from
// digitada(). m_lida comes last and is taken from the fields rather than from codigo, so later
// comparisons are between values that went through the same editors.
void TFormRegEstoqueCodbar_Embalagem::SetItem()
{
    const tEstoque produto = CarregaEstoque(BancoCentral(), m_produto);
    const CodigoDoProduto codigo = CodigoExistente(BancoCentral(), m_produto, m_ean);
    edtCodigo->setText(QString::number(m_produto) + " | " + m_ean);
    edtNome->setText(produto.nome);
    edtUnProd->setText(produto.un);
    edtVenda->SetValor(produto.venda);
    m_custo = produto.custo;
    edtUn->setText(codigo.un);
    edtFator->SetValor(codigo.fator);
    edtVendaUnit->SetValor(codigo.unitario);
    edtDifVenda->SetValor(codigo.difVenda);
    edtObs->setText(codigo.obs);
    edtInativar->setChecked(codigo.inativo);
    edtInativarCaixa->setChecked(codigo.inativoNoCaixa);
    edtFatorExit();
    edtDifVendaExit();
    m_lida = digitada();
}

// The price in edtSeuPreco is not part of the result. It reaches the save by way of edtDifVenda,
// which edtSeuPrecoExit() must have updated.
CodigoDoProduto TFormRegEstoqueCodbar_Embalagem::digitada() const
{
    return {.ean = m_ean,
            .un = edtUn->texto(),
            .fator = edtFator->Valor(),
            .difVenda = edtDifVenda->Valor(),
            .obs = edtObs->texto(),
            .inativo = edtInativar->isChecked(),
            .inativoNoCaixa = edtInativarCaixa->isChecked(),
            .unitario = edtVendaUnit->Valor()};
}

void TFormRegEstoqueCodbar_Embalagem::edtFatorExit()
{
    edtPrecoEmbalagem->SetValor(digitada().precoCheio());
}

void TFormRegEstoqueCodbar_Embalagem::edtDifVendaExit()
{
    edtSeuPreco->SetValor(RoundToCurr(2, digitada().preco()));
}

/// A price that is as it was read stays so, though a unit in it may not cost whole cents.
void TFormRegEstoqueCodbar_Embalagem::edtSeuPrecoExit()
{
    const CodigoDoProduto atual = digitada();
    // The stored price is rounded for display, so 10.004 appears as 10.00. Merely passing through
    // the field must not turn that 10.00 into a new difference. Factor and unit price are compared
    // too, since the same price over another factor calls for another difference.
    if (std::tie(atual.fator, atual.unitario, atual.difVenda)
            == std::tie(m_lida.fator, m_lida.unitario, m_lida.difVenda)
        && edtSeuPreco->Valor() == RoundToCurr(2, m_lida.preco()))
        return;
    // The adjustment returns a price as well as a difference, so the price typed may be replaced
    // by the one returned.
    const PrecoAjustado ajustado = AjustaPrecoDaEmbalagem(atual, edtSeuPreco->Valor());
    edtSeuPreco->SetValor(ajustado.preco);
    edtDifVenda->SetValor(ajustado.difVenda);
}

/// Of a box whose units still cost what they did, only the size was put right.
QString TFormRegEstoqueCodbar_Embalagem::alertaDoPreco() const
{
    const CodigoDoProduto nova = digitada();
    if (nova.precoDaUnidade() == m_lida.precoDaUnidade())
        return {};
    // Both sides are for the whole package: a unit cost of 2.50 and a factor of 12 set the price
    // against 30.00.
    return VendaAbaixoDoCusto(RoundToCurr(2, nova.preco()), RoundToCurr(2, m_custo * nova.fator));
}

void TFormRegEstoqueCodbar_Embalagem::ProcessarRelat()
{
    // Unit and description are required when the factor differs from 1. The save receives the
    // values as read along with the new ones.
    VerificaEdits({edtFator});
    if (edtFator->Valor() != 1)
        VerificaEdits({edtUn, edtObs});
    GravaEmbalagem(BancoCentral(), m_produto, m_lida, digitada());
    conclui();
}

// Runs the search in the constructor, so EmUso() already has its answer before the form is shown.
TFormRegEstoque_CriticaCodAuxRepetido::TFormRegEstoque_CriticaCodAuxRepetido(int produto, const QStringList& codigos)
    : TFormPadrao("Códigos Auxiliares em uso", "Outros produtos já têm os códigos em vermelho.")
{
    QBoxLayout* digitados = EmLinha({});
    monta({digitados});
    // Counts from 1 because the number is part of the field name, "codaux1" for the first, while
    // the list is read at qual - 1.
    for (int qual = 1; qual <= codigos.size(); ++qual) {
        const QString numero = QString::number(qual);
        const QString rotulo = DescreveCampo("estoque", "codaux" + numero).rotulo;
        const QString& codigo = codigos[qual - 1];
        auto* edtCodAux = cria<TVisor>("edtCodAux" + numero);
        edtCodAux->setText(codigo.isEmpty() ? "--" : codigo);
        ItemDeTela(rotulo + u':', edtCodAux).entraEm(digitados);

        // A code without conflicts keeps its display box but gets no grid. One conflict is enough
        // to set m_emUso, and later codes do not reset it.
        const QList<ProdutoResumido> outros = ProdutosComCodAux(BancoCentral(), produto, qual, codigo);
        if (outros.isEmpty())
            continue;
        m_emUso = true;
        DefinePapel(edtCodAux, "alerta");
        auto* grid = cria<tGrade<ProdutoResumido>>(qual == 1 ? "grid" : "gridAux" + numero);
        grid->DefineColunas({{"Código", &ProdutoResumido::codigo, 7},
                             {"Descrição", &ProdutoResumido::nome},
                             {"Un.", &ProdutoResumido::un, 4}});
        grid->DefineLinhas(outros);
        monta({{rotulo, grid}});
    }
    botaoFechar();
    SetTamanho(680, 600);
}
