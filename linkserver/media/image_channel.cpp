#include "linkserver/media/image_channel.h"

#include <arpa/inet.h>

#include <algorithm>
#include <utility>

namespace {

uint32_t bigEndian32(Bytes bytes, size_t at) {
    return ntohl(ByteReader(bytes.subspan(at)).u32());
}

uint16_t bigEndian16(Bytes bytes, size_t at) {
    return ntohs(ByteReader(bytes.subspan(at)).u16());
}

/// A picture in the robot's form or a plain one.
bool beginsPicture(Bytes bytes) {
    constexpr uint8_t kRobotForm[] = {'K', 'J', 0, 0}, kPlain[] = {0xFF, 0xD8};
    const auto begins = [&](Bytes start) {
        return bytes.size() >= start.size() &&
               std::equal(start.begin(), start.end(), bytes.begin());
    };
    return begins(kRobotForm) || begins(kPlain);
}

} // namespace

int openNear(platform::UdpSocket& socket, const platform::Endpoint& at, size_t longest) {
    const int error = socket.open(at, longest);
    return error == platform::kAddressInUse ? socket.open({at.address, 0}, longest) : error;
}

int CITPChannel::open(const platform::Endpoint& at, uint32_t robot) {
    restart();
    socket_.onDatagram = [this, robot](const platform::Endpoint& from, Bytes datagram) {
        if (from.address == robot)
            receive(datagram);
    };
    return openNear(socket_, at, 65536);
}

void CITPChannel::restart() {
    frame_.clear();
    fragments_ = 0;
}

void CITPChannel::receive(Bytes datagram) {
    if (datagram.size() < kImageHeaderSize)
        return;
    if (bigEndian32(datagram, kImageLengthAt) != datagram.size()) {
        restart();
        return;
    }
    const Bytes payload = datagram.subspan(kImageHeaderSize);
    if (!frame_.empty() && beginsPicture(payload))
        restart(); // the end of the last one was lost
    if (frame_.size() + payload.size() > kLongestFrame) {
        restart();
        return;
    }
    frame_.insert(frame_.end(), payload.begin(), payload.end());
    if (++fragments_ < bigEndian16(datagram, kImageFragmentsAt))
        return;

    restore();
    // A client's answer to the notice may close this channel.
    const auto picture = std::exchange(frame_, {});
    const auto recognition = recognition_;
    const auto deliver = onFrame;
    restart();
    if (deliver)
        deliver(Frame{picture, recognition, datagram[kImageFlagAt] == kImageSecondForm});
}

/// Puts the picture's real start and its Huffman tables back in their places.
void CITPChannel::restore() {
    constexpr size_t kHiddenAt = 4;
    if (frame_.size() < kPictureStartSize || !beginsPicture(frame_) || frame_[0] != 'K')
        return;
    const size_t at = ByteReader(Bytes(frame_).subspan(kHiddenAt)).u16();
    if (at + kHuffmanTablesSize > frame_.size())
        return;
    const auto hidden = frame_.begin() + ptrdiff_t(at);
    std::copy_n(std::vector<uint8_t>(hidden, hidden + kPictureStartSize).begin(), kPictureStartSize,
                frame_.begin());
    const auto data = hidden + kPictureStartSize;
    if (ByteReader(Bytes(frame_).subspan(at + kPictureStartSize)).u32() == tagOf("REJP"))
        std::copy_n(data, recognition_.size(), recognition_.begin());
    else
        std::fill_n(recognition_.begin(), 4, 0);
    std::ranges::copy(standardHuffmanTables(), hidden);
}
