#pragma once

#include <QString>

#include <functional>
#include <vector>

// For benchmarks/ only: a test never depends on how long something took.

/// How long each of several runs of an operation took, in milliseconds.
class Tempos {
public:
    Tempos() = default;
    Tempos(int vezes, const std::function<void(int vez)>& operacao);

    void mede(const std::function<void()>& operacao);
    double percentil(int percentual) const;
    double mediana() const { return percentil(50); }

private:
    std::vector<double> m_tempos;
};

/// Print a figure for ./bench, with the most or the least that it may be, or with no target for a floor.
void FiguraAte(const QString& nome, double valor, const QString& unidade, double maximo);
void FiguraDesde(const QString& nome, double valor, const QString& unidade, double minimo);
void Figura(const QString& nome, double valor, const QString& unidade);

/// The memory this process holds now.
double MemoriaResidenteMB();
