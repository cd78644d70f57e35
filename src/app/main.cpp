/*
 * Sets up the Qt program with its style, operator and print output, then runs it through
 * `executa`. Only the first instance builds the application; a later one ends at once with
 * success.
 */
#include "app/forms/Aplicacao.h"
#include "core/InstanciaUnica.h"
#include "core/forms/Estilo.h"
#include "core/forms/OperadorGrafico.h"
#include "core/forms/SaidaDoSistema.h"

#include <QApplication>

namespace {

void vemParaFrente()
{
    for (QWidget* janela : QApplication::topLevelWidgets()) {
        if (janela->isMinimized())
            janela->setWindowState(janela->windowState() & ~Qt::WindowMinimized);
        if (janela->isVisible()) {
            janela->raise();
            janela->activateWindow();
        }
    }
}

bool executa()
{
    InstanciaUnica instancia;
    if (!instancia.primeira())
        return true;
    instancia.aoChamar(vemParaFrente);

    Aplicacao aplicacao;
    if (!aplicacao.parte(QApplication::arguments().value(1)))
        return false;
    QObject::connect(&aplicacao.formPrin(), &QDialog::finished, qApp, [] { QApplication::exit(); });
    return QApplication::exec() == 0;
}

} // namespace

int main(int argc, char** argv)
{
    const QApplication qt(argc, argv);
    // The loop ends through the main form's `finished` signal, so closing the last visible window
    // must not end it first.
    QApplication::setQuitOnLastWindowClosed(false);
    AplicaEstilo();
    OperadorGrafico operador;
    const UsaOperador comOperador(operador);
    SaidaDoSistema saida;
    const UsaSaidaDeImpressos comSaida(saida);

    // Stays false if `executa` ends by an exception, so the process then reports failure.
    bool semFalha = false;
    Protege([&] { semFalha = executa(); });
    return semFalha ? EXIT_SUCCESS : EXIT_FAILURE;
}
