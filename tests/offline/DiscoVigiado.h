#pragma once

#include <QString>

#include <functional>

/// Sees, for the length of a scope, each write, truncation and sync that the tables ask of the system, and may make it
/// fail. It stands in for those three system calls in this test program.
class DiscoVigiado {
public:
    struct Chamada {
        bool sincroniza;
        QString arquivo;
    };

    /// Answers 0 to let the call go on, or the error it must end with. By the time it is asked about a write, half of
    /// that write is done.
    using Vigia = std::function<int(const Chamada&)>;

    explicit DiscoVigiado(Vigia vigia);
    ~DiscoVigiado();
};
