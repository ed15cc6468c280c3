#pragma once
// Camera pictures: datagrams become frames, frames become plain JPEG pictures and recognition
// data.

#include <array>
#include <functional>
#include <optional>

#include "platform/net/socket.h"
#include "protocol/wire/robot_protocol.h"

class CITPChannel {
public:
    static constexpr size_t kLongestFrame = 65536; ///< the room that clients read it from

    struct Frame {
        Bytes picture;
        Bytes recognition; ///< begins with a zero word when there is none
        bool secondForm;
    };
    std::function<void(const Frame&)> onFrame;

    /// Only datagrams of this robot count. 0 or an error.
    int open(const platform::Endpoint& at, uint32_t robot);
    void close() { socket_.close(); }
    uint16_t port() const { return socket_.port(); }
    bool isOpen() const { return socket_.isOpen(); }

    /// One datagram, any bytes.
    void receive(Bytes datagram);

private:
    void restart();
    void restore();

    platform::UdpSocket socket_;
    std::vector<uint8_t> frame_;
    uint32_t fragments_ = 0;
    std::array<uint8_t, kRecognitionSize> recognition_{};
};

/// Another free port when that one is taken, for example by the server of another user.
int openNear(platform::UdpSocket& socket, const platform::Endpoint& at, size_t longest);

/// The four standard Huffman tables as they stand in a picture.
const std::array<uint8_t, kHuffmanTablesSize>& standardHuffmanTables();
