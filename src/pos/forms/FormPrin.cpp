/*
 * Runs the till's main window: its start-up order, its keys, its closing, the entry of items and a
 * timer of one second. A code leaves edtCodigo through pesquisaProduto for the rules of the sale,
 * while menu commands and function keys go through executa. These paths share m_operacoes: above
 * zero, executa refuses commands, the window will not close and the timer does no background work.
 * An event loop that runs inside a command therefore cannot start another command.
 */
#include "pos/forms/FormPrin.h"

#include "core/forms/Teclado.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "pos/Comandos.h"
#include "pos/Reinicio.h"
#include "pos/forms/itens/FormPedeNumero.h"
#include "pos/itens/Cancelamentos.h"
#include "pos/itens/LancaProduto.h"
#include "pos/pagamento/FechamentoVenda.h"
#include "till_state/Modo.h"

#include <QApplication>
#include <QScopedValueRollback>

using namespace std::chrono_literals;

TFormPrin::TFormPrin(Pdv& pdv)
    : m_pdv(pdv)
    , m_ultimaEntrada(Agora())
    , m_ultimaProcura(m_ultimaEntrada)
{
    setWindowFlags(Qt::Window);
    setWindowTitle("PAF-ECF");
    // The menus come before the screen, because montaTela makes the row of keys from the commands
    // they register.
    montaMenuCaixa();
    montaMenuVenda();
    m_retaguarda = novoMenu("menuRetaguarda", "&Retaguarda");
    montaMenuOffLine();
    montaMenuUtilitarios();
    montaTela();
    resize(1024, 768);

    // From here on the rules may call this screen, so its widgets must already exist.
    m_caixa.usaTela(this);
    limpaVenda(m_caixa.controle() != 0);
    mostraTotal(0);
    exibeCliente(false);
    MostraModoDoCaixa(m_caixa);

    aoTeclar(Qt::Key_Return, [this] { LancaProduto(); });
    aoTeclar(Qt::Key_Escape, [this] { edtCodigo->clear(); });
    aoTeclar(Qt::Key_Up, [this] { listItems->Anterior(); });
    aoTeclar(Qt::Key_Down, [this] { listItems->Proximo(); });
    // With no quando given it takes the first value, Sempre, so this key works during a sale too.
    // Going through executa still keeps it out while a command runs.
    aoTeclar(Qt::CTRL | Qt::Key_P, [this] { executa({.acao = [this] { AlternaEcf(m_pdv); }}); });
    aoSinal(&Timer1, &QTimer::timeout, [this] { Timer1Timer(); });
    Timer1.setObjectName("Timer1");
    Timer1.start(1s);
    // The first tick is run by hand, so that the clock is not blank for a second. The window is
    // still hidden, so parada stops it before the background work.
    Timer1Timer();
}

TFormPrin::~TFormPrin()
{
    m_caixa.usaTela(nullptr);
}

void TFormPrin::abre(const Acao& preparo)
{
    showMaximized();
    activateWindow();
    executa({.acao = preparo});
}

bool TFormPrin::FormKeyDown(QKeyCombination tecla)
{
    // With the register closed nothing takes the focus back from the menu bar.
    if (barraDeMenus->hasFocus() && barraDeMenus->activeAction())
        return false;
    // A key that belongs to a command is consumed even when executa refuses it: F4 without a sale
    // does nothing more. Key_unknown is left out because it marks the commands without a key.
    for (const auto& [acao, item] : m_comandos) {
        if (item.tecla == tecla && tecla.key() != Qt::Key_unknown) {
            executa(item);
            return true;
        }
    }
    return TFormPadrao::FormKeyDown(tecla);
}

bool TFormPrin::FormCloseQuery()
{
    if (m_operacoes > 0)
        return false;
    if (OperacaoEmAndamento(m_caixa))
        AbortaComMsg("Há uma operação em andamento.\nFinalize-a ou cancele-a antes de sair.");
    QString aviso;
    // A damaged table must not keep anybody here.
    Protege([&] { aviso = AvisoDasVendasSoAqui(m_caixa); });
    return PerguntaDefNao((aviso.isEmpty() ? QString() : aviso + "\n\n") + "Deseja sair do sistema?");
}

// Notes the time of the last key or mouse button and passes the event on. Moving the mouse does
// not count as activity.
bool TFormPrin::eventFilter(QObject* alvo, QEvent* evento)
{
    if (evento->type() == QEvent::KeyPress || evento->type() == QEvent::MouseButtonPress)
        m_ultimaEntrada = Agora();
    return TFormPadrao::eventFilter(alvo, evento);
}

void TFormPrin::LancaProduto()
{
    // A closed register disables the field, and a scan's Enter is all that arrives.
    if (edtCodigo->texto().isEmpty() && m_caixaAberto)
        return;
    pesquisaProduto();
}

void TFormPrin::pesquisaProduto()
{
    const QString digitado = edtCodigo->texto();
    edtCodigo->clear();
    // It adds one instead of setting 1, because F2 arrives from executa with the count at 1: it
    // goes to 2 and back to 1. Enter comes here directly, from zero.
    const QScopedValueRollback ocupada(m_operacoes, m_operacoes + 1);
    const EntradaDeItem item;
    ConcluiFechamentoInterrompido(m_pdv);
    ::LancaProduto(m_pdv, digitado);
}

/// Who forgets Enter after the last code would close the sale without that item.
void TFormPrin::exigeCodigoLancado()
{
    if (const QString digitado = edtCodigo->texto(); !digitado.isEmpty())
        AbortaComMsg("“" + digitado + "” não foi lançado. Enter lança, Esc apaga.");
}

void TFormPrin::cancelaItem()
{
    const ItemDbf* atual = listItems->atual();
    const bool vendeDav = !m_caixa.venda.davPre.isEmpty() && !m_caixa.venda.modoDevolucao;
    const QString documento = m_pdv.registroVenda.operacao == OperacaoVenda::preVenda ? "da pré-venda" : "do DAV";
    // The number suggested is that of the current line without its sign, so -3 suggests 3, or 0
    // with no current line. Leaving without a number cancels nothing.
    const auto numero = PedeNumero(
        {.titulo = "Cancelar Item",
         .subtitulo = QString("Informe o número do item na lista.")
             + (vendeDav ? "\nVendida só uma parte " + documento + ", o resto não fica para outra venda." : ""),
         .rotulo = "Item:",
         .sugerido = atual ? std::abs(atual->item) : 0,
         .confere = [this](Currency item) { ExigeItemNaVenda(m_caixa, int(item.inteiro())); }});
    if (numero)
        CancelaItem(m_pdv, int(numero->inteiro()));
}

bool TFormPrin::parada() const
{
    const Teclado* teclado = Teclado::atual();
    return isVisible() && m_operacoes == 0 && !(teclado && teclado->esperando()) && !QApplication::activeModalWidget()
        && !QApplication::activePopupWidget() && edtCodigo->text().isEmpty();
}

void TFormPrin::exportaNaOciosidade()
{
    // The server may be off for the night, and the till must not be found off-line in the morning.
    const std::optional<bool> atende = m_exportando ? true : m_sonda.atende(m_caixa.banco.endereco());
    // Without an answer yet, the idle time stays as it is and the next tick asks again. With the
    // server away or nothing more to send, the idle time starts again from zero, which spaces out
    // the attempts.
    if (!atende)
        return;
    // The rest follows at the next tick, unless a key comes first.
    m_exportando = *atende && ExportaNaOciosidade(m_pdv);
    if (!m_exportando)
        m_ultimaEntrada = Agora();
}

void TFormPrin::Timer1Timer()
{
    const QDateTime agora = Agora();
    lblRelogio->setText(FormataData(agora.date()) + "   " + agora.toString("HH:mm"));
    if (m_dia != agora.date()) {
        m_dia = agora.date();
        mostraIdentificacao();
    }
    if (!parada())
        return;
    const std::chrono::seconds ocioso(m_ultimaEntrada.secsTo(agora));
    // Setting 1 is enough here, as parada has just seen zero.
    const QScopedValueRollback ocupada(m_operacoes, 1);
    if (HoraDeExportar(m_caixa, ocioso))
        exportaNaOciosidade();
    else
        m_exportando = false;
    if (ocioso <= 10s || OperacaoEmAndamento(m_caixa))
        return;
    m_pdv.NFCeCaixa.sondaSefaz();
    // A price published now is the next sale's, which may be an hour away.
    if (std::abs(m_ultimaProcura.secsTo(agora)) >= 60) {
        // Noted before the search, so that a failing one also waits a minute. The absolute value
        // above serves a clock set back: -3600 seconds count as due, not as an hour of waiting.
        m_ultimaProcura = agora;
        TomaPacotePublicado(m_caixa);
    }
}
