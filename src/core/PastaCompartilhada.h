#pragma once

#include <QString>

/// The shop's shared folder, ending in "/", while it is really there; otherwise empty. A mount point exists with
/// nothing mounted on it, so the folder is known by its `config.ini`, and another store's does not count.
///
/// A dead file server must not hold up a queue: after a look that failed or took over a second, the folder is left
/// alone for five minutes, and counts as absent.
QString PastaCompartilhadaPresente();

/// Why the configured folder does not count, for the operator; empty while it does, and where none is configured.
QString FaltaDaPastaCompartilhada();

/// The store that the configured folder's settings name; 0 when it names none, or is not there.
int LojaDaPastaCompartilhada();

/// A write to it failed, which counts as a failed look.
void DeixaPastaCompartilhada();

/// For the length of a scope somebody has asked for the folder: it is looked for at once, and given the time it needs.
class EsperaPastaCompartilhada {
public:
    EsperaPastaCompartilhada();
    ~EsperaPastaCompartilhada();
    EsperaPastaCompartilhada(const EsperaPastaCompartilhada&) = delete;
    EsperaPastaCompartilhada& operator=(const EsperaPastaCompartilhada&) = delete;

    static bool emCurso();
};
