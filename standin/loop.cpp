#include "standin/loop.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <condition_variable>
#include <memory>
#include <utility>

namespace standin {
namespace {

sockaddr_in addressOf(uint32_t address, uint16_t port) {
    sockaddr_in out{};
    out.sin_family = AF_INET;
    out.sin_addr.s_addr = htonl(address);
    out.sin_port = htons(port);
    return out;
}

int boundSocket(int type, const std::string& address, uint16_t port) {
    in_addr own{};
    if (!inet_aton(address.c_str(), &own))
        return -1;
    const int descriptor = socket(AF_INET, type | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    const int yes = 1;
    setsockopt(descriptor, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    const sockaddr_in to = addressOf(ntohl(own.s_addr), port);
    if (bind(descriptor, reinterpret_cast<const sockaddr*>(&to), sizeof to) != 0) {
        close(descriptor);
        return -1;
    }
    return descriptor;
}

void sendAtOnce(int descriptor) {
    const int yes = 1;
    setsockopt(descriptor, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
}

} // namespace

int listenOn(const std::string& address, uint16_t port) {
    const int descriptor = boundSocket(SOCK_STREAM, address, port);
    if (descriptor >= 0)
        listen(descriptor, 8);
    return descriptor;
}

int acceptFrom(int listener) {
    const int descriptor = accept4(listener, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (descriptor >= 0)
        sendAtOnce(descriptor);
    return descriptor;
}

int bindDatagrams(const std::string& address, uint16_t port) {
    return boundSocket(SOCK_DGRAM, address, port);
}

int connectFrom(const std::string& ownAddress, uint32_t address, uint16_t port) {
    const int descriptor = boundSocket(SOCK_STREAM, ownAddress, 0);
    if (descriptor < 0)
        return -1;
    sendAtOnce(descriptor);
    const sockaddr_in to = addressOf(address, port);
    if (connect(descriptor, reinterpret_cast<const sockaddr*>(&to), sizeof to) != 0 &&
        errno != EINPROGRESS) {
        close(descriptor);
        return -1;
    }
    return descriptor;
}

uint16_t portOf(int descriptor) {
    sockaddr_in own{};
    socklen_t size = sizeof own;
    getsockname(descriptor, reinterpret_cast<sockaddr*>(&own), &size);
    return ntohs(own.sin_port);
}

void sendDatagram(int descriptor, uint32_t address, uint16_t port, std::span<const uint8_t> bytes) {
    const sockaddr_in to = addressOf(address, port);
    sendto(descriptor, bytes.data(), bytes.size(), MSG_NOSIGNAL,
           reinterpret_cast<const sockaddr*>(&to), sizeof to);
}

// --- Loop --------------------------------------------------------------------------------------

Loop::Loop() : wake_(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)) {}

Loop::~Loop() {
    stop();
    close(wake_);
}

void Loop::start() {
    stopping_ = false;
    thread_ = std::thread([this] { run(); });
}

void Loop::stop() {
    if (!thread_.joinable())
        return;
    {
        std::lock_guard lock(mutex_);
        stopping_ = true;
    }
    wake();
    thread_.join();
    std::lock_guard lock(mutex_);
    due_.clear();
}

void Loop::wake() {
    eventfd_write(wake_, 1);
}

void Loop::post(std::function<void()> work, Milliseconds delay) {
    {
        std::lock_guard lock(mutex_);
        due_.emplace(std::chrono::steady_clock::now() + delay, std::move(work));
    }
    wake();
}

void Loop::call(const std::function<void()>& work) {
    if (!thread_.joinable() || std::this_thread::get_id() == thread_.get_id())
        return work();
    std::mutex mutex;
    std::condition_variable changed;
    bool done = false;
    post([&] {
        work();
        std::lock_guard lock(mutex);
        done = true;
        changed.notify_one();
    });
    std::unique_lock lock(mutex);
    changed.wait(lock, [&] { return done; });
}

void Loop::watch(int descriptor, short events, Ready ready) {
    watches_[descriptor] = {events, std::move(ready)};
}

void Loop::unwatch(int descriptor) {
    watches_.erase(descriptor);
}

/// Milliseconds until the next piece of work, -1 for none.
int Loop::runDue() {
    for (;;) {
        std::function<void()> work;
        {
            std::lock_guard lock(mutex_);
            if (stopping_ || due_.empty())
                return -1;
            const auto left = due_.begin()->first - std::chrono::steady_clock::now();
            if (left > left.zero())
                return int(std::chrono::ceil<Milliseconds>(left).count());
            work = std::move(due_.begin()->second);
            due_.erase(due_.begin());
        }
        work();
    }
}

void Loop::run() {
    for (;;) {
        const int wait = runDue();
        {
            std::lock_guard lock(mutex_);
            if (stopping_)
                return;
        }
        std::vector<pollfd> polled{{wake_, POLLIN, 0}};
        for (const auto& [descriptor, watch] : watches_)
            polled.push_back({descriptor, watch.events, 0});
        poll(polled.data(), polled.size(), wait);
        eventfd_t ignored;
        eventfd_read(wake_, &ignored);
        for (size_t i = 1; i < polled.size(); ++i) {
            const auto found = watches_.find(polled[i].fd); // an earlier call may have ended it
            if (polled[i].revents && found != watches_.end()) {
                const Ready ready = found->second.ready;
                ready(polled[i].revents);
            }
        }
    }
}

// --- Stream ------------------------------------------------------------------------------------

Stream::Stream(Loop& loop, int descriptor, const Pacing& pacing)
    : loop_(loop),
      descriptor_(descriptor),
      pacing_(pacing),
      self_(std::make_shared<Stream*>(this)) {
    loop_.watch(descriptor_, POLLIN, [this](short events) { ready(events); });
}

Stream::~Stream() {
    *self_ = nullptr;
    loop_.unwatch(descriptor_);
    close(descriptor_);
}

void Stream::ready(short events) {
    const auto self = self_;
    if (events & POLLOUT)
        flush();
    if (!*self || !(events & (POLLIN | POLLHUP | POLLERR)))
        return;
    uint8_t buffer[65536];
    const ssize_t got = recv(descriptor_, buffer, sizeof buffer, 0);
    if (got < 0 && (errno == EAGAIN || errno == EINTR))
        return;
    if (got <= 0) {
        ended_ = true;
        loop_.unwatch(descriptor_); // else the end is reported again and again
        if (const auto closed = onClosed)
            closed();
        return;
    }
    in_.insert(in_.end(), buffer, buffer + got);
    while (!in_.empty() && onBytes) {
        const auto take = onBytes;
        const size_t used = take(in_);
        if (!*self || used == 0)
            return;
        in_.erase(in_.begin(), in_.begin() + ptrdiff_t(used));
    }
}

void Stream::send(std::string_view text) {
    send({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

void Stream::send(std::span<const uint8_t> bytes) {
    out_.insert(out_.end(), bytes.begin(), bytes.end());
    if (pacing_.delay.count() == 0) {
        release(bytes.size());
        return;
    }
    loop_.post(
        [self = self_, count = bytes.size()] {
            if (*self)
                (*self)->release(count);
        },
        pacing_.delay);
}

void Stream::release(size_t bytes) {
    const bool isFirst = std::exchange(heldBack_, heldBack_ + bytes) == 0;
    if (pacing_.mute) {
        if (isFirst)
            awaitVoice();
        return;
    }
    released_ += std::exchange(heldBack_, 0);
    flush();
}

void Stream::awaitVoice() {
    constexpr Milliseconds kLook(20);
    loop_.post(
        [self = self_] {
            if (*self)
                (*self)->pacing_.mute ? (*self)->awaitVoice() : (*self)->release(0);
        },
        kLook);
}

void Stream::flush() {
    if (ended_)
        return;
    while (released_ > 0) {
        const size_t most = pacing_.singleBytes ? 1 : released_;
        const ssize_t sent = ::send(descriptor_, out_.data(), most, MSG_NOSIGNAL);
        if (sent <= 0)
            break;
        out_.erase(out_.begin(), out_.begin() + sent);
        released_ -= size_t(sent);
        if (pacing_.singleBytes && released_ > 0) { // let the other side read in between
            loop_.post(
                [self = self_] {
                    if (*self)
                        (*self)->flush();
                },
                Milliseconds(1));
            return;
        }
    }
    if (released_ == 0 && out_.empty() && finishing_)
        shutdown(descriptor_, SHUT_WR);
    loop_.watch(descriptor_, short(POLLIN | (released_ > 0 ? POLLOUT : 0)),
                [this](short events) { ready(events); });
}

void Stream::finish() {
    finishing_ = true;
    flush();
}

} // namespace standin
