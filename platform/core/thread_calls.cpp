// Calls to other threads, and the lines to those of other programs.
#include "platform/core/clock.h"
#include "platform/core/epoll_source.h"
#include "platform/core/thread_queue.h"

#include <algorithm>
#include <unistd.h>

namespace platform {

namespace {
constexpr size_t kMostPosted = 10'000; ///< taken from other programs
constexpr int kSlowAnswerMs = 20;
std::atomic<int> hungLimit = 10'000;
} // namespace

void setHungLimit(int milliseconds) {
    hungLimit = milliseconds;
}

void watchSlowAnswers(SlowAnswerWatch watch) {
    if (ThreadQueue* queue = ThreadQueue::current())
        queue->slowAnswerWatch = std::move(watch);
}

// --- calls to other threads ---

template <class IsTaken>
std::optional<LRESULT> ThreadQueue::waitForAnswer(Call& call, HWND window, const ThreadPage& target,
                                                  IsTaken isTaken) {
    const int64_t sentAt = machineMicros();
    for (;;) {
        serveSent();
        const int state = call.state;
        if (state == Call::Answered)
            return call.answer;
        if (state == Call::Failed)
            return std::nullopt;
        const bool isServed = isTaken(); // asked before the time, which its end renews
        const int64_t quiet = machineMicros() - std::max<int64_t>(sentAt, target.lastTaken);
        const int64_t left = int64_t(hungLimit) * 1000 - quiet;
        if (left <= 0 && !isServed) {
            int waiting = Call::Waiting;
            if (call.state.compare_exchange_strong(waiting, Call::Failed))
                return std::nullopt;
        }
        int pause = left > 0 ? int(left / 1000) + 1 : 1000;
        if (slowAnswerWatch) {
            pause = std::min(pause, kSlowAnswerMs);
            if (machineMicros() - sentAt >= kSlowAnswerMs * 1000)
                slowAnswerWatch(window, left <= 0);
        }
        waitUnless([&] { return call.state >= Call::Answered || hasSent_; }, pause, Wait::No);
    }
}

std::optional<LRESULT> ThreadQueue::call(HWND window, uint32_t message, WPARAM wParam,
                                         LPARAM lParam) {
    const MSG sent = {.hwnd = window, .message = message, .wParam = wParam, .lParam = lParam};
    if (const auto target = ofThread(threadOf(window))) {
        if (!target->hasWindow(window))
            return std::nullopt;
        const auto call = std::make_shared<Call>();
        call->sender = shared_from_this();
        {
            const std::scoped_lock lock(target->mutex_);
            if (target->isClosed_)
                return std::nullopt;
            target->sent_.push_back({.message = sent, .call = call});
            target->hasSent_ = true;
        }
        target->wake();
        return waitForAnswer(*call, window, target->page_->page(),
                             [&] { return call->state == Call::Taken; });
    }

    Packet packet = {.kind = Packet::Send,
                     .thread = uint32_t(gettid()),
                     .serial = ++lastSerial_,
                     .window = window,
                     .message = message,
                     .wParam = wParam,
                     .lParam = uint64_t(lParam)};
    if (message != WM_COPYDATA)
        return callOther(packet, nullptr);
    const auto& copy = *reinterpret_cast<const COPYDATASTRUCT*>(lParam);
    packet.lParam = copy.dwData;
    packet.dataSize = copy.lpData ? copy.cbData : 0;
    return callOther(packet, copy.lpData);
}

std::optional<LRESULT> ThreadQueue::callOther(const Packet& packet, const void* data) {
    const uint32_t number = sendTo(threadOf(packet.window), packet, data);
    if (!number)
        return std::nullopt;
    Line& line = lines_[number];
    const std::shared_ptr<PageFile> peer = line.peer; // outlives the line
    Call call;
    line.waiting[packet.serial] = &call;
    const auto answer = waitForAnswer(call, packet.window, peer->page(), [&] {
        return peer->page().isServing(packet.thread, packet.serial);
    });
    if (const auto found = lines_.find(number); found != lines_.end())
        found->second.waiting.erase(packet.serial);
    return answer;
}

bool ThreadQueue::postToOther(const MSG& message) {
    return sendTo(threadOf(message.hwnd),
                  {.kind = Packet::Post,
                   .window = message.hwnd,
                   .message = message.message,
                   .wParam = message.wParam,
                   .lParam = uint64_t(message.lParam)},
                  nullptr) != 0;
}

// --- lines to other programs ---

uint32_t ThreadQueue::sendTo(uint32_t thread, const Packet& packet, const void* data) {
    const auto known = lineOfThread_.find(thread);
    uint32_t line = known == lineOfThread_.end() ? 0 : known->second;
    if (line && !lines_[line].peer && !(lines_[line].peer = PageFile::open(thread)))
        return 0;
    if (line && !lines_[line].channel->send(packet, data)) {
        if (lines_[line].channel->hasKept())
            return 0; // it lives, but is far behind
        closeLine(line);
        line = 0; // the number may have a new owner
    }
    if (!line) {
        std::shared_ptr<PageFile> peer = PageFile::open(thread);
        auto channel = peer ? Channel::connect(PageFile::socketPath(thread)) : nullptr;
        if (!channel ||
            !channel->send({.kind = Packet::Hello, .thread = this->number()}, nullptr) ||
            !channel->send(packet, data))
            return 0;
        line = lineOfThread_[thread] = addLine(std::move(channel));
        lines_[line].peer = std::move(peer);
    }
    updateInterest(line);
    return line;
}

uint32_t ThreadQueue::addLine(std::unique_ptr<Channel> channel) {
    const uint32_t line = ++lastNumber_;
    control(epoll_, EPOLL_CTL_ADD, channel->socket(), EPOLLIN, tag(Source::Line, line));
    lines_[line].channel = std::move(channel);
    return line;
}

void ThreadQueue::acceptLines() {
    for (int socket; (socket = acceptFrom(listener_)) >= 0;)
        addLine(std::make_unique<Channel>(socket));
}

void ThreadQueue::updateInterest(uint32_t line) {
    const auto found = lines_.find(line);
    if (found != lines_.end() && found->second.channel->hasKept())
        control(epoll_, EPOLL_CTL_MOD, found->second.channel->socket(), EPOLLIN | EPOLLOUT,
                tag(Source::Line, line));
}

void ThreadQueue::readLine(uint32_t number) {
    const auto found = lines_.find(number);
    if (found == lines_.end())
        return;
    Line& line = found->second;
    if (line.channel->hasKept()) {
        if (!line.channel->flush())
            return closeLine(number);
        if (!line.channel->hasKept())
            control(epoll_, EPOLL_CTL_MOD, line.channel->socket(), EPOLLIN,
                    tag(Source::Line, number));
    }
    for (;;) {
        Packet packet;
        std::vector<char> data;
        const Channel::Received received = line.channel->receive(&packet, &data);
        if (received == Channel::Received::Closed)
            return closeLine(number);
        if (received == Channel::Received::Nothing)
            return;
        const MSG message = {.hwnd = packet.window,
                             .message = packet.message,
                             .wParam = packet.wParam,
                             .lParam = LPARAM(packet.lParam),
                             .time = GetTickCount()};
        switch (packet.kind) {
        case Packet::Hello:
            if (packet.thread)
                lineOfThread_.emplace(packet.thread, number);
            break;
        case Packet::Post: {
            if (!packet.window || packet.message >= kWatchMessage)
                return closeLine(number); // would pass for a message of our own loop
            const std::scoped_lock lock(mutex_);
            if (posted_.size() < kMostPosted)
                posted_.push_back(message);
            break;
        }
        case Packet::Send: {
            const std::scoped_lock lock(mutex_);
            sent_.push_back({.message = message,
                             .channel = number,
                             .serial = packet.serial,
                             .sender = packet.thread,
                             .data = std::move(data)});
            hasSent_ = true;
            return; // it is waited for; the rest can be read afterwards
        }
        case Packet::Answer:
        case Packet::NoAnswer:
            if (const auto call = line.waiting.find(packet.serial); call != line.waiting.end()) {
                call->second->answer = LRESULT(packet.lParam);
                call->second->state = packet.kind == Packet::Answer ? Call::Answered : Call::Failed;
            }
            return;
        default:
            return closeLine(number); // no peer of ours
        }
    }
}

void ThreadQueue::closeLine(uint32_t line) {
    const auto found = lines_.find(line);
    for (const auto& [serial, call] : found->second.waiting)
        call->state = Call::Failed;
    std::erase_if(lineOfThread_, [&](const auto& entry) { return entry.second == line; });
    lines_.erase(found);
}

} // namespace platform
