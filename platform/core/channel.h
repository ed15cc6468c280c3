#pragma once
// The line between two threads of different programs. Both sides send calls, posts and answers
// over the same one.

#include "platform/core/types.h"

#include <deque>
#include <memory>
#include <string>
#include <vector>

namespace platform {

struct Packet {
    enum Kind : uint32_t { Hello, Send, Post, Answer, NoAnswer };

    uint32_t kind = Hello;
    uint32_t thread = 0; ///< of the sender; 0 when it has no windows
    uint32_t serial = 0; ///< of a Send, repeated in its answer
    HWND window = 0;
    uint32_t message = 0;
    uint32_t dataSize = 0;
    uint64_t wParam = 0;
    uint64_t lParam = 0; ///< of an Answer the result; of WM_COPYDATA its number
};

class Channel {
public:
    /// Takes over a connected socket.
    explicit Channel(int socket) : socket_(socket) {}
    ~Channel();
    Channel(const Channel&) = delete;
    Channel& operator=(const Channel&) = delete;

    /// Null when nobody listens there any more.
    static std::unique_ptr<Channel> connect(const std::string& path);

    int socket() const { return socket_; }

    /// Never waits: what the line does not take now is kept and goes out with `flush`. False when
    /// the other side is gone or far behind.
    bool send(const Packet& packet, const void* data);
    bool flush();
    bool hasKept() const { return !kept_.empty(); }

    enum class Received { Packet, Nothing, Closed };
    Received receive(Packet* packet, std::vector<char>* data);

private:
    enum class Sent { Yes, Later, Never };
    Sent trySend(const Packet& packet, const void* data);

    int socket_;
    std::deque<std::pair<Packet, std::vector<char>>> kept_;
};

/// A listening socket under that path, -1 on failure.
int listenAt(const std::string& path);
/// The next caller, -1 when there is none; callers of other users are turned away.
int acceptFrom(int listener);

} // namespace platform
