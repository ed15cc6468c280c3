#pragma once
// What a thread with windows tells the whole session about itself: one small shared file a thread.
// Others see there at once which windows exist and whether the thread still takes messages.

#include "platform/core/types.h"

#include <atomic>
#include <memory>
#include <string>

namespace platform {

// A window number is made of thread (11 bits), use of the place (7 bits) and place (13 bits).
constexpr uint32_t kPlaceBits = 13, kUseBits = 7, kThreadBits = 11;
constexpr uint32_t kPlaces = 1u << kPlaceBits;
constexpr uint32_t kThreads = 1u << kThreadBits;

constexpr uint32_t threadOf(HWND window) {
    return window >> (kPlaceBits + kUseBits);
}
constexpr uint32_t placeOf(HWND window) {
    return window & (kPlaces - 1);
}
constexpr HWND makeHandle(uint32_t thread, uint32_t use, uint32_t place) {
    return thread << (kPlaceBits + kUseBits) | (use & ((1u << kUseBits) - 1)) << kPlaceBits | place;
}

struct ThreadPage {
    /// Messages that the thread is handling right now for others, innermost last.
    struct Serving {
        std::atomic<uint32_t> sender, serial;
    };
    static constexpr uint32_t kDeepest = 64;

    std::atomic<uint32_t> processId;
    std::atomic<uint32_t> depth;
    std::atomic<int64_t> lastTaken; ///< steady microseconds of the machine
    Serving serving[kDeepest];
    std::atomic<HWND> windows[kPlaces];

    bool hasWindow(HWND window) const { return window && windows[placeOf(window)] == window; }
    bool isServing(uint32_t sender, uint32_t serial) const;
};
static_assert(std::atomic<int64_t>::is_always_lock_free);

/// A mapped page. The owner's lock on the file tells that the thread lives.
class PageFile {
public:
    ~PageFile();
    PageFile(const PageFile&) = delete;
    PageFile& operator=(const PageFile&) = delete;

    /// A free thread number with its page; null when the session has no folder or no number left.
    static std::unique_ptr<PageFile> claim();
    /// The page of another thread; null when that does not live.
    static std::unique_ptr<PageFile> open(uint32_t thread);

    ThreadPage& page() const { return *page_; }
    uint32_t thread() const { return thread_; }
    /// For pages of others.
    bool isAlive() const;
    static std::string socketPath(uint32_t thread);

private:
    PageFile() = default;

    int file_ = -1;
    ThreadPage* page_ = nullptr;
    uint32_t thread_ = 0;
    bool isOwner_ = false;
};

} // namespace platform
