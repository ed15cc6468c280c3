#include "platform/core/end_signals.h"

#include "platform/core/messages.h"

#include <atomic>
#include <cerrno>
#include <csignal>
#include <sys/eventfd.h>

namespace platform {
namespace {

int signalBell = -1;
std::atomic<bool> secondKills = false, wasSignalled = false, wasAsked = false;

void onSignal(int number) {
    const int error = errno;
    if (!wasSignalled.exchange(true))
        eventfd_write(signalBell, 1);
    // A session or a terminal that ends sends SIGHUP along with SIGTERM: both are one request.
    if (number != SIGHUP && wasAsked.exchange(true) && secondKills) {
        std::signal(number, SIG_DFL);
        std::raise(number);
    }
    errno = error;
}

} // namespace

void watchEndSignals(SecondSignal second, std::function<void()> end) {
    if (signalBell >= 0)
        return;
    signalBell = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    if (signalBell < 0)
        return;
    secondKills = second == SecondSignal::Kills;
    watchDescriptor(signalBell, Ready::Read, [end = std::move(end)](uint32_t) {
        eventfd_t count;
        if (eventfd_read(signalBell, &count) == 0)
            end();
    });
    std::signal(SIGTERM, onSignal);
    std::signal(SIGINT, onSignal);
    if (std::signal(SIGHUP, onSignal) == SIG_IGN)
        std::signal(SIGHUP, SIG_IGN); // started to outlive its terminal
}

bool isEndSignalled() {
    return wasSignalled;
}

} // namespace platform
