#pragma once

#include "admin/Comando.h"
#include "platform/Banco.h"

/// Opens the database that this program folder is set up for, which must be up to date, and makes its store the
/// current one.
Banco& AbreInstalacao();

/// The options with which `init` and `demo` are told where the database is.
QList<QCommandLineOption> OpcoesDeConexao();

/// The database those options name; what they leave out comes from config.ini. A folder that is set up for another
/// database is refused, as the sales it has not yet exported would end up in this one.
EnderecoBanco EnderecoPedido(const Argumentos& argumentos);

/// Connects to the database, creating it first when the server has none of that name.
Banco& AbreOuCriaBanco(const EnderecoBanco& endereco);
