#pragma once
// What must not be guessed or must never come twice. Draws for play are in base/random.h.

#include "platform/core/component.h"

#include <span>

namespace platform {

/// From the system's own source; false when it has none to give.
[[nodiscard]] bool randomBytes(std::span<uint8_t> bytes);
/// Of version 4; all zeros when the system has no random bytes.
GUID newGuid();

} // namespace platform
