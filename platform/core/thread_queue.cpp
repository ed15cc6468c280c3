#include "platform/core/thread_queue.h"

#include "platform/core/clock.h"
#include "platform/core/epoll_source.h"
#include "platform/core/process.h"

#include <algorithm>
#include <poll.h>
#include <shared_mutex>
#include <sys/eventfd.h>
#include <unistd.h>

namespace platform {

namespace {

constexpr size_t kMostPosted = 10'000;
/// A busy thread looks at its descriptors at least this often; microseconds.
constexpr int64_t kLongestUnseen = 100;

// --- the threads of this program ---

struct Registry {
    std::shared_mutex mutex;
    std::unordered_map<uint32_t, std::shared_ptr<ThreadQueue>> byNumber;
    std::vector<ThreadQueue*> all;
};

Registry& registry() {
    static auto* everlasting = new Registry; // threads may end after static objects
    return *everlasting;
}

void wakeAll() {
    std::shared_lock lock(registry().mutex);
    for (ThreadQueue* queue : registry().all)
        queue->wake();
}

struct Holder {
    std::shared_ptr<ThreadQueue> queue;
    ~Holder();
};
thread_local bool isEnding = false;
thread_local ThreadQueue* ownQueue = nullptr;

Holder::~Holder() {
    isEnding = true;
    ownQueue = nullptr;
    {
        std::unique_lock lock(registry().mutex);
        registry().byNumber.erase(queue->number());
        std::erase(registry().all, queue.get());
    }
    queue->close();
}

uint32_t bitsOf(Ready interest) {
    return uint32_t(interest) | EPOLLONESHOT;
}

} // namespace

ThreadQueue* ThreadQueue::current() {
    if (ownQueue || isEnding)
        return ownQueue;
    static thread_local Holder holder;
    holder.queue = std::make_shared<ThreadQueue>();
    ownQueue = holder.queue.get();
    std::unique_lock lock(registry().mutex);
    registry().all.push_back(ownQueue);
    addClockListener(wakeAll);
    return ownQueue;
}

std::shared_ptr<ThreadQueue> ThreadQueue::ofThread(uint32_t thread) {
    std::shared_lock lock(registry().mutex);
    const auto found = registry().byNumber.find(thread);
    return found == registry().byNumber.end() ? nullptr : found->second;
}

ThreadQueue::ThreadQueue()
    : epoll_(epoll_create1(EPOLL_CLOEXEC)), wakeUp_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {
    control(epoll_, EPOLL_CTL_ADD, wakeUp_, EPOLLIN, tag(Source::WakeUp, 0));
}

void ThreadQueue::close() {
    std::deque<Incoming> unheard;
    {
        const std::scoped_lock lock(mutex_);
        isClosed_ = true;
        unheard.swap(sent_);
    }
    for (const Incoming& incoming : unheard) {
        int waiting = Call::Waiting;
        if (incoming.call && incoming.call->state.compare_exchange_strong(waiting, Call::Failed))
            incoming.call->sender->wake();
    }
    lines_.clear();
}

// Windows that are left go without a word: what their procedures rely on may be gone already.
ThreadQueue::~ThreadQueue() {
    for (const int descriptor : {listener_, epoll_, wakeUp_})
        if (descriptor >= 0)
            ::close(descriptor);
}

// --- windows ---

Window* ThreadQueue::addWindow() {
    if (!page_) {
        page_ = PageFile::claim();
        if (!page_)
            return nullptr;
        windows_.resize(kPlaces);
        uses_.resize(kPlaces);
        listener_ = listenAt(PageFile::socketPath(number()));
        if (listener_ >= 0)
            control(epoll_, EPOLL_CTL_ADD, listener_, EPOLLIN, tag(Source::Listener, 0));
        markTaken();
        // Others reach this thread from here on.
        std::unique_lock lock(registry().mutex);
        registry().byNumber[number()] = shared_from_this();
    }
    for (uint32_t tries = 0; tries < kPlaces; ++tries) {
        lastPlace_ = (lastPlace_ + 1) % kPlaces;
        if (windows_[lastPlace_])
            continue;
        auto& window = windows_[lastPlace_] = std::make_unique<Window>();
        window->handle = makeHandle(number(), ++uses_[lastPlace_], lastPlace_);
        page_->page().windows[lastPlace_] = window->handle;
        return window.get();
    }
    return nullptr;
}

void ThreadQueue::removeWindow(HWND window) {
    if (!find(window))
        return;
    timers.killAll(window);
    page_->page().windows[placeOf(window)] = 0;
    windows_[placeOf(window)].reset();
}

Window* ThreadQueue::find(HWND window) const {
    if (!page_ || threadOf(window) != page_->thread())
        return nullptr;
    Window* found = windows_[placeOf(window)].get();
    return found && found->handle == window ? found : nullptr;
}

std::vector<HWND> ThreadQueue::windowList() const {
    std::vector<HWND> result;
    for (const auto& window : windows_)
        if (window)
            result.push_back(window->handle);
    return result;
}

// --- posted messages ---

void ThreadQueue::wake() {
    if (!isWaiting_.exchange(false))
        return;
    const uint64_t one = 1;
    [[maybe_unused]] const ssize_t written = write(wakeUp_, &one, sizeof one);
}

bool ThreadQueue::post(const MSG& message) {
    {
        const std::scoped_lock lock(mutex_);
        if (isClosed_ || posted_.size() >= kMostPosted)
            return false;
        posted_.push_back(message);
    }
    wake();
    return true;
}

bool ThreadQueue::takePosted(MSG* message, Remove remove) {
    const std::scoped_lock lock(mutex_);
    while (!posted_.empty()) {
        const MSG& first = posted_.front();
        const bool isDead = first.hwnd && !find(first.hwnd);
        if (!isDead)
            *message = first;
        if (isDead || remove == Remove::Yes)
            posted_.pop_front();
        if (!isDead)
            return true;
    }
    return false;
}

void ThreadQueue::markTaken() {
    const int64_t now = machineMicros();
    if (page_)
        page_->page().lastTaken = now;
    if (now - lastLook_ > kLongestUnseen)
        lookAtDescriptors(0);
}

// --- messages sent to this thread ---

void ThreadQueue::serveSent() {
    while (hasSent_) {
        Incoming incoming;
        {
            const std::scoped_lock lock(mutex_);
            if (sent_.empty()) {
                hasSent_ = false;
                return;
            }
            incoming = std::move(sent_.front());
            sent_.pop_front();
        }
        serve(incoming);
    }
}

void ThreadQueue::serve(Incoming& incoming) {
    if (incoming.call) {
        int waiting = Call::Waiting;
        if (!incoming.call->state.compare_exchange_strong(waiting, Call::Taken))
            return; // the sender has given up
    }
    markTaken();

    ThreadPage& page = page_->page();
    const uint32_t depth = page.depth;
    if (depth < ThreadPage::kDeepest) {
        page.serving[depth].sender = incoming.sender;
        page.serving[depth].serial = incoming.serial;
    }
    page.depth = depth + 1;

    MSG& message = incoming.message;
    COPYDATASTRUCT copy;
    if (!incoming.call && message.message == WM_COPYDATA) {
        copy = {uintptr_t(message.lParam), uint32_t(incoming.data.size()), incoming.data.data()};
        message.lParam = LPARAM(&copy);
    }
    const Window* window = find(message.hwnd);
    const bool exists = window != nullptr;
    const LRESULT answer = exists ? CallWindowProc(window->proc, message.hwnd, message.message,
                                                   message.wParam, message.lParam)
                                  : 0;
    markTaken(); // first, so that no sender finds it neither served nor lately taken
    page.depth = depth;

    if (incoming.call) {
        incoming.call->answer = answer;
        incoming.call->state = exists ? Call::Answered : Call::Failed;
        incoming.call->sender->wake();
    } else if (const auto line = lines_.find(incoming.channel); line != lines_.end()) {
        line->second.channel->send({.kind = exists ? Packet::Answer : Packet::NoAnswer,
                                    .serial = incoming.serial,
                                    .lParam = uint64_t(answer)},
                                   nullptr);
        updateInterest(incoming.channel);
    }
}

// --- waiting ---

/// The flag makes every `wake` from now on end the wait; what came before it is seen by `isReady`.
void ThreadQueue::waitUnless(const std::function<bool()>& isReady, int milliseconds,
                             Wait withBackend) {
    isWaiting_ = true;
    if (isReady()) {
        isWaiting_ = false;
        return;
    }
    if (backend && withBackend == Wait::Yes) {
        backend->wait(epoll_, milliseconds);
        milliseconds = 0;
    }
    lookAtDescriptors(milliseconds);
    isWaiting_ = false;
}

void ThreadQueue::lookAtDescriptors(int milliseconds) {
    epoll_event events[32];
    const int count = epoll_wait(epoll_, events, 32, milliseconds);
    lastLook_ = machineMicros();
    for (int i = 0; i < count; ++i) {
        const uint32_t number = uint32_t(events[i].data.u64);
        switch (Source(events[i].data.u64 >> 32)) {
        case Source::WakeUp: {
            uint64_t ignored;
            [[maybe_unused]] const ssize_t n = read(wakeUp_, &ignored, sizeof ignored);
            break;
        }
        case Source::Listener:
            acceptLines();
            break;
        case Source::Line:
            readLine(number);
            break;
        case Source::Watch:
            if (const auto watch = watches_.find(number); watch != watches_.end()) {
                watch->second.isQueued = true;
                const std::scoped_lock lock(mutex_);
                posted_.push_back({.message = kWatchMessage,
                                   .wParam = number,
                                   .lParam = LPARAM(events[i].events)});
            }
            break;
        }
    }
}

bool ThreadQueue::next(MSG* message, Remove remove, Wait wait) {
    for (bool hasLooked = false;;) {
        serveSent();
        if (takePosted(message, remove)) {
            markTaken();
            return true;
        }
        if (quit_) {
            *message = {.message = WM_QUIT, .wParam = WPARAM(*quit_)};
            if (remove == Remove::Yes)
                quit_.reset();
            return true;
        }
        // A timer waits for a look at what has arrived: one that is due again as soon as its work
        // is done would keep keys and other programs out for ever.
        if ((backend && (backend->nextInput(message, remove) || backend->nextPaint(message))) ||
            (hasLooked && timers.nextDue(message, remove))) {
            markTaken();
            return true;
        }
        if (wait == Wait::No && hasLooked)
            return false;
        hasLooked = true;
        if (wait == Wait::Yes)
            reportIdle();
        waitAtMost(wait == Wait::Yes ? -1 : 0);
    }
}

void ThreadQueue::waitAtMost(int milliseconds) {
    const int toTimer = timers.millisecondsToNext();
    if (milliseconds < 0 || (toTimer >= 0 && toTimer < milliseconds))
        milliseconds = toTimer;
    const auto isReady = [&] {
        if (milliseconds != 0 && timers.millisecondsToNext() == 0)
            return true; // the clock was moved just now
        const std::scoped_lock lock(mutex_);
        return !sent_.empty() || !posted_.empty();
    };
    waitUnless(isReady, milliseconds, Wait::Yes);
    markTaken();
}

void ThreadQueue::quit(int exitCode) {
    quit_ = exitCode;
}

bool ThreadQueue::waitForDescriptor(int descriptor, int limitMs) {
    const int64_t end = machineMicros() + int64_t(limitMs) * 1000;
    for (;;) {
        serveSent();
        markTaken();
        const int left = limitMs < 0 ? -1 : int(std::max<int64_t>(end - machineMicros(), 0) / 1000);
        isWaiting_ = true;
        pollfd both[2] = {{descriptor, POLLIN, 0}, {epoll_, POLLIN, 0}};
        const int ready = poll(both, 2, hasSent_ ? 0 : left);
        isWaiting_ = false;
        if (both[0].revents)
            return true;
        lookAtDescriptors(0);
        if (ready == 0 && !hasSent_ && limitMs >= 0 && machineMicros() >= end)
            return false;
    }
}

// --- watched descriptors ---

uint32_t ThreadQueue::watch(int descriptor, Ready interest, std::function<void(uint32_t)> ready) {
    const uint32_t number = ++lastNumber_;
    watches_[number] = {descriptor, interest,
                        std::make_shared<std::function<void(uint32_t)>>(std::move(ready))};
    control(epoll_, EPOLL_CTL_ADD, descriptor, bitsOf(interest), tag(Source::Watch, number));
    return number;
}

void ThreadQueue::changeWatch(uint32_t number, Ready interest) {
    const auto watch = watches_.find(number);
    if (watch == watches_.end() || watch->second.interest == interest)
        return;
    watch->second.interest = interest;
    if (!watch->second.isQueued)
        control(epoll_, EPOLL_CTL_MOD, watch->second.descriptor, bitsOf(interest),
                tag(Source::Watch, number));
}

void ThreadQueue::unwatch(uint32_t number) {
    const auto watch = watches_.find(number);
    if (watch == watches_.end())
        return;
    control(epoll_, EPOLL_CTL_DEL, watch->second.descriptor, 0, 0);
    watches_.erase(watch);
}

void ThreadQueue::runWatch(uint32_t number, uint32_t events) {
    const auto watch = watches_.find(number);
    if (watch == watches_.end())
        return;
    const auto ready = watch->second.ready; // the call may take the watch away
    (*ready)(events);
    const auto still = watches_.find(number);
    if (still == watches_.end())
        return;
    still->second.isQueued = false;
    control(epoll_, EPOLL_CTL_MOD, still->second.descriptor, bitsOf(still->second.interest),
            tag(Source::Watch, number));
}

} // namespace platform
