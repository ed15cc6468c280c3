#pragma once
// All that comes to one thread: messages sent to its windows, posted ones, timers, ready
// descriptors, and the lines to threads of other programs.

#include "platform/core/channel.h"
#include "platform/core/messages.h"
#include "platform/core/slow_answer.h"
#include "platform/core/thread_page.h"
#include "platform/core/timers.h"
#include "platform/core/window_backend.h"

#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <unordered_map>

namespace platform {

class ThreadQueue : public std::enable_shared_from_this<ThreadQueue> {
public:
    ThreadQueue();
    ~ThreadQueue();
    /// The thread ends: whoever waits for an answer from it gets none.
    void close();

    /// Null while the thread ends.
    static ThreadQueue* current();
    /// Of a thread of this program.
    static std::shared_ptr<ThreadQueue> ofThread(uint32_t thread);

    // --- windows of this thread ---
    /// A window with its number, or null when the session cannot give one.
    Window* addWindow();
    void removeWindow(HWND window);
    Window* find(HWND window) const;
    std::vector<HWND> windowList() const;
    /// 0 before the first window.
    uint32_t number() const { return page_ ? page_->thread() : 0; }
    /// Safe from every thread.
    bool hasWindow(HWND window) const { return page_ && page_->page().hasWindow(window); }
    Timers timers;

    // --- calls and posts; from every thread ---
    bool post(const MSG& message);
    void wake();

    // --- calls to others; from this thread ---
    std::optional<LRESULT> call(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam);
    bool postToOther(const MSG& message);
    SlowAnswerWatch slowAnswerWatch;

    // --- the loop; from this thread ---
    enum class Wait { No, Yes };
    bool next(MSG* message, Remove remove, Wait wait);
    void quit(int exitCode);
    bool waitForDescriptor(int descriptor, int limitMs);
    void waitAtMost(int milliseconds);
    /// No longer true once something came, nor after a wait within the backend's: the latter may
    /// have used up the sign, so the backend has to end its own then.
    bool isWaiting() const { return isWaiting_; }

    uint32_t watch(int descriptor, Ready interest, std::function<void(uint32_t)> ready);
    void changeWatch(uint32_t watch, Ready interest);
    void unwatch(uint32_t watch);
    void runWatch(uint32_t watch, uint32_t events);

    WindowBackend* backend = nullptr;
    std::function<bool(const MSG&)> filter; ///< of `filterMessages`

private:
    /// What a sender waits for.
    struct Call {
        enum State { Waiting, Taken, Answered, Failed };
        std::atomic<int> state = Waiting;
        LRESULT answer = 0;
        std::shared_ptr<ThreadQueue> sender;
    };
    /// A message that was sent to this thread.
    struct Incoming {
        MSG message;
        std::shared_ptr<Call> call;                   ///< from this program
        uint32_t channel = 0, serial = 0, sender = 0; ///< from another one
        std::vector<char> data;
    };
    struct Line {
        std::unique_ptr<Channel> channel;
        std::shared_ptr<PageFile> peer;    ///< known once something was sent there
        std::map<uint32_t, Call*> waiting; ///< by serial
    };
    struct Watch {
        int descriptor;
        Ready interest;
        std::shared_ptr<std::function<void(uint32_t)>> ready;
        bool isQueued = false;
    };

    void serveSent();
    void serve(Incoming& incoming);
    bool takePosted(MSG* message, Remove remove);
    void markTaken();

    void waitUnless(const std::function<bool()>& isReady, int milliseconds, Wait withBackend);
    void lookAtDescriptors(int milliseconds);
    void acceptLines();
    uint32_t addLine(std::unique_ptr<Channel> channel);
    void readLine(uint32_t line);
    void closeLine(uint32_t line);
    void updateInterest(uint32_t line);
    /// Sends to a thread of another program and gives the line that was taken, 0 when it is gone.
    uint32_t sendTo(uint32_t thread, const Packet& packet, const void* data);
    std::optional<LRESULT> callOther(const Packet& packet, const void* data);
    template <class IsTaken>
    std::optional<LRESULT> waitForAnswer(Call& call, HWND window, const ThreadPage& target,
                                         IsTaken isTaken);

    std::unique_ptr<PageFile> page_;
    std::vector<std::unique_ptr<Window>> windows_; ///< by place
    std::vector<uint8_t> uses_;
    uint32_t lastPlace_ = 0;

    std::mutex mutex_; ///< guards the next three
    std::deque<Incoming> sent_;
    std::deque<MSG> posted_;
    bool isClosed_ = false;
    std::atomic<bool> isWaiting_ = false;
    std::atomic<bool> hasSent_ = false;

    int epoll_ = -1, wakeUp_ = -1, listener_ = -1;
    std::map<uint32_t, Line> lines_;
    std::unordered_map<uint32_t, uint32_t> lineOfThread_;
    std::map<uint32_t, Watch> watches_;
    uint32_t lastNumber_ = 0; ///< of lines and watches
    uint32_t lastSerial_ = 0;
    int64_t lastLook_ = 0;
    std::optional<int> quit_;
};

constexpr uint32_t kWatchMessage = 0x10000; ///< outside the numbers that windows use

} // namespace platform
