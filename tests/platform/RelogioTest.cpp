/*
 * Stands in for the C library's clock functions in this program, adding an offset that the test
 * sets, and checks that a time given to AjustaRelogio outlives later jumps of the machine's clock.
 */
#include "platform/Relogio.h"

#include <gtest/gtest.h>

#include <atomic>
#include <ctime>
#include <sys/syscall.h>
#include <sys/time.h>
#include <unistd.h>

namespace {

std::atomic<time_t> correcaoDaMaquina = 0;

} // namespace

/// The system's, as if somebody had set the machine's clock. Qt's dates ask here, or in older versions below.
extern "C" int clock_gettime(clockid_t relogio, timespec* tempo) noexcept
{
    // The raw system call, because the library function of that name is this very one.
    const long resultado = syscall(SYS_clock_gettime, relogio, tempo);
    if (relogio == CLOCK_REALTIME)
        tempo->tv_sec += correcaoDaMaquina;
    return static_cast<int>(resultado);
}

extern "C" int gettimeofday(timeval* tempo, void*) noexcept
{
    timespec agora{};
    clock_gettime(CLOCK_REALTIME, &agora);
    *tempo = {agora.tv_sec, agora.tv_nsec / 1000};
    return 0;
}

TEST(Relogio, CorrectingTheMachinesClockMovesNoSale)
{
    const QDateTime antes = Agora();
    // 25 * 365 is 9125 days, enough to pass the 9000 expected below.
    correcaoDaMaquina = 25 * 365 * 24 * 3600;
    EXPECT_GT(antes.daysTo(Agora()), 9000) << "followed until another time is known";

    AjustaRelogio(antes);
    correcaoDaMaquina = 0;
    EXPECT_LT(antes.secsTo(Agora()), 60);
    EXPECT_GE(antes.secsTo(Agora()), 0);
    RestauraRelogio();
}
