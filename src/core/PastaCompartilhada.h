#pragma once

#include <QString>

/// The shop's shared folder, ending in "/", while it is really there; otherwise empty. A mount point exists with
/// nothing mounted on it, so the folder is known by its `config.ini`.
QString PastaCompartilhadaPresente();
