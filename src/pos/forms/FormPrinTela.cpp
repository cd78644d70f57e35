/*
 * Lays out the till screen and shows on it what the rules send through TelaCaixa. montaTela nests
 * the widgets declared in the class into panels, while comLetra and painel note type sizes and
 * margins as they are at 1024×768, for aplicaEscala to multiply by one factor when the window
 * changes. The centre holds either the waiting panel or the list of items: limpaVenda brings back
 * the first, and the first line shown changes to the second through mostraLista. The menus must
 * exist before montaTela, since the row of keys is made from m_comandos.
 */
#include "pos/forms/FormPrin.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "platform/Versao.h"
#include "pos/Comandos.h"
#include "pos/caixa/Recebimento.h"

#include <QApplication>
#include <QHeaderView>

namespace {

// The measures below are pixels in a window of this size. It is the base of the scale, not the
// smallest window: montaTela admits 800×600, where the factor is 0.78125.
constexpr QSize telaMinima(1024, 768);
constexpr int larguraDaLateral = 324;
constexpr int alturaDoLetreiro = 116;
constexpr int alturaDoCodigo = 62;
constexpr int alturaDasTeclas = 52;
constexpr int folga = 12;

// One part of a row or column with its stretch factor. A part with 0 gets no share of the spare
// room while another has a factor above it.
struct Peso {
    QWidget* controle; ///< Null for empty room.
    int peso = 0;
};

// The layout returned has no owner yet: painel gives it to a frame, and montaTela adds one to the
// body.
QBoxLayout* arranja(QBoxLayout::Direction sentido, int espaco, std::initializer_list<Peso> partes)
{
    auto* arranjo = new QBoxLayout(sentido);
    arranjo->setSpacing(espaco);
    for (const auto& [controle, peso] : partes)
        controle ? arranjo->addWidget(controle, peso) : arranjo->addStretch(peso);
    return arranjo;
}

QBoxLayout* coluna(int espaco, std::initializer_list<Peso> partes)
{
    return arranja(QBoxLayout::TopToBottom, espaco, partes);
}

QBoxLayout* fila(int espaco, std::initializer_list<Peso> partes)
{
    return arranja(QBoxLayout::LeftToRight, espaco, partes);
}

QString documentoFiscalDe(const Caixa& caixa)
{
    if (caixa.ModoNFCe)
        return QString("NFC-e série %1").arg(caixa.serieNFCe);
    return caixa.ecf.EcfDesligado ? "Sem ECF" : "ECF " + caixa.ecf.NumeroSerieEcf;
}

} // namespace

// The margins are only noted here. They take effect when aplicaEscala first runs.
QFrame* TFormPrin::painel(const QString& nome, QBoxLayout* arranjo, QMargins margens)
{
    auto* quadro = cria<QFrame>(nome);
    quadro->setLayout(arranjo);
    m_margens.emplace_back(arranjo, margens);
    return quadro;
}

void TFormPrin::montaTela()
{
    pnlLetreiro = painel("pnlLetreiro", coluna(0, {{lblTitleGeral1}, {lblTitle1_1}, {lblTitle2_1}}), {22, 8, 22, 12});
    imgParceiro->setAlignment(Qt::AlignCenter);
    // The empty parts above and below share the spare room, which keeps the picture and the texts
    // in the middle.
    pnlEspera = painel("pnlEspera", coluna(folga, {{nullptr, 1}, {imgParceiro}, {lblLoja}, {lblDica}, {nullptr, 1}}),
                       {24, 24, 24, 24});
    comLetra(14, listItems->horizontalHeader());
    edtCodigo->setPlaceholderText("Código, nome ou quantidade*código");
    edtCodigo->setContextMenuPolicy(Qt::NoContextMenu);
    // The list and the waiting panel have the same weight, but one is hidden while the other
    // shows, so the visible one gets the whole height.
    QWidget* venda = painel("pnlVenda", coluna(folga, {{listItems, 1}, {pnlEspera, 1}, {edtCodigo}}), {});
    pnlLateral = montaLateral();
    QWidget* centro = painel("pnlCentro", fila(folga, {{venda, 1}, {pnlLateral}}), {folga, folga, folga, folga});

    // The body's layout has to be a QBoxLayout, as a nested layout is added to it below.
    auto* corpo = static_cast<QBoxLayout*>(pnlCorpo->layout());
    corpo->setContentsMargins({});
    corpo->addLayout(coluna(0, {{montaTopo()}, {pnlLetreiro}, {centro, 1}, {montaTeclas()}, {montaRodape()}}));
    // The contents follow the window's size, so they must not hold it at the size it had.
    layout()->setSizeConstraint(QLayout::SetNoConstraint);
    setMinimumSize(800, 600);
    AcessarVisible({pnlInContingencia, lblTrocoAnterior}, false);
}

QWidget* TFormPrin::montaTopo()
{
    // A native menu bar would leave the window on systems with a global one. Here it has to stay
    // in the top row, at its own size, with the stretch beside it.
    barraDeMenus->setNativeMenuBar(false);
    barraDeMenus->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    return painel(
        "pnlTopo",
        fila(8, {{barraDeMenus}, {nullptr, 1}, {lblSimulador}, {pnlInContingencia}, {imgOffLine}, {imgOnLine}}),
        {folga, 7, folga, 7});
}

QWidget* TFormPrin::montaLateral()
{
    // Makes a line of the summary: the label at its own width, and the value in the rest. The type
    // size of the label is registered here, which is why lblTipoAjuste has none in its
    // declaration.
    const auto conta = [this](TRotulo* rotulo, QWidget* valor) {
        DefinePapel(comLetra(19, rotulo), "conta");
        return painel({}, fila(folga, {{rotulo}, {valor, 1}}), {});
    };
    const QMargins margens(18, 14, 18, 14);
    QWidget* pessoa = painel(
        "pnlPessoa", coluna(3, {{lblPapel}, {lblUserName}, {lblVndNome}, {lblVndLimite}, {lblDescTabPreco}}), margens);
    QWidget* resumo = painel("pnlResumo",
                             coluna(4,
                                    {{conta(new TRotulo("Itens"), lblItens)},
                                     {conta(new TRotulo("Subtotal"), lblSubtotal)},
                                     {conta(lblTipoAjuste, lblAjuste)}}),
                             margens);
    QWidget* total = painel("pnlTotal", coluna(0, {{lblTotal}, {edtTot1, 1}, {lblTrocoAnterior}}), margens);
    return painel("pnlLateral", coluna(folga, {{pessoa}, {resumo, 1}, {total, 1}}), {});
}

QWidget* TFormPrin::montaTeclas()
{
    QBoxLayout* teclas = fila(6, {});
    const auto acrescentaTecla = [&](QKeyCombination tecla, QString legenda, Acao acao) {
        const QString nome = QKeySequence(tecla).toString();
        TBotao* botao = comLetra(13, criaBotao("btn" + nome, {}, std::move(acao)));
        botao->setText(nome + u'\n' + legenda.remove(u'&'));
        // A click must not take the focus from the code field, where the next scan is expected.
        botao->setFocusPolicy(Qt::NoFocus);
        teclas->addWidget(botao, 1);
        return botao;
    };
    // Goes from F1 to F9 and skips a key no command has, so F9 gets no button. F10 is added after
    // the loop, and F12 works without one.
    for (int tecla = Qt::Key_F1; tecla < Qt::Key_F10; ++tecla) {
        const auto comando = std::ranges::find(m_comandos, QKeyCombination(Qt::Key(tecla)),
                                               [](const auto& par) { return par.second.tecla; });
        if (comando == m_comandos.end())
            continue;
        const ItemDeMenu item = comando->second;
        // The button is kept with its menu action, from which atualizaComandos copies the enabled
        // state.
        m_teclas.emplace_back(acrescentaTecla(item.tecla, item.legenda, [this, item] { executa(item); }),
                              comando->first);
    }
    // Opens the first menu and selects its first usable entry, Abertura when the register is
    // closed and idle. The menu is opened before the search because its aboutToShow refreshes the
    // states the search reads. The search needs one usable entry, and Menu Fiscal is one in any
    // state of the till.
    acrescentaTecla(Qt::Key_F10, "Menus", [this] {
        QAction* caixa = barraDeMenus->actions().first();
        barraDeMenus->setActiveAction(caixa);
        const QList<QAction*> itens = caixa->menu()->actions();
        caixa->menu()->setActiveAction(
            *std::ranges::find_if(itens, [](const QAction* item) { return item->isVisible() && item->isEnabled(); }));
    });
    return painel("pnlTeclas", teclas, {folga, 0, folga, 8});
}

QWidget* TFormPrin::montaRodape()
{
    return painel("pnlIdentificacao", fila(folga, {{lblCaixa, 1}, {lblRelogio}}), {16, 6, 16, 6});
}

void TFormPrin::resizeEvent(QResizeEvent* evento)
{
    aplicaEscala();
    TFormPadrao::resizeEvent(evento);
    // Left to themselves the panels would take one round of events each to pass their new sizes outwards.
    for (const auto& [arranjo, margens] : m_margens)
        arranjo->activate();
    // The loop above went from the inside outwards, because a panel is noted before the one that
    // contains it. The body and then the window close the chain, and the list adjusts itself last,
    // with its new size known.
    pnlCorpo->layout()->activate();
    layout()->activate();
    listItems->ajusta();
}

void TFormPrin::aplicaEscala()
{
    // The tighter side decides: 1920×1080 gives 1.875 and 1.40625, so the scale is 1.40625 and a
    // type of 26 pixels becomes 37.
    const double escala = std::min(1.0 * width() / telaMinima.width(), 1.0 * height() / telaMinima.height());
    // The side panel follows the width alone, so it is set before the early return. Going from
    // 1024×768 to 1366×768 leaves the scale at 1 but widens the panel from 324 to 432.
    pnlLateral->setFixedWidth(width() * larguraDaLateral / telaMinima.width());
    // Stores the new scale and compares the old one. Restyling all the widgets is skipped when
    // nothing changed, unless somebody has set m_escala to zero.
    if (std::exchange(m_escala, escala) == escala)
        return;
    for (const auto& [controle, pixels] : m_letras)
        controle->setStyleSheet(QString("font-size: %1px").arg(qRound(pixels * escala)));
    ensurePolished();
    for (const auto& [arranjo, margens] : m_margens)
        arranjo->setContentsMargins(margens * escala);
    pnlLetreiro->setFixedHeight(qRound(alturaDoLetreiro * escala));
    for (QPushButton* tecla : findChildren<QPushButton*>())
        tecla->setFixedHeight(qRound(alturaDasTeclas * escala));
    edtCodigo->setFixedHeight(qRound(alturaDoCodigo * escala));
    CarregaImagemParceiro();
}

void TFormPrin::CarregaImagemParceiro()
{
    QPixmap imagem;
    // The PNG wins, and the JPG is tried only if the PNG is missing or cannot be read. The files
    // are read again at each call, so a new picture appears without a restart.
    for (const char* arquivo : {"parceiro.png", "parceiro.jpg"}) {
        if (imagem.isNull())
            imagem.load(tConfig::PastaImagens() + arquivo);
    }
    imgParceiro->setVisible(!imagem.isNull());
    // limpaVenda calls this from the constructor, before there is a scale; aplicaEscala calls it
    // again later. The picture fits in 480×200 times the scale and keeps its proportions: 960×200
    // becomes 480×100 at scale 1.
    if (!imagem.isNull() && m_escala > 0)
        imgParceiro->setPixmap(
            imagem.scaled(QSize(480, 200) * m_escala, Qt::KeepAspectRatio, Qt::SmoothTransformation));
}

// executa calls this after a command, limpaVenda between sales and the timer when the day changes,
// so it reads everything afresh instead of keeping a copy.
void TFormPrin::mostraIdentificacao()
{
    const tContribuinte loja = DadosEmpresa();
    const QString nome = loja.fantasia.isEmpty() ? loja.razaoSocial : loja.fantasia;
    lblLoja->setText(nome);
    lblUserName->setText(NomeUsuarioLogado());
    QStringList partes{nome, "Caixa " + ComZeros(2, m_caixa.config.NCAIXA), documentoFiscalDe(m_caixa)};
    if (m_caixa.pagamento.TefManual)
        partes << "TEF manual";
    if (m_caixa.config.AlterarDataMovto)
        partes << "Movimento de " + FormataData(m_caixa.diaDoMovimento());
    partes << "Versão " + VersaoPrograma();
    lblCaixa->setText(partes.join("   ·   "));

    const QStringList simulados = SimuladosNoCaixa(m_caixa);
    // One or two simulators are named on the label; with three or more it has a single word and
    // the names are in the tooltip.
    lblSimulador->setText(simulados.size() > 2 ? "SIMULADORES" : "SIMULADOR: " + simulados.join(", "));
    lblSimulador->setToolTip(simulados.join(", "));
    lblSimulador->setVisible(!simulados.isEmpty());
}

void TFormPrin::mostraLista()
{
    // isHidden tells whether the list itself was hidden, even while the window is not on the
    // screen yet, when isVisible would be false either way.
    if (!listItems->isHidden())
        return;
    pnlEspera->hide();
    listItems->show();
    // The layout is settled at once, so that ajusta works with the size the list has just gained
    // and not with the one from before it was shown.
    listItems->parentWidget()->layout()->activate();
    listItems->ajusta();
    atualizaComandos();
}

// Delivers the pending layout and paint requests without running the event loop. The text appears
// while a command is still working, and no key or timer gets in between.
void TFormPrin::pintaAgora()
{
    QApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
    QApplication::sendPostedEvents(this, QEvent::UpdateRequest);
}

void TFormPrin::mostraLetreiro(const Letreiro& letreiro)
{
    lblTitleGeral1->setText(letreiro.unica);
    lblTitle1_1->setText(letreiro.superior);
    lblTitle2_1->setText(letreiro.inferior);
    // A lower line calls for the two-line form. Without one, the single large text takes the place
    // of both.
    const bool dupla = !letreiro.inferior.isEmpty();
    lblTitleGeral1->setVisible(!dupla);
    AcessarVisible({lblTitle1_1, lblTitle2_1}, dupla);
    // A terminal that is for queries only invites no sale.
    lblDica->setVisible(m_caixa.ecf.EcfDesligado || m_caixa.ecf.EcfDisponivel);
    pintaAgora();
}

void TFormPrin::mostraTotal(Currency total)
{
    const EstadoVenda& venda = m_caixa.venda;
    // Who pays a part of an instalment is forgiven nothing.
    const Currency falta = FaltaDoRecebimento(venda);
    // A subtotal of 100 with a total of 95 gives -5, shown as “Desconto” 5; a total of 103 shows
    // “Acréscimo” 3. An amount missing from a receipt takes precedence over both, and no
    // difference reads as a discount of zero.
    const Currency ajuste = total - venda.subtotal;
    // The count comes from the list, so the items have to be in it before the total is shown.
    lblItens->setText(QString::number(listItems->vendidos()));
    lblSubtotal->setText(CurrToStr2(venda.subtotal));
    lblTipoAjuste->setText(falta > 0 ? "Falta" : ajuste > 0 ? "Acréscimo" : "Desconto");
    lblAjuste->setText(CurrToStr2(falta > 0 ? falta : ajuste.abs()));
    lblTotal->setText(venda.modoDevolucao ? "DEVOLUÇÃO  R$" : venda.modoRecebimento ? "RECEBIMENTO  R$" : "TOTAL  R$");
    edtTot1->setText(CurrToStr2(total));
}

void TFormPrin::mostraTrocoAnterior(Currency troco)
{
    lblTrocoAnterior->setText("Troco anterior: " + CurrToStr2(troco));
    lblTrocoAnterior->setVisible(troco > 0);
}

void TFormPrin::acrescentaItem(const ItemDbf& item)
{
    // The change of the previous sale stays readable during the first item and goes with the
    // second.
    if (item.item > 1)
        mostraTrocoAnterior(0);
    mostraLista();
    listItems->acrescentaItem(item);
}

void TFormPrin::atualizaItem(const ItemDbf& item)
{
    listItems->atualizaItem(item);
}

void TFormPrin::acrescentaLinha(const QString& texto, Currency valor)
{
    mostraLista();
    listItems->AdicionaLinha({.nome = texto, .subtotal = valor});
}

// Returns the screen to waiting, with the register open or closed. m_caixaAberto is set first,
// because the refresh of the commands at the end depends on it. The change of the last sale is
// kept while the register stays open, and the totals are left to mostraTotal.
void TFormPrin::limpaVenda(bool caixaAberto)
{
    m_caixaAberto = caixaAberto;
    if (!caixaAberto)
        mostraTrocoAnterior(0);
    listItems->Limpa();
    listItems->hide();
    pnlEspera->show();
    lblDica->setText(caixaAberto ? "Passe o produto no leitor ou digite o código"
                                 : "Para abrir o caixa, tecle F10 e escolha Abertura");
    lblDescTabPreco->hide();
    lblVndLimite->clear();
    edtCodigo->clear();
    edtCodigo->setEnabled(caixaAberto);
    edtCodigo->setFocus();
    CarregaImagemParceiro();
    mostraIdentificacao();
    atualizaComandos();
}

void TFormPrin::mostraTabelaPreco(const QString& tabela)
{
    lblDescTabPreco->setText("Tabela de preço: " + tabela);
    lblDescTabPreco->setVisible(!tabela.isEmpty());
}

// The date received is not used: mostraIdentificacao asks the register for the day, and shows it
// only where the setting lets it be changed.
void TFormPrin::mostraDataMovimento(QDate)
{
    mostraIdentificacao();
}

// Customer and operator take turns in the same panel. The name is read from the sale, so it has to
// be there before this is called with true.
void TFormPrin::exibeCliente(bool visivel)
{
    lblPapel->setText(visivel ? "CLIENTE" : "OPERADOR");
    lblVndNome->setText(visivel ? m_caixa.venda.cliente.nome : QString());
    AcessarVisible({lblVndNome, lblVndLimite}, visivel);
    lblUserName->setVisible(!visivel);
}

void TFormPrin::mostraModo(bool offLine, const QString& legendaDoMenu)
{
    imgOffLine->setVisible(offLine);
    imgOnLine->setVisible(!offLine);
    menuOffLine->setText(u'&' + legendaDoMenu);
}

void TFormPrin::trazParaFrente()
{
    // Clears just the minimised state, so a maximised window comes back maximised. If a modal
    // dialog is open, the activation goes to it, since the window behind could not take the keys.
    setWindowState(windowState() & ~Qt::WindowMinimized);
    raise();
    (QApplication::activeModalWidget() ? QApplication::activeModalWidget() : this)->activateWindow();
}
