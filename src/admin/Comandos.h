#pragma once

#include "admin/Comando.h"

/// Runs a command line, given without the program's name. Answers the exit code: 0 done, 1 refused or failed,
/// 2 a wrong command line, 3 the database cannot be reached.
int ExecutaAdmin(const QStringList& argumentos);

Comando ComandoInit();
Comando ComandoDemo();
Comando ComandoConfig();
Comando ComandoPublish();
Comando ComandoTaxTables();
Comando ComandoCertificate();
Comando ComandoEcfRegister();
Comando ComandoEcfFault();
Comando ComandoUserList();
Comando ComandoUserCreate();
Comando ComandoUserPassword();
Comando ComandoUserRights();
