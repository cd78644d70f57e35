/*
 * Hands the command-line arguments, less the program's own name, to ExecutaAdmin and returns its
 * result as the exit code.
 */
#include "admin/Comandos.h"

#include <QCoreApplication>

int main(int argc, char** argv)
{
    const QCoreApplication aplicacao(argc, argv);
    return ExecutaAdmin(QCoreApplication::arguments().mid(1));
}
