#include "platform/Relogio.h"

#include <atomic>
#include <ctime>

namespace {

constexpr qint64 semReferencia = std::numeric_limits<qint64>::min();

/// The moment that the machine was switched on, by the last time that was taken from elsewhere.
std::atomic<qint64> inicioMs = semReferencia;

/// Nobody can set this clock, and it also runs while the machine sleeps.
qint64 ligadaHaMs()
{
    timespec tempo{};
    clock_gettime(CLOCK_BOOTTIME, &tempo);
    return qint64(tempo.tv_sec) * 1000 + tempo.tv_nsec / 1'000'000;
}

} // namespace

QDateTime Agora()
{
    const qint64 inicio = inicioMs;
    return inicio == semReferencia ? QDateTime::currentDateTime()
                                   : QDateTime::fromMSecsSinceEpoch(inicio + ligadaHaMs());
}

QDate Hoje()
{
    return Agora().date();
}

void AjustaRelogio(const QDateTime& momento)
{
    if (momento.isValid())
        inicioMs = momento.toMSecsSinceEpoch() - ligadaHaMs();
}

void RestauraRelogio()
{
    inicioMs = semReferencia;
}
