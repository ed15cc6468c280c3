#include "base/aside.h"

#include "platform/files/log.h"

#include <atomic>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <new>
#include <system_error>
#include <thread>
#include <unistd.h>
#include <utility>

namespace {

using namespace std::chrono_literals;

std::atomic<int> workersAside = 0;

void run(const std::function<void()>& work) {
    try {
        work();
    } catch (const std::bad_alloc&) {
        platform::logError("base", "a worker ran out of memory");
    }
}

} // namespace

bool runAside(std::function<void()> work) {
    ++workersAside;
    try {
        std::thread([work = std::move(work)]() mutable {
            run(work);
            work = nullptr;
            --workersAside;
        }).detach();
        return true;
    } catch (const std::system_error&) {
        --workersAside;
        return false;
    }
}

bool awaitWhileItMoves(const std::function<bool()>& isDone,
                       const std::function<uint64_t()>& progress,
                       std::chrono::milliseconds standstill) {
    constexpr auto kStep = 10ms, kLongest = 20'000ms;
    uint64_t seen = progress();
    for (auto total = 0ms, idle = 0ms; !isDone(); total += kStep, idle += kStep) {
        if (idle >= standstill || total >= kLongest)
            return false;
        if (const uint64_t now = progress(); std::exchange(seen, now) != now)
            idle = 0ms;
        std::this_thread::sleep_for(kStep);
    }
    return true;
}

void leaveWorkersAside() {
    // The handler that was added last runs first, before any global is destroyed.
    on_exit(
        [](int code, void*) {
            for (auto left = 2000ms; workersAside > 0 && left > 0ms; left -= 10ms)
                std::this_thread::sleep_for(10ms);
            if (workersAside == 0)
                return;
            std::fflush(nullptr);
            _exit(code);
        },
        nullptr);
}
