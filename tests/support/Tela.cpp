/*
 * Drives the program's windows with synthetic keys and clicks, and answers modal dialogs from
 * scripts registered beforehand. A key may open a dialog that runs its own event loop, so the call
 * that sent it does not return until the dialog closes. Meanwhile the Vigia event filter sees the
 * dialog appear and has atende run its script from a timer. The list of scripts is shared by both
 * sides and emptied after each test.
 */
#include "support/Tela.h"

#include "core/forms/FormPadraoECF.h"
#include "core/forms/Teclado.h"
#include "platform/Arquivos.h"
#include "support/OperadorRoteirizado.h"

#include <QApplication>
#include <QTest>
#include <QTimer>

#include <gtest/gtest.h>

#include <list>

namespace {

// What to do with one kind of window. The type's name serves only for the failure message;
// reconhece decides whether the script fits.
struct Roteiro {
    const char* tipo;
    std::function<bool(QWidget&)> reconhece;
    std::function<void(QWidget&)> executa;
    tela::Vezes vezes;
};

/// What the desktop's frame leaves of 1024 by 768.
constexpr QSize menorTela(1016, 730);

// Searched from the front, so two scripts for the same type are used in the order they were
// registered.
std::list<Roteiro> roteiros;

QString nomeDe(const QWidget& janela)
{
    const auto* form = dynamic_cast<const TFormPadrao*>(&janela);
    return form ? form->nomeDaClasse() : janela.metaObject()->className();
}

std::string descricaoDe(const QWidget& janela)
{
    QStringList textos{nomeDe(janela), janela.windowTitle()};
    for (const QLabel* rotulo : janela.findChildren<QLabel*>())
        textos << rotulo->text();
    textos.removeAll("");
    return textos.join(" | ").toStdString();
}

/// There is no desktop here to hand the keyboard back when a dialog closes.
void ativa(QWidget& janela)
{
    // A popup is left as it is, and the active window needs nothing.
    if (QApplication::activeWindow() == &janela || janela.windowType() == Qt::Popup)
        return;
    janela.activateWindow();
    // Lets the activation take effect before a key is sent.
    QApplication::processEvents();
}

void assenta()
{
    // Pending events go first, as they may close a window or open another and so change which one
    // is in front.
    QApplication::processEvents();
    if (QWidget* janela = JanelaDaVez())
        ativa(*janela);
}

void pressiona(Qt::Key tecla, Qt::KeyboardModifiers modificadores, const QString& texto)
{
    QWidget& janela = tela::atual();
    // A form is at its fullest just before the key that confirms or closes it.
    if (texto.isEmpty())
        tela::fotografa(janela, nomeDe(janela));
    // Straight to the window system, and with the release apart: the press may destroy the window.
    qt_handleKeyEvent(janela.windowHandle(), QEvent::KeyPress, tecla, modificadores, texto);
    // The release goes to whichever window is in front now, or nowhere if the press closed the
    // last one.
    if (QWidget* seguinte = JanelaDaVez())
        qt_handleKeyEvent(seguinte->windowHandle(), QEvent::KeyRelease, tecla, modificadores, texto);
    assenta();
}

void atende(QDialog& dialogo)
{
    // Turns null if the script destroys the dialog, which makes the check at the end possible.
    const QPointer<QDialog> aberto = &dialogo;
    const auto achado =
        std::ranges::find_if(roteiros, [&](const Roteiro& roteiro) { return roteiro.reconhece(dialogo); });
    if (achado == roteiros.end()) {
        ADD_FAILURE() << "Unexpected window: " << descricaoDe(dialogo);
        // Closing it lets the code that waits for the dialog go on; otherwise the test would hang.
        return dialogo.done(QDialog::Rejected);
    }
    // Copied, as erasing the entry destroys its function. The entry goes before the script runs,
    // so that a second dialog of this type opened from within it finds the next script.
    const auto executa = achado->executa;
    if (achado->vezes == tela::Vezes::Uma)
        roteiros.erase(achado);
    // This runs from a timer, and an exception must not pass through Qt's event loop.
    try {
        ativa(dialogo);
        tela::fotografa(dialogo, nomeDe(dialogo));
        executa(dialogo);
    } catch (const std::exception& erro) {
        ADD_FAILURE() << erro.what();
    }
    if (aberto && aberto->isVisible()) {
        ADD_FAILURE() << "The script left this window open: " << descricaoDe(dialogo);
        dialogo.done(QDialog::Rejected);
    }
}

class Vigia : public QObject, public testing::EmptyTestEventListener {
    bool eventFilter(QObject* alvo, QEvent* evento) override
    {
        // Spontaneous events come from the window system, not from the program showing a dialog.
        auto* dialogo =
            evento->type() == QEvent::Show && !evento->spontaneous() ? qobject_cast<QDialog*>(alvo) : nullptr;
        if (dialogo && dialogo->isModal()) {
            ExigeForaDeTransacao(dialogo->objectName());
            agenda(dialogo);
        }
        // The event is only watched, so it goes on to the dialog.
        return false;
    }

    /// Behind the form's own first steps, which may already close it.
    static void agenda(QDialog* dialogo)
    {
        // The timer fires once the event loop turns again. With the dialog as its context, it is
        // dropped if the dialog is destroyed first.
        QTimer::singleShot(0, dialogo, [dialogo] {
            if (dialogo->isVisible())
                atende(*dialogo);
        });
    }

    void OnTestEnd(const testing::TestInfo&) override
    {
        // The list is emptied before the check, so a failure here carries nothing into the next
        // test. Scripts for every time may remain, used or not.
        for (const Roteiro& roteiro : std::exchange(roteiros, {}))
            EXPECT_EQ(roteiro.vezes, tela::Vezes::Todas) << "Never opened: " << roteiro.tipo;
        DefineGanchosDoCaixa({});
    }
};

} // namespace

namespace tela {

void mostra(QWidget& form)
{
    form.show();
    QApplication::processEvents();
    // A form may close itself in its first events, and then there is nothing to activate or
    // picture.
    if (!form.isVisible())
        return;
    ativa(form);
    fotografa(form, nomeDe(form));
}

QWidget& atual()
{
    QWidget* janela = JanelaDaVez();
    if (!janela)
        throw std::logic_error("No window is open.");
    ativa(*janela);
    return *janela;
}

void tecla(QKeyCombination combinacao)
{
    const Qt::Key codigo = combinacao.key();
    // Qt numbers its special keys from Key_Escape up. Key_A lies below and sends "a", while
    // Key_F2, or A with Ctrl, sends no text and so also gets a picture in pressiona.
    const bool imprimivel = codigo < Qt::Key_Escape && !(combinacao.keyboardModifiers() & (Qt::CTRL | Qt::ALT));
    pressiona(codigo, combinacao.keyboardModifiers(), imprimivel ? QString(QChar(codigo).toLower()) : QString());
}

void digita(const QString& texto)
{
    for (const QChar letra : texto) {
        if (letra == u'\n' || letra == u'\t')
            tecla(letra == u'\n' ? Qt::Key_Return : Qt::Key_Tab);
        else
            pressiona(Qt::Key(letra.toUpper().unicode()), {}, letra);
    }
}

void preenche(const QString& nome, const QString& texto)
{
    QWidget& campo = controle(nome);
    if (!campo.isEnabled() || EstaOculto(&campo))
        throw std::logic_error("The operator cannot reach " + nome.toStdString());
    Foca(&campo);
    // Typing replaces the selected text. Other controls just receive the keys.
    if (qobject_cast<QLineEdit*>(&campo) || qobject_cast<QPlainTextEdit*>(&campo)) {
        QMetaObject::invokeMethod(&campo, "selectAll");
        // With "" or "\n" no character would replace the selection, so it is deleted first.
        if (texto.trimmed().isEmpty())
            tecla(Qt::Key_Backspace);
    }
    digita(texto);
}

void clica(const QString& nome)
{
    QWidget& alvo = controle(nome);
    if (!alvo.isEnabled() || !alvo.isVisible())
        throw std::logic_error("The operator cannot click " + nome.toStdString());
    // Near the left edge, where a check box has its mark; the middle of a wide one may lie beyond
    // its label.
    QTest::mouseClick(&alvo, Qt::LeftButton, {}, QPoint(12, alvo.height() / 2));
    assenta();
}

QString texto(const QString& nome)
{
    const QWidget& alvo = controle(nome);
    // A property the control lacks gives an invalid value, so a combo box falls through to
    // currentText. An empty text is valid and ends the search.
    for (const char* propriedade : {"text", "currentText", "plainText"}) {
        if (const QVariant valor = alvo.property(propriedade); valor.isValid())
            return valor.toString();
    }
    return ValorDoControle(&alvo).texto();
}

QStringList linhas(const QString& nome)
{
    const auto& grade = controle<GradeBase>(nome);
    QStringList textos;
    for (int linha = 0; linha < grade.quantidade(); ++linha) {
        QStringList celulas;
        for (const int coluna : grade.colunasVisiveis())
            celulas << grade.texto(linha, coluna);
        textos << celulas.join(u'|');
    }
    return textos;
}

QString foco()
{
    const QWidget* focado = atual().focusWidget();
    return focado ? focado->objectName() : QString();
}

void espera(const std::function<bool()>& condicao)
{
    // Events keep running for up to 20 seconds. After that the failure is recorded and the test
    // goes on.
    if (!QTest::qWaitFor(condicao, 20'000))
        ADD_FAILURE() << "Waited in vain.";
}

void fotografa(QWidget& janela, const QString& nome)
{
    const QString passeio = qEnvironmentVariable("PDV_TOUR_DIR");
    if (passeio.isEmpty() || nome.isEmpty())
        return;
    CriaPasta(passeio + "/screens");
    const QString arquivo = passeio + "/screens/" + nome;
    janela.grab().save(arquivo + ".png");
    // A window of 1200 by 700 is pictured again at 1016 by 700 and then gets its size back; one
    // that fits both ways stops here.
    if (janela.size().boundedTo(menorTela) == janela.size())
        return;
    const QSize antes = janela.size();
    janela.resize(antes.boundedTo(menorTela));
    janela.grab().save(arquivo + "-1024x768.png");
    janela.resize(antes);
}

void aoAbrir(const char* tipo, std::function<bool(QWidget&)> reconhece, std::function<void(QWidget&)> roteiro,
             Vezes vezes)
{
    roteiros.push_back({tipo, std::move(reconhece), std::move(roteiro), vezes});
}

void vigia()
{
    auto* vigia = new Vigia;
    qApp->installEventFilter(vigia);
    // The listener list takes ownership and deletes the object.
    testing::UnitTest::GetInstance()->listeners().Append(vigia);
}

} // namespace tela
