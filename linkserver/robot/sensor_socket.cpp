#include "linkserver/robot/sensor_socket.h"

#include <algorithm>

namespace {

constexpr uint64_t kLongestMessage = 3320;
constexpr size_t kPartSize = 8; // four words
constexpr uint32_t kMostParts = 7;

uint64_t payloadSize(uint32_t tag, uint64_t count) {
    switch (tag) {
    case tagOf("STRD"):
        return count * kPartSize;
    case tagOf("SRES"):
        return count * 4 + 4;
    case tagOf("SDAT"):
        return count * sizeof(SENSOR_DATA_RECORD) + 4;
    }
    return UINT64_MAX / 2;
}

} // namespace

int CSensorSocket::SendConnect(const std::vector<std::string>& locators) {
    if (locators.size() > kMostRecords)
        return kTooMany;
    ByteWriter out;
    out.tag("SCON").u32(uint32_t(locators.size())).u32(1);
    for (const std::string& locator : locators)
        out.field(locator.substr(0, kSensorLocatorSize - 1), kSensorLocatorSize);
    return send(out.data());
}

int CSensorSocket::SendDisconnect(const std::vector<uint32_t>& ids) {
    if (ids.size() > kMostRecords)
        return kTooMany;
    ByteWriter out;
    out.tag("SCON").u32(uint32_t(ids.size())).u32(0);
    for (const uint32_t id : ids)
        out.u32(id);
    return send(out.data());
}

int CSensorSocket::SendReady(uint32_t skipRate) {
    if (socket_ && socket_->isSending())
        return 0;
    return send(ByteWriter().tag("SRDY").u32(skipRate).data());
}

void CSensorSocket::lost(int error) {
    if (error)
        events_.OnSensorError(error);
    else
        events_.OnSensorSocketClosed();
}

size_t CSensorSocket::receive(Bytes bytes) {
    ByteReader in(bytes);
    const auto header = in.value<SESSION_FRAME_HEADER>();
    if (!in.ok())
        return 0;
    const uint64_t size = payloadSize(header.tag, header.count);
    if (sizeof header + size > kLongestMessage) {
        events_.OnSensorError(kBadPacket);
        return bytes.size();
    }
    ByteReader payload(in.bytes(size_t(size)));
    if (!in.ok())
        return 0;

    if (header.tag == tagOf("STRD")) {
        std::vector<int> words;
        for (uint32_t part = 0; part < std::min(header.count, kMostParts); ++part) {
            for (int word = 0; word < 3; ++word)
                words.push_back(payload.u16());
            payload.u16();
        }
        events_.OnStructure(words);
    } else if (header.tag == tagOf("SRES")) {
        const uint32_t mode = payload.u32();
        std::vector<uint32_t> ids;
        for (uint32_t i = 0; i < header.count; ++i)
            ids.push_back(payload.u32());
        events_.OnSensorReport(mode, ids);
    } else {
        payload.u32();
        std::vector<SENSOR_DATA_RECORD> records;
        for (uint32_t i = 0; i < header.count; ++i)
            records.push_back(payload.value<SENSOR_DATA_RECORD>());
        events_.OnSensorData(records);
    }
    return sizeof header + size_t(size);
}
