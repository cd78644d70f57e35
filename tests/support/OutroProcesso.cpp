/*
 * Forks the test process to run an operation beside it, and collects how it ended.
 */
#include "support/OutroProcesso.h"

#include "core/Dados.h"
#include "core/Operador.h"

#include <sys/wait.h>
#include <unistd.h>

pid_t EmOutroProcesso(const std::function<void()>& operacao)
{
    // Closed before the fork, so that parent and child do not share one connection.
    BancoCentral().fecha();
    const pid_t filho = fork();
    if (filho == 0)
        _exit(Protege(operacao) ? 0 : 1);
    BancoCentral().reconecta();
    return filho;
}

int SaidaDe(pid_t filho)
{
    int estado = 0;
    waitpid(filho, &estado, 0);
    // This is the raw wait status: an exit code of 1 arrives as 256.
    return estado;
}
