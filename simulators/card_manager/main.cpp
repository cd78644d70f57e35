/*
 * Polls for requests every 10 ms until the parent process ends, which shows as a change in the
 * parent's id. A folder set that cannot be opened ends the program with 1.
 */
#include "platform/Erro.h"
#include "simulators/card_manager/GerenciadorSimulado.h"

#include <QThread>

#include <iostream>
#include <unistd.h>

int main(int argc, char** argv)
{
    if (argc != 4) {
        std::cerr << "Usage: pdv-card-manager REQUEST_FOLDER REPLY_FOLDER LEDGER_FOLDER\n"
                     "A simulated card manager. It runs until the process that started it ends.\n";
        return 2;
    }
    std::optional<GerenciadorSimulado> gerenciador;
    for (const pid_t pai = getppid(); getppid() == pai; QThread::msleep(10)) {
        try {
            if (!gerenciador) {
                gerenciador.emplace(QFile::decodeName(argv[1]), QFile::decodeName(argv[2]), QFile::decodeName(argv[3]));
                // Printed once, and flushed by `endl`, so the parent can wait for it.
                std::cout << "ready" << std::endl;
            }
            gerenciador->atende();
        } catch (const Erro& erro) {
            std::cerr << erro.what() << '\n';
            // Once the manager exists, an error costs only the current round.
            if (!gerenciador)
                return 1;
        }
    }
}
