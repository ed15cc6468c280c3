#include "platform/core/random_bytes.h"

#include <cerrno>
#include <sys/random.h>

namespace platform {

bool randomBytes(std::span<uint8_t> bytes) {
    while (!bytes.empty()) {
        const ssize_t count = getrandom(bytes.data(), bytes.size(), 0);
        if (count < 0 && errno != EINTR)
            return false;
        if (count > 0)
            bytes = bytes.subspan(size_t(count));
    }
    return true;
}

GUID newGuid() {
    GUID guid;
    if (!randomBytes({reinterpret_cast<uint8_t*>(&guid), sizeof guid}))
        return {};
    guid.data3 = (guid.data3 & 0x0FFF) | 0x4000;   // version
    guid.data4[0] = (guid.data4[0] & 0x3F) | 0x80; // variant
    return guid;
}

} // namespace platform
