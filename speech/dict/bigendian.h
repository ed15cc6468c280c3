#pragma once
// The dictionary files hold big-endian numbers at any address.

#include <cstdint>
#include <string>

namespace speech {

inline uint16_t be16(const void* at) {
    const auto* p = static_cast<const uint8_t*>(at);
    return uint16_t(p[0] << 8 | p[1]);
}

inline uint32_t be24(const void* at) {
    const auto* p = static_cast<const uint8_t*>(at);
    return uint32_t(p[0]) << 16 | uint32_t(p[1]) << 8 | p[2];
}

inline uint32_t be32(const void* at) {
    return uint32_t(be16(at)) << 16 | be16(static_cast<const uint8_t*>(at) + 2);
}

inline void putBe16(void* at, uint32_t value) {
    auto* p = static_cast<uint8_t*>(at);
    p[0] = uint8_t(value >> 8);
    p[1] = uint8_t(value);
}

inline void putBe32(void* at, uint32_t value) {
    putBe16(at, value >> 16);
    putBe16(static_cast<uint8_t*>(at) + 2, value);
}

/// Appends `bytes` low bytes of a number to a file image.
inline void appendBe(std::string& out, uint32_t value, int bytes) {
    while (bytes-- > 0)
        out += char(value >> (8 * bytes));
}

/// Every dictionary file of the analyser starts with 1024 bytes: a text and numbers from byte 128.
inline constexpr uint32_t kDictionaryHeaderSize = 1024;

} // namespace speech
