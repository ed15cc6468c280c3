#include "platform/net/socket.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/tcp.h>
#include <sys/epoll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <set>
#include <utility>

#include "platform/core/messages.h"

namespace platform {
namespace {

sockaddr_in toSystem(const Endpoint& endpoint) {
    sockaddr_in out{};
    out.sin_family = AF_INET;
    out.sin_addr.s_addr = htonl(endpoint.address);
    out.sin_port = htons(endpoint.port);
    return out;
}

Endpoint fromSystem(const sockaddr_in& address) {
    return {ntohl(address.sin_addr.s_addr), ntohs(address.sin_port)};
}

int errorNumber(int error) {
    switch (error) {
    case EADDRINUSE:
        return kAddressInUse;
    case ENETUNREACH:
        return kNetworkUnreachable;
    case ECONNABORTED:
        return kConnectionAborted;
    case ECONNRESET:
    case EPIPE:
        return kConnectionReset;
    case ETIMEDOUT:
        return kTimedOut;
    case ECONNREFUSED:
        return kConnectionRefused;
    case EHOSTUNREACH:
        return kHostUnreachable;
    }
    return error;
}

bool wouldBlock(int error) {
    return error == EAGAIN || error == EWOULDBLOCK || error == EINTR || error == ENOBUFS;
}

int newSocket(int type) {
    return ::socket(AF_INET, type | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
}

/// 0 or an error, with the descriptor closed.
int bindTo(int& descriptor, const Endpoint& at) {
    const sockaddr_in address = toSystem(at);
    if (bind(descriptor, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0)
        return 0;
    const int error = errorNumber(errno);
    ::close(std::exchange(descriptor, -1));
    return error;
}

Endpoint nameOf(int descriptor, decltype(getsockname)* ask) {
    sockaddr_in address{};
    socklen_t size = sizeof address;
    if (ask(descriptor, reinterpret_cast<sockaddr*>(&address), &size) != 0)
        return {};
    return fromSystem(address);
}

template <class Value>
bool setOption(int descriptor, int level, int option, const Value& value) {
    return setsockopt(descriptor, level, option, &value, sizeof value) == 0;
}

/// While connecting; the system alone would try for more than two minutes.
constexpr int kConnectLimitMs = 21'000;

/// 0 leaves it to the system.
void limitAnswers(int descriptor, int milliseconds) {
    setOption(descriptor, IPPROTO_TCP, TCP_USER_TIMEOUT, unsigned(milliseconds));
}

} // namespace

std::optional<uint32_t> parseAddress(std::string_view text) {
    uint32_t address = 0;
    const char* at = text.data();
    const char* const end = at + text.size();
    for (int part = 0; part < 4; ++part) {
        if (part > 0 && (at == end || *at++ != '.'))
            return {};
        uint32_t number = 0;
        const auto [next, error] = std::from_chars(at, end, number);
        if (error != std::errc() || number > 255 || next - at > 3)
            return {};
        address = address << 8 | number;
        at = next;
    }
    if (at != end)
        return {};
    return address;
}

std::string addressText(uint32_t address) {
    std::string text;
    for (int shift = 24; shift >= 0; shift -= 8)
        text += std::to_string(address >> shift & 255) + (shift ? "." : "");
    return text;
}

std::vector<uint32_t> localAddresses() {
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0)
        return {};
    std::set<uint32_t> found;
    for (const ifaddrs* each = first; each; each = each->ifa_next)
        if (each->ifa_addr && each->ifa_addr->sa_family == AF_INET && each->ifa_flags & IFF_UP)
            found.insert(fromSystem(*reinterpret_cast<const sockaddr_in*>(each->ifa_addr)).address);
    freeifaddrs(first);
    return {found.begin(), found.end()};
}

// --- TcpSocket ---------------------------------------------------------------------------------

// Outlives its socket while one of its calls runs.
struct TcpSocket::State : std::enable_shared_from_this<State> {
    TcpSocket* owner = nullptr; ///< null once the socket is deleted
    int descriptor = -1;
    uint32_t watch = 0;
    bool connecting = false;
    int answerLimit = 0; ///< once connected
    std::vector<uint8_t> in, out;

    void adopt(int newDescriptor) {
        descriptor = newDescriptor;
        setOption(descriptor, IPPROTO_TCP, TCP_NODELAY, 1);
        watch = watchDescriptor(descriptor, connecting ? Ready::Both : Ready::Read,
                                [self = weak_from_this()](uint32_t events) {
                                    if (const auto state = self.lock())
                                        state->ready(events);
                                });
    }

    void close() {
        if (descriptor < 0)
            return;
        unwatchDescriptor(watch);
        const int closing = std::exchange(descriptor, -1);
        shutdown(closing, SHUT_WR);
        uint8_t dropped[4096];
        while (recv(closing, dropped, sizeof dropped, 0) > 0) {
        }
        ::close(closing);
        in.clear();
        out.clear();
    }

    void fail(int error) {
        close();
        if (owner && owner->onClosed) {
            const auto closed = owner->onClosed;
            closed(error);
        }
    }

    void ready(uint32_t events) {
        if (connecting) {
            endConnecting();
            return;
        }
        if (events & EPOLLOUT) {
            if (const int error = flush()) {
                fail(error);
                return;
            }
            if (out.empty() && owner && owner->onSent) {
                const auto sent = owner->onSent;
                sent();
            }
        }
        if (descriptor >= 0 && events & (EPOLLIN | EPOLLHUP | EPOLLERR))
            receive();
    }

    void endConnecting() {
        int error = 0;
        socklen_t size = sizeof error;
        getsockopt(descriptor, SOL_SOCKET, SO_ERROR, &error, &size);
        connecting = false;
        limitAnswers(descriptor, answerLimit);
        changeWatch(watch, Ready::Read);
        if (error)
            close();
        else
            flush(); // what was sent too early
        if (owner && owner->onConnected) {
            const auto connected = owner->onConnected;
            connected(errorNumber(error));
        }
    }

    void receive() {
        uint8_t buffer[16384];
        const ssize_t got = recv(descriptor, buffer, sizeof buffer, 0);
        if (got < 0 && wouldBlock(errno))
            return;
        if (got <= 0) {
            fail(got == 0 ? 0 : errorNumber(errno));
            return;
        }
        // Out of reach of `close`, which a handler may call while it reads them.
        std::vector<uint8_t> bytes = std::exchange(in, {});
        bytes.insert(bytes.end(), buffer, buffer + got);
        size_t used = 0;
        while (descriptor >= 0 && owner && owner->onBytes && used < bytes.size()) {
            const auto take = owner->onBytes;
            const size_t more = take(std::span(bytes).subspan(used));
            if (more == 0)
                break;
            used = std::min(used + more, bytes.size());
        }
        if (descriptor >= 0) // a call may have read on by itself
            in.insert(in.begin(), bytes.begin() + ptrdiff_t(used), bytes.end());
    }

    int flush() {
        while (!out.empty()) {
            const ssize_t sent = ::send(descriptor, out.data(), out.size(), MSG_NOSIGNAL);
            if (sent < 0 && !wouldBlock(errno))
                return errorNumber(errno);
            if (sent <= 0)
                break;
            out.erase(out.begin(), out.begin() + sent);
        }
        changeWatch(watch, out.empty() ? Ready::Read : Ready::Both);
        return 0;
    }
};

TcpSocket::TcpSocket() : state_(std::make_shared<State>()) {
    state_->owner = this;
}

TcpSocket::~TcpSocket() {
    state_->owner = nullptr;
    state_->close();
}

int TcpSocket::connect(const Endpoint& to) {
    close();
    const int descriptor = newSocket(SOCK_STREAM);
    if (descriptor < 0)
        return errorNumber(errno);
    limitAnswers(descriptor, kConnectLimitMs);
    const sockaddr_in address = toSystem(to);
    if (::connect(descriptor, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0 &&
        errno != EINPROGRESS) {
        const int error = errorNumber(errno);
        ::close(descriptor);
        return error;
    }
    state_->connecting = true;
    state_->answerLimit = 0;
    state_->adopt(descriptor);
    return 0;
}

int TcpSocket::send(std::span<const uint8_t> bytes) {
    if (!isOpen())
        return kConnectionReset;
    const bool first = state_->out.empty();
    state_->out.insert(state_->out.end(), bytes.begin(), bytes.end());
    if (!first || state_->connecting)
        return 0;
    const int error = state_->flush();
    if (error)
        state_->close();
    return error;
}

bool TcpSocket::isSending() const {
    return !state_->out.empty();
}

void TcpSocket::readNow() {
    const auto state = state_;
    if (isOpen() && !state->connecting)
        state->receive();
}

void TcpSocket::close() {
    state_->close();
}

bool TcpSocket::isOpen() const {
    return state_->descriptor >= 0;
}

Endpoint TcpSocket::local() const {
    return nameOf(state_->descriptor, getsockname);
}

Endpoint TcpSocket::peer() const {
    return nameOf(state_->descriptor, getpeername);
}

void TcpSocket::setAnswerLimit(int milliseconds) {
    state_->answerLimit = milliseconds;
    if (!state_->connecting)
        limitAnswers(state_->descriptor, milliseconds);
}

// --- TcpListener -------------------------------------------------------------------------------

int TcpListener::listen(const Endpoint& at) {
    close();
    descriptor_ = newSocket(SOCK_STREAM);
    if (descriptor_ < 0)
        return errorNumber(errno);
    // Connections that ended lately do not hold the port.
    setOption(descriptor_, SOL_SOCKET, SO_REUSEADDR, 1);
    if (const int error = bindTo(descriptor_, at))
        return error;
    if (::listen(descriptor_, 5) != 0) {
        const int error = errorNumber(errno);
        ::close(std::exchange(descriptor_, -1));
        return error;
    }
    watch_ = watchDescriptor(descriptor_, Ready::Read, [this](uint32_t) { accept(); });
    return 0;
}

void TcpListener::accept() {
    const int descriptor = accept4(descriptor_, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (descriptor < 0)
        return;
    auto socket = std::make_unique<TcpSocket>();
    socket->state_->adopt(descriptor);
    const auto accepted = onAccepted;
    accepted(std::move(socket));
}

uint16_t TcpListener::port() const {
    return nameOf(descriptor_, getsockname).port;
}

void TcpListener::close() {
    if (descriptor_ < 0)
        return;
    unwatchDescriptor(watch_);
    ::close(std::exchange(descriptor_, -1));
}

// --- UdpSocket ---------------------------------------------------------------------------------

int UdpSocket::open(const Endpoint& at, size_t longest) {
    close();
    descriptor_ = newSocket(SOCK_DGRAM);
    if (descriptor_ < 0)
        return errorNumber(errno);
    return bindAndWatch(at, longest);
}

bool UdpSocket::sendGroupsFrom(uint32_t address, int hops) {
    return setOption(descriptor_, IPPROTO_IP, IP_MULTICAST_IF, toSystem({address}).sin_addr) &&
           setOption(descriptor_, IPPROTO_IP, IP_MULTICAST_TTL, hops);
}

int UdpSocket::joinGroup(const Endpoint& group, uint32_t address) {
    close();
    descriptor_ = newSocket(SOCK_DGRAM);
    const ip_mreq membership{toSystem(group).sin_addr, toSystem({address}).sin_addr};
    if (setOption(descriptor_, SOL_SOCKET, SO_REUSEADDR, 1) &&
        setOption(descriptor_, IPPROTO_IP, IP_MULTICAST_ALL, 0) && // not what others have joined
        setOption(descriptor_, IPPROTO_IP, IP_ADD_MEMBERSHIP, membership))
        return bindAndWatch(group, kLongestDatagram);
    const int error = errorNumber(errno);
    ::close(std::exchange(descriptor_, -1));
    return error;
}

int UdpSocket::bindAndWatch(const Endpoint& at, size_t longest) {
    if (const int error = bindTo(descriptor_, at))
        return error;
    buffer_ = std::make_shared<std::vector<uint8_t>>(longest);
    watch_ = watchDescriptor(descriptor_, Ready::Read, [this](uint32_t) { receive(); });
    return 0;
}

void UdpSocket::receive() {
    const auto buffer = buffer_;
    sockaddr_in from{};
    socklen_t size = sizeof from;
    // With MSG_TRUNC the result is the datagram's own length.
    const ssize_t got = recvfrom(descriptor_, buffer->data(), buffer->size(), MSG_TRUNC,
                                 reinterpret_cast<sockaddr*>(&from), &size);
    if (got < 0 || size_t(got) > buffer->size() || !onDatagram)
        return;
    const auto arrived = onDatagram;
    arrived(fromSystem(from), std::span(*buffer).first(size_t(got)));
}

bool UdpSocket::send(const Endpoint& to, std::span<const uint8_t> bytes) {
    const sockaddr_in address = toSystem(to);
    return sendto(descriptor_, bytes.data(), bytes.size(), MSG_NOSIGNAL,
                  reinterpret_cast<const sockaddr*>(&address),
                  sizeof address) == ssize_t(bytes.size());
}

uint16_t UdpSocket::port() const {
    return nameOf(descriptor_, getsockname).port;
}

void UdpSocket::close() {
    if (descriptor_ < 0)
        return;
    unwatchDescriptor(watch_);
    ::close(std::exchange(descriptor_, -1));
}

} // namespace platform
