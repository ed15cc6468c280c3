#pragma once

#include <atomic>
#include <mutex>
#include <thread>

/// Base of every worker. A derived class raises its stop flag and calls `Wait` in its own
/// destructor, since its members are gone when the destructor here runs. Whatever blocks a worker
/// has to end within 100 ms of the stop flag.
class THREAD_thread1 {
public:
    /// The body.
    virtual void Run() = 0;
    virtual ~THREAD_thread1();

    /// False while an earlier run goes on, or when no thread can be made.
    bool Start();
    /// Also true when none was started.
    bool IsFinished() const { return !isRunning_; }
    /// Without limit. Serves meanwhile what other programs and threads send to this one: the worker
    /// may itself be waiting for somebody who does so.
    void Wait();

protected:
    THREAD_thread1() = default;
    THREAD_thread1(const THREAD_thread1&) = delete;
    THREAD_thread1& operator=(const THREAD_thread1&) = delete;

    /// On the worker's thread, after `Run` was left for want of memory. For a worker whose result
    /// would else look like a success.
    virtual void onOutOfMemory() {}

private:
    std::thread thread_;
    std::mutex joining_;
    std::atomic<bool> isRunning_ = false;
    int ended_ = -1; ///< becomes readable at the end of a run
};
