#pragma once

#include "platform/window/drawing/raster.h"

namespace platform {

/// What is open on top without a window handle of its own: a message, a menu, a file dialog. For
/// tests and for developers. Empty when there is none.
Raster grabPopup();
/// Closes it as Esc does.
void closePopup();

} // namespace platform
