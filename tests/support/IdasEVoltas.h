#pragma once

#include "support/CaboDeRede.h"

#include <functional>

/// How often an act waits for the server: what it costs a store whose server is far away.
struct IdasEVoltas {
    int todas = 0;
    int comTravas =
        0; ///< Those of its longest transaction, from the first lock that others may wait for to the commit.

    friend bool operator==(const IdasEVoltas&, const IdasEVoltas&) = default;
};

/// Moves the connection to the cable, and counts those of the act.
IdasEVoltas ContaIdasEVoltas(Banco& banco, CaboDeRede& cabo, const std::function<void()>& ato);

/// Prints both for ./bench as `trips.<act>` and `trips.<act>_locked`, with the most that they may be.
void FiguraDeIdasEVoltas(const QString& ato, const IdasEVoltas& idas, const IdasEVoltas& limite);

void PrintTo(const IdasEVoltas& idas, std::ostream* saida);
