#pragma once

#include "core/forms/FormPadrao.h"
#include "core/forms/Grade.h"

#include <functional>

/// Works the screens as an operator does. Everything acts on the window in front.
///
///     TFormRegCliente form;
///     tela::mostra(form);
///     tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("maria\n"); });
///     tela::tecla(Qt::Key_F2);
///     EXPECT_EQ(tela::texto("edtNome"), "MARIA");
///
/// Message boxes and questions are not windows here: they go to the fixture's scripted `operador`.
namespace tela {

/// Shows a form, without waiting for it to close, and gives it the keyboard.
void mostra(QWidget& form);

/// The window that has the keyboard.
QWidget& atual();

/// A control of that window; the test ends if there is none of that name and type. The name comes by value, as a
/// compiler may take the control for a reference into it.
template <class T = QWidget>
T& controle(QString nome)
{
    T* achado = dynamic_cast<T*>(atual().findChild<QWidget*>(nome));
    if (!achado)
        throw std::logic_error((atual().objectName() + " has no such control: " + nome).toStdString());
    return *achado;
}

void tecla(QKeyCombination combinacao);
/// Types each character; "\n" is Enter and "\t" is Tab.
void digita(const QString& texto);
/// Goes to a control and types over what it holds. End the text with "\n" to leave it.
void preenche(const QString& nome, const QString& texto);
/// Clicks a button or a box with the mouse.
void clica(const QString& nome);

/// What a control shows.
QString texto(const QString& nome);
/// The rows of a grid, each as the texts of its visible cells joined by "|".
QStringList linhas(const QString& nome);
/// The name of the focused control.
QString foco();

/// Lets timers run until the condition holds; the test fails if it does not within some seconds.
void espera(const std::function<bool()>& condicao);

/// Saves the window as $PDV_TOUR_DIR/screens/<nome>.png; does nothing without that variable. Every form is saved
/// under its class's name by itself, as it stood before the last key. One that opens larger than the smallest screen
/// has a second picture there, <nome>-1024x768.png.
void fotografa(QWidget& janela, const QString& nome);

enum class Vezes { Uma, Todas };

void aoAbrir(const char* tipo, std::function<bool(QWidget&)> reconhece, std::function<void(QWidget&)> roteiro,
             Vezes vezes);

/// What to do in the next modal dialog of that type; the script must leave it closed. Call it before the key that
/// opens the dialog. A dialog with no script, or a script for one time with no dialog, fails the test.
template <class T>
void aoAbrir(std::function<void(T&)> roteiro, Vezes vezes = Vezes::Uma)
{
    aoAbrir(
        typeid(T).name(), [](QWidget& janela) { return dynamic_cast<T*>(&janela) != nullptr; },
        [roteiro](QWidget& janela) { roteiro(dynamic_cast<T&>(janela)); }, vezes);
}

/// Starts watching the windows of all tests; `main` calls it.
void vigia();

} // namespace tela
