#include "base/thread.h"

#include "platform/core/messages.h"
#include "platform/files/log.h"

#include <sys/eventfd.h>
#include <system_error>
#include <unistd.h>

THREAD_thread1::~THREAD_thread1() {
    if (!IsFinished())
        platform::logError("base", "a worker was destroyed while it ran");
    Wait();
    if (ended_ >= 0)
        close(ended_);
}

bool THREAD_thread1::Start() {
    if (isRunning_)
        return false;
    Wait(); // an earlier thread has ended, but is still to be joined
    if (ended_ < 0)
        ended_ = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    eventfd_t ignored;
    eventfd_read(ended_, &ignored);
    if (ended_ < 0)
        return false;
    isRunning_ = true;
    try {
        thread_ = std::thread([this] {
            try {
                Run();
            } catch (const std::bad_alloc&) {
                onOutOfMemory();
                platform::logError("base", "a worker ran out of memory");
            }
            isRunning_ = false;
            eventfd_write(ended_, 1);
        });
    } catch (const std::system_error&) {
        isRunning_ = false;
        return false;
    }
    return true;
}

void THREAD_thread1::Wait() {
    if (!thread_.joinable() || thread_.get_id() == std::this_thread::get_id())
        return;
    platform::waitServingSent(ended_);
    std::scoped_lock lock(joining_);
    if (thread_.joinable())
        thread_.join();
}
