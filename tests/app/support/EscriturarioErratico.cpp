/*
 * Works a dialog with random typing, clicks and keys, all drawn from one seeded generator, so that
 * a seed repeats the same draws. trabalha counts the actions, age picks each one, and fecha leaves
 * the screen at the end. Questions and messages raised meanwhile arrive through the overridden
 * answers, which hand their text to le for checking and draw their replies from the same
 * generator. m_profundidade tells how many dialogs are being worked one inside another, and
 * m_diario keeps the latest steps for a failure's report.
 */
#include "app/support/EscriturarioErratico.h"

#include "core/forms/Arranjo.h"
#include "core/forms/Teclado.h"
#include "platform/Relogio.h"
#include "schema/Demonstracao.h"
#include "support/Tela.h"

namespace {

// A dialog nested deeper than this gets no actions and is only closed, which bounds the nesting.
constexpr int maiorProfundidade = 4;

// Repeats are weights: "1" fills 2 of the 19 places, so it comes twice as often as "2".
const QStringList sensatos = {"",  "",   "",   "1",  "1",   "2",   "3",    "4",    "7",  "8",
                              "9", "10", "13", "14", "500", "2,5", "CAFE", "5102", "000"};
// 2147483648 is one more than a signed 32-bit integer holds. The 130 letters exceed the limit of
// 30 in digita, so they go in as a single event.
const QStringList absurdos = {"0",
                              "-1",
                              "-9999999,99",
                              "0,0001",
                              "999999",
                              "2147483648",
                              "99999999999999999999",
                              "99999999*1",
                              "AÇÃO d'água \"%_\\;|&<€>",
                              QString(130, u'É'),
                              "31022026",
                              "01010001",
                              "31129999"};

/// Those of the dialog's controls that an operator could use now.
template <class T>
QList<T*> aoAlcance(QDialog& dialogo)
{
    QList<T*> controles = dialogo.findChildren<T*>();
    // findChildren also reaches into child dialogs, hence the window check. Names that start with
    // "qt_" belong to Qt's own inner widgets.
    controles.removeIf([&](T* controle) {
        return controle->window() != &dialogo || !controle->isEnabled() || EstaOculto(controle)
            || controle->objectName().isEmpty() || controle->objectName().startsWith("qt_");
    });
    return controles;
}

} // namespace

EscriturarioErratico::EscriturarioErratico(int semente)
    : m_sorte(semente)
{
}

void EscriturarioErratico::trabalha(QDialog& dialogo, int acoes)
{
    // Restores the depth on every way out, the early return included.
    const QScopedValueRollback maisFundo(m_profundidade, m_profundidade + 1);
    // Turns null if an action destroys the dialog, so the loop and fecha can still ask about it.
    const QPointer<QDialog> aberto = &dialogo;
    const auto* form = dynamic_cast<TFormPadrao*>(&dialogo);
    if (!form) // The system's own, such as the file chooser.
        return dialogo.reject();
    telasVistas << form->nomeDaClasse();
    anota("opens " + form->nomeDaClasse());
    // The outermost dialog gets the full count. From 100 actions, depth 2 draws 0 to 25 (100/2/2+1
    // is 26, exclusive) and depth 3 draws 0 to 11.
    if (m_profundidade > 1)
        acoes = m_profundidade > maiorProfundidade ? 0 : sorteia(acoes / m_profundidade / m_profundidade + 1);
    for (; acoes > 0 && aberto && aberto->isVisible(); --acoes) {
        age(dialogo);
        if (QWidget* lista = QApplication::activePopupWidget()) {
            tela::tecla(Qt::Key_Down);
            // Down may have closed the list, and Return would then land on the screen beneath.
            if (lista == QApplication::activePopupWidget())
                tela::tecla(Qt::Key_Return);
        }
    }
    fecha(aberto);
}

void EscriturarioErratico::age(QDialog& dialogo)
{
    static const QKeyCombination teclas[] = {Qt::Key_Return, Qt::Key_Return, Qt::Key_Tab,
                                             Qt::Key_Down,   Qt::Key_Up,     Qt::Key_Space,
                                             Qt::Key_Delete, Qt::Key_F7,     Qt::CTRL | Qt::Key_PageDown};
    const auto umDe = [&](const auto& lista) { return lista[sorteia(int(std::size(lista)))]; };
    // Of 100 draws, 45 type, 15 move the focus, 20 press a button and 20 send a key from the
    // table.
    const int dado = sorteia(100);
    if (dado < 45) {
        digita(dialogo.focusWidget());
    } else if (dado < 60) {
        QList<QWidget*> controles = aoAlcance<QWidget>(dialogo);
        controles.removeIf([](const QWidget* controle) { return !(controle->focusPolicy() & Qt::TabFocus); });
        if (!controles.isEmpty())
            Foca(umDe(controles));
    } else if (dado < 80) {
        QList<QAbstractButton*> botoes = aoAlcance<QAbstractButton>(dialogo);
        // Buttons marked Esc are left out of the draw, since fecha sends that key itself.
        botoes.removeIf(
            [](const QAbstractButton* botao) { return !botao->isVisible() || botao->text().startsWith("Esc"); });
        if (botoes.isEmpty())
            return;
        QAbstractButton* botao = umDe(botoes);
        // Noted before the click, which may not return until a dialog it opened has closed; a
        // failure in there needs this step in the diary.
        anota("presses " + botao->text());
        // Near the left edge, because a check box reacts only over its mark and label, and the
        // centre of a wide one may be blank.
        QTest::mouseClick(botao, Qt::LeftButton, {}, QPoint(12, botao->height() / 2));
    } else {
        const QKeyCombination tecla = umDe(teclas);
        anota(QKeySequence(tecla).toString() + " in " + tela::foco());
        tela::tecla(tecla);
    }
}

void EscriturarioErratico::digita(QWidget* campo)
{
    QString texto;
    // Any other widget, or no focus at all, leaves the text empty, and only Enter is typed.
    if (qobject_cast<QLineEdit*>(campo) || qobject_cast<QPlainTextEdit*>(campo)) {
        // A million labels is a fair order, which only takes minutes.
        const bool etiquetas = campo->objectName() == "edtQuant" && campo->window()->objectName().contains("Etiq");
        const QStringList& textos = sorteia(5) == 0 && !etiquetas ? absurdos : sensatos;
        texto = textos[sorteia(textos.size())];
        // The reference keeps the identity of the list drawn, so comparing addresses tells which
        // it was. A sensible date is today two times in three, otherwise from 30 days back to 29
        // ahead.
        if (dynamic_cast<TEditDate*>(campo) && &textos == &sensatos)
            texto = Hoje().addDays(sorteia(3) == 0 ? sorteia(60) - 30 : 0).toString("ddMMyyyy");
        QMetaObject::invokeMethod(campo, "selectAll");
        // As one event, which is quicker than key by key and meets the same validators.
        QKeyEvent digitado(QEvent::KeyPress, Qt::Key_unknown, {}, texto);
        if (texto.size() > 30)
            QApplication::sendEvent(campo, &digitado);
    }
    anota("types '" + texto.left(30) + "' in " + tela::foco());
    // Long text has already gone in above, so only its Enter remains.
    tela::digita(texto.size() > 30 ? "\n" : texto + u'\n');
}

void EscriturarioErratico::fecha(const QPointer<QDialog>& dialogo)
{
    // One Esc may not be enough, as a question it raises gets a random answer.
    for (int vezes = 0; vezes < 20 && dialogo && dialogo->isVisible(); ++vezes) {
        anota("Esc");
        tela::tecla(Qt::Key_Escape);
    }
    if (dialogo && dialogo->isVisible())
        dialogo->done(QDialog::Rejected);
}

void EscriturarioErratico::anota(const QString& acao)
{
    if (qEnvironmentVariableIsSet("PDV_SEMENTE"))
        std::cerr << QString(m_profundidade, u' ').toStdString() << acao.toStdString() << '\n';
    // Keeps twelve entries: the last eleven and the new one. While there are fewer, the negative
    // start makes mid return the whole list.
    m_diario = m_diario.mid(m_diario.size() - 11) << acao;
}

void EscriturarioErratico::le(const QString& mensagem)
{
    static const QRegularExpression entranhas(
        "Instrução SQL|Falha na conexão com a Base|std::|bad[ _]|vector|map::|[Cc]oluna .* (não existe|inexistente)");
    ExigeForaDeTransacao(mensagem);
    mensagens << mensagem;
    if (mensagem.contains(entranhas))
        ADD_FAILURE() << mensagem.left(300).toStdString() << "\nafter: " << m_diario.join("; ").toStdString();
    anota("reads " + mensagem.simplified().left(90));
}

// Says yes three times in four, whatever the default.
bool EscriturarioErratico::pergunta(const QString& texto, bool)
{
    le(texto);
    return sorteia(4) > 0;
}

std::optional<OpcaoEscolhida> EscriturarioErratico::escolhe(const Escolha& escolha)
{
    le(escolha.titulo);
    // The extra number means giving up: with 3 options, 0 to 2 choose and 3 cancels. An empty list
    // can only cancel.
    const int indice = sorteia(escolha.opcoes.size() + 1);
    if (indice == escolha.opcoes.size())
        return std::nullopt;
    return OpcaoEscolhida{indice, sorteia(2) ? escolha.texto : absurdos[sorteia(absurdos.size())]};
}

int EscriturarioErratico::liberacaoSupervisor(const QString& mensagem)
{
    return pergunta(mensagem, true) ? LojaDemonstracao::supervisor : 0;
}

std::optional<QString> EscriturarioErratico::motivo(int maximo)
{
    // Fills the whole length allowed with a letter that takes two bytes in UTF-8, so a limit
    // counted in bytes would show.
    return pergunta("Motivo", true) ? std::optional(QString(maximo, u'É')) : std::nullopt;
}
