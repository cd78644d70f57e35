/*
 * Times operations and prints figures as lines of name, value, unit, target and "ok" or "short".
 * Each time goes into a list kept in ascending order, so a percentile is a plain look-up by
 * position.
 */
#include "support/Medicao.h"

#include "platform/Arquivos.h"

#include <QElapsedTimer>

#include <algorithm>
#include <unistd.h>

namespace {

void imprime(const QString& nome, double valor, const QString& unidade, const QString& alvo, bool atingido)
{
    std::printf("figure %s %.3f %s %s %s\n", qPrintable(nome), valor, qPrintable(unidade), qPrintable(alvo),
                atingido ? "ok" : "short");
}

} // namespace

Tempos::Tempos(int vezes, const std::function<void(int vez)>& operacao)
{
    for (int vez = 0; vez < vezes; ++vez)
        mede([&] { operacao(vez); });
}

void Tempos::mede(const std::function<void()>& operacao)
{
    QElapsedTimer cronometro;
    cronometro.start();
    operacao();
    const double tempo = static_cast<double>(cronometro.nsecsElapsed()) / 1e6;
    // percentil counts on this order, so a new time goes in at its place and not at the end.
    m_tempos.insert(std::ranges::upper_bound(m_tempos, tempo), tempo);
}

double Tempos::percentil(int percentual) const
{
    // Of 10 times, 50 takes index 5, the sixth shortest, and 100 would take index 10, so it is
    // held to 9. With no times, at throws std::out_of_range.
    return m_tempos.at(std::min(m_tempos.size() * percentual / 100, m_tempos.size() - 1));
}

void FiguraAte(const QString& nome, double valor, const QString& unidade, double maximo)
{
    imprime(nome, valor, unidade, "<=" + QString::number(maximo), valor <= maximo);
}

void FiguraDesde(const QString& nome, double valor, const QString& unidade, double minimo)
{
    imprime(nome, valor, unidade, ">=" + QString::number(minimo), valor >= minimo);
}

void Figura(const QString& nome, double valor, const QString& unidade)
{
    imprime(nome, valor, unidade, "-", true);
}

double MemoriaResidenteMB()
{
    // The second field of statm is the resident size in pages, hence the page size below.
    const double paginas = LeArquivo("/proc/self/statm").split(' ').at(1).toDouble();
    return paginas * static_cast<double>(sysconf(_SC_PAGESIZE)) / (1024 * 1024);
}
