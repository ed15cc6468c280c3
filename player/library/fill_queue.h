#pragma once

#include "base/record.h"

#include <deque>

/// Fetches the children of folders in the background, one folder after the other. The worker has
/// `Start(source)`, `Cancel()`, `IsFinished()`, `IsDone(&failed)` and `GetResult()`; the queue
/// itself belongs to one thread.
template <class Worker, class Result>
class FillQueue {
public:
    static constexpr int kAnyItem = -1;

    /// Waiting or being fetched.
    bool IsQueued(int item) const {
        if (item == kAnyItem)
            return current_ != kNone || !requests_.empty() || !worker_.IsFinished();
        return item == current_ || std::ranges::count(requests_, item, &Request::item) > 0;
    }

    void Queue(const WSTRING& source, int item, bool force = false) {
        if (force || !IsQueued(item))
            requests_.push_back({source, item});
    }

    /// Moves on to the next request when the worker is free. True when there is a new result.
    bool Poll() {
        bool failed = false;
        if (!worker_.IsDone(&failed))
            return false;
        const bool hasResult = current_ != kNone;
        if (hasResult) {
            failed_ = failed || !isStarted_;
            resultItem_ = current_;
            if (!failed_)
                result_ = worker_.GetResult();
        }
        current_ = kNone;
        if (!requests_.empty()) {
            current_ = requests_.front().item;
            isStarted_ = worker_.Start(requests_.front().source);
            requests_.pop_front();
        }
        return hasResult;
    }

    /// After a failure the result is still that of the last fill that worked.
    void GetResult(Result* result, int* item, bool* failed) const {
        setOut(result, result_);
        setOut(item, resultItem_);
        setOut(failed, failed_);
    }

    /// No result will come for this item.
    void Remove(int item) {
        std::erase_if(requests_, [&](const Request& request) { return request.item == item; });
        if (item == current_)
            cancelCurrent();
    }

    /// Does not wait: the worker ends a moment later.
    void CancelAll() {
        requests_.clear();
        cancelCurrent();
    }
    /// A cancel acts at once, so there is nothing harder to do.
    void StopAll() { CancelAll(); }

protected:
    Worker worker_;

private:
    static constexpr int kNone = -1;
    struct Request {
        WSTRING source;
        int item;
    };

    void cancelCurrent() {
        worker_.Cancel();
        current_ = kNone;
    }

    std::deque<Request> requests_;
    int current_ = kNone;
    bool isStarted_ = false;

    Result result_;
    int resultItem_ = kNone;
    bool failed_ = false;
};
