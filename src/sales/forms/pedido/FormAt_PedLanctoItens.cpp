/*
 * Runs the entry of the order's lines: a code becomes m_produto, the amounts typed become an
 * ItemDoPedido, and that goes into m_pedido.itens, which the grid shows without the cancelled
 * ones. m_produto stands for the product in the fields and is empty while none has been looked up.
 * Whatever changes the lines here copies them first, then calls ajustaCarga with the copy to shift
 * the freight, and RefazLanctoGrade to rebuild grid and totals. New operations need the same
 * order, since the freight is worked out from both states.
 */
#include "sales/forms/pedido/FormAt_PedLancto.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/PrecoUnitario.h"
#include "core/forms/FormPedeTexto.h"
#include "core/forms/Valores.h"
#include "platform/Formatos.h"
#include "sales/Razao.h"
#include "sales/forms/ColunasDosItens.h"
#include "sales/forms/pedido/ConsultasDePreco.h"
#include "sales/forms/pedido/DialogosDoPedido.h"
#include "stock/Produtos.h"
#include "stock/TelasDeCompras.h"

namespace {

Currency percentualDe(const tve_Itens& item)
{
    const Currency bruto = RoundToCurr(2, item.unitario * item.quant);
    return bruto == 0 ? Currency() : RoundToCurr(2, (bruto - item.total) / bruto * 100).abs();
}

} // namespace

QWidget* TFormAt_PedLancto::montaItem()
{
    QWidget* painel = Bloco({
        EmLinha({{"Código:", edtCodprod, 13},
                 {"Descrição:", edtNomeProd},
                 {"Un.:", edtUnProd, 3},
                 {"Volume:", edtVolume, 5},
                 {"Quantidade:", edtQuantProd, 8},
                 {"Unitário:", edtPrecoProd, 8},
                 {"Tipo:", boxDescAcresItem, 5},
                 {"(-)Desc./Acrés.:", edtDescAcresItem, 10}}),
        EmLinha({lblEstoque, edtPrecoVariavel, ItemDeTela::folga(), edtEstoque, new TRotulo("Subtotal:"), edtTotalProd,
                 criaBotao("btnIncluir", "Incluir", [this] { btnIncluirClick(); })}),
    });
    edtTotalProd->setFixedWidth(LarguraDe(edtTotalProd, 10));
    DefinePapel(lblEstoque, "rotulo");
    edtVolume->setVisible(!ConfigLigada("AtVolInativoPed"));
    edtEstoque->setVisible(PedeLocalDeBaixa());
    edtEstoque->setToolTip("Local para Baixa do Estoque:");
    if (!ConfigLigada("AtAlterPrecoVnd")) {
        edtPrecoProd->setReadOnly(true);
        edtPrecoProd->setFocusPolicy(Qt::NoFocus);
    }
    DefinePapel(edtCodprod, "item");
    aoSair(edtCodprod, [this] { edtCodProdExit(); });
    // textEdited comes from the operator's typing and not from text set by the program, so
    // edtCodProdExit can write the code into the field without losing the product just found.
    aoSinal(edtCodprod, &QLineEdit::textEdited, [this] { m_produto.reset(); });
    aoTeclar(edtCodprod, Qt::Key_Down, [this] { grid->setFocus(); });
    for (TEditNum* campo : {edtQuantProd, edtPrecoProd, edtDescAcresItem})
        aoSair(campo, [this] { edtQuantProdExit(); });
    aoMudar(boxDescAcresItem, [this] { edtDescAcresItem->SetValor(0); });
    return painel;
}

void TFormAt_PedLancto::defineColunas()
{
    using Item = const tve_Itens&;
    // The net unit price divides by the quantity, which works because RefazLanctoGrade keeps lines
    // with a quantity of zero or less out of the grid.
    grid->DefineColunas({
        {"Código", &tve_Itens::codProd, 5},
        {"Cód. Barras", &tve_Itens::eanEmb, 13},
        {"Descrição", &tve_Itens::descricao},
        {"Un.", &tve_Itens::un, 3},
        {"Vol.", &tve_Itens::info, 3},
        {"Quant.", &tve_Itens::quant, 6, decimaisDeQuantidade},
        {"Lote", [](Item i) { return (i.loteDesc + " " + i.loteValid).trimmed(); }, 8},
        {"Saldo", [this](Item i) { return m_saldos.value(i.codProd); }, 7, decimaisDeQuantidade},
        {"Unitário", &tve_Itens::unitario, 7, decimaisDeUnitario},
        {"Desc./Acrés.", &tve_Itens::descAcres, 7},
        {"%", percentualDe, 4},
        {"Unit. Líq.", [](Item i) { return Currency(i.total / i.quant); }, 7, decimaisDeUnitario},
        {"Subtotal", &tve_Itens::total, 8},
        {"Local para Baixa de Estoque", [this](Item i) { return NomeDoLocal(m_locais, i.localDep); }, 14},
    });
}

/// A column that no line fills gives its room to the description.
void TFormAt_PedLancto::mostraColunas()
{
    const auto usado = [this](QString tve_Itens::*campo) {
        return std::ranges::any_of(grid->linhas(), [campo](const tve_Itens& item) { return !(item.*campo).isEmpty(); });
    };
    // isHidden tells whether the volume field was itself hidden in montaItem; isVisible would also
    // be false while the form or its tab is not on screen.
    const std::pair<const char*, bool> opcionais[] = {{"Cód. Barras", usado(&tve_Itens::eanEmb)},
                                                      {"Vol.", !edtVolume->isHidden() && usado(&tve_Itens::info)},
                                                      {"Lote", usado(&tve_Itens::loteDesc)},
                                                      {"Saldo", m_pedido.posicao == PosicaoPedido::externo},
                                                      {"Local para Baixa de Estoque", PedeLocalDeBaixa()}};
    QList<int> colunas(grid->formatos().size());
    std::iota(colunas.begin(), colunas.end(), 0);
    for (const auto& [coluna, visivel] : opcionais) {
        if (!visivel)
            colunas.removeOne(grid->colunaChamada(coluna));
    }
    MostraColunasQueCabem(*grid, colunas, {"Cód. Barras", "%", "Unit. Líq."});
}

// Turns the typed text into m_produto and fills the fields from it. With the same product still in
// place it returns at once, keeping the quantity and price typed. Otherwise it ends with a product
// or throws Abortado, with a notice unless the field was empty, so callers may use m_produto right
// after.
void TFormAt_PedLancto::edtCodProdExit()
{
    const QString digitado = edtCodprod->texto();
    // Passing through the code again must not turn a scanned package back into a unit.
    if (m_produto && digitado == QString::number(m_produto->codigo))
        return;
    confereCabecalho();
    LimparGets();
    m_produto = est_PesquisaProduto(BancoCentral(),
                                    {.texto = digitado,
                                     .comMarca = true,
                                     .tabelaPreco = m_pedido.limitesPdv.PlanoTabelaPreco,
                                     .embalagem = EscolhaDeEmbalagem::Todas});
    if (!m_produto) {
        if (!digitado.isEmpty())
            Alo("Item não encontrado.");
        throw Abortado();
    }

    const b_CheckCadEstoque& produto = *m_produto;
    // The code replaces the text searched, such as a bar code, so that the comparison at the top
    // matches next time.
    edtCodprod->SetInteiro(produto.codigo);
    edtNomeProd->setText(produto.nome);
    edtUnProd->setText(produto.un);
    edtQuantProd->SetDecimais(produto.casasDecimais());
    edtQuantProd->SetValor(produto.quant);
    edtPrecoProd->SetValor(produto.venda);
    m_precoTabelado = produto.venda;
    edtTotalProd->setText(CurrToStr2(RoundToCurr(2, produto.venda * produto.quant)));
    QStringList dados{"Qt.Loja: " + CurrToStr2(produto.qtl, 3), "Qt.Depósito: " + CurrToStr2(produto.qtd, 3),
                      "Est.Mínimo: " + CurrToStr2(produto.quantM, 3)};
    if (m_comFrete)
        dados << "Peso B./L.: " + CurrToStr2(produto.pesoB, 3) + " / " + CurrToStr2(produto.pesoL, 3);
    lblEstoque->setText(dados.join("    "));
}

// Recalculates the item from the fields and writes the result back, so the next run starts from
// the corrected values. m_precoTabelado goes in and comes out the same way. Without a product it
// answers an empty item and touches no field.
ItemDoPedido TFormAt_PedLancto::edtQuantProdExit()
{
    if (!m_produto)
        return {};
    const ItemDoPedido item =
        CalculaItemDoPedido(BancoCentral(), m_pedido, *m_produto,
                            {.quant = edtQuantProd->Valor(),
                             .unitario = edtPrecoProd->Valor(),
                             .tabelado = m_precoTabelado,
                             .descAcres = {edtDescAcresItem->Valor(), boxDescAcresItem->currentIndex() == 1},
                             .volume = edtVolume->Valor() == 0 ? QString() : CurrToStr(edtVolume->Valor()),
                             .local = edtEstoque->currentText()});
    m_precoTabelado = item.tabelado;
    edtPrecoProd->SetValor(item.unitario);
    // The type goes before the amount, because a change of type can zero the amount through the
    // handler set in montaItem.
    boxDescAcresItem->setCurrentIndex(item.descAcres.percentual);
    edtDescAcresItem->SetValor(item.descAcres.valor);
    edtTotalProd->setText(CurrToStr2(item.total()));
    if (item.variacao != 0) {
        edtPrecoVariavel->setText("Variação: " + CurrToStr2(item.variacao) + "%");
        DefineEstado(edtPrecoVariavel, "sinal", item.variacao < 0 ? "negativo" : "positivo");
    }
    return item;
}

void TFormAt_PedLancto::btnIncluirClick()
{
    Foca(edtCodprod);
    confereCabecalho();
    VerificaEdits({edtCodprod});
    // Returns at once if the product is already found and throws if none is, so m_produto can be
    // dereferenced from here on.
    edtCodProdExit();
    VerificaEdits({edtQuantProd, edtPrecoProd});
    const ItemDoPedido item = edtQuantProdExit();
    // Whoever is told to take off the line that has it already finds it chosen.
    grid->Localiza([this](const tve_Itens& outro) { return outro.codProd == m_produto->codigo; });
    lancarNoGrid([&] { return IncluiItemNoPedido(BancoCentral(), m_pedido, *m_produto, item); });
    LimparGets();
}

// The common path of a typed and an imported line. The copy must precede inclui, which changes
// m_pedido; if inclui throws, neither freight nor grid is touched.
void TFormAt_PedLancto::lancarNoGrid(const std::function<int()>& inclui)
{
    const QList<tve_Itens> antes = m_pedido.itens;
    inclui();
    ajustaCarga(antes);
    RefazLanctoGrade();
    grid->vaiPara(int(grid->linhas().size()) - 1);
}

void TFormAt_PedLancto::btnF3Click()
{
    const QList<tve_Itens> antes = m_pedido.itens;
    if (grid->Vazia() || !vnd_CancelaItem(BancoCentral(), m_pedido, grid->atual()->seq, true))
        return;
    const int linha = grid->indiceAtual();
    ajustaCarga(antes);
    RefazLanctoGrade();
    // Taking off the last of five rows leaves index 4 beyond the end, so the choice falls on 3; an
    // emptied grid gives -1.
    grid->vaiPara(std::min(linha, int(grid->linhas().size()) - 1));
    Foca(edtCodprod);
}

void TFormAt_PedLancto::btnF4Click()
{
    if (grid->Vazia())
        return;
    const int linha = grid->indiceAtual();
    TFormAt_PedLancto_AlteraItem alteracao(m_pedido.codOff, *grid->atual());
    if (!alteracao.exibe())
        return;
    const QList<tve_Itens> antes = m_pedido.itens;
    // The line is named by its seq, not by its row: cancelled lines are missing from the grid, so
    // rows and positions in m_pedido.itens can differ.
    AlteraItemDoPedido(m_pedido, grid->atual()->seq, alteracao.item());
    ajustaCarga(antes);
    RefazLanctoGrade();
    grid->vaiPara(linha);
}

// Looks the text up without touching m_produto or the fields, so a consultation does not disturb
// the item being entered. An empty field and an unknown text both give 0.
int TFormAt_PedLancto::produtoDigitado()
{
    const QString digitado = edtCodprod->texto().trimmed();
    if (digitado.isEmpty() || (m_produto && digitado == QString::number(m_produto->codigo)))
        return digitado.toInt();
    const auto produto = est_PesquisaProduto(BancoCentral(), {.texto = digitado, .comMarca = true});
    return produto ? produto->codigo : 0;
}

void TFormAt_PedLancto::btnCtrlEClick()
{
    TFormAt_ConsultaUltPrecoItem(clienteExigido(), produtoDigitado()).exibe();
}

void TFormAt_PedLancto::btnCtrlTClick()
{
    const int produto = ConsultaTabelaPreco(produtoDigitado());
    // A locked order may still be consulted, but the product chosen does not enter the fields.
    if (produto == 0 || !m_alteravel)
        return;
    edtCodprod->SetInteiro(produto);
    Foca(edtCodprod);
    edtCodProdExit();
}

void TFormAt_PedLancto::btnCtrlVClick()
{
    const int produto = ItensVendidosCliente(clienteExigido());
    if (produto == 0 || !m_alteravel)
        return;
    LimparGets();
    edtCodprod->SetInteiro(produto);
    Foca(edtCodprod);
}

void TFormAt_PedLancto::btnImportaGridClick()
{
    PastaDeRequisicoes();
    if (!grid->Vazia())
        AbortaComMsg("Não é possível importar um pedido de compra com itens já informados.");
    if (edtResp->inteiro() == 0)
        recusa(edtResp, "Código do cliente não informado.");
    validaCampoEmEdicao();
    confereCabecalho();

    TFormPedeTexto pergunta("Informe o número do pedido.");
    pergunta.setWindowTitle("Busca de Pedido.");
    const QString numero = pergunta.exibe() ? pergunta.texto().trimmed() : QString();
    const QStringList requisicao = RecebeRequisicao(m_pedido.pessoa, numero);
    LimparGets();
    // Closing the association screen without an answer yields no lines, so nothing is added. Lines
    // enter one at a time, and those that came before a failing one stay in the order.
    for (const QString& linha :
         AbreTela(TelaAssociaProdutos{m_pedido.pessoa.codigo, requisicao}).value_or(QStringList())) {
        lancarNoGrid([&] { return ImportaItemDaRequisicao(BancoCentral(), m_pedido, linha); });
        edtMemo1->appendPlainText("Doc. de Origem: " + numero + ".");
    }
}

// Drops the product together with what was shown of it. The kind of discount and the stock
// location are not in the list, so they carry over to the next item.
void TFormAt_PedLancto::LimparGets()
{
    m_produto.reset();
    for (QWidget* campo : QWidgetList{edtCodprod, edtNomeProd, edtUnProd, edtVolume, edtQuantProd, edtPrecoProd,
                                      edtDescAcresItem, edtTotalProd, lblEstoque, edtPrecoVariavel})
        LimpaControle(campo);
}

// Balances are read first because the Saldo column takes them from m_saldos, and totals come last
// because atuTot asks the grid whether it is empty. The filter works on a copy: cancelled lines
// stay in m_pedido.itens.
void TFormAt_PedLancto::RefazLanctoGrade()
{
    if (m_pedido.posicao == PosicaoPedido::externo)
        m_saldos = SaldosDoPedido(BancoCentral(), m_pedido);
    QList<tve_Itens> itens = m_pedido.itens;
    itens.removeIf([](const tve_Itens& item) { return item.cancelado || item.quant <= 0; });
    grid->DefineLinhas(itens);
    atuTot();
}

void TFormAt_PedLancto::atuTot()
{
    vnd_TotalizaVenda(m_pedido);
    const Currency nosItens = m_pedido.subtotal - m_pedido.valorBruto;
    edtTotalItens->setText(CurrToStr2(m_pedido.valorBruto));
    edtDescAcresItens->setText(CurrToStr2(nosItens));
    edtDescAcresItensPer->setText(CurrToStr2(m_pedido.percDescItens, 4) + "%");
    edtDescAcresItensPer->setVisible(nosItens != 0);
    edtDescAcres->setText(CurrToStr2(m_pedido.descAcres));
    edtTotal->setText(CurrToStr2(m_pedido.total));
    // With lines in the grid the plan's field closes and the button for changing the plan appears
    // instead; a locked order offers neither.
    edtPlanove->setEnabled(grid->Vazia() && m_alteravel);
    btnAlteraPlanoVe->setVisible(!grid->Vazia() && m_alteravel);
    mostraColunas();
    Status(QString("Registros: %1, Quantidade de Produtos: %2")
               .arg(grid->quantidade())
               .arg(fCurrStr(3, m_pedido.qtdTotal)));
}
