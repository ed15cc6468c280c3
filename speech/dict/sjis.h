#pragma once
// Stepping through code page 932 text. Trail bytes include ASCII codes ("\\", "|"), so text is
// never searched byte by byte. No locale is involved.

#include <cstddef>
#include <cstdint>

namespace speech {

inline bool isLeadByte(unsigned char c) {
    return (c >= 0x81 && c <= 0x9F) || (c >= 0xE0 && c <= 0xFC);
}

/// Bytes of the character at `p`, 0 at the end of the text. A lead byte before the terminator
/// counts as one.
inline size_t charLength(const char* p) {
    if (!*p)
        return 0;
    return isLeadByte(static_cast<unsigned char>(p[0])) && p[1] ? 2 : 1;
}

/// Lead and trail byte as one number; a single-byte character is its own code.
inline uint16_t charCode(const char* p) {
    const auto lead = static_cast<unsigned char>(p[0]);
    return charLength(p) == 2 ? uint16_t(lead << 8 | static_cast<unsigned char>(p[1])) : lead;
}

} // namespace speech
