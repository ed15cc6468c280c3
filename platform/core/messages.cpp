// Sending, posting and the loop.
#include "platform/core/messages.h"

#include "platform/core/clock.h"
#include "platform/core/message_filter.h"
#include "platform/core/session.h"
#include "platform/core/thread_queue.h"

#include <algorithm>
#include <chrono>
#include <fstream>

using platform::ThreadQueue;

namespace {

constexpr uint32_t kFirstRegistered = 0xC000;

ThreadQueue* queue() {
    return ThreadQueue::current();
}

bool isOwn(HWND window) {
    return queue()->number() == platform::threadOf(window);
}

/// The names of the session stand in one file, a line each; the line is the number.
uint32_t numberOfName(const std::string& name) {
    const platform::SessionLock lock;
    const std::string path = platform::sessionFolder() + "/message-names";
    uint32_t number = kFirstRegistered;
    std::ifstream known(path);
    for (std::string line; std::getline(known, line); ++number)
        if (line == name)
            return number;
    std::ofstream(path, std::ios::app) << name << '\n';
    return number;
}

} // namespace

bool IsWindow(HWND window) {
    if (!window || !queue())
        return false;
    if (isOwn(window))
        return queue()->find(window) != nullptr;
    if (const auto target = ThreadQueue::ofThread(platform::threadOf(window)))
        return target->hasWindow(window);
    const auto page = platform::PageFile::open(platform::threadOf(window));
    return page && page->page().hasWindow(window);
}

uint32_t GetWindowThreadProcessId(HWND window, uint32_t* processId) {
    const auto page = platform::PageFile::open(platform::threadOf(window));
    if (!page || !page->page().hasWindow(window))
        return 0;
    if (processId)
        *processId = page->page().processId;
    return page->thread();
}

std::optional<LRESULT> sendForAnswer(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    if (!window || !queue())
        return std::nullopt;
    if (!isOwn(window))
        return queue()->call(window, message, wParam, lParam);
    const platform::Window* found = queue()->find(window);
    if (!found)
        return std::nullopt;
    return CallWindowProc(found->proc, window, message, wParam, lParam);
}

LRESULT SendMessage(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    return sendForAnswer(window, message, wParam, lParam).value_or(0);
}

bool PostMessage(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    if (!window || !queue())
        return false;
    const MSG posted = {.hwnd = window,
                        .message = message,
                        .wParam = wParam,
                        .lParam = lParam,
                        .time = GetTickCount()};
    if (isOwn(window))
        return queue()->find(window) && queue()->post(posted);
    if (const auto target = ThreadQueue::ofThread(platform::threadOf(window)))
        return target->hasWindow(window) && target->post(posted);
    return IsWindow(window) && queue()->postToOther(posted);
}

uint32_t RegisterWindowMessage(const char* name) {
    static auto* numbers = new std::map<std::string, uint32_t>;
    static auto* mutex = new std::mutex;
    std::string wanted = name ? name : "";
    for (char& c : wanted)
        if (c == '\n')
            c = ' ';
    const std::scoped_lock lock(*mutex);
    const auto [entry, isNew] = numbers->try_emplace(wanted, 0);
    if (isNew)
        entry->second = numberOfName(wanted);
    return entry->second;
}

bool SetTimer(HWND window, uintptr_t id, uint32_t milliseconds) {
    if (!platform::findWindow(window))
        return false;
    queue()->timers.set(window, id, milliseconds);
    return true;
}

bool KillTimer(HWND window, uintptr_t id) {
    return queue() && queue()->timers.kill(window, id);
}

bool GetMessage(MSG* message) {
    return queue() && queue()->next(message, Remove::Yes, ThreadQueue::Wait::Yes) &&
           message->message != WM_QUIT;
}

bool PeekMessage(MSG* message, Remove remove) {
    return queue() && queue()->next(message, remove, ThreadQueue::Wait::No);
}

void TranslateMessage(const MSG& message) {
    if (platform::WindowBackend* backend = platform::windowBackend())
        backend->translate(message);
}

LRESULT DispatchMessage(const MSG& message) {
    if (message.message == platform::kWatchMessage) {
        queue()->runWatch(uint32_t(message.wParam), uint32_t(message.lParam));
        return 0;
    }
    if (!platform::findWindow(message.hwnd))
        return 0;
    platform::WindowBackend* backend = message.input ? queue()->backend : nullptr;
    if (backend)
        backend->beforeDispatch(message);
    const LRESULT result =
        SendMessage(message.hwnd, message.message, message.wParam, message.lParam);
    if (backend)
        backend->afterDispatch(message);
    return result;
}

void PostQuitMessage(int exitCode) {
    if (queue())
        queue()->quit(exitCode);
}

namespace platform {

namespace {

/// The next message, unless it is WM_QUIT, which stays for the loop around.
enum class Step { Done, Nothing, Quit };
Step handleNext() {
    MSG message;
    if (!PeekMessage(&message))
        return Step::Nothing;
    if (message.message == WM_QUIT) {
        PostQuitMessage(int(message.wParam));
        return Step::Quit;
    }
    if (queue()->filter && queue()->filter(message))
        return Step::Done;
    TranslateMessage(message);
    DispatchMessage(message);
    return Step::Done;
}

} // namespace

void filterMessages(std::function<bool(const MSG&)> filter) {
    if (queue())
        queue()->filter = std::move(filter);
}

bool pumpWaiting() {
    for (;;) {
        const Step step = handleNext();
        if (step != Step::Done)
            return step == Step::Nothing;
    }
}

bool pumpUntil(const std::function<bool()>& done, int limitMs) {
    using namespace std::chrono;
    const auto end = steady_clock::now() + milliseconds(limitMs);
    while (!done()) {
        const Step step = handleNext();
        if (step == Step::Quit)
            return false;
        const auto left = duration_cast<milliseconds>(end - steady_clock::now()).count();
        if (limitMs >= 0 && left < 0)
            return false;
        if (step == Step::Nothing && !done())
            queue()->waitAtMost(limitMs < 0 ? -1 : int(left) + 1);
    }
    return true;
}

bool waitServingSent(int descriptor, int limitMs) {
    return queue() && queue()->waitForDescriptor(descriptor, limitMs);
}

uint32_t watchDescriptor(int descriptor, Ready interest, std::function<void(uint32_t)> ready) {
    return queue() ? queue()->watch(descriptor, interest, std::move(ready)) : 0;
}

void changeWatch(uint32_t watch, Ready interest) {
    if (queue())
        queue()->changeWatch(watch, interest);
}

void unwatchDescriptor(uint32_t watch) {
    if (queue())
        queue()->unwatch(watch);
}

uint32_t currentThreadNumber() {
    return queue() ? queue()->number() : 0;
}

} // namespace platform
