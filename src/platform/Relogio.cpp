#include "platform/Relogio.h"

#include <atomic>

namespace {

std::atomic<qint64> desvioMs = 0;

} // namespace

QDateTime Agora()
{
    return QDateTime::fromMSecsSinceEpoch(QDateTime::currentMSecsSinceEpoch() + desvioMs);
}

QDate Hoje()
{
    return Agora().date();
}

void AjustaRelogio(const QDateTime& momento)
{
    if (momento.isValid())
        desvioMs = momento.toMSecsSinceEpoch() - QDateTime::currentMSecsSinceEpoch();
}

void RestauraRelogio()
{
    desvioMs = 0;
}
