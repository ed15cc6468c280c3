#pragma once
// For all that may hang in a file, disc or server, where no cancel reaches it. It goes on alone,
// and owns what it uses: neither a window nor the end of the program waits for it.

#include <chrono>
#include <functional>
#include <memory>

/// On a thread of its own. False when there is none to be had; nothing has run then.
bool runAside(std::function<void()> work);

/// Owns a worker whose destructor may wait, and leaves that to a thread of its own.
struct PutAside {
    template <class Worker>
    void operator()(Worker* worker) const {
        runAside([worker] { delete worker; }); // without a thread it stays for good
    }
};
template <class Worker>
using Unawaited = std::unique_ptr<Worker, PutAside>;

/// Before the end of the program, which would cut the work off. False when it is not done because
/// the disk stands still, so that `progress` has not changed for so long, or is far too slow.
bool awaitWhileItMoves(const std::function<bool()>& isDone,
                       const std::function<uint64_t()>& progress,
                       std::chrono::milliseconds standstill);

/// For the end of main(). What still runs two seconds later ends with the process, which then
/// destroys none of the globals that it may use.
void leaveWorkersAside();
