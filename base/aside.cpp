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

void leaveWorkersAside() {
    // The handler that was added last runs first, before any global is destroyed.
    on_exit(
        [](int code, void*) {
            for (auto left = 500ms; workersAside > 0 && left > 0ms; left -= 10ms)
                std::this_thread::sleep_for(10ms);
            if (workersAside == 0)
                return;
            std::fflush(nullptr);
            _exit(code);
        },
        nullptr);
}
