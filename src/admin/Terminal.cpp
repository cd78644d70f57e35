/*
 * Talks to whoever runs the command. Answers go to standard output, prompts and warnings to
 * standard error, so redirected output holds the answers alone.
 */
#include "admin/Terminal.h"

#include <QScopeGuard>

#include <iostream>
#include <termios.h>
#include <thread>
#include <unistd.h>

namespace {

QString leLinha()
{
    std::string linha;
    std::getline(std::cin, linha);
    return QString::fromStdString(linha).remove(u'\r');
}

QString leSemEco(const QString& convite)
{
    termios normal{};
    tcgetattr(STDIN_FILENO, &normal);
    termios semEco = normal;
    // ECHONL still shows the Enter, so the next prompt starts on a new line.
    semEco.c_lflag = (semEco.c_lflag & ~ECHO) | ECHONL;
    tcsetattr(STDIN_FILENO, TCSANOW, &semEco);
    const auto restaura = qScopeGuard([&] { tcsetattr(STDIN_FILENO, TCSANOW, &normal); });

    std::cerr << convite.toStdString() << ": " << std::flush;
    return leLinha();
}

} // namespace

void Escreve(const QString& texto)
{
    std::cout << texto.toStdString() << std::endl;
}

void Avisa(const QString& texto)
{
    std::cerr << texto.toStdString() << std::endl;
}

QString PedeSenha(const QString& oQue)
{
    const bool digitada = isatty(STDIN_FILENO);
    const QString senha = digitada ? leSemEco(oQue) : leLinha();
    // The end of the input also arrives here, as an empty line. The blanks around a secret are
    // kept, since only this test trims it.
    if (senha.trimmed().isEmpty())
        throw Erro(oQue + ": nada foi informado. Digite quando for pedido, ou mande pela entrada padrão.");
    if (digitada && leSemEco("De novo") != senha)
        throw Erro("As duas vezes não foram iguais.");
    return senha;
}

void OperadorDeTerminal::aguarda(std::chrono::milliseconds tempo)
{
    std::this_thread::sleep_for(tempo);
}
