/*
 * Builds the parts of the purchase receiving form: the header, the item grid, the totals typed
 * from the invoice, the sums of the items and the commands. Each method creates or places widgets
 * and connects them to handlers of the same form, so little is calculated here. The totals and the
 * sums share m_totais: montaTotais adds an entry for each total and montaTotalizadores then
 * attaches a label to it, so they must run in that order. montaComandos gathers the editing
 * actions and buttons in two lists, so that they can be handled together.
 */
#include "core/Configuracao.h"
#include "core/Telas.h"
#include "purchasing/forms/recebimento/FormCompraRecebimento.h"
#include "purchasing/recebimento/Rateio.h"

#include <QGridLayout>
#include <QHeaderView>

namespace {

/// Amounts under their captions, in columns that share the width, however narrow that makes them.
QLayout* emTabela(int colunas, std::initializer_list<std::pair<const char*, TEditNum*>> campos)
{
    auto* tabela = new QGridLayout;
    tabela->setSpacing(8);
    // The index lives only in this loop and fills the grid row by row: with nine columns, index 9
    // goes to row 1, column 0.
    for (int i = 0; const auto& [rotulo, edit] : campos) {
        edit->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
        // The edit may grow with its column, and this floor keeps the shared width from squeezing
        // it away.
        edit->setMinimumWidth(LarguraDe(edit, 8));
        tabela->addLayout(EmColuna({{rotulo, edit}}), i / colunas, i % colunas);
        // The increment sits in the last use of the index, because the line above still needs the
        // old value for row and column. Later rows set the same stretch again, which changes
        // nothing.
        tabela->setColumnStretch(i++ % colunas, 1);
    }
    return tabela;
}

} // namespace

QWidget* TFormCompraRecebimento::montaCabecalho()
{
    TBotao* pesquisa = criaBotao(
        "btnFuncoesPedido", "Pedidos", [this] { btnFuncoesPedidoClick(); }, Qt::Key_F8);
    pesquisa->setToolTip("Pesquisar Pedidos");
    // Without a focus policy a click leaves the keyboard in the field being typed, so pressing the
    // button does not count as leaving that field, and Tab skips it.
    pesquisa->setFocusPolicy(Qt::NoFocus);
    edtCRT->setToolTip("Código do Regime Tributário");
    QWidget* painel = Bloco({
        EmLinha({{"Pedido:", edtPedido, 8},
                 {" ", pesquisa},
                 {"Fornecedor:", edtFornec, 8},
                 {"Nome:", edtNome},
                 {"CPF/CNPJ:", edtCNPJ, 17},
                 {"Insc. Estadual:", getInscEst, 14}}),
        EmLinha({{"Modelo:", edtTipoNota, 15},
                 {"Número:", edtNumero, 9},
                 {"Série:", edtSerie, 3},
                 {"Emissão:", edtEmissao},
                 {"Dt. Entrada:", edtDtEntrada},
                 {"CRT:", edtCRT, 16},
                 {"Pagamento:", boxFormaPagto, 10},
                 {"Estoque:", boxEstoque, 9}}),
        EmLinha({{"Endereço:", edtEndereco},
                 {"Cidade:", edtCidade, 14},
                 {"UF.:", edtUfFornec, 3},
                 {"Chave de Acesso da Nota Fiscal Eletrônica:", edtChaveNfe, 43},
                 {"Observação:", edtObs}}),
    });
    // The same setting works the other way round in montaGrade: when it is on, this combo is
    // hidden and the grid shows the "Ponto de Estoque" column.
    boxEstoque->setVisible(!tConfig::EstQuantLoc());

    QLabel* rotuloCrt = RotuloDe(edtCRT);
    rotuloCrt->setTextFormat(Qt::RichText);
    // The anchor is what makes QLabel emit linkActivated. Its target is never read, since the
    // handler opens the legend whatever the link says.
    rotuloCrt->setText("<a href='legenda'>CRT:</a>");
    aoSinal(rotuloCrt, &QLabel::linkActivated, [] { AbreTela(TelaLegendaCst{}); });

    aoSair(edtPedido, [this] { edtPedidoExit(); });
    aoSair(edtFornec, [this] { edtFornecExit(); });
    aoMudar(edtTipoNota, [this] { edtTipoNotaClick(); });
    // The access key and the observation share one handler on entry, so a change to
    // edtChaveNfeEnter affects both.
    aoEntrar(edtChaveNfe, [this] { edtChaveNfeEnter(); });
    aoEntrar(edtObs, [this] { edtChaveNfeEnter(); });
    return painel;
}

void TFormCompraRecebimento::montaGrade()
{
    using Item = ItemDeCompra;
    // Captions double as keys: colunaChamada looks columns up by them, so renaming "Un.", "Fator",
    // "Quantidade" or "Ponto de Estoque" means changing the calls below too. A line without a
    // product shows an empty code instead of 0.
    gridItens->DefineColunas({
        {"Código", [](const Item& item) { return item.codprod ? ValorExibido(item.codprod) : QString(); }, 7},
        {"Descrição", &Item::nome, 32},
        {"Quantidade", &Item::quant, 11, 4},
        {"Unitário", &Item::unitario, 10, 4},
        {"Desc.(%)", &Item::desconto, 8, 4},
        {"Outros", &Item::outros, 7},
        {"Subtotal", &Item::subtotal, 10},
        {"Frete", &Item::frete, 7},
        {"Seguro", &Item::seguro, 7},
        {"Fator", &Item::fator, 7, 3},
        {"CFOP", &Item::cfop, 5},
        {"CST", &Item::cst, 4},
        {"Tributação", &Item::tributacao, 10},
        {"Reduc. BC ICMS", &Item::reducIcms, 14},
        {"Base ICMS", &Item::baseIcms, 10},
        {"Aliq.ICMS", &Item::aliqIcms, 9},
        {"Valor ICMS", &Item::valorIcms, 10},
        {"Valor FCP ST", &Item::fcpSt, 12},
        {"IPI(%)", &Item::aliqIpi, 8, 4},
        {"Valor IPI", &Item::vIpi, 9},
        {"Ponto de Estoque", &Item::local, 18},
        {"Reduc. BC ICMS ST", &Item::reducSt, 17, 4},
        {"Base ST", &Item::baseSt, 10},
        {"Alíq. ST(%)", &Item::aliqSt, 10, 4},
        {"MVA S.T.(%)", &Item::mvaSt, 11, 4},
        {"Valor ICMS ST", &Item::valorSt, 13},
        {"Valor PIS", &Item::vPis, 9},
        {"Valor Cofins", &Item::vCofins, 11},
        {"Perc. Diferimento(%)", &Item::percDiferimento, 18},
        {"Valor Diferimento", &Item::valorDiferimento, 16},
        {"Valor ICMS Deson. ", &Item::icmsDeson, 17},
        {"Un.", &Item::un, 5},
    });
    // A box booked as a piece is seen beside its quantity, where a small screen still shows it.
    QHeaderView* titulos = gridItens->horizontalHeader();
    // Each column is moved to where "Quantidade" stands at that moment, pushing it one place
    // right. "Un." goes from 31 to 2, then "Fator", by now at 10, goes to 3, which gives "Un.",
    // "Fator", "Quantidade". Only the visual order changes: the logical column numbers stay as
    // defined above.
    for (const char* coluna : {"Un.", "Fator"})
        titulos->moveSection(titulos->visualIndex(gridItens->colunaChamada(coluna)),
                             titulos->visualIndex(gridItens->colunaChamada("Quantidade")));
    gridItens->setColumnHidden(gridItens->colunaChamada("Ponto de Estoque"), !tConfig::EstQuantLoc());
    // Red marks the lines that still lack a product; the others return an invalid QColor, which
    // stands for no colour of their own.
    gridItens->corDaLinha = [](const Item& item) { return item.codprod == 0 ? Cores::vermelho : QColor(); };
    gridItens->setMinimumHeight(110);
    // Enter acts on the factor's cell, so the current cell must stand out from its row.
    gridItens->setStyleSheet("QTableView::item:focus { background: #17335c; color: white; }");
    aoEntrar(gridItens, [this] { gridItensEnter(); });
    aoEscolher(gridItens, [this] {
        // currentIndex() gives the logical column, as colunaChamada does, so the test holds
        // although the column was moved on screen. Choosing a cell of another column does nothing
        // here.
        if (gridItens->currentIndex().column() == gridItens->colunaChamada("Fator"))
            alteraFator();
    });
}

TBotao* TFormCompraRecebimento::botaoDeRateio(const QString& nome, const QString& rotulo, const QString& dica,
                                              void (*rateia)(Recebimento&))
{
    // The function pointer is captured by value, because the click comes long after this parameter
    // is gone. The apportioning buttons differ only in this function, and all of them go through
    // aplicaRateio.
    TBotao* novo = criaBotao(nome, rotulo, [this, rateia] { aplicaRateio(rateia); });
    novo->setToolTip(dica);
    return novo;
}

QWidget* TFormCompraRecebimento::montaTotais()
{
    using T = TotaisDaCompra;
    // Ties an edit to its member of TotaisDaCompra and recalculates when it changes. The third
    // part of the entry is the label with the sum of the items, null until montaTotalizadores
    // fills it in.
    const auto total = [this](Currency T::*campo, TEditNum* edit) {
        m_totais.push_back({campo, edit, nullptr});
        aoMudar(edit, [this] { AtualizaCalculo(); });
        return edit;
    };
    // Creates the edit and registers it. Edits that already exist as members, such as
    // edtValorItens and edtTotalNota, go straight to total().
    const auto novo = [&](Currency T::*campo, const QString& nome) { return total(campo, cria<TEditNum>(nome)); };
    // Eighteen fields in nine columns make two rows. The last three, edtIcmsRet, edtOutrosCustos
    // and edtFreteC, are placed without total(), so they have no entry in m_totais and do not call
    // AtualizaCalculo from here.
    QWidget* painel = Bloco({
        emTabela(9,
                 {{"Base ICMS:", novo(&T::baseIcms, "edtBaseIcms")},
                  {"Valor ICMS:", novo(&T::valorIcms, "edtValorIcms")},
                  {"Base Subst.:", novo(&T::baseSubst, "edtBaseSubst")},
                  {"Valor Subst.:", novo(&T::valorSubst, "edtValorSubst")},
                  {"Valor FCP ST:", novo(&T::fcp, "edtValorFcp")},
                  {"Valor ICMS Deson.:", novo(&T::icmsDeson, "edtVL_ICMSDeson")},
                  {"PIS:", novo(&T::pis, "edtPIS")},
                  {"COFINS:", novo(&T::cofins, "edtCOFINS")},
                  {"Valor Itens:", total(&T::itens, edtValorItens)},
                  {"Frete Nota:", novo(&T::frete, "edtFreteN")},
                  {"Seguro:", novo(&T::seguro, "edtSeguro")},
                  {"Desconto:", novo(&T::desconto, "edtDesconto")},
                  {"Outros:", novo(&T::outros, "edtOutros")},
                  {"IPI:", novo(&T::ipi, "edtIPI")},
                  {"Total Nota:", total(&T::total, edtTotalNota)},
                  {"ICMS Retido:", edtIcmsRet},
                  {"Outros Custos:", edtOutrosCustos},
                  {"Frete Con.:", edtFreteC}}),
        EmLinha(
            {new TRotulo("Rateio Frete:"), BoxRateioFreteC, new TRotulo("Ratear:"),
             botaoDeRateio("btnRateiaFrete", "Frete", "Aplicação do Frete em Rateio nos Itens.", RateiaFrete),
             botaoDeRateio("btnRateiaSeguro", "Seguro", "Aplicação do Seguro em Rateio nos Itens.", RateiaSeguro),
             botaoDeRateio("btnRateiaDesc", "Desconto", "Aplicação do Desconto em Rateio nos Itens.", RateiaDesconto),
             botaoDeRateio("SpeedButton1", "Outros", "Aplicação de valor em Outros em Rateio nos Itens.", RateiaOutros),
             ItemDeTela::folga(), EmColuna({BoxAtuCustoItens, boxAtuEstoque})}),
    });
    dica(edtFreteC, "Frete cobrado à parte (CT-e). Entra no custo, e não no total da nota.");
    dica(edtOutrosCustos, "Pago à parte, como a guia do ICMS-ST. Entra no custo, e não no total da nota.");
    dica(edtIcmsRet, "Só fica anotado. O que foi pago por guia vai em \"Outros Custos\".");
    // The same handler runs on entering and on leaving the total, so it must bear being run twice
    // in a row.
    aoEntrar(edtTotalNota, [this] { edtTotalNotaEnter(); });
    aoSair(edtTotalNota, [this] { edtTotalNotaEnter(); });
    return painel;
}

QWidget* TFormCompraRecebimento::montaTotalizadores()
{
    using T = TotaisDaCompra;
    // One row for each sum shown, in screen order. The "| " in a caption is the separator from the
    // sum before it. The icmsDeson total has no row here, so its label in m_totais stays null and
    // must be tested before use.
    const struct {
        Currency T::*campo;
        const char *nome, *rotulo;
    } somas[] = {
        {&T::baseIcms, "edtBaseIcmsLancto", "Base ICMS:"},
        {&T::valorIcms, "edtValorIcmsLancto", "| Valor ICMS:"},
        {&T::baseSubst, "edtBaseSTLancto", "| Base ST:"},
        {&T::valorSubst, "edtValorSTLancto", "| Valor ST:"},
        {&T::ipi, "edtIpiLancto", "| IPI:"},
        {&T::pis, "edtPISLancto", "| PIS:"},
        {&T::cofins, "edtCofinsLancto", "| COFINS:"},
        {&T::fcp, "edtFCPLancto", "| FCP ST:"},
        {&T::itens, "edtValorItensLancto", "| Itens:"},
        {&T::frete, "edtFreteItens", "| Frete:"},
        {&T::desconto, "edtDesctoItens", "| Desconto:"},
        {&T::outros, "edtOutrosItens", "| Outros:"},
        {&T::seguro, "edtSeguroItens", "| Seguro:"},
        {&T::total, "edtTotalNF", "| Total:"},
    };
    // Seven sums to a line: 0 to 6 go to the first layout and 7 to 13 to the second. A fifteenth
    // sum would need a third layout in linhas.
    constexpr int porLinha = 7;
    auto* titulo = new TRotulo("Totalizadores Fiscais");
    DefinePapel(titulo, "dica");
    QBoxLayout* linhas[] = {new QHBoxLayout, new QHBoxLayout};
    for (int i = 0; const auto& soma : somas) {
        QLabel* valor = cria<TRotulo>(soma.nome);
        // Finds the entry by its member pointer and uses the result at once, so every campo listed
        // above must already have been registered by montaTotais.
        std::ranges::find(m_totais, soma.campo, &Total::campo)->somado = valor;
        QBoxLayout* linha = linhas[i / porLinha];
        linha->setSpacing(4);
        // The sum that opens the second line drops its separator: at index 7, "| FCP ST:" becomes
        // "FCP ST:".
        linha->addWidget(new TRotulo(QString(soma.rotulo).mid(i == porLinha ? 2 : 0)));
        linha->addWidget(valor);
        ++i;
    }
    for (QBoxLayout* linha : linhas)
        linha->addStretch();
    QBoxLayout* colunas[] = {EmColuna({titulo, edtNRegs}), EmColuna({linhas[0], linhas[1]})};
    for (QBoxLayout* coluna : colunas)
        coluna->setSpacing(2);
    QWidget* painel = Bloco({EmLinha({colunas[0], colunas[1]})});
    // With Ignored, the panel's preferred width does not count, so long sums cannot force the form
    // to grow wider.
    painel->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    return painel;
}

QAction* TFormCompraRecebimento::acrescenta(QMenu* menu, const QString& nome, const QString& rotulo, Acao acao,
                                            Qt::Key tecla)
{
    // QMenu shows what follows the tab in the shortcut column: "Pesquisar Cód.Barras" with
    // Qt::Key_F2 shows F2 at the right. Without a key the caption stays as it is.
    QAction* entrada = menu->addAction(tecla ? rotulo + "\t" + QKeySequence(tecla).toString() : rotulo);
    entrada->setObjectName(nome);
    aoSinal(entrada, &QAction::triggered, std::move(acao));
    // The key triggers the menu entry instead of calling the action itself, so both take the same
    // path.
    if (tecla)
        aoTeclar(tecla, [entrada] { entrada->trigger(); });
    return entrada;
}

void TFormCompraRecebimento::montaComandos()
{
    // Enrols an entry among the editing actions and hands it back. "Pesquisar Cód.Barras" and
    // "Editar Item" are left out, so whatever is done to m_acoesDeEdicao does not touch them.
    const auto deEdicao = [this](QAction* entrada) { return m_acoesDeEdicao.emplace_back(entrada); };
    const auto salva = [this](ModoDeSalvar modo) { return [this, modo] { SalvarLancamento(modo); }; };

    deEdicao(acrescenta(popMenu, "ImportardoXMLNFe1", "Importar do XML (NF-e)", [this] { ImportardoXMLNFe1Click(); }));
    QMenu* pedido = popMenu->addMenu("Pedido");
    deEdicao(pedido->menuAction());
    deEdicao(acrescenta(pedido, "Consulta1", "Consulta", [this] { Consulta1Click(); }));
    deEdicao(acrescenta(pedido, "mProcessaPed", "Anexar Pedido", [this] { mProcessaPedClick(); }));
    popMenu->addSeparator();
    acrescenta(
        popMenu, "cF2", "Pesquisar Cód.Barras", [this] { cF2Click(); }, Qt::Key_F2);
    acrescenta(
        popMenu, "EditarItem1", "Editar Item", [this] { EditarItem1Click(); }, Qt::Key_F9);
    deEdicao(acrescenta(popMenu, "mAlteraTributos", "Definição de Tributos", [this] { alteraTributos(); }));
    popMenu->addSeparator();

    // Makes a menu entry and a button from one key name: "F3" gives "cF3" and "btnF3". The key is
    // already in the caption, so acrescenta gets no key, or it would be shown twice. The button
    // triggers the entry, and holds its pointer by value because it outlives this method.
    const auto comBotao = [&](const QString& tecla, const QString& rotulo, Acao acao, bool deSaida = false) {
        QAction* entrada = deEdicao(acrescenta(popMenu, "c" + tecla, rotulo + "\t" + tecla, acao));
        const Acao aciona = [entrada] { entrada->trigger(); };
        TBotao* novo = deSaida ? botaoDeSaida("btn" + tecla, rotulo, aciona) : botao("btn" + tecla, rotulo, aciona);
        m_botoesDeEdicao << novo;
        return novo;
    };
    comBotao("F3", "Apagar", [this] { cF3Click(); });
    comBotao("F4", "Editar", [this] { RegistroItem(false); });
    comBotao("F5", "Incluir Itens", [this] { cF5Click(); })->SetRotulo("Incluir");
    comBotao("F6", "Arquivar", salva(ModoDeSalvar::Arquivar), true);
    DefinePapel(comBotao("F7", "Finalizar", salva(ModoDeSalvar::Finalizar), true), "principal");

    botao("btnF11", "Opções", [this] {
        // An empty QPoint is the top left corner of the grid's viewport, so the menu opens over
        // the items. Its first entry is made active so that the keyboard can go on from there.
        popMenu->popup(gridItens->viewport()->mapToGlobal(QPoint()));
        popMenu->setActiveAction(popMenu->actions().first());
    });
    // Visibility is decided once, while the form is built, so m_aberta must have its value before
    // this runs.
    botao(
        "btnContasPagar", "Contas a Pagar", [this] { btnContasPagarClick(); }, Qt::Key_F10)
        ->setVisible(m_aberta > 0);
    botaoFechar("btnEsc");
    // Qt emits customContextMenuRequested only under this policy.
    setContextMenuPolicy(Qt::CustomContextMenu);
    aoSinal(this, &QWidget::customContextMenuRequested, [this] { popMenu->popup(QCursor::pos()); });
}
