#include "linkclient/recognition.h"

#include "platform/files/byte_writer.h"

std::optional<Recognition> readRecognition(std::span<const uint8_t> block) {
    constexpr int kHead = 12, kTypeAt = 8;
    constexpr int kData[] = {0, 4, 8, 16, 68}; // by type of entry
    ByteReader in(block);
    Recognition found;
    const bool isThere = in.u32() == tagOf("REJP");
    found.stamp = int32_t(in.u32());
    found.value = in.value<uint8_t>();
    in.value<uint8_t>();
    const int announced = in.u16();
    found.list = in.bytes(kRecognitionList);
    if (!isThere || !in.ok())
        return {};
    while (found.count < announced && found.size + kHead <= kRecognitionList) {
        const uint8_t type = found.list[size_t(found.size + kTypeAt)];
        const int entry = kHead + (type < std::size(kData) ? kData[type] : 0);
        if (found.size + entry > kRecognitionList)
            break;
        found.size += entry;
        ++found.count;
    }
    return found;
}
