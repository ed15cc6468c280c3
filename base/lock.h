#pragma once

#include <condition_variable>
#include <mutex>
#include <utility>

/// A lock that lets its owning thread in again. Works with std::scoped_lock.
class XS_CRITICALSECTION_criticalsection1 {
public:
    virtual ~XS_CRITICALSECTION_criticalsection1() = default;
    virtual int Lock() { ///< returns the new depth
        mutex_.lock();
        return ++depth_;
    }
    virtual void Unlock() {
        --depth_;
        mutex_.unlock();
    }

    void lock() { Lock(); }
    void unlock() { Unlock(); }

private:
    std::recursive_mutex mutex_;
    int depth_ = 0;
};

/// A lock that one thread may take and another release. It is free at first; releasing it twice
/// frees it once.
class EVENTOBJ {
public:
    void Wait() {
        std::unique_lock lock(mutex_);
        changed_.wait(lock, [this] { return isFree_; });
        isFree_ = false;
    }
    /// Takes it when it is free.
    bool IsSignalled() {
        std::scoped_lock lock(mutex_);
        return std::exchange(isFree_, false);
    }
    void Set() {
        std::scoped_lock lock(mutex_);
        isFree_ = true;
        changed_.notify_one();
    }

private:
    std::mutex mutex_;
    std::condition_variable changed_;
    bool isFree_ = true;
};
