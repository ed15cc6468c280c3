#pragma once

#include "platform/core/types.h"

namespace platform {

/// After a change of size; nothing for a window without a bar.
void placeScrollBar(HWND window);

} // namespace platform
