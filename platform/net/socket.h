#pragma once
// Sockets of the home network that report to their owner from its thread's message loop: TCP
// connections and listeners, and datagrams. IPv4, as the robot speaks nothing else.
//
// An owner may close or delete a socket inside any of its calls.

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

/// a.b.c.d is a * 2^24 + b * 2^16 + c * 2^8 + d.
struct Endpoint {
    uint32_t address = 0;
    uint16_t port = 0;
    bool operator==(const Endpoint&) const = default;
};

/// Four decimal numbers from 0 to 255 and nothing else.
std::optional<uint32_t> parseAddress(std::string_view text);
std::string addressText(uint32_t address);
/// Of the machine's interfaces that are up, loopback included; sorted, each once.
std::vector<uint32_t> localAddresses();

/// System errors travel to other programs under these numbers; others keep their own.
enum SocketError : int {
    kAddressInUse = 10048,
    kNetworkUnreachable = 10051,
    kConnectionAborted = 10053,
    kConnectionReset = 10054,
    kTimedOut = 10060,
    kConnectionRefused = 10061,
    kHostUnreachable = 10065,
};

class TcpSocket {
public:
    TcpSocket();
    ~TcpSocket();
    TcpSocket(const TcpSocket&) = delete;
    TcpSocket& operator=(const TcpSocket&) = delete;

    /// The attempt has ended: 0 or an error.
    std::function<void(int error)> onConnected;
    /// All received bytes that are not used up yet; answers how many are now. 0: wait for more.
    std::function<size_t(std::span<const uint8_t>)> onBytes;
    /// Everything that was sent has left.
    std::function<void()> onSent;
    /// The connection is gone; 0 when the other side closed it in order. The socket is closed.
    std::function<void(int error)> onClosed;

    /// 0 when the attempt has begun. It fails after 21 s without an answer.
    int connect(const Endpoint& to);
    /// What does not leave at once waits. 0, or an error, which `onClosed` does not repeat.
    int send(std::span<const uint8_t> bytes);
    bool isSending() const;
    /// Reads what is there without the message loop, for those who wait inside one of this socket's
    /// own calls and need what comes next.
    void readNow();
    /// Nothing is reported after it. What has arrived is read first, so that the other side gets
    /// our last bytes instead of a reset.
    void close();
    bool isOpen() const;

    Endpoint local() const;
    Endpoint peer() const;
    /// Ends the connection when sent bytes stay without an answer for so long.
    void setAnswerLimit(int milliseconds);

private:
    friend class TcpListener;
    struct State;
    std::shared_ptr<State> state_;
};

class TcpListener {
public:
    ~TcpListener() { close(); }

    std::function<void(std::unique_ptr<TcpSocket>)> onAccepted;

    /// Port 0 lets the system choose. 0 or an error.
    int listen(const Endpoint& at);
    uint16_t port() const;
    void close();
    bool isOpen() const { return descriptor_ >= 0; }

private:
    void accept();

    int descriptor_ = -1;
    uint32_t watch_ = 0;
};

class UdpSocket {
public:
    static constexpr size_t kLongestDatagram = 65536;

    ~UdpSocket() { close(); }

    std::function<void(const Endpoint& from, std::span<const uint8_t>)> onDatagram;

    /// Datagrams over `longest` bytes are dropped whole. 0 or an error.
    int open(const Endpoint& at, size_t longest = kLongestDatagram);
    /// What is sent to a multicast group leaves by the interface with that address, passes `hops`
    /// routers at most and reaches this machine's own members too. False when there is none.
    bool sendGroupsFrom(uint32_t address, int hops = 2);
    /// Opens it as one of any number of members of a multicast group, for what arrives by the
    /// interface with that address alone. 0 or an error.
    int joinGroup(const Endpoint& group, uint32_t address);
    /// False when it could not leave; nothing waits.
    bool send(const Endpoint& to, std::span<const uint8_t> bytes);
    uint16_t port() const;
    void close();
    bool isOpen() const { return descriptor_ >= 0; }

private:
    int bindAndWatch(const Endpoint& at, size_t longest);
    void receive();

    int descriptor_ = -1;
    uint32_t watch_ = 0;
    std::shared_ptr<std::vector<uint8_t>> buffer_; ///< also kept by a call that runs
};

} // namespace platform
