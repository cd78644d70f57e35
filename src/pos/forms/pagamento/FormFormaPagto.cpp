/*
 * Runs the payment step of a sale: number keys open the species, and the totals are redrawn after
 * each one until nothing is left to pay. The amounts live in m_caixa.pagamento, shared with the
 * windows of each species; this form reads them back and keeps only m_tefCancelado for itself.
 * Keys pass through botaoDeTecla, which runs the action and then AtualizaTotaisFormaPagto, and
 * that refresh is also what closes the window once the payment is complete. Leaving early goes
 * through FormCloseQuery, which must first undo any pending card session.
 */
#include "pos/forms/pagamento/FormFormaPagto.h"

#include "core/Campos.h"
#include "core/forms/Teclado.h"
#include "platform/Formatos.h"
#include "pos/PlanoDaVenda.h"
#include "pos/pagamento/Especies.h"
#include "pos/pagamento/FechamentoVenda.h"
#include "pos/pagamento/FormaDePagamento.h"
#include "till_state/RotinasCaixa.h"

#include <QApplication>

namespace {

// The "zerado" state lets an amount of zero be drawn differently from the others.
void mostraValor(QLabel* rotulo, Currency valor)
{
    rotulo->setText(CurrToStr2(valor));
    DefineEstado(rotulo, "zerado", valor == 0);
}

} // namespace

TFormFormaPagto::TFormFormaPagto(Pdv& pdv)
    : TFormPadrao(pdv.caixa.venda.modoRecebimento ? "Recebimento" : "Pagamento", pdv.caixa.venda.cliente.nome)
    , m_pdv(pdv)
{
    DefinePapel(this, "caixa");
    if (!m_caixa.venda.cliente.nome.isEmpty())
        setWindowTitle(m_caixa.venda.cliente.nome);
    pnlTitulo->layout()->addWidget(lblTEF);
    monta({EmLinha({montaEspecies(), montaTotais()})});

    // Keys 7 and 8 come after those of the species, which are numbered from 1 in montaEspecies.
    botaoDeTecla("btnDesconto", "Desconto", Qt::Key_7, [this] { SolicitaDescontoOuAcrescimo(m_pdv, false); });
    botaoDeTecla("btnAcrescimo", "Acréscimo", Qt::Key_8, [this] { SolicitaDescontoOuAcrescimo(m_pdv, true); });
    btnCtrlF5 = botao("btnCtrlF5", "PIX sem TEF", [this] { alternaTef(); });
    btnCtrlF5->setVisible(m_caixa.config.TEF);
    aoTeclar(Qt::CTRL | Qt::Key_F, [this] { alternaTef(); });
    // Shown only in modoRecebimento, where less than the whole may be accepted. An ordinary sale
    // has no such button and closes by itself when the total is covered.
    btnF7 = botaoPrincipal("btnF7", "Finalizar", [this] {
        AceitaRecebimentoParcial(m_pdv);
        conclui();
    });
    btnF7->setVisible(m_caixa.venda.modoRecebimento);
    botaoFechar("btnFechar", "Voltar");
}

QLayout* TFormFormaPagto::montaEspecies()
{
    QBoxLayout* coluna = EmColuna({});
    for (const QString& especie : Especie::dePagamento) {
        // m_linhas grows at the end of each turn, so its size is the position of this species: the
        // first gets key 1, and the third, with two rows already stored, gets key 3. Changing the
        // order of Especie::dePagamento changes the keys.
        TBotao* tecla = botaoDeTecla("btn" + especie, NomeNoPagamento(especie), Qt::Key(Qt::Key_1 + m_linhas.size()),
                                     [this, especie] { informa(especie); });
        DefinePapel(tecla, "especie");
        // ValorPagoEm gives a pointer to the member of EstadoPagamento that holds this species'
        // amount, so the refresh can read each row in one loop without a case for each species.
        const LinhaDeEspecie linha{especie, *ValorPagoEm.de(especie), tecla, criaValor("get" + especie),
                                   cria<TRotulo>("imgInd" + especie, "combinado")};
        DefinePapel(linha.imgInd, "etiqueta");

        // The layout is set on the button itself: the amount and labels are its children and are
        // drawn over its face, pushed to the right by the stretch.
        auto* conteudo = new QHBoxLayout(tecla);
        conteudo->setContentsMargins(0, 0, 14, 0);
        conteudo->addStretch();
        if (especie == Especie::dinheiro)
            conteudo->addWidget(lblPdvDescVista, 0, Qt::AlignVCenter);
        conteudo->addWidget(linha.imgInd, 0, Qt::AlignVCenter);
        conteudo->addWidget(linha.lblValor);
        coluna->addWidget(tecla);
        m_linhas.push_back(linha);
    }
    DefinePapel(lblPdvDescVista, "etiqueta");
    return coluna;
}

QWidget* TFormFormaPagto::montaTotais()
{
    const auto linha = [](const QString& rotulo, QLabel* valor) {
        return EmLinha({new TRotulo(rotulo), ItemDeTela::folga(), valor});
    };
    DefineEstado(getDesc, "sinal", "positivo");
    DefineEstado(getAcres, "sinal", "negativo");
    getTotal1->setAlignment(Qt::AlignRight | Qt::AlignVCenter);

    auto* pnlRestante = cria<QFrame>("pnlRestante");
    QBoxLayout* restante = EmColuna({lblTot, getTotal1});
    restante->setContentsMargins(16, 12, 16, 8);
    pnlRestante->setLayout(restante);
    // Takes the height left over in the column, so what is still to pay stands out from the other
    // totals.
    pnlRestante->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
    return Bloco({Quadro({},
                         {linha("Subtotal", getSubtotal), linha("Desconto", getDesc), linha("Acréscimo", getAcres),
                          linha("A pagar", getTotalVenda), linha("Pago", getPago)}),
                  pnlRestante});
}

// Wraps the action in what each numbered key needs: nothing happens after the cards were undone,
// and the totals are refreshed at the end. The action runs between a copy of the payment state and
// its possible return.
TBotao* TFormFormaPagto::botaoDeTecla(const QString& nome, const QString& rotulo, Qt::Key tecla, Acao acao)
{
    Acao passo = [this, acao = std::move(acao)] {
        if (m_tefCancelado)
            return;
        // A full copy, not a reference, since the action changes m_caixa.pagamento itself.
        const EstadoPagamento antes = m_caixa.pagamento;
        Protege(acao);
        // The key was the first digit of a scanned code, and opening a species had emptied it.
        if (Teclado::atual() && Teclado::atual()->fechouJanelaAberta())
            m_caixa.pagamento = antes;
        AtualizaTotaisFormaPagto();
    };
    // Up to key 6 the button is only created, because montaEspecies puts it in its own column. The
    // later keys go through botao, like the form's other commands.
    return tecla <= Qt::Key_6 ? criaBotao(nome, rotulo, std::move(passo), tecla)
                              : botao(nome, rotulo, std::move(passo), tecla);
}

void TFormFormaPagto::informa(const QString& especie)
{
    // A barcode may begin with the card's key, and what the customer's card was asked cannot be closed like a window.
    const bool pedeCartao = especie == Especie::cartao && m_caixa.config.TEF && !m_caixa.pagamento.TefManual;
    // While a code is still being read the card key is ignored; the other species open at once,
    // because botaoDeTecla can put the payment back afterwards.
    if (!pedeCartao || !Teclado::atual() || !Teclado::atual()->lendo())
        FinalizaVendaPDV(m_pdv, especie);
}

QLabel* TFormFormaPagto::criaValor(const QString& nome)
{
    QLabel* rotulo = cria<TRotulo>(nome);
    rotulo->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    DefinePapel(rotulo, "valor");
    return rotulo;
}

void TFormFormaPagto::FormShow()
{
    // Marks the species that came with the DAV; *doDav.de(...) is the flag kept for that species.
    const PorEspecie<bool> doDav = EspeciesDoDav(m_pdv);
    for (const LinhaDeEspecie& linha : m_linhas)
        linha.imgInd->setVisible(*doDav.de(linha.especie));
    IniciaPagamento(m_pdv);
    // Without TEF in the configuration cards are always entered by hand. This comes after
    // IniciaPagamento and before the refresh, which reads TefManual.
    if (!m_caixa.config.TEF || m_caixa.pagamento.TefManual)
        DefineTefManual(m_caixa, true);
    AtualizaTotaisFormaPagto();
    // EspecieProposta has to name a species that is in m_linhas, as the result of find is used
    // directly.
    if (!m_caixa.venda.modoRecebimento)
        std::ranges::find(m_linhas, EspecieProposta(m_pdv), &LinhaDeEspecie::especie)->botao->setFocus();
}

// Puts the window in the lower right corner of the main one, but never beyond its left or top
// edge. With the main window at 0,0 and 1280 by 800, bottomRight is 1279,799; a frame of 800 by
// 600 goes to 469,179. A frame 1300 wide would give -31, and max brings it back to 0.
void TFormFormaPagto::FormActivate()
{
    for (const QWidget* janela : QApplication::topLevelWidgets()) {
        if (janela->objectName() == "TFormPrin" && janela->isVisible()) {
            const QPoint canto =
                janela->geometry().bottomRight() - QPoint(frameSize().width() + 10, frameSize().height() + 20);
            move(std::max(canto.x(), janela->x()), std::max(canto.y(), janela->y()));
        }
    }
}

bool TFormFormaPagto::FormKeyDown(QKeyCombination tecla)
{
    if (tecla != Qt::Key_Up && tecla != Qt::Key_Down)
        return TFormPadrao::FormKeyDown(tecla);
    // Down moves on like Tab and Up moves back like Shift+Tab, so the species can be walked
    // through with the arrows. True tells the caller the key was used.
    focusNextPrevChild(tecla == Qt::Key_Down);
    return true;
}

// With no card session pending, the window may close if the cards were already undone or if
// EsquecePagamentoDigitado agrees. With one pending, this attempt only undoes the cards.
bool TFormFormaPagto::FormCloseQuery()
{
    if (!m_caixa.pagamento.SessaoCapptaPendente || !m_pdv.dispositivos.tef || !m_pdv.dispositivos.tef->pendente())
        return m_tefCancelado || EsquecePagamentoDigitado(m_caixa);
    // False is returned even when the undoing worked: the window stays open with the new totals
    // and the message, and it takes another Esc to leave. If it failed, m_tefCancelado stays false
    // and the species remain usable.
    m_tefCancelado = DesfazSessaoDeCartoes(m_pdv);
    if (m_tefCancelado) {
        AtualizaTotaisFormaPagto();
        Status("Transações canceladas. Pressione Esc para voltar à venda.");
    }
    return false;
}

void TFormFormaPagto::FormClose()
{
    // Choosing to work without TEF holds for one payment only; the next starts with TEF again.
    if (m_caixa.config.TEF)
        m_caixa.pagamento.TefManual = false;
}

void TFormFormaPagto::alternaTef()
{
    // Ctrl+F gets here even when the button is hidden or disabled, so both conditions are tested
    // again. Once a card amount exists, the way of taking cards can no longer change.
    if (!m_caixa.config.TEF || m_caixa.pagamento.ValorCT != 0)
        return;
    DefineTefManual(m_caixa, !m_caixa.pagamento.TefManual);
    AtualizaTotaisFormaPagto();
}

// Redraws everything from m_caixa and keeps no totals of its own. It may end by closing the
// window, so callers should have nothing left to do after it that needs the form open.
void TFormFormaPagto::AtualizaTotaisFormaPagto()
{
    const EstadoVenda& venda = m_caixa.venda;
    for (const LinhaDeEspecie& linha : m_linhas) {
        mostraValor(linha.lblValor, m_caixa.pagamento.*linha.valor);
        DefineEstado(linha.botao, "indisponivel", m_tefCancelado || !EspecieDisponivel(m_caixa, linha.especie));
    }
    mostraValor(getSubtotal, venda.subtotal);
    // descAcres holds both in one signed amount: -5 shows -5 as discount and 0 as surcharge, while
    // 3 shows 0 and 3.
    mostraValor(getDesc, std::min<Currency>(venda.descAcres, 0));
    mostraValor(getAcres, std::max<Currency>(venda.descAcres, 0));
    mostraValor(getTotalVenda, venda.total);
    mostraValor(getPago, TotalEspeciesPagto(m_caixa.pagamento));
    lblTot->setText(TotalEspeciesPagto(m_caixa.pagamento) == 0 ? "TOTAL:" : "FALTA:");
    getTotal1->setText(CurrToStr2(ValorRestante(m_caixa)));
    lblTEF->setVisible(!m_caixa.pagamento.TefManual);
    btnCtrlF5->SetRotulo(m_caixa.pagamento.TefManual ? "Com TEF" : "PIX sem TEF");
    btnCtrlF5->setEnabled(m_caixa.pagamento.ValorCT == 0);
    atuDescVista();
    SomaSubtotalVenda(m_caixa, 0);
    if (PagamentoCompleto(m_caixa))
        conclui();
}

void TFormFormaPagto::atuDescVista()
{
    // The rate is asked again at each refresh because it depends on the cash amount entered so
    // far.
    const Currency taxa = DescontoAVista(m_caixa, m_caixa.pagamento.ValorDN);
    lblPdvDescVista->setText(taxa > 0 ? CurrToStr(taxa) + '%' : QString());
    lblPdvDescVista->setVisible(taxa > 0);
}
