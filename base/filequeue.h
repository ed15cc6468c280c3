#pragma once

#include "base/thread.h"
#include "base/wstring.h"

#include <deque>
#include <optional>
#include <utility>

/// Files that are read one after the other on a worker, for a window that polls from a timer and
/// never waits. A `Reader` has `Result Read(const char16_t* path)`, which runs on the worker, and
/// `Cancel()`, which cuts it short for good.
template <class Reader>
class FileQueue : THREAD_thread1 {
public:
    struct Job {
        WSTRING path;
        int key = 0; ///< the owner's
        decltype(std::declval<Reader>().Read(u"")) result = {};
    };

    template <class... Arguments>
    explicit FileQueue(Arguments... forReader) : reader_(forReader...) {}
    ~FileQueue() override {
        reader_.Cancel();
        Wait();
    }

    /// The next `Poll` starts it.
    void Add(const char16_t* path, int key) { waiting_.push_back({path, key}); }
    /// Drops every job. One that runs goes on, but is not handed out.
    void Clear() {
        waiting_.clear();
        isWanted_ = false;
    }

    /// Hands out the job that has ended, if there is one, and starts the next.
    std::optional<Job> Poll() {
        if (!IsFinished())
            return std::nullopt;
        std::optional<Job> ended;
        if (std::exchange(isWanted_, false))
            ended = std::move(current_);
        current_ = {};
        if (!waiting_.empty()) {
            current_ = std::move(waiting_.front());
            waiting_.pop_front();
            isWanted_ = true;
            Start(); // without a thread the job ends with an empty result
        }
        return ended;
    }

private:
    void Run() override { current_.result = reader_.Read(current_.path); }

    Reader reader_;
    std::deque<Job> waiting_;
    Job current_; ///< the worker's while it runs
    bool isWanted_ = false;
};
