#pragma once

#include <QString>

// Where the component's folders and files lie. A folder that is answered ends in "/".

/// Also true for a path that cannot be examined, such as one behind a folder that this user may not enter.
bool DiretorioExiste(const QString& caminho);

/// The program folder; throws when it is gone.
QString GetDiretorioAtual();

QString IncluiBarraFinal(const QString& caminho);

/// The name under the program folder when something is there, else the name itself.
QString ResolveCaminho(const QString& nome);

/// As `ResolveCaminho`, but a relative name is under the program folder even when nothing is there yet.
QString ResolveCaminhoCompleto(const QString& nome);

/// The folder above a version folder: "Templates/vm60/SP" gives "Templates/".
QString DiretorioSemVersao(const QString& caminho);
